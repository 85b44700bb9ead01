/*
 * Checks School Form 4, the monthly report on all sections, against the forms of the single
 * sections and against changes of enrolment. A fresh test school is opened for each test, and the
 * principal's session is shared through a variable that the helpers read on each call. Tests that
 * move the clock sign in again and replace it. Some changes go straight into the tables, to set up
 * states quickly or to pass by the routes; others use the routes, because what these write is the
 * thing under test.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { draftOf, movementOf } from '../../src/directory/roster/movement.ts';
import type { SexTriple } from '../../src/forms/api.ts';
import type { Sf4Figures, Sf4Report } from '../../src/forms/sf4/api.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let asPrincipal: Send;

beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
});
afterEach(() => school.server.close());

const sf4 = async (month: string): Promise<Sf4Report> =>
  (await asPrincipal('GET', `/tavrel/reports/sf4?month=${month}`)).data;

/**
 * Asks for the School Form 2 of each section in the order of the options. The comparison below is
 * between two ordered lists, so that order has to be the one in which School Form 4 lists its
 * rows.
 */
async function sf2Contributions(month: string): Promise<Sf4Figures[]> {
  const { sections } = (await asPrincipal('GET', '/tavrel/attendance/options')).data;
  const reports = [];
  for (const { id } of sections) {
    const path = `/tavrel/attendance/sf2?section_id=${id}&month=${month}`;
    reports.push((await asPrincipal('GET', path)).data.sf4_contribution);
  }
  return reports;
}

/**
 * A section without the figure counts as 0, so that it does not turn the whole sum into NaN.
 */
const sumOf = (triples: (SexTriple | undefined)[], sex: keyof SexTriple) =>
  triples.reduce((sum, triple) => sum + (triple?.[sex] ?? 0), 0);

it.each(['2026-09', '2026-10'])('is the sum of the School Forms 2 of all sections in %s', async (month) => {
  const { db } = school.server;
  // A day of cleared, late and missing marks in one class, and marks of a period that the program no longer has.
  db.run(
    "UPDATE attendance_marks SET status = NULL WHERE date = '2026-09-22' AND section_id = 1 AND id % 3 = 0",
  );
  // This change has no section in its condition, so in every class the marks on these two days
  // turn absent where the id leaves 0, 1 or 2 when divided by 5.
  db.run(
    "UPDATE attendance_marks SET status = 'absent' WHERE date IN ('2026-09-23', '2026-10-06') AND id % 5 < 3",
  );
  db.run(
    "UPDATE attendance_marks SET schedule_id = 99999 WHERE date = '2026-09-24' AND id % 7 = 0 AND section_id = 2",
  );
  const contributions = await sf2Contributions(month);
  const { rows, total } = await sf4(month);
  // The adviser, the grade level and the days left out are in the rows of School Form 4 alone, so
  // they are taken off first. All other figures must be equal, section by section.
  expect(rows.map(({ adviser: _, grade_level: __, days_left_out: ___, ...figures }) => figures)).toEqual(
    contributions,
  );
  // The school's average is the sum of the sections' averages. Its percentage is that sum divided
  // by all registered learners, not the mean of the sections' percentages, which would give a
  // small class the weight of a large one.
  for (const sex of ['male', 'female', 'total'] as const) {
    const registered = sumOf(
      contributions.map((row) => row.registered),
      sex,
    );
    const average = sumOf(
      contributions.map((row) => row.attendance?.daily_average),
      sex,
    );
    expect(total?.registered?.[sex]).toBe(registered);
    expect(total?.attendance?.daily_average?.[sex]).toBeCloseTo(average, 6);
    expect(total?.attendance?.percentage?.[sex]).toBeCloseTo((average / registered) * 100, 0);
  }
});

it('counts the learners of a class without attendance into the percentage of the school', async () => {
  const { db } = school.server;
  const before = await sf4('2026-09');
  const own = "SELECT id FROM sections WHERE section_name = 'Sampaguita' AND school_year_id = 2";
  // The learners stay enrolled and lose just their marks, so the class still has registered
  // learners but an average of 0.
  db.run(`DELETE FROM attendance_marks WHERE section_id = (${own})`);
  const { rows, total } = await sf4('2026-09');
  const unmarked = rows.find(({ section }) => section === 'Sampaguita');
  expect(unmarked?.attendance?.daily_average?.total).toBe(0);
  const registered = before.total?.registered?.total ?? 0;
  // The class adds nothing to the average but stays in the number it is divided by. If it had 40
  // of 400 learners, the share would be 0.9 and the percentage should fall to about nine tenths.
  // This is close but not exact, since the classes do not all attend equally well, so the check
  // allows for a small difference.
  const share = 1 - (unmarked?.registered?.total ?? 0) / registered;
  const percentage = (report: Sf4Figures | undefined) => report?.attendance?.percentage?.total ?? 0;
  expect(percentage(total) / percentage(before.total)).toBeCloseTo(share, 1);
  expect(total?.registered?.total).toBe(registered);
});

