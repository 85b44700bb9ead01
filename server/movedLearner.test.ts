/*
 * Moves a learner between sections within the school year and checks what attendance, grades,
 * forms and certificates then say in either class. `beforeEach` opens a fresh school, signs in the
 * principal and the registrar and sets the learner's marks to present, so that each test adds just
 * the absences it needs. `enterMove` sends the move as the registrar would, while `move` also
 * exchanges the attendance marks from that day on, without which the server refuses a day that the
 * learner has already spent in the former class. What the classes show is read back through the
 * API, mostly with `sf2` and `card`, and grades are often followed through Science, whose class
 * record `loadIn` finds.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { ReportAttendanceMonth, ReportSubject } from '../src/forms/report-cards/api.ts';
import { openTestSchool, type Send } from './testSchool.ts';

/** What becomes of the records of a learner who changes sections within the school year. It is 6 October. */
let school: ReturnType<typeof openTestSchool>;
let asPrincipal: Send;
let asRegistrar: Send;
/**
 * Some tests put another learner here. The helpers read it at each call and then work for that
 * one.
 */
let learner: number;
let sections: Record<'Sampaguita' | 'Rosal' | 'Narra', number>;
type SectionName = keyof typeof sections;
const classes = ['Sampaguita', 'Rosal', 'Narra'] as const;

beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
  asRegistrar = await school.signIn('registrar');
  const rows = school.server.db.all<{ name: string; id: number }>(
    'SELECT section_name AS name, id FROM sections WHERE school_year_id = 2',
  );
  // Holds the sections of the year by name. The cast promises the three names that the tests use.
  sections = Object.fromEntries(rows.map(({ name, id }) => [name, id])) as typeof sections;
  learner = idOf('learner');
  // The sample marks may contain absences. With all of them present, an expected count such as [0,
  // 1, 0, 2, 0] depends on the test alone.
  school.server.db.run(
    "UPDATE attendance_marks SET status = 'present', remarks = NULL WHERE learner_id = ?",
    [learner],
  );
});
afterEach(() => school.server.close());

const idOf = (username: string) =>
  school.server.db.get<{ id: number }>('SELECT student_id AS id FROM users WHERE username = ?', [username])
    ?.id ?? 0;

/** The class record of Science in a section. */
const loadIn = (name: SectionName) =>
  school.server.db.get<{ id: number }>(
    `SELECT l.id FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id WHERE l.section_id = ? AND b.code = 'SCI7'`,
    [sections[name]],
  )?.id ?? 0;

/**
 * Sends the request alone and leaves the marks as they are, so that tests can also see it refused.
 */
const enterMove = (name: SectionName, enrollment_date: string) =>
  asRegistrar('PUT', `/tavrel/students/${learner}`, {
    section_id: sections[name],
    enrollment_date,
    grade_level: null,
  });

/** From that day on the learner has the marks of the new class, and none of the former one. */
async function move(name: SectionName, from: string) {
  const { db } = school.server;
  // Has to come before the request, which is refused as long as the learner has marks in the
  // former class on that day or later.
  db.run('DELETE FROM attendance_marks WHERE learner_id = ? AND date >= ?', [learner, from]);
  expect(await enterMove(name, from)).toMatchObject({ status: 200 });
  // The learner gets a mark for whatever day and period somebody in the new section has one.
  // Grouping makes one row out of those of the whole class. If the section has no marks from that
  // day on, none are added, as with a move that lies ahead.
  db.run(
    `INSERT INTO attendance_marks (learner_id, date, schedule_id, section_id, status, recorded_at)
     SELECT :learner, date, schedule_id, section_id, 'present', min(recorded_at) FROM attendance_marks
     WHERE section_id = :section AND date >= :from GROUP BY date, schedule_id`,
    { learner, section: sections[name], from },
  );
}

/**
 * Changes marks that exist, in all periods of the day. On a day without marks it does nothing, and
 * a later `move` from that day or an earlier one would replace them.
 */
const absent = (date: string, remarks: string | null = null) =>
  school.server.db.run(
    "UPDATE attendance_marks SET status = 'absent', remarks = ? WHERE learner_id = ? AND date = ?",
    [remarks, learner, date],
  );

const months = ['2026-06', '2026-07', '2026-08', '2026-09', '2026-10'];
/**
 * `row` is the learner's line in the form, and undefined when the form doesn't list them. `send`
 * lets a test read it with another account.
 */
const sf2 = async (name: SectionName, month: string, send = asPrincipal) => {
  const { data } = await send('GET', `/tavrel/attendance/sf2?section_id=${sections[name]}&month=${month}`);
  return { ...data, row: data.students.find(({ id }: { id: number }) => id === learner) };
};
const card = async (name: SectionName) =>
  (await asPrincipal('GET', `/tavrel/reports/sf9?section_id=${sections[name]}&student_id=${learner}`)).data;

/**
 * The moves of each case in their order. In the last case the learner ends in the section where
 * they began, which then has two stays of theirs with another class in between.
 */
const ways: [string, [SectionName, string][]][] = [
  ['once', [['Rosal', '2026-09-16']]],
  [
    'twice',
    [
      ['Rosal', '2026-09-08'],
      ['Narra', '2026-09-22'],
    ],
  ],
  [
    'and comes back within the month',
    [
      ['Rosal', '2026-09-08'],
      ['Sampaguita', '2026-09-22'],
    ],
  ],
];

describe.each(ways)('a learner who moves %s', (_way, moves) => {
  // The section in which the learner ends up. The default satisfies the types, as each case has a
  // move.
  const [last] = moves.at(-1) ?? ['Sampaguita' as const];

  it('has every day in one class, and all of them on the report card', async () => {
    const before = (await card('Sampaguita')).attendance as ReportAttendanceMonth[];
    // Adds up who is registered at the end of September in the three classes. A move may shift the
    // learner from one to another, but the sum has to stay: one more would mean that two classes
    // count them, one less that none does.
    const registered = async () => {
      const all = await Promise.all(classes.map((name) => sf2(name, '2026-09')));
      return all.reduce(
        (sum, { enrollment_summary }) => sum + enrollment_summary.registered_month_end.total,
        0,
      );
    };
    const inSeptember = await registered();
    // One after the other, as each move ends the stay that the one before has begun.
    for (const [name, on] of moves) await move(name, on);
    // Marked after the moves, which would otherwise put present marks in place of those in
    // September. In each of the three cases Sep 10 and Sep 29 fall in different classes, so the
    // two absences in September have to be brought together.
    absent('2026-07-01');
    absent('2026-09-10');
    absent('2026-09-29');

    const attendance = (await card(last)).attendance as ReportAttendanceMonth[];
    expect(attendance.map(({ month, school_days }) => [month, school_days])).toEqual(
      before.map(({ month, school_days }) => [month, school_days]),
    );
    // June to October: one day in July, two in September.
    expect(attendance.map(({ absent: days }) => days)).toEqual([0, 1, 0, 2, 0]);

    const days: string[] = [];
    for (const name of classes) {
      // Asks each class for each month, fifteen forms in all. `row?.` passes over those in which
      // the learner isn't listed.
      for (const month of months) days.push(...Object.keys((await sf2(name, month)).row?.days ?? {}));
    }
    // A set that is smaller than the list would mean a day that two classes show. The comparison
    // with the report card below finds a day that neither shows.
    expect(new Set(days).size).toBe(days.length);
    const recorded = attendance.reduce(
      (sum, { present, absent: away }) => sum + (present ?? 0) + (away ?? 0),
      0,
    );
    expect(days.length).toBe(recorded);
    expect(await registered()).toBe(inSeptember);
  });

  it('finds all months in the own history', async () => {
    const asLearner = await school.signIn('learner');
    const path = `/tavrel/attendance/students/${learner}/history?month=2026-07`;
    // The path asks for July, yet the summary has to list the other months too.
    const daysByMonth = async () =>
      (await asLearner('GET', path)).data.monthly_summary.map(
        ({ month, days }: { month: string; days: number }) => [month, days],
      );
    const september = async () => {
      // Asked of the section in which the learner ends up, and still expected to bring the whole
      // month, with the days spent in the former classes.
      const range = `/tavrel/attendance/range?section_id=${sections[last]}&start=2026-09-01&end=2026-09-30`;
      return (await asLearner('GET', range)).data.students[0].records.length;
    };
    const before = await daysByMonth();
    for (const [name, on] of moves) await move(name, on);
    expect(await daysByMonth()).toEqual(before);
    expect(before).toContainEqual(['2026-09', await september()]);
    const day = `/tavrel/attendance/daily?section_id=${sections[last]}&date=2026-09-02`;
    // Sep 2 lies before the first move in each case, so the answer is about Sampaguita although
    // the request may name another section.
    expect((await asLearner('GET', day)).data).toMatchObject({
      section: { id: sections.Sampaguita },
      students: [{ id: learner, status: 'present' }],
    });
    for (const month of months) {
      // Read with the learner's own account, the form of the present class counts the days in
      // former ones as well. Read by the principal, as in the test above, each class has its own
      // days alone.
      const { row } = await sf2(last, month, asLearner);
      expect([month, row.days_recorded]).toEqual(before.find(([name]: [string]) => name === month));
    }
  });
});

it('leaves a learner who moves next week in the former class until then', async () => {
  // The first day in Rosal is six days ahead of today, so the learner is on two lists, one of them
  // for later.
  await asRegistrar('PUT', `/tavrel/students/${learner}`, {
    section_id: sections.Rosal,
    enrollment_date: '2026-10-12',
  });
  const day = { section_id: sections.Sampaguita, date: '2026-10-06' };
  // Today's absence is entered for Sampaguita, which has to accept it because the learner still
  // belongs there.
  const sent = { ...day, pattern: 'absent', student_ids: [learner] };
  expect((await asPrincipal('PUT', '/tavrel/attendance/day-pattern', sent)).status).toBe(200);
  expect((await sf2('Sampaguita', '2026-10')).row.days['2026-10-06']).toBe('absent');
  // Rosal lists the learner already, but without a day.
  expect((await sf2('Rosal', '2026-10')).row.days).toEqual({});
  const ofBeadle = await (await school.signIn('beadle'))(
    'GET',
    `/tavrel/attendance/daily?section_id=${sections.Sampaguita}`,
  );
  expect(ofBeadle.data.students).toContainEqual(
    expect.objectContaining({ id: learner, next_class_on: null }),
  );

  // Another class takes the learner sooner.
  await move('Narra', '2026-10-06');
  // The stay in Sampaguita now ends on Oct 5, so Oct 6 is the first day that its form leaves out.
  // The move to Rosal, planned for Oct 12, is dropped altogether, as the next line checks.
  expect((await sf2('Sampaguita', '2026-10')).row.excluded_dates[0]).toBe('2026-10-06');
  expect((await sf2('Rosal', '2026-10')).row).toBeUndefined();
});

it('names the move in School Form 2 of both classes, and enrolls nobody late', async () => {
  // Taken before the move, to show that the learner isn't added to those who enrolled late.
  const late = (await sf2('Rosal', '2026-09')).late_enrollment.total;
  await move('Rosal', '2026-09-16');
  const to = await sf2('Rosal', '2026-09');
  expect(to.row).toMatchObject({
    remarks: 'Moved in from Sampaguita Sep 16',
    late_enrollment_remark: 'Moved in from Sampaguita Sep 16',
  });
  expect(to.late_enrollment.total).toBe(late);
  // The last day in the former class is the one before the first in the new: in Rosal from Sep 16,
  // so out of Sampaguita on Sep 15.
  expect((await sf2('Sampaguita', '2026-09')).row.remarks).toBe('Moved out to Rosal Sep 15');
});

it('shows each class to those who may open it, and reasons of absence as there', async () => {
  absent('2026-09-01', 'b.1 Illness');
  await move('Rosal', '2026-09-16');
  // Has to follow the move, which creates the mark of Sep 29. The one of Sep 1 lies before it and
  // stays as it was entered.
  absent('2026-09-29', 'a.4 Family problems');
  const told = async (who: string) => {
    const path = `/tavrel/attendance/students/${learner}/history?month=2026-09`;
    const { records } = (await (await school.signIn(who))('GET', path)).data;
    const of = (date: string) =>
      records.find((record: { date: string }) => record.date === date) as { remarks: string } | undefined;
    // The two ways of getting nothing differ: undefined means that the day isn't among the records
    // this account sees, null that the day is there without its reason.
    return [of('2026-09-01')?.remarks, of('2026-09-29')?.remarks];
  };
  expect(await told('learner')).toEqual(['b.1 Illness', 'a.4 Family problems']);
  expect(await told('principal')).toEqual(['b.1 Illness', 'a.4 Family problems']);
  // The former adviser has the former days; a subject teacher of both classes has no reasons.
  expect(await told('adviser')).toEqual(['b.1 Illness', undefined]);
  expect(await told('teacher')).toEqual([null, null]);
});

// The second one is the Saturday after the last class day.
it.each(['2026-09-16', '2026-09-12'])(
  'keeps the grades of the term that ended in the former class, for who moves on %s',
  async (from) => {
    // The grades are keyed by the number of the term. Sorting keeps the order of the subjects on
    // the two cards out of the comparison.
    const gradesOf = async (name: SectionName) =>
      ((await card(name)).subjects as ReportSubject[]).map(({ code, grades }) => [code, grades?.[1]]).sort();
    // Gives the grade of term 1 as the record of the given period shows it, or undefined when the
    // learner isn't in that record.
    const recordOf = async (name: SectionName, period: number) => {
      const load = school.server.db.get<{ id: number }>(
        `SELECT l.id FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id
         WHERE l.section_id = ? AND b.code = 'SCI7'`,
        [sections[name]],
      );
      const { data } = await asPrincipal('GET', `/tavrel/class-records/${load?.id}?period=${period}`);
      return data.students.find(({ id }: { id: number }) => id === learner)?.term_grades[1];
    };
    // Adds up the grades of term 1 that are not final, over the classes on the principal's start
    // page. A move that made a class wait for a grade which is already released would raise the
    // sum.
    const waiting = async () => {
      const { scoped_loads } = (await asPrincipal('GET', '/tavrel/dashboard')).data;
      const first = scoped_loads.filter(({ period }: { period: number }) => period === 1);
      return first.reduce(
        (sum: number, { grade_status }: { grade_status: { not_final: number } }) =>
          sum + grade_status.not_final,
        0,
      );
    };
    const waitingBefore = await waiting();
    const before = await gradesOf('Sampaguita');
    const science = await recordOf('Sampaguita', 1);
    // Without a grade here, the comparisons below could hold because both sides are undefined.
    expect(science).toBeGreaterThan(0);
    await move('Rosal', from);
    expect(await gradesOf('Rosal')).toEqual(before);
    // Rosal shows in its record of term 2 the grade that Sampaguita gave for term 1.
    expect(await recordOf('Rosal', 2)).toBe(science);
    expect(await recordOf('Sampaguita', 1)).toBe(science);
    // Sampaguita keeps the learner in the record of the term they finished there, but not in that
    // of the next one.
    expect(await recordOf('Sampaguita', 2)).toBeUndefined();
    // A score in an assessment of the new class, as subsections share them, doesn't replace the released grade.
    school.server.db.run(
      `INSERT INTO grade_scores (item_id, learner_id, score, recorded_at)
       SELECT i.id, ?, 1, '2026-09-16' FROM grade_items i JOIN teaching_loads l ON l.id = i.load_id
       WHERE l.section_id = ? AND i.period = 1`,
      [learner, sections.Rosal],
    );
    expect(await recordOf('Rosal', 2)).toBe(science);
    expect(await waiting()).toBe(waitingBefore);
  },
);

it('leaves a released grade where it is when the day of the move is closed afterwards', async () => {
  const { db } = school.server;
  const asTeacher = await school.signIn('teacher');
  const finalize = (name: SectionName, finalized: boolean) =>
    asTeacher('PUT', `/tavrel/class-records/${loadIn(name)}/finalization`, { period: 1, finalized });
  // `completed` shows for how many subjects the register has a grade of the term, `average_grade`
  // what it makes of them.
  const honors = async () => {
    const { items } = (await asPrincipal('GET', '/tavrel/certificates/honors?period=1')).data;
    const { completed, average_grade } = items.find(({ id }: { id: number }) => id === learner);
    return { completed, average_grade };
  };
  // Takes back what Sampaguita has released in its subjects, so that Science, released below, is
  // the one subject completed.
  db.run(
    'DELETE FROM finalized_terms WHERE load_id IN (SELECT id FROM teaching_loads WHERE section_id = ?)',
    [sections.Sampaguita],
  );
  // Sep 11 is the last class day of the term, and here also the learner's first day in Rosal.
  await move('Rosal', '2026-09-11');
  // Reopened and finalized again, so that Rosal releases the term with the learner on its list,
  // and before Sampaguita does.
  await finalize('Rosal', false);
  await finalize('Rosal', true);
  await finalize('Sampaguita', true);
  const released = await honors();
  expect(released.completed).toBe(1);
  // With Sep 11 closed, the learner has no class day of the term left in Rosal. Judged anew by the
  // calendar, the term would belong to Sampaguita, and the released grade would have to change
  // places.
  db.run(
    `INSERT INTO calendar_events (school_id, school_year_id, event_date, title, event_type, class_session)
     VALUES (1, 2, '2026-09-11', 'Classes suspended', 'no_class', 'none')`,
  );
  expect(await honors()).toEqual(released);
  // Releasing once more after the calendar has changed must not move the grade either.
  await finalize('Rosal', false);
  await finalize('Rosal', true);
  expect(await honors()).toEqual(released);
});

it.each(['has the term, too', 'was opened later'])(
  'tells the family and the present adviser of a grade that the former class corrects, where they can open it: the new one %s',
  async (kind) => {
    const { db } = school.server;
    // Shifts Rosal's lessons and assessments to term 2, so that it has no first term in which the
    // corrected grade could be shown.
    if (kind === 'was opened later') {
      db.run('UPDATE schedule_entries SET term = 2 WHERE section_id = ?', [sections.Rosal]);
      db.run(
        'UPDATE grade_items SET period = 2 WHERE load_id IN (SELECT id FROM teaching_loads WHERE section_id = ?)',
        [sections.Rosal],
      );
    }
    await move('Rosal', '2026-09-16');
    // Makes the account the adviser of the section that the learner is in now, so that it is the
    // present adviser who is told.
    db.run(
      "UPDATE users SET teacher_id = (SELECT adviser_id FROM sections WHERE id = ?) WHERE username = 'adviser'",
      [sections.Rosal],
    );
    const load = db.get<{ id: number }>(
      `SELECT l.id FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id
       WHERE l.section_id = ? AND b.code = 'SCI7'`,
      [sections.Sampaguita],
    );
    // Somebody was entered as the new class's teacher by mistake.
    db.run(
      `INSERT INTO teaching_loads (section_id, subject_id, teacher_id)
       SELECT ?, subject_id, (SELECT MAX(id) FROM teachers) FROM teaching_loads WHERE id = ?`,
      [sections.Rosal, load?.id ?? 0],
    );
    const asTeacher = await school.signIn('teacher');
    const finalize = (finalized: boolean) =>
      asTeacher('PUT', `/tavrel/class-records/${load?.id}/finalization`, { period: 1, finalized });
    // Reopening, changing the scores and releasing again is what makes the grade a corrected one.
    await finalize(false);
    db.run('UPDATE grade_scores SET score = 1 WHERE learner_id = ?', [learner]);
    expect((await finalize(true)).status).toBe(200);
    // The released grades are kept as JSON, keyed by the learner's id. This reads the new value,
    // against which the three accounts are checked.
    const corrected = db.get<{ grade: number }>(
      "SELECT grades ->> ('$.' || ?) AS grade FROM finalized_terms WHERE load_id = ? AND period = 1",
      [learner, load?.id ?? 0],
    )?.grade;
    // For each of the three, the link in the notice has to lead to a record which that account can
    // open and which shows the corrected grade.
    for (const username of ['learner', 'parent', 'adviser']) {
      const [notice] = db.all<{ path: string }>(
        `SELECT n.path FROM notifications n JOIN users u ON u.id = n.user_id
         WHERE u.username = ? AND n.title LIKE '%corrected'`,
        [username],
      );
      // Takes class and term from the link. Without a notice both are undefined, and the checks
      // below fail.
      const [, id, period] = notice?.path.match(/load=(\d+)&period=(\d)/) ?? [];
      const path = `/tavrel/class-records/${id}?period=${period}`;
      const { data } = await (await school.signIn(username))('GET', path);
      const own = data.students.find((one: { id: number }) => one.id === learner);
      // The term in the link is text and the one in the answer a number, hence `String`. The
      // account's name is compared as well, so that a failure tells whose notice it was.
      expect([username, String(data.period.number), own.term_grades[1]]).toEqual([
        username,
        period,
        corrected,
      ]);
    }
  },
);