it('follows a mark that a teacher takes while the report is open', async () => {
  const before = await sf4('2026-10');
  // The marks change directly in the table, without a request that could announce it, so the
  // second report has to notice the change by itself.
  school.server.db.run("UPDATE attendance_marks SET status = 'absent' WHERE date = '2026-10-05'");
  const after = await sf4('2026-10');
  const average = ({ total }: Sf4Report) => total?.attendance?.daily_average?.total ?? 0;
  expect(average(after)).toBeLessThan(average(before));
});

it('says how many class days the averages of a section leave out: those on which half of it has no mark', async () => {
  const { db } = school.server;
  // Reads both figures from one report, so that the count of days left out and the average belong
  // to the same state.
  const row = async () => {
    const found = (await sf4('2026-10')).rows.find(({ section }) => section === 'Sampaguita');
    return [found?.days_left_out, found?.attendance?.daily_average];
  };
  const section =
    "section_id = (SELECT id FROM sections WHERE section_name = 'Sampaguita' AND school_year_id = 2)";
  // Nobody has taken the roll yet today, which is no gap.
  expect((await row())[0]).toBe(0);
  db.run(`DELETE FROM attendance_marks WHERE date = '2026-10-05' AND ${section}`);
  const [days, average] = await row();
  // With its marks gone, 5 October is a class day in the past on which fewer than half of the
  // learners have one, so it is counted as left out.
  expect(days).toBe(1);
  // Three who checked in by themselves make no day of attendance.
  db.run(
    `INSERT INTO attendance_marks (learner_id, date, schedule_id, section_id, status, recorded_at)
     SELECT e.learner_id, '2026-10-05', MIN(c.id), e.section_id, 'present', '2026-10-05T08:00:00+08:00'
     FROM stays_now e JOIN schedule_entries c ON c.section_id = e.section_id AND c.day = 'Monday' AND c.term = 2
     WHERE e.${section} GROUP BY e.learner_id LIMIT 3`,
  );
  // Three learners are still fewer than half of the class. The day stays left out, and the average
  // must be the same as when the day had no marks at all.
  expect(await row()).toEqual([1, average]);
});

it('counts each arrival, departure and death once, also when the learner changes the class', async () => {
  const { db } = school.server;
  // Takes two girls who are still enrolled in the current year: one will change the class, the
  // other will die. Both being female, the figures by sex can be checked as well.
  const [mover, dead] = db.all<{ id: number; learner_id: number; section_id: number }>(
    `SELECT e.id, e.learner_id, e.section_id FROM enrollments e JOIN learners l ON l.id = e.learner_id
     JOIN sections s ON s.id = e.section_id
     WHERE e.exit_type IS NULL AND l.sex = 'Female' AND s.school_id = 1 AND s.school_year_id =
       (SELECT id FROM school_years WHERE is_current = 1) ORDER BY e.id LIMIT 2`,
  );
  const before = await sf4('2026-09');
  // The first stay says that the learner transferred in on 3 August and went to another section on
  // 11 September.
  db.run(
    `UPDATE enrollments SET enrollment_status = 'transferred_in', enrolled_on = '2026-08-03', is_active = 0,
       exit_type = 'moved_section', exit_date = '2026-09-11' WHERE id = ?`,
    [mover?.id ?? 0],
  );
  // The second stay begins the next day and carries the status "transferred_in" too. Counted stay
  // by stay, the learner would have arrived twice, in August and again in September.
  db.run(
    `INSERT INTO enrollments (learner_id, school_year_id, section_id, enrollment_status, enrolled_on)
     SELECT learner_id, school_year_id, (SELECT MAX(id) FROM sections WHERE school_id = 1 AND school_year_id = e.school_year_id),
       'transferred_in', '2026-09-12' FROM enrollments e WHERE id = ?`,
    [mover?.id ?? 0],
  );
  db.run(
    "UPDATE enrollments SET exit_type = 'dropped_out', exit_reason_code = 'b.3', exit_date = '2026-09-15' WHERE id = ?",
    [dead?.id ?? 0],
  );
  const after = await sf4('2026-09');
  // The one arrival belongs to August, so it stands under the months before, adds nothing in
  // September and leaves 1 at the end.
  expect(after.total?.transferred_in).toMatchObject({
    previous: { female: 1 },
    month: { total: 0 },
    end: { total: 1 },
  });
  // The dropout with reason b.3 on 15 September counts both among those who left and as a death,
  // each time once and in the month itself.
  expect(after.total?.nlpa).toMatchObject({ previous: { total: 0 }, month: { female: 1, male: 0 } });
  expect(after.mortality).toMatchObject({ previous: { total: 0 }, month: { total: 1 }, end: { total: 1 } });
  // One learner fewer is registered: the change of class takes nobody out of the school.
  expect(after.total?.registered?.total).toBe((before.total?.registered?.total ?? 0) - 1);
});