it('shows a family the released grade of the former class while the new one works on its own', async () => {
  const { db } = school.server;
  const asLearner = await school.signIn('learner');
  // Goes by the learner's own list of classes, so before the move it opens Sampaguita's record and
  // afterwards the one that the list then leads to.
  const science = async () => {
    const { data } = await asLearner('GET', '/tavrel/loads');
    const load = data.data.find(({ subject }: { subject: { code: string } }) => subject.code === 'SCI7');
    return (await asLearner('GET', `/tavrel/class-records/${load.id}?period=1`)).data;
  };
  const statusInRosal = async () => {
    const { scoped_loads } = (await asPrincipal('GET', '/tavrel/dashboard')).data;
    type Load = {
      period: number;
      section: { name: string };
      subject: { code: string };
      grade_status: object;
    };
    return scoped_loads.find(
      ({ period, section, subject }: Load) =>
        period === 1 && section.name === 'Rosal' && subject.code === 'SCI7',
    ).grade_status;
  };
  const before = (await science()).students[0].term_grades;
  expect(before[1]).toBeGreaterThan(0);
  // Rosal hasn't released anything of its own. What the learner sees there for term 1 can then
  // come from Sampaguita alone.
  db.run(
    'DELETE FROM finalized_terms WHERE load_id IN (SELECT id FROM teaching_loads WHERE section_id = ?)',
    [sections.Rosal],
  );
  const waiting = await statusInRosal();
  await move('Rosal', '2026-09-16');
  // The newcomer brings one final grade and nothing to wait for. The other counts have to stay as
  // they were without them.
  expect(await statusInRosal()).toEqual({ ...waiting, finalized: 1 });
  const { finalized_periods, students } = await science();
  // The two fields tell apart who released: no term in this class, but term 1 for this learner
  // elsewhere.
  expect(finalized_periods).toEqual([]);
  expect(students[0]).toMatchObject({ term_grades: before, finalized_elsewhere: [1] });
  const { subjects } = (await asLearner('GET', '/tavrel/dashboard')).data.student_overview;
  const ofScience = subjects.find(({ name }: { name: string }) => name === 'Science 7');
  expect(ofScience.finalized_grades).toMatchObject([{ period: 1, grade: before[1] }]);
});

it('waits for the grade of the former class, whatever the new one had kept of the learner before', async () => {
  const { db } = school.server;
  const asTeacher = await school.signIn('teacher');
  const finalize = (name: SectionName, finalized: boolean) =>
    asTeacher('PUT', `/tavrel/class-records/${loadIn(name)}/finalization`, { period: 1, finalized });
  // Reads directly from the table what a class has released of the learner: the grade, and 1 or 0
  // for whether scores brought from another class are kept with it.
  const released = (name: SectionName) =>
    db.get<{ grade: number | null; scores: number | null }>(
      `SELECT grades ->> ('$.' || :learner) AS grade, brought_scores -> ('$.' || :learner) IS NOT NULL AS scores
       FROM finalized_terms WHERE load_id = :load AND period = 1`,
      { learner, load: loadIn(name) },
    );
  // Takes the grade from two places, the class record as the learner sees it and the report card,
  // as both have to agree.
  const read = async () => {
    const path = `/tavrel/class-records/${loadIn('Rosal')}?period=1`;
    const { students } = (await (await school.signIn('learner'))('GET', path)).data;
    const { term_grades, awaited_elsewhere, brought_scores } = students[0];
    const own = ((await card('Rosal')).subjects as ReportSubject[]).find(({ code }) => code === 'SCI7');
    return { grades: [term_grades[1], own?.grades?.[1]], awaited_elsewhere, brought_scores };
  };
  const grade = released('Sampaguita')?.grade;
  // After a few days there in August, the other class released a grade from the scores of this one.
  const scores = db.all(
    `SELECT i.id, component, exam_type, title, date_given, 10 AS highest_possible_score, 10 AS score, 'Sampaguita' AS section_name
     FROM grade_items i WHERE load_id = ? AND period = 1`,
    [loadIn('Sampaguita')],
  );
  // The grade of 100 is a leftover that must not come up: if it is seen below, Rosal's old copy
  // was taken for the grade of the term.
  db.run('UPDATE finalized_terms SET grades = ?, brought_scores = ? WHERE load_id = ? AND period = 1', [
    JSON.stringify({ [learner]: 100 }),
    JSON.stringify({ [learner]: scores }),
    loadIn('Rosal'),
  ]);
  await move('Rosal', '2026-09-16');
  // While Sampaguita has the term open, there is no grade at all. The learner is told that it is
  // awaited elsewhere, and not shown the 100.
  await finalize('Sampaguita', false);
  expect(await read()).toEqual({
    grades: [undefined, undefined],
    awaited_elsewhere: [1],
    brought_scores: [],
  });
  await finalize('Sampaguita', true);
  expect(await read()).toEqual({ grades: [grade, grade], awaited_elsewhere: [], brought_scores: [] });

  await finalize('Rosal', false);
  // The learner isn't reported as ungraded in Rosal, because the grade is Sampaguita's to give.
  expect((await finalize('Rosal', true)).data.ungraded_learners).toEqual([]);
  // Releasing anew clears the old entry: neither the 100 nor the scores brought along are kept.
  expect(released('Rosal')).toEqual({ grade: null, scores: 0 });

  // What its teacher enters for that term stays there.
  await finalize('Rosal', false);
  // Zeros in Rosal's assessments would show at once if the grade of the term were worked out
  // there.
  db.run(
    `INSERT INTO grade_scores (item_id, learner_id, score, recorded_at)
     SELECT id, ?, 0, '' FROM grade_items WHERE load_id = ? AND period = 1 AND source_type = 'manual'`,
    [learner, loadIn('Rosal')],
  );
  await finalize('Sampaguita', false);
  await finalize('Sampaguita', true);
  expect((await read()).grades).toEqual([grade, grade]);
});

it('takes the score of an assessment that both classes share until the one that grades the term has released it', async () => {
  const { db } = school.server;
  // With the same base name the two sections are subsections of one, which can share assessments.
  db.run("UPDATE sections SET base_name = 'Sampaguita' WHERE id = ?", [sections.Rosal]);
  const item = db.get<{ id: number }>(
    "SELECT id FROM grade_items WHERE load_id = ? AND period = 1 AND source_type = 'manual'",
    [loadIn('Sampaguita')],
  );
  // The assessment is also made one for groups, with the learner in a group, so that the case of a
  // score for a whole group can be looked at below.
  db.run(
    `UPDATE grade_items SET item_scope = 'shared', assignment_mode = 'group', assignment_groups = ? WHERE id = ?`,
    [JSON.stringify([{ id: 'a', name: 'A', student_ids: [learner] }]), item?.id ?? 0],
  );
  // A shared assessment has a row in each class under the same id. A score for that id therefore
  // belongs to both.
  db.run(
    `INSERT INTO grade_items (id, load_id, period, component, item_scope, title, highest_possible_score, assignment_groups, recorded_at)
     SELECT id, ?, period, component, item_scope, title, highest_possible_score, assignment_groups, '' FROM grade_items WHERE id = ?`,
    [loadIn('Rosal'), item?.id ?? 0],
  );
  await move('Rosal', '2026-09-16');
  const asTeacher = await school.signIn('teacher');
  const finalize = (name: SectionName, finalized: boolean) =>
    asTeacher('PUT', `/tavrel/class-records/${loadIn(name)}/finalization`, { period: 1, finalized });
  const enter = async (name: SectionName, score: number) => {
    const scores = [{ student_id: learner, grade_item_id: item?.id, score }];
    const path = `/tavrel/class-records/${loadIn(name)}/scores`;
    return (await asTeacher('PUT', path, { period: 1, scores })).status;
  };
  await finalize('Rosal', false);
  // Sampaguita grades the term for this learner and has released it, so Rosal can't change the
  // score although its own record is open.
  expect(await enter('Rosal', 1)).toBe(422);
  // Nor is it sent when the rest of the group gets a score.
  const path = `/tavrel/class-records/${loadIn('Rosal')}?period=1`;
  // Tells a teacher who scores in Rosal that this learner's score is settled and has to be left
  // out.
  const isReleased = async () =>
    (await asTeacher('GET', path)).data.section_roster.find(({ id }: { id: number }) => id === learner)
      .is_released;
  expect(await isReleased()).toBe(true);
  await finalize('Rosal', true);
  await finalize('Sampaguita', false);
  // The same assessment takes a score again as soon as the class that grades the term is reopened,
  // even with Rosal finalized meanwhile.
  expect(await enter('Sampaguita', 2)).toBe(200);

  await finalize('Sampaguita', true);
  await finalize('Rosal', false);
  const colleague = db.run(
    "INSERT INTO teachers (school_id, firstname, lastname) VALUES (1, 'Liza', 'Abueva')",
  ).id;
  // From here on the two classes are with different teachers. That changes nothing: the score
  // stays settled.
  db.run('UPDATE schedule_entries SET teacher_id = ? WHERE section_id = ?', [colleague, sections.Sampaguita]);
  expect(await isReleased()).toBe(true);
  // Work that the colleague's class doesn't have is scored here as ever.
  db.run('DELETE FROM grade_items WHERE load_id = ? AND id = ?', [loadIn('Sampaguita'), item?.id ?? 0]);
  // Without its row in Sampaguita the assessment is Rosal's own, and the grade released there has
  // no hold on it.
  expect(await isReleased()).toBe(false);
});

it('keeps a released grade whatever the wrong class makes of shared scores, and names whose grade is not released', async () => {
  const { db } = school.server;
  // Both ids are looked up first, as the statements below change the assessments that belong to
  // them.
  const [former, present] = [loadIn('Sampaguita'), loadIn('Rosal')];
  db.run("UPDATE sections SET base_name = 'Sampaguita' WHERE id = ?", [sections.Rosal]);
  db.run("UPDATE grade_items SET item_scope = 'shared' WHERE load_id = ? AND period = 1", [former]);
  // Rosal's assessments of the term are replaced by Sampaguita's, under the same ids. Any score
  // that Rosal changes is then one on which Sampaguita's grade was built.
  db.run('DELETE FROM grade_items WHERE load_id = ? AND period = 1', [present]);
  db.run(
    `INSERT INTO grade_items (id, load_id, period, component, item_scope, exam_type, title, highest_possible_score, recorded_at)
     SELECT id, ?, period, component, item_scope, exam_type, title, highest_possible_score, '' FROM grade_items
     WHERE load_id = ? AND period = 1`,
    [present, former],
  );
  const science = async (name: SectionName) =>
    (await card(name)).subjects.find(({ code }: ReportSubject) => code === 'SCI7');
  const before = (await science('Sampaguita')).grades[1];
  // Makes sure that the grade is there. Otherwise the checks for the same value could compare
  // undefined with undefined.
  expect(before).toEqual(expect.any(Number));
  // Sep 8 lies within term 1, so the learner finishes it in Rosal and that class becomes the one
  // to grade it.
  await move('Rosal', '2026-09-08');
  const asTeacher = await school.signIn('teacher');
  const path = `/tavrel/class-records/${present}`;
  const isUngraded = async () =>
    (await asTeacher('GET', `${path}?period=1`)).data.ungraded_learners.some(
      ({ id }: { id: number }) => id === learner,
    );
  const finalize = (finalized: boolean) => asTeacher('PUT', `${path}/finalization`, { period: 1, finalized });
  // Rosal had released the term before the learner came, so it names them as ungraded. The report
  // card goes on showing Sampaguita's grade meanwhile.
  expect([await isUngraded(), (await science('Rosal')).grades[1]]).toEqual([true, before]);
  await finalize(false);
  await finalize(true);
  // Once Rosal has released the term with the learner on its list, nobody is missing. With the
  // same scores the grade is the same.
  expect([await isUngraded(), (await science('Rosal')).grades[1]]).toEqual([false, before]);

  // The move was a mistake, and the wrong class has changed a score meanwhile.
  await finalize(false);
  // Any assessment will do, as they are all shared by now.
  const [item] = (await asTeacher('GET', `${path}?period=1`)).data.items;
  const scores = [{ student_id: learner, grade_item_id: item.id, score: 0 }];
  expect(await asTeacher('PUT', `${path}/scores`, { period: 1, scores })).toMatchObject({ status: 200 });
  await move('Sampaguita', '2026-09-08');
  // The zero counts in Sampaguita too, but its released grade must stand. The parts from which it
  // could be added up are null, since they no longer lead to it.
  const { grades, period_summaries } = await science('Sampaguita');
  expect(grades[1]).toBe(before);
  // Nobody can add them up to another grade.
  expect(period_summaries[1]).toMatchObject({
    term_grade: before,
    written_work_ws: null,
    initial_grade: null,
  });
});

it('keeps the grade of who was entered in another class by mistake while the own one released the term', async () => {
  const asTeacher = await school.signIn('teacher');
  const finalize = (finalized: boolean) =>
    asTeacher('PUT', `/tavrel/class-records/${loadIn('Sampaguita')}/finalization`, { period: 1, finalized });
  const grades = async () =>
    (await card('Sampaguita')).subjects.map(({ code, grades }: ReportSubject) => [code, grades?.[1]]);
  const before = await grades();
  await finalize(false);
  // The order matters: the learner is moved while Sampaguita has the term open, is on Rosal's list
  // when Sampaguita releases it, and comes back afterwards. The grades must be there again
  // although that release was made without them.
  await move('Rosal', '2026-09-08');
  await finalize(true);
  await move('Sampaguita', '2026-09-08');
  expect(await grades()).toEqual(before);
});

it("keeps on the learner's start page what only the former class has taught", async () => {
  const asLearner = await school.signIn('learner');
  const science = async () => {
    const { subjects } = (await asLearner('GET', '/tavrel/dashboard')).data.student_overview;
    return subjects.find(({ name }: { name: string }) => name === 'Science 7');
  };
  const { teacher_ids, finalized_grades } = await science();
  expect(finalized_grades).toMatchObject([{ period: 1 }]);
  await move('Rosal', '2026-09-16');
  // Turns Rosal's Science 7 into another subject, in both tables that name it, so that Sampaguita
  // alone has taught it to the learner.
  for (const table of ['teaching_loads', 'class_records']) {
    school.server.db.run(
      `UPDATE ${table} SET subject_id = (SELECT id FROM subjects WHERE code = 'SCI8')
       WHERE section_id = ? AND subject_id = (SELECT id FROM subjects WHERE code = 'SCI7')`,
      [sections.Rosal],
    );
  }
  // The subject stays on the start page with the term that was completed, its former teachers and
  // the released grade.
  expect(await science()).toMatchObject({ periods: [1], teacher_ids, finalized_grades });
});

it('tells the learner of the tasks of both classes, without those of the new one before the move', async () => {
  const asLearner = await school.signIn('learner');
  // `total` is the number of tasks and `recorded` the number of those with a score.
  const progress = async () => {
    const { subjects } = (await asLearner('GET', '/tavrel/dashboard')).data.student_overview;
    return subjects.find(({ name }: { name: string }) => name === 'Science 7').progress;
  };
  const before = await progress();
  expect(before.recorded).toBeGreaterThan(0);
  await move('Rosal', '2026-10-06');
  // Today is the first day in Rosal. Tasks that the class was given before don't count as missed,
  // so the figures stay.
  expect(await progress()).toEqual(before);
  // One that the class gets on the learner's first day there.
  school.server.db.run(
    `UPDATE grade_items SET date_given = '2026-10-06' WHERE id = (
       SELECT MAX(id) FROM grade_items WHERE load_id = ? AND period = 2 AND source_type = 'manual')`,
    [loadIn('Rosal')],
  );
  // One task more to do and none more scored: `total` goes up by one and `recorded` stays.
  expect(await progress()).toMatchObject({ recorded: before.recorded, total: before.total + 1 });
});

it('leaves a family the released grades of subjects that only the former class has', async () => {
  const { db } = school.server;
  const asParent = await school.signIn('parent');
  // Looks for a child of this parent in one of the subsections of Rizal, together with another
  // subsection of the same name to move to. If the sample data has no such child, `child` is
  // undefined and the checks fail.
  const [child] = db.all<{ id: number; section: number; next: number }>(
    `SELECT e.learner_id AS id, e.section_id AS section, n.id AS next FROM users u
     JOIN family_links f ON f.parent_id = u.parent_id
     JOIN class_lists e ON e.learner_id = f.learner_id AND e.school_year_id = 2
     JOIN sections s ON s.id = e.section_id AND s.base_name = 'Rizal'
     JOIN sections n ON n.base_name = s.base_name AND n.school_year_id = 2 AND n.id <> s.id
     WHERE u.username = 'parent'`,
  );
  type Load = {
    id: number;
    section_id: number;
    subject_id: number;
    subject: { name: string };
    period: number;
  };
  const gradesOf = async () => {
    const loads: Load[] = (await asParent('GET', '/tavrel/loads')).data.data;
    // Takes the loads of term 1 in either of the two sections, so that the same function works
    // before and after the move.
    const own = loads.filter(
      ({ section_id, period }) => period === 1 && [child?.section, child?.next].includes(section_id),
    );
    const found: Record<string, number> = {};
    for (const { id, subject } of own) {
      const { students } = (await asParent('GET', `/tavrel/class-records/${id}?period=1`)).data;
      // In a class record the parent sees their own child and nobody else.
      expect(students.map((one: { id: number }) => one.id)).toEqual([child?.id]);
      found[subject.name] = students[0].term_grades[1];
    }
    return found;
  };
  const before = await gradesOf();
  // A guard against comparing empty lists: there have to be grades in more than five subjects.
  expect(Object.keys(before).length).toBeGreaterThan(5);
  const place = { section_id: child?.next, grade_level: null };
  expect((await asRegistrar('PUT', `/tavrel/students/${child?.id}`, place)).status).toBe(200);
  // Requires each of the earlier grades again, and allows for subjects that the new class adds.
  expect(await gradesOf()).toMatchObject(before);

  // Of the class itself they see nothing more, and its teachers aren't the child's.
  const former = (await asParent('GET', '/tavrel/loads')).data.data.filter(
    ({ section_id }: Load) => section_id === child?.section,
  );
  // Of the former class, the term that the child completed there is listed, and no later one.
  expect(new Set(former.map(({ period }: Load) => period))).toEqual(new Set([1]));
  for (const { id } of former) {
    const { students } = (await asParent('GET', `/tavrel/class-records/${id}?period=1`)).data;
    expect(Object.keys(students[0].term_grades)).toEqual(['1']);
  }
  // Nor can the next term be opened by its address: the answer is the same as for a record that
  // doesn't exist.
  expect((await asParent('GET', `/tavrel/class-records/${former[0]?.id}?period=2`)).status).toBe(404);
  const { scoped_subjects } = (await asParent('GET', '/tavrel/dashboard')).data;
  expect(scoped_subjects.map(({ id }: { id: number }) => id)).not.toContain(former[0]?.subject_id);
});