it('keeps a section that was closed in the months in which it had learners', async () => {
  const before = await sf4('2026-09');
  const { sections } = (await asPrincipal('GET', '/tavrel/attendance/options')).data;
  const closed = sections.find(({ name }: { name: string }) => name === 'Rosal');
  expect((await asPrincipal('DELETE', `/tavrel/sections/${closed.id}`)).status).toBe(200);
  // Closing the section in October must leave the September report exactly as it was. In November
  // the section had no learners any more, so its row is gone.
  expect((await sf4('2026-09')).rows).toEqual(before.rows);
  expect((await sf4('2026-11')).rows).toHaveLength(before.rows.length - 1);
});

it('is for those who answer for the whole school, and stays within the school year', async () => {
  // The status is checked with the name as its message, so that a failure says which of the three
  // was let in.
  for (const name of ['registrar', 'adviser', 'parent']) {
    const asked = (await school.signIn(name))('GET', '/tavrel/reports/sf4?month=2026-09');
    expect((await asked).status, name).toBe(403);
  }
  // A month after the end of the school year is not refused: the report comes back for the last
  // month of the year.
  const { month, school_year } = await sf4('2031-01');
  expect(month).toBe(school_year?.end_date?.slice(0, 7));
});

it('lists a new section from the month of its first learner on', async () => {
  const { db } = school.server;
  const added = { section_name: 'Ilang-Ilang', grade_level_id: 1 };
  const { id } = (await asPrincipal('POST', '/tavrel/sections', added)).data;
  const months = ['2026-09', '2026-10', '2026-11'];
  const listedIn = async () => {
    const reports = await Promise.all(months.map(sf4));
    return months.filter((_, at) => reports[at]?.rows.some(({ section }) => section === 'Ilang-Ilang'));
  };
  // A section without learners has no row in any month, even though it exists.
  expect(await listedIn()).toEqual([]);
  const [mate] = db.all<{ id: number }>(
    'SELECT learner_id AS id FROM stays_now WHERE school_year_id = 2 LIMIT 1',
  );
  // The learner joins on 7 October, so the section appears in October, though it was empty for the
  // first days, and stays in November. September remains without it.
  const move = { section_id: id, grade_level: null, enrollment_date: '2026-10-07' };
  expect((await asPrincipal('PUT', `/tavrel/students/${mate?.id}`, move)).status).toBe(200);
  expect(await listedIn()).toEqual(['2026-10', '2026-11']);
});