it('counts the scores of a term in which the learner changes classes, from both of them', async () => {
  const { db } = school.server;
  const asTeacher = await school.signIn('teacher');
  const loadOf = (name: SectionName) =>
    db.get<{ id: number }>(
      `SELECT l.id FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id
       WHERE l.section_id = ? AND b.code = 'SCI7'`,
      [sections[name]],
    )?.id ?? 0;
  const [former, present] = [loadOf('Sampaguita'), loadOf('Rosal')];
  // Clears term 2 in both classes, so that the sums below are made of the assessments given here.
  db.run('DELETE FROM grade_items WHERE period = 2 AND load_id IN (?, ?)', [former, present]);
  // Creates an assessment and enters the learner's score as a teacher would. A score of null
  // leaves it unscored.
  const give = async (load: number, [component, exam_type, score, highest_possible_score]: Assessment) => {
    const item = { period: 2, component, exam_type, highest_possible_score, title: exam_type ?? component };
    const { data } = await asTeacher('POST', `/tavrel/class-records/${load}/items`, item);
    const scores = [{ student_id: learner, grade_item_id: data.id, score }];
    const saved = await asTeacher('PUT', `/tavrel/class-records/${load}/scores`, { period: 2, scores });
    expect(saved.status).toBe(200);
    return data.id;
  };
  type Assessment = [string, string | null, number | null, number];
  const record = async () => {
    const { data } = await asTeacher('GET', `/tavrel/class-records/${present}?period=2`);
    return data.students.find(({ id }: { id: number }) => id === learner);
  };
  const quiz = await give(former, ['written_work', null, 6, 10]);
  await give(former, ['performance_task', null, 18, 20]);
  await give(former, ['quarterly_exam', 'summative_test_1', 30, 50]);
  await move('Rosal', '2026-10-06');
  // Rosal's record lists the three scores from Sampaguita with their origin, next to its own.
  expect((await record()).brought_scores).toMatchObject([
    { title: 'written_work', score: 6, highest_possible_score: 10, section_name: 'Sampaguita' },
    { title: 'performance_task', score: 18, highest_possible_score: 20, section_name: 'Sampaguita' },
    { title: 'summative_test_1', score: 30, highest_possible_score: 50, section_name: 'Sampaguita' },
  ]);
  // What the new class did before.
  await give(present, ['performance_task', null, null, 20]);
  // Summative test 1 was already taken in Sampaguita. Without a score here it isn't counted twice,
  // nor as a zero.
  await give(present, ['quarterly_exam', 'summative_test_1', null, 50]);
  await give(present, ['written_work', null, 30, 30]);
  await give(present, ['quarterly_exam', 'summative_test_2', 40, 50]);
  await give(present, ['quarterly_exam', 'term_exam', 45, 50]);

  const { summary } = await record();
  // Written work is 6 of 10 and 30 of 30, so 36 of 40, or 90 percent. The performance task has 18
  // of 20, also 90 percent, as Rosal's unscored one is left out. The exams are 30, 40 and 45 of 50
  // each, together 115 of 150.
  expect(summary.components).toMatchObject({
    written_work: { score: 36, highest_possible_score: 40, percentage_score: 90 },
    performance_task: { percentage_score: 90 },
    quarterly_exam: { score: 115, highest_possible_score: 150 },
  });
  expect(summary.term_grade).toBe(88);
  const onCard = async () =>
    ((await card('Rosal')).subjects as ReportSubject[]).find(({ code }) => code === 'SCI7')?.grades?.[2];
  // The report card has to arrive at the same grade as the class record.
  expect(await onCard()).toBe(summary.term_grade);

  // Once it is released, the former class changes nothing in it.
  const path = `/tavrel/class-records/${present}/finalization`;
  expect(await asTeacher('PUT', path, { period: 2, finalized: true })).toMatchObject({ status: 200 });
  // Without its quiz the written work would be 30 of 30, or 100 instead of 90 percent. As the term
  // is released, the grade must not follow.
  expect((await asTeacher('DELETE', `/tavrel/class-records/${former}/items/${quiz}`)).status).toBe(200);
  expect(await onCard()).toBe(summary.term_grade);
  const { subjects } = (await (await school.signIn('learner'))('GET', '/tavrel/dashboard')).data
    .student_overview;
  expect(
    subjects.flatMap((subject: { finalized_grades: object[] }) => subject.finalized_grades),
  ).toContainEqual(expect.objectContaining({ period: 2, grade: summary.term_grade }));
});

it('measures the attendance in the former class by its meetings until the learner left, whichever class releases first', async () => {
  const [former, present] = (['Sampaguita', 'Rosal'] as const).map((name) =>
    school.server.db.get<{ id: number }>(
      `SELECT l.id FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id WHERE l.section_id = ? AND b.code = 'ENG7'`,
      [sections[name]],
    ),
  );
  await move('Rosal', '2026-09-28');
  const brought = async () => {
    const { data } = await asPrincipal('GET', `/tavrel/class-records/${present?.id}?period=2`);
    return data.students.find(({ id }: { id: number }) => id === learner).brought_scores;
  };
  // Read before Sampaguita releases the term, and again afterwards: the score brought along must
  // be the same whether it is measured at the moment or kept with a release.
  const before = await brought();
  // The learner was there for two meetings from the start of the term until Sep 27 and attended
  // both. A later meeting of the class doesn't lower this to 2 of 3.
  expect(before).toContainEqual(
    expect.objectContaining({
      title: expect.stringMatching(/^Attendance/),
      score: 2,
      highest_possible_score: 2,
    }),
  );
  const asTeacher = await school.signIn('adviser');
  const path = `/tavrel/class-records/${former?.id}/finalization`;
  expect((await asTeacher('PUT', path, { period: 2, finalized: true })).status).toBe(200);
  expect(await brought()).toEqual(before);
});

it('leaves attendance as the new class has released it, in an assessment that the former one shares', async () => {
  const { db } = school.server;
  // One base name lets the two classes share the assessment. Both are unreleased at first, so that
  // the order of the releases below is the test's own.
  db.run("UPDATE sections SET base_name = 'Sampaguita' WHERE id = ?", [sections.Rosal]);
  db.run('DELETE FROM finalized_terms WHERE load_id IN (?, ?)', [loadIn('Sampaguita'), loadIn('Rosal')]);
  const asTeacher = await school.signIn('teacher');
  const pathOf = (name: SectionName) => `/tavrel/class-records/${loadIn(name)}`;
  const read = async (name: SectionName) => (await asTeacher('GET', `${pathOf(name)}?period=1`)).data;
  // An assessment whose score isn't entered but measured from the attendance marks of August, in
  // the first period that the record offers.
  const attendance = {
    ...{ period: 1, component: 'written_work', title: 'Attendance', item_scope: 'shared' },
    ...{ source_type: 'attendance', attendance_range_type: 'monthly' },
    ...{ date_given: '2026-08-01', attendance_end_date: '2026-08-31' },
    attendance_schedule_id: (await read('Sampaguita')).attendance_periods[0].id,
  };
  const { id } = (await asTeacher('POST', `${pathOf('Sampaguita')}/items`, attendance)).data;
  // Sep 7 lies in term 1, so the learner finishes the term in Rosal, while the measured days of
  // August were spent in Sampaguita.
  await move('Rosal', '2026-09-07');
  const finalize = (name: SectionName) =>
    asTeacher('PUT', `${pathOf(name)}/finalization`, { period: 1, finalized: true });
  const score = async () =>
    (await read('Rosal')).students.find((one: { id: number }) => one.id === learner).scores[id];
  expect((await finalize('Rosal')).status).toBe(200);
  const released = await score();
  expect(released).toBeGreaterThan(0);
  // With all marks turned to absent, a new measurement would find no attendance. Sampaguita's
  // release makes one, and the score that Rosal has released must not follow it.
  db.run("UPDATE attendance_marks SET status = 'absent' WHERE learner_id = ?", [learner]);
  expect((await finalize('Sampaguita')).status).toBe(200);
  expect(await score()).toBe(released);
});

it('measures attendance by the meetings on days in the class, and keeps that with a final grade', async () => {
  // From Sep 17 to Sep 23 the learner is in Rosal. That takes one Monday, Sep 21, out of the stay
  // in Sampaguita.
  await move('Rosal', '2026-09-17');
  await move('Sampaguita', '2026-09-24');
  const load = school.server.db.get<{ id: number }>(
    `SELECT l.id FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id WHERE l.section_id = ? AND b.code = 'ENG7'`,
    [sections.Sampaguita],
  );
  const asTeacher = await school.signIn('adviser');
  const path = `/tavrel/class-records/${load?.id}`;
  const record = async () => {
    const { items, students } = (await asTeacher('GET', `${path}?period=2`)).data;
    const item = items.find(({ source_type }: { source_type: string }) => source_type === 'attendance');
    const own = students.find(({ id }: { id: number }) => id === learner);
    const { scores, highest_scores, summary } = own;
    // `of` is the number of meetings for the class, `most` the number that this learner could
    // attend, and `is` the number they did.
    return { of: item.highest_possible_score, is: scores[item.id], most: highest_scores[item.id], summary };
  };
  const before = await record();
  // The class met on three Mondays; on the second one the learner was in Rosal.
  expect(before).toMatchObject({ of: 3, is: 2, most: 2 });
  const finalized = { period: 2, finalized: true };
  expect((await asTeacher('PUT', `${path}/finalization`, finalized)).status).toBe(200);
  // After the release the same figures have to come back, the learner's own highest score among
  // them.
  expect(await record()).toEqual(before);
});