it('stays as handed in when somebody who was taken off a list comes to another class weeks later', async () => {
  const [section, next] = [13, 14];
  const [learner] = (await asPrincipal('GET', `/tavrel/sections/${section}/learners`)).data.roster;
  // Moves the clock to seven in the morning of the given day and signs the principal in again, so
  // that the later requests run with a session from that day.
  const goTo = async (day: string) => {
    school.server.clock.set(`${day}T07:00:00+08:00`);
    asPrincipal = await school.signIn('principal');
  };
  // Collects what was handed in for September: the rows and totals of School Form 4, and the
  // remarks on the School Form 2 of the class that the learner leaves.
  const handedIn = async () => {
    const { rows, total } = await sf4('2026-09');
    const path = `/tavrel/attendance/sf2?section_id=${section}&month=2026-09`;
    const { students } = (await asPrincipal('GET', path)).data;
    return { rows, total, remarks: students.map(({ remarks }: { remarks: string }) => remarks) };
  };
  // Without marks after September, nothing shows the learner in class in the month in which the
  // name is taken off the list.
  school.server.db.run("DELETE FROM attendance_marks WHERE date > '2026-09-30'");
  await goTo('2026-10-01');
  const { rows } = await handedIn();
  await asPrincipal('DELETE', `/tavrel/sections/${section}/learners/${learner.id}`);
  // Taken off on 1 October, the learner must still count in September, which was over by then.
  expect((await handedIn()).rows).toEqual(rows);
  await goTo('2026-11-16');
  // Read again on 16 November, just before the learner joins the other class. Whatever differs
  // afterwards is then due to that step and not to the weeks that passed.
  const before = await handedIn();
  const added = await asPrincipal('POST', `/tavrel/sections/${next}/learners`, { student_ids: [learner.id] });
  expect(added.status).toBe(200);
  expect(await handedIn()).toEqual(before);
});