it.each([
  ['moved_out', 'Moved in from Sampaguita Sep 28'],
  ['transferred_out', 'Late enrollment Sep 28'],
])('keeps the grades of a learner who had %s and is placed in another class', async (exit_type, remark) => {
  const firstTerm = async (name: SectionName) =>
    ((await card(name)).subjects as ReportSubject[]).map(({ code, grades }) => [code, grades?.[1]]).sort();
  const before = await firstTerm('Sampaguita');
  // The stay in Sampaguita is ended on Sep 18 first, so that the learner is in no class until Sep
  // 28. The two cases differ in how that end was entered.
  const left = await asRegistrar(
    'PUT',
    `/tavrel/sections/${sections.Sampaguita}/learners/${learner}/attendance-scope`,
    {
      attendance_start_date: '2026-06-01',
      entry_type: 'regular',
      attendance_end_date: '2026-09-18',
      exit_type,
    },
  );
  expect(left.status).toBe(200);
  await move('Rosal', '2026-09-28');
  expect(await firstTerm('Rosal')).toEqual(before);
  // After `moved_out` the form calls it a move within the school. After `transferred_out` the
  // learner had left, and coming back ten days later is a late enrollment.
  expect((await sf2('Rosal', '2026-09')).row.remarks).toBe(remark);
});

it('no longer names in a class record who left within the term and is at another school', async () => {
  const { db } = school.server;
  // Written directly to the table: the stay ends on Sep 8, within term 1, with a transfer.
  db.run(
    `UPDATE enrollments SET is_active = 0, exit_date = '2026-09-08', exit_type = 'transferred_out'
     WHERE learner_id = ? AND school_year_id = 2`,
    [learner],
  );
  // The new place is in another school of the same database, so the learner is active in the year,
  // but not here.
  db.run(
    `INSERT INTO enrollments (learner_id, section_id, school_year_id, enrolled_on, is_active)
     SELECT ?, MIN(id), 2, '2026-09-21', 1 FROM sections WHERE school_id = 2 AND school_year_id = 2`,
    [learner],
  );
  const load = db.get<{ id: number }>('SELECT id FROM teaching_loads WHERE section_id = ?', [
    sections.Sampaguita,
  ]);
  const { students } = (await asPrincipal('GET', `/tavrel/class-records/${load?.id}?period=1`)).data;
  // The rest of the class has to be there. On an empty list the next check would mean nothing.
  expect(students.length).toBeGreaterThan(0);
  expect(students.map(({ id }: { id: number }) => id)).not.toContain(learner);
});

it('judges certificates by both classes', async () => {
  const rowOf = async (path: string) => {
    const { items } = (await asPrincipal('GET', `/tavrel/certificates/${path}`)).data;
    return items.find(({ id }: { id: number }) => id === learner);
  };
  const honors = await rowOf('honors?period=1');
  expect(honors.complete).toBe(true);
  await move('Rosal', '2026-09-28');
  // The average has to be the same after the move, and not just the fact that the grades are
  // complete.
  expect(await rowOf('honors?period=1')).toMatchObject({
    complete: true,
    average_grade: honors.average_grade,
  });
  const attendance = 'attendance?term=2';
  expect(await rowOf(attendance)).toMatchObject({ eligible: true, start_date: '2026-09-14' });
  // Sep 17 was still spent in Sampaguita. An absence there counts against the certificate although
  // the learner is in Rosal by now.
  absent('2026-09-17');
  expect((await rowOf(attendance)).eligible).toBe(false);
});

it('honors the attendance of who leaves with the last class day of the term, after a change of class', async () => {
  await move('Rosal', '2026-09-01');
  const last = '2026-09-11';
  // Takes away the marks after the last class day of the term, so that none lies beyond the end of
  // the stay entered below.
  school.server.db.run('DELETE FROM attendance_marks WHERE learner_id = ? AND date > ?', [learner, last]);
  const left = { attendance_end_date: last, exit_type: 'transferred_out' };
  expect((await scopeOf('Rosal', { attendance_start_date: '2026-09-01', ...left })).status).toBe(200);
  const { items } = (await asPrincipal('GET', '/tavrel/certificates/attendance?term=1')).data;
  expect(items.find(({ id }: { id: number }) => id === learner)).toMatchObject({ eligible: true });
});

it('asks for support by the grade that the former class has corrected, not by the copy of the new one', async () => {
  const { db } = school.server;
  await move('Rosal', '2026-09-16');
  // Writes a grade straight into what a class has released, so that the two classes can disagree
  // about the same term.
  const release = (name: SectionName, grade: number) =>
    db.run(
      "UPDATE finalized_terms SET grades = json_set(grades, '$.' || ?, ?) WHERE load_id = ? AND period = 1",
      [learner, grade, loadIn(name)],
    );
  // Another teacher has the new class.
  db.run('UPDATE teaching_loads SET teacher_id = 1 WHERE id = ?', [loadIn('Sampaguita')]);
  const failing = async (who: string) => {
    const { learners } = (await (await school.signIn(who))('GET', '/tavrel/learner-support-monitoring')).data;
    const own = learners.find(({ id }: { id: number }) => id === learner);
    const found = own.recommendations.find(({ key }: { key: string }) => key === 'failing-grades');
    return found?.records.includes('Science 7, Term 1') ?? false;
  };
  // In the first round Sampaguita has 90 and Rosal's copy 60, so no support is asked for. In the
  // second it is 60 and 90, and it is. Going by the copy would give the opposite both times.
  for (const [former, copy] of [
    [90, 60],
    [60, 90],
  ] as const) {
    release('Sampaguita', former);
    release('Rosal', copy);
    // The principal and a teacher have to get the same answer, whoever of them has which class.
    expect([await failing('principal'), await failing('teacher')]).toEqual([former < 75, former < 75]);
  }
});

it('refuses a day before the last one attended in the former class', async () => {
  const attended = async () => (await sf2('Sampaguita', '2026-09')).row.days_recorded;
  const inSeptember = await attended();
  // Names the last day attended, so that the registrar knows from when on a move is possible.
  const refusal = {
    status: 422,
    errors: {
      enrollment_date: ['The learner attended Sampaguita until Oct 5, 2026. Choose a day after that.'],
    },
  };
  expect(await enterMove('Rosal', '2026-09-14')).toMatchObject(refusal);
  // A refused move must leave the attendance in Sampaguita as it was.
  expect(await attended()).toBe(inSeptember);

  // Today the learner was still in the first period there.
  expect(await enterMove('Rosal', '2026-10-06')).toMatchObject({ status: 200 });
  expect(await attended()).toBe(inSeptember);
  const scope = `/tavrel/sections/${sections.Rosal}/learners/${learner}/attendance-scope`;
  const corrected = { attendance_start_date: '2026-09-14', entry_type: 'regular' };
  // The other way to the same change, correcting the first day in Rosal, is refused with the same
  // sentence, under the name of its own field.
  expect(await asRegistrar('PUT', scope, corrected)).toMatchObject({
    status: 422,
    errors: { attendance_start_date: refusal.errors.enrollment_date },
  });
});

it('keeps the last day with the class that the learner attended, when the move is entered after school', async () => {
  // The marks of Oct 5 are in by this time of day, so that day belongs to Sampaguita and can't be
  // the first one in Rosal.
  school.server.clock.set('2026-10-05T15:30:00+08:00');
  expect(await enterMove('Rosal', '2026-10-05')).toMatchObject({
    status: 422,
    errors: {
      enrollment_date: ['The learner attended Sampaguita until Oct 5, 2026. Choose a day after that.'],
    },
  });
  // The next day is accepted although it is still ahead by the clock.
  expect((await enterMove('Rosal', '2026-10-06')).status).toBe(200);
  expect((await sf2('Sampaguita', '2026-10')).row.days).toHaveProperty('2026-10-05');
  // On the morning of the first day, Rosal's form has the learner from Oct 6 on.
  school.server.clock.set('2026-10-06T07:00:00+08:00');
  expect((await sf2('Rosal', '2026-10')).row.attendance_scope_start).toBe('2026-10-06');
});

it('moves the last day in the former class with the first one in the new', async () => {
  await move('Rosal', '2026-09-16');
  const scope = `/tavrel/sections/${sections.Rosal}/learners/${learner}/attendance-scope`;
  const startOn = (attendance_start_date: string) =>
    asRegistrar('PUT', scope, { attendance_start_date, entry_type: 'regular' });
  // The first day that Sampaguita's form leaves out, which is the day after the learner's last one
  // there.
  const excluded = async () => (await sf2('Sampaguita', '2026-09')).row?.excluded_dates[0];
  expect(await excluded()).toBe('2026-09-16');
  // Rosal has marks of the learner from Sep 16 on, and a later start would leave those days
  // outside the stay.
  expect((await startOn('2026-09-21')).errors?.attendance_start_date?.[0]).toContain(
    'in class on Sep 16, 2026',
  );
  // Once the marks of Sep 16 to 20 are gone, nothing is attended before Sep 21 and the start can
  // be moved.
  school.server.db.run('DELETE FROM attendance_marks WHERE learner_id = ? AND date BETWEEN ? AND ?', [
    learner,
    '2026-09-16',
    '2026-09-20',
  ]);
  expect((await startOn('2026-09-21')).status).toBe(200);
  // The end of the stay in Sampaguita follows, from Sep 15 to Sep 20, so that no gap opens between
  // the two classes.
  expect(await excluded()).toBe('2026-09-21');
  await move('Narra', '2026-09-28');
  const path = `/tavrel/students/${learner}`;
  // The learner is in Narra from Sep 28. A start on Sep 18 would reach back past the stay in Rosal
  // into the one in Sampaguita, and is refused without a change to either.
  expect(await asRegistrar('PUT', path, { enrollment_date: '2026-09-18' })).toMatchObject({
    status: 422,
    errors: { enrollment_date: ['The learner was in Sampaguita until Sep 20, 2026.'] },
  });
  expect(await excluded()).toBe('2026-09-21');
});