describe('who came from another school', () => {
  const list = (section: number) => `/tavrel/sections/${section}/learners`;
  // The arrivals of the month itself for the whole school, without those of earlier months.
  const transferredIn = async (month: string) => (await sf4(month)).total?.transferred_in?.month?.total;
  // No enrolment date is given, so the day on the clock counts, and the arrival falls in October.
  const newcomer = {
    ...{ lrn: '108240990001', lastname: 'Bago', firstname: 'Ana', sex: 'Female', birthdate: '2013-09-01' },
    enrollment_status: 'transferred_in',
  };
  // Moves the clock to the end of March and overwrites the learner's status with "promoted". After
  // that the status no longer says that the learner came from another school, so the report has to
  // know it from elsewhere.
  const promote = async (id: number) => {
    school.server.clock.set('2027-03-30T09:05:00+08:00');
    asPrincipal = await school.signIn('principal');
    const reply = await asPrincipal('PUT', `/tavrel/students/${id}`, { enrollment_status: 'promoted' });
    expect(reply).toMatchObject({ status: 200, data: { enrollment_status: 'promoted' } });
  };
  // A section that is not found gives 0, which makes the requests that follow fail instead of
  // reaching some other class.
  const idOf = (name: string) =>
    school.server.db.get<{ id: number }>(
      'SELECT id FROM sections WHERE school_year_id = 2 AND section_name = ?',
      [name],
    )?.id ?? 0;

  // The same arrival is called "moved_in" in one section and "transferred_in" in the other. Both
  // have to count as a transfer in.
  it.each([
    ['Sampaguita', 'moved_in'],
    ['Narra', 'transferred_in'],
  ])('did so whatever becomes of the year, in %s', async (name, entry_type) => {
    const section = idOf(name);
    const { id } = (await asPrincipal('POST', `${list(section)}/manual`, newcomer)).data;
    expect(await transferredIn('2026-10')).toBe(1);
    await promote(id);
    expect(await transferredIn('2026-10')).toBe(1);
    const { roster, section: shown } = (await asPrincipal('GET', list(section))).data;
    // Builds the form from the roster with the client's own functions, as the page would show it,
    // and saves it unchanged below. Opening and saving the form must not lose the arrival.
    const form = movementOf(
      draftOf(
        roster.find((learner: { id: number }) => learner.id === id),
        shown,
      ),
    );
    expect(form.entry_type).toBe(entry_type);
    expect((await asPrincipal('PUT', `${list(section)}/${id}/attendance-scope`, form)).status).toBe(200);
    expect(await transferredIn('2026-10')).toBe(1);
  });

  it('has transferred in again after a transfer out, which Grade 7 calls "Moved in"', async () => {
    const section = idOf('Rosal');
    const [learner] = (await asPrincipal('GET', list(section))).data.roster;
    const save = (scope: Record<string, unknown>) =>
      asPrincipal('PUT', `${list(section)}/${learner.id}/attendance-scope`, scope);
    // The learner leaves on 5 October and is back on the 6th. The return is entered as "moved_in"
    // and must count as one transfer in for October, although the first entry of the year was a
    // regular one.
    const left = { attendance_end_date: '2026-10-05', exit_type: 'transferred_out' };
    await save({ attendance_start_date: '2026-06-01', entry_type: 'regular', ...left });
    const back = { attendance_start_date: '2026-10-06', entry_type: 'moved_in' };
    expect((await save(back)).status).toBe(200);
    expect(await transferredIn('2026-10')).toBe(1);
  });

  it('has transferred in again after a transfer out, and only once when the class changes', async () => {
    const [learner] = (await asPrincipal('GET', list(idOf('Narra')))).data.roster;
    const path = `/tavrel/students/${learner.id}`;
    school.server.db.run('DELETE FROM attendance_marks WHERE learner_id = ?', [learner.id]);
    const left = { attendance_end_date: '2026-08-14', exit_type: 'transferred_out' };
    const scope = { attendance_start_date: '2026-06-01', entry_type: 'regular', ...left };
    await asPrincipal('PUT', `${list(idOf('Narra'))}/${learner.id}/attendance-scope`, scope);
    // The return on 14 September is the one arrival to be counted; the learner had begun the year
    // as a regular one.
    const back = { enrollment_status: 'transferred_in', enrollment_date: '2026-09-14' };
    expect((await asPrincipal('PUT', path, back)).status).toBe(200);
    // The change of class on 7 October starts a new stay while the status is still
    // "transferred_in". It must not appear as another arrival in October.
    await asPrincipal('PUT', path, { section_id: idOf('Molave'), enrollment_date: '2026-10-07' });
    expect([await transferredIn('2026-09'), await transferredIn('2026-10')]).toEqual([1, 0]);
    await promote(learner.id);
    // Asked once more after the promotion, because the status that marked the learner as a
    // transferee has been overwritten by then.
    expect([await transferredIn('2026-09'), await transferredIn('2026-10')]).toEqual([1, 0]);
  });

  it('stays one when taken off the list before the first class, and put on another', async () => {
    const { id } = (await asPrincipal('POST', `${list(idOf('Sampaguita'))}/manual`, newcomer)).data;
    await asPrincipal('DELETE', `${list(idOf('Sampaguita'))}/${id}`);
    // Taken off before any class was attended, the learner counts nowhere for the moment, not even
    // as an arrival.
    expect(await transferredIn('2026-10')).toBe(0);
    // The request names just the learner's id, so that the learner came from another school must
    // be remembered from the entry that was removed.
    await asPrincipal('POST', list(idOf('Rosal')), { student_ids: [id] });
    expect(await transferredIn('2026-10')).toBe(1);
  });

  it('is none any more once that was corrected, though another class had them as one', async () => {
    const { id } = (await asPrincipal('POST', `${list(idOf('Sampaguita'))}/manual`, newcomer)).data;
    await asPrincipal('PUT', `/tavrel/students/${id}`, { section_id: idOf('Rosal') });
    // The correction is made in the second class, while the stay in the first one began as a
    // transfer in. When the learner is later taken off and added again, the corrected status has
    // to win over that older stay.
    await asPrincipal('PUT', `/tavrel/students/${id}`, { enrollment_status: 'enrolled' });
    await asPrincipal('DELETE', `${list(idOf('Rosal'))}/${id}`);
    await asPrincipal('POST', list(idOf('Rosal')), { student_ids: [id] });
    expect(await transferredIn('2026-10')).toBe(0);
  });

  it('stays one when taken off the list by mistake, and is no late enrollee', async () => {
    const section = idOf('Sampaguita');
    const { id } = (await asPrincipal('POST', `${list(section)}/manual`, newcomer)).data;
    // The mark on 6 October shows that the learner was in class that day, unlike in the test
    // above, where the name is removed before any attendance.
    const day = { section_id: section, date: '2026-10-06', student_ids: [id], pattern: 'day' };
    await asPrincipal('PUT', '/tavrel/attendance/day-pattern', day);
    // The learner is taken off and put back a day after the arrival, so a wrong date would show as
    // 7 October.
    school.server.clock.set('2026-10-07T09:05:00+08:00');
    await asPrincipal('DELETE', `${list(section)}/${id}`);
    await asPrincipal('POST', list(section), { student_ids: [id] });
    expect(await transferredIn('2026-10')).toBe(1);
    const { data } = await asPrincipal('GET', `/tavrel/attendance/sf2?section_id=${section}&month=2026-10`);
    // Coming back onto the list in October must not be read as a late enrollment, and the remark
    // has to keep the day of the first arrival, the 6th.
    expect(data.late_enrollment.total).toBe(0);
    expect(data.students.find((learner: { id: number }) => learner.id === id).remarks).toBe(
      'Transferred in Oct 6',
    );
  });
});