it('keeps the days of a class that took the learner off its list before another one added them', async () => {
  const before = (await card('Sampaguita')).attendance;
  // Here the change is made in two steps, off one list and on another, without a move being
  // entered.
  await asRegistrar('DELETE', `/tavrel/sections/${sections.Sampaguita}/learners/${learner}`);
  await asRegistrar('POST', `/tavrel/sections/${sections.Rosal}/learners`, { student_ids: [learner] });
  // Compares June to September. October is left out, as the change is made in it.
  expect((await card('Rosal')).attendance.slice(0, 4)).toEqual(before.slice(0, 4));
});

describe('a mistake that is corrected the next day', () => {
  const path = () => `/tavrel/students/${learner}`;
  const list = (name: SectionName) => `/tavrel/sections/${sections[name]}/learners`;
  // Without a date in `more` the change is entered as of today.
  const moveTo = (name: SectionName, more = {}) =>
    asRegistrar('PUT', path(), { section_id: sections[name], grade_level: null, ...more });
  const takeOff = (name: SectionName) => asRegistrar('DELETE', `${list(name)}/${learner}`);
  const putOn = (name: SectionName) => asRegistrar('POST', list(name), { student_ids: [learner] });
  const mark = (name: SectionName, pattern: string) =>
    asPrincipal('PUT', '/tavrel/attendance/day-pattern', {
      ...{ section_id: sections[name], date: '2026-10-06', student_ids: [learner], pattern },
    });
  // Replaces the registrar's session as well. The helpers read `asRegistrar` at each call, so they
  // use the new one from here on.
  const nextDay = async () => {
    school.server.clock.set('2026-10-07T09:05:00+08:00');
    asRegistrar = await school.signIn('registrar');
  };
  // The stays as the table has them, in order of their first days. A leftover that no form shows
  // would still be found here.
  const stays = () =>
    school.server.db.all(
      `SELECT section_name AS name, enrolled_on AS start, exit_type AS exit FROM enrollments e
       JOIN sections s ON s.id = section_id WHERE learner_id = ? AND e.school_year_id = 2 ORDER BY enrolled_on`,
      [learner],
    );

  // The steps are functions, because the table is built before `beforeEach` has set the learner
  // and the sections.
  it.each<[string, (() => ReturnType<Send>)[], (() => ReturnType<Send>)[]]>([
    ['moved', [() => moveTo('Rosal'), () => mark('Rosal', 'absent')], [() => moveTo('Sampaguita')]],
    [
      'moved, and put back from the day before',
      [() => moveTo('Rosal'), () => mark('Rosal', 'absent')],
      [() => moveTo('Sampaguita', { enrollment_date: '2026-10-05' })],
    ],
    ['taken off the list', [() => takeOff('Sampaguita')], [() => putOn('Sampaguita')]],
    [
      'moved, and taken off there',
      [() => moveTo('Rosal'), () => mark('Rosal', 'absent')],
      [() => takeOff('Rosal'), () => putOn('Sampaguita')],
    ],
  ])('leaves no trace of who was %s', async (_, mistake, correction) => {
    const seen = async () => {
      const { remarks, excluded_dates } = (await sf2('Sampaguita', '2026-10')).row;
      return { remarks, excluded_dates, stays: stays() };
    };
    const before = await seen();
    for (const step of mistake) expect((await step()).status).toBe(200);
    // Makes sure that the mistake did change the stays. Otherwise there would be nothing to leave
    // a trace.
    expect(stays()).not.toEqual(before.stays);
    await nextDay();
    for (const step of correction) expect(await step()).toMatchObject({ status: 200 });
    // Remarks, days left out and stays all have to be as they were before the mistake, and Rosal's
    // form must no longer list the learner.
    expect(await seen()).toEqual(before);
    expect((await sf2('Rosal', '2026-10')).row).toBeUndefined();
  });

  it('gives the days of a wrong class to the right one', async () => {
    await moveTo('Rosal');
    await mark('Rosal', 'absent');
    await nextDay();
    await moveTo('Narra');
    // Narra takes over from Oct 6, the first day in the wrong class, and not from Oct 7, when it
    // was corrected. The list has to match in length, so no stay in Rosal is left.
    expect(stays()).toMatchObject([{ name: 'Sampaguita' }, { name: 'Narra', start: '2026-10-06' }]);
  });

  it('leaves a newcomer one who was transferred in', async () => {
    const newcomer = { lrn: '108240990001', lastname: 'Bago', firstname: 'Ana', sex: 'Female' };
    const came = { birthdate: '2013-09-01', enrollment_status: 'transferred_in' };
    // From here on the helpers work for the newcomer, whose first stay in the school is the one in
    // Rosal.
    learner = (await asRegistrar('POST', `${list('Rosal')}/manual`, { ...newcomer, ...came })).data.id;
    await mark('Rosal', 'absent');
    await nextDay();
    await takeOff('Rosal');
    await putOn('Narra');
    expect(stays()).toMatchObject([{ name: 'Narra', start: '2026-10-06' }]);
    const { rows } = (await asPrincipal('GET', '/tavrel/reports/sf4?month=2026-10')).data;
    const { transferred_in } = rows.find(({ section }: { section: string }) => section === 'Narra');
    // The transfer was entered with the stay in Rosal, which is gone. It has to pass to Narra, or
    // the school's monthly report would lose it.
    expect(transferred_in.month.total).toBe(1);
  });

  const refused = {
    enrollment_date: [
      'Rosal has marked the learner present on Oct 6. If they were never there, correct its attendance first; then no trace remains. Otherwise give the day of the change.',
    ],
  };
  it.each(['Sampaguita', 'Narra'] as const)(
    'is asked about when one press has marked the whole class present, for who goes to %s',
    async (name) => {
      await moveTo('Rosal');
      await mark('Rosal', 'day');
      await nextDay();
      // Nobody can tell from a present mark whether the learner was there or the whole class was
      // marked at once, so the change is refused with both ways out.
      expect((await moveTo(name)).errors).toEqual(refused);
      // With the mark turned to absent, nothing speaks for a day in Rosal, and the same request
      // goes through and removes the stay.
      await mark('Rosal', 'absent');
      expect((await moveTo(name)).status).toBe(200);
      expect(stays().map((stay) => stay.name)).not.toContain('Rosal');
    },
  );

  it('is asked about when the learner is off the wrong list already, but not where there is no field for a day', async () => {
    await moveTo('Rosal');
    await mark('Rosal', 'day');
    await nextDay();
    const asLearner = await school.signIn('learner');
    // The learner asks for the change themselves, and the principal's approval has no field for a
    // day.
    await asLearner('PUT', '/tavrel/profile/enrollment', { section_id: sections.Sampaguita });
    const { registration_requests } = (await asPrincipal('GET', '/tavrel/accounts')).data;
    const { id } = registration_requests.find(
      (request: { display_type: string }) => request.display_type === 'Section change',
    );
    const path = `/tavrel/accounts/registrations/${id}`;
    expect((await asPrincipal('POST', path, { decision: 'approved' })).status).toBe(200);
    // The approval therefore isn't refused: the stay in Rosal is kept and the one in Sampaguita
    // begins today, Oct 7.
    expect(stays().slice(-2)).toMatchObject([{ name: 'Rosal' }, { name: 'Sampaguita', start: '2026-10-07' }]);

    await moveTo('Rosal');
    await takeOff('Rosal');
    // Being off Rosal's list doesn't settle the matter. Its present mark is still there, and
    // whoever adds the learner to another list is asked about it.
    expect((await putOn('Sampaguita')).errors).toEqual(refused);
  });

  it('is none when the learner was there, or had left the school', async () => {
    await moveTo('Rosal');
    await mark('Rosal', 'day');
    await nextDay();
    // Giving the day of the change says that the learner really was in Rosal on Oct 6, so the
    // three stays follow one another.
    await moveTo('Sampaguita', { enrollment_date: '2026-10-07' });
    expect(stays()).toMatchObject([
      { name: 'Sampaguita', exit: 'moved_section' },
      { name: 'Rosal', exit: 'moved_section' },
      { name: 'Sampaguita', start: '2026-10-07' },
    ]);
    // The learner leaves the school on the same day on which the stay began.
    const left = { attendance_start_date: '2026-10-07', attendance_end_date: '2026-10-07' };
    const scope = `${list('Sampaguita')}/${learner}/attendance-scope`;
    await asRegistrar('PUT', scope, { ...left, entry_type: 'regular', exit_type: 'transferred_out' });
    school.server.clock.set('2026-10-09T09:05:00+08:00');
    await putOn('Sampaguita');
    // Coming back two days later is a stay of its own. The transfer before it was no mistake and
    // is kept.
    expect(stays().slice(-2)).toMatchObject([{ exit: 'transferred_out' }, { start: '2026-10-09' }]);
  });
});

/**
 * `values` comes last and can replace the two defaults, such as the first day.
 */
const scopeOf = (name: SectionName, values: object) =>
  asRegistrar('PUT', `/tavrel/sections/${sections[name]}/learners/${learner}/attendance-scope`, {
    ...{ attendance_start_date: '2026-06-01', entry_type: 'regular' },
    ...values,
  });

it('counts no transfer that was entered ahead when the learner is in another class by then', async () => {
  const left = { attendance_end_date: '2026-10-30', exit_type: 'transferred_out' };
  expect((await scopeOf('Sampaguita', left)).status).toBe(200);
  expect((await enterMove('Rosal', '2026-10-07')).status).toBe(200);
  // Read while it is still Oct 6. The remark below is read on Oct 12, when the learner has been in
  // Rosal since Oct 7.
  const { total } = (await asPrincipal('GET', '/tavrel/reports/sf4?month=2026-10')).data;
  school.server.clock.set('2026-10-12T09:05:00+08:00');
  // Names the move and its last day, Oct 6, in place of the transfer planned for Oct 30.
  expect((await sf2('Sampaguita', '2026-10')).row.remarks).toBe('Moved out to Rosal Oct 6');
  expect(total.transferred_out.month.total).toBe(1);
});

describe('a learner who is entered as transferred out, and then gets another class', () => {
  const september = async () => {
    const { total } = (await asPrincipal('GET', '/tavrel/reports/sf4?month=2026-09')).data;
    return { left: total.transferred_out.month.total, registered: total.registered.total };
  };
  // Enters the transfer and makes sure that it counts: one more has left and one fewer is
  // registered. It returns both sets of figures, so that a test can say which of them has to hold
  // in the end.
  const leave = async () => {
    const before = await september();
    const left = { attendance_end_date: '2026-09-30', exit_type: 'transferred_out' };
    expect((await scopeOf('Sampaguita', left)).status).toBe(200);
    const after = { left: before.left + 1, registered: before.registered - 1 };
    expect(await september()).toEqual(after);
    return { before, after };
  };
  const enter = async (name: SectionName, enrollment_date: string, enrollment_status = 'enrolled') => {
    const place = { section_id: sections[name], enrollment_date, enrollment_status, grade_level: null };
    expect((await asRegistrar('PUT', `/tavrel/students/${learner}`, place)).status).toBe(200);
  };

  // The last column says how the transfer is to be read after the new class is entered: `before`
  // as a move within the school, which undoes it in September's figures, and `after` as a real
  // one.
  it.each<[string, SectionName, string, string, 'before' | 'after']>([
    ['moved there, if on the next day', 'Rosal', '2026-10-01', 'enrolled', 'before'],
    ['moved there, if entered some days late', 'Rosal', '2026-10-06', 'enrolled', 'before'],
    ['had left, if weeks later', 'Rosal', '2026-10-12', 'enrolled', 'after'],
    ['had left, if entered as transferred in', 'Rosal', '2026-10-01', 'transferred_in', 'after'],
    ['had left, if back in the same class', 'Sampaguita', '2026-10-01', 'enrolled', 'after'],
  ])('%s', async (_, name, day, status, counted) => {
    const figures = await leave();
    await enter(name, day, status);
    expect(await september()).toEqual(figures[counted]);
  });

  it('moved there after the holidays, in which neither class had attendance', async () => {
    const { before } = await leave();
    // Nobody has a mark after Sep 30, so no class day lies between the two stays. In the table
    // above the same Oct 12, with attendance in between, counts as having left.
    school.server.db.run("DELETE FROM attendance_marks WHERE date > '2026-09-30'");
    await enter('Rosal', '2026-10-12');
    expect(await september()).toEqual(before);
  });

  it('had left once the first day there is corrected to one before which the class had attendance', async () => {
    const { before, after } = await leave();
    // Moves the marks of Oct 5 to Oct 9 and deletes those of the days before.
    school.server.db.run("UPDATE attendance_marks SET date = '2026-10-09' WHERE date = '2026-10-05'");
    school.server.db.run("DELETE FROM attendance_marks WHERE date BETWEEN '2026-10-01' AND '2026-10-06'");
    const counted = [];
    for (const day of ['2026-10-09', '2026-10-12', '2026-10-09']) {
      await enter('Rosal', day);
      counted.push(await september());
    }
    // With a start on Oct 9 no attendance lies between the classes, so it was a move. With Oct 12,
    // Oct 9 lies between, so the learner had left. Going back to Oct 9 has to bring back the first
    // answer.
    expect(counted).toEqual([before, after, before]);
  });

  it('stays on the register of the school when the month ends between the two classes', async () => {
    const august = async () =>
      (await asPrincipal('GET', '/tavrel/reports/sf4?month=2026-08')).data.total.registered.total;
    const before = await august();
    // The last class day of August was a Friday, and the next Monday a holiday.
    await scopeOf('Sampaguita', { attendance_end_date: '2026-08-28', exit_type: 'transferred_out' });
    expect(await august()).toBe(before - 1);
    await enter('Rosal', '2026-09-01');
    // On Aug 31 the learner was in neither class, the one having ended on Aug 28 and the other
    // beginning on Sep 1. Read as a move, they stay registered all the same.
    expect(await august()).toBe(before);
  });

  it('is on the register of both forms or of none in the days between the two classes', async () => {
    await scopeOf('Sampaguita', { attendance_end_date: '2026-09-30', exit_type: 'transferred_out' });
    // Today, Oct 6, lies between the last day in Sampaguita and the first in Rosal.
    await enter('Rosal', '2026-10-07');
    const { enrollment_summary, sf4_contribution } = await sf2('Sampaguita', '2026-10');
    // Both figures come in one answer, for School Form 2 and for what it adds to School Form 4.
    // Whichever way the days between are counted, they have to agree.
    expect(enrollment_summary.registered_month_end).toEqual(sf4_contribution.registered);
  });

  it('had left after all, once the other class is taken back', async () => {
    const { after } = await leave();
    await enter('Rosal', '2026-10-01');
    // The transfer of Sep 30 is shown as a move as long as the stay in Rosal follows it.
    expect((await sf2('Sampaguita', '2026-09')).row.remarks).toBe('Moved out to Rosal Sep 30');
    expect((await sf2('Rosal', '2026-10')).row.remarks).toBe('Moved in from Sampaguita Oct 1');
    await asRegistrar('DELETE', `/tavrel/sections/${sections.Rosal}/learners/${learner}`);
    expect(await september()).toEqual(after);
    // Without that stay the transfer counts again, so it must have been kept and not overwritten
    // by the move.
    expect((await sf2('Sampaguita', '2026-09')).row.remarks).toBe('Transferred out Sep 30');
  });
});

it('keeps the stay of a learner whose first day is still to come', async () => {
  const { db } = school.server;
  const firstDays = () =>
    db
      .all<{ day: string }>(
        'SELECT enrolled_on AS day FROM enrollments WHERE learner_id = ? AND school_year_id = 2 ORDER BY 1',
        [learner],
      )
      .map(({ day }) => day);
  const left = { attendance_end_date: '2026-10-05', exit_type: 'transferred_out' };
  expect((await scopeOf('Sampaguita', left)).status).toBe(200);
  // The first round adds a second stay after the one that ended on Oct 5. The next one has to
  // correct that stay to Nov 4, without adding a third or touching the stay from Jun 1.
  for (const attendance_start_date of ['2026-11-03', '2026-11-04']) {
    expect((await scopeOf('Sampaguita', { attendance_start_date })).status).toBe(200);
    expect(firstDays()).toEqual(['2026-06-01', attendance_start_date]);
  }
});

it('closes the former class to a beadle who has left it', async () => {
  // From here on `move` works for the beadle's own learner record.
  learner = idOf('beadle');
  const roster = async () =>
    (await school.signIn('beadle'))('GET', `/tavrel/attendance/daily?section_id=${sections.Sampaguita}`);
  // Before the move the beadle sees the class and not just themselves. This makes the 404 below an
  // effect of the move.
  expect((await roster()).data.students.length).toBeGreaterThan(1);
  await move('Rosal', '2026-09-16');
  expect((await roster()).status).toBe(404);
});

it.each([
  ['subsection', 404, 0],
  ['section', 200, 1],
])(
  'a beadle of the %s who moves to another subsection is listed as long as they serve',
  async (scope, status, listed) => {
    const { db } = school.server;
    db.run("UPDATE sections SET base_name = 'Sampaguita' WHERE id = ?", [sections.Rosal]);
    // Sets the scope that the case is about. `subsection` ends with the move, while `section`
    // still covers Sampaguita, as Rosal has the same base name by now.
    db.run('UPDATE beadles SET scope_type = ?', [scope]);
    learner = idOf('beadle');
    await move('Rosal', '2026-09-16');
    const former = `section_id=${sections.Sampaguita}`;
    const asBeadle = await school.signIn('beadle');
    expect((await asBeadle('GET', `/tavrel/attendance/daily?${former}`)).status).toBe(status);
    const { data } = await asPrincipal('GET', `/tavrel/attendance/beadles?${former}`);
    // The list that the principal sees has to agree with what the beadle can open: none, or the
    // one who still serves.
    expect(data.active).toHaveLength(listed);
  },
);

it('leaves the other subsections to a beadle of the whole section', async () => {
  const { db } = school.server;
  db.run("UPDATE sections SET base_name = 'Sampaguita' WHERE id = ?", [sections.Rosal]);
  // The beadle is entered for Rosal and not for the own subsection. The scope `section` has to
  // hold for both.
  db.run("INSERT INTO beadles (section_id, learner_id, scope_type) VALUES (?, ?, 'section')", [
    sections.Rosal,
    idOf('beadle'),
  ]);
  const asBeadle = await school.signIn('beadle');
  const { data } = await asBeadle('GET', `/tavrel/attendance/daily?section_id=${sections.Rosal}`);
  // More than one learner means that the roster of the class is shown, and not just the beadle's
  // own line.
  expect(data.students.length).toBeGreaterThan(1);
});

it('keeps the grades of a section that was closed', async () => {
  const firstTerm = async (name: SectionName) =>
    ((await card(name)).subjects as ReportSubject[]).map(({ code, grades }) => [code, grades?.[1]]).sort();
  const before = await firstTerm('Sampaguita');
  // Sampaguita is closed while its learners' grades of term 1 are released there.
  expect((await asRegistrar('DELETE', `/tavrel/sections/${sections.Sampaguita}`)).status).toBe(200);
  await asRegistrar('POST', `/tavrel/sections/${sections.Rosal}/learners`, { student_ids: [learner] });
  // The grades are read through Rosal, where the learner was added after the closing. They have to
  // be found although the section that gave them is gone from the list.
  expect(await firstTerm('Rosal')).toEqual(before);
});
