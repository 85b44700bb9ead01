/*
 * Signs users in to a test school, requests the dashboard as each of them and checks what comes
 * back. Expected values mostly come from other routes, such as the directory and the class
 * records, or from the attendance functions, so the tests hold the page to agreement with them
 * rather than to fixed numbers. Many tests change rows directly in the database and then load the
 * page again. A school is opened before each test and its server closed afterwards, so such
 * changes must be made within the test that needs them.
 */
import { afterEach, beforeEach, expect, it, test } from 'vitest';
import type { DashboardData, DashboardLoad } from '../../src/home/dashboard/records.ts';
import { absenceOf, percentage, resultOf } from '../attendance/dayResult.ts';
import { attendsOn, sectionAttendance } from '../attendance/sectionAttendance.ts';
import { addDays } from '../core/dates.ts';
import type { SectionRow } from '../directory/reach.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

/**
 * Assigned anew before each test, so helpers must read it when they run and not keep an older one.
 */
let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

/**
 * Both parameters are needed here: without them the page has an empty list of active subjects and
 * no attendance risk at all, as a test further down checks.
 */
const everything = '/tavrel/dashboard?include_active_subjects=1&include_attendance_risk=1';
const startPage = async (send: Send) => (await send('GET', everything)).data as DashboardData;
const listed = async (send: Send, path: string) => (await send('GET', path)).data.data as { id: number }[];
/** The directory also lists who has left, and says so. */
const present = async (send: Send, path: string) =>
  ((await send('GET', path)).data.data as { id: number; enrollment_status: string }[]).filter(
    ({ enrollment_status }) => !enrollment_status.endsWith('_out'),
  );
/**
 * A chart that the page leaves out counts as zero, so a comparison with a real count fails with a
 * number instead of an exception.
 */
const total = (bars: { total: number }[] = []) => bars.reduce((sum, bar) => sum + bar.total, 0);

test.each(['principal', 'headteacher', 'teacher', 'registrar', 'nurse'])(
  'the counts of the %s are those of the directory and the class records',
  async (user) => {
    const send = await school.signIn(user);
    const { metrics, charts, scoped_learners, scoped_loads } = await startPage(send);
    const learners = await present(send, '/tavrel/students');
    expect(metrics.learners).toBe(learners.length);
    // Both lists are sorted because only the set of learners matters here. Without a comparator
    // the ids sort as text, 10 before 9, which does no harm as both sides do the same.
    expect(scoped_learners?.map(({ id }) => id).sort()).toEqual(learners.map(({ id }) => id).sort());
    expect(total(charts.learner_sex)).toBe(learners.length);

    const loads = await listed(send, '/tavrel/loads');
    // The list of loads can have the same id more than once, as a load comes with a period. The
    // metric counts distinct ids, while the scoped loads below match the list row by row.
    expect(metrics.teaching_loads).toBe(new Set(loads.map(({ id }) => id)).size);
    expect(scoped_loads).toHaveLength(loads.length);
    expect(total(charts.loads_by_grade)).toBe(metrics.teaching_loads);
  },
);

it('counts the sections, teachers, rooms and subjects of the whole school for its principal', async () => {
  const send = await school.signIn('principal');
  // A subject that is new and has no classes yet shows that the metric follows the directory and
  // not the class programs.
  const untaught = { code: 'JRN', name: 'Campus Journalism', curriculum: 'matatag' };
  expect((await send('POST', '/tavrel/subjects', untaught)).status).toBe(200);
  const { metrics, charts } = await startPage(send);
  expect(metrics.sections).toBe((await listed(send, '/tavrel/sections')).length);
  expect(metrics.teachers).toBe((await listed(send, '/tavrel/teachers')).length);
  expect(metrics.rooms).toBe((await listed(send, '/tavrel/rooms')).length);
  expect(metrics.subjects).toBe((await listed(send, '/tavrel/subjects')).length);

  // The directory is the same in a year without a class program, and for a supervisor who opens no class record.
  const ofDirectory = { teachers: metrics.teachers, rooms: metrics.rooms, subjects: metrics.subjects };
  expect((await send('GET', '/tavrel/dashboard?school_year_id=1')).data.metrics).toMatchObject(ofDirectory);
  // The role is changed before this user signs in below, and the list of further roles is emptied
  // so that none of them can add to what a supervisor sees.
  school.server.db.run("UPDATE users SET role = 'psds', roles = '[]' WHERE username = 'headteacher'");
  const supervisor = await startPage(await school.signIn('headteacher'));
  expect(supervisor.metrics).toMatchObject(ofDirectory);
  // The chart is compared with that of the principal, so the supervisor must get the marks of the
  // same sections although no class record is open to that role.
  expect(supervisor.charts.attendance_today).toEqual(charts.attendance_today);
});

it('shows an adviser the advisory class', async () => {
  const send = await school.signIn('adviser');
  const { metrics, scoped_learners, scoped_sections } = await startPage(send);
  expect(scoped_sections?.map(({ name }) => name)).toEqual(['Sampaguita']);
  const [learner] = scoped_learners ?? [];
  // The section comes from the first learner on the page. If the page had learners of other
  // classes as well, the count below would differ from that of this one class.
  const inClass = await present(send, `/tavrel/students?section_id=${learner?.section_id}`);
  expect(metrics).toMatchObject({ sections: 1, learners: inClass.length, teaching_loads: 8 });
});

it('names learners of the advisory class who need attention', async () => {
  const { attendance_risk = [] } = await startPage(await school.signIn('adviser'));
  expect(attendance_risk.length).toBeGreaterThan(0);
  // The set folds many learners into one name, so a single learner of another section is enough to
  // make this fail.
  expect(new Set(attendance_risk.map(({ section }) => section))).toEqual(new Set(['Sampaguita']));
});

it('shows the adviser, at work as a parent, the own child only', async () => {
  const send = await school.signIn('adviser');
  // The session stays that of the adviser. Only the header differs, so the test shows that the
  // work mode alone narrows the page.
  const asParent: Send = (method, path) => send(method, path, undefined, { 'X-Nimbra-Work-Mode': 'parent' });
  const { metrics, scoped_learners } = await startPage(asParent);
  // An exact comparison, unlike toMatchObject elsewhere: a count of learners, sections or loads
  // that slipped in would fail here.
  expect(metrics).toEqual({ subjects: 8, teachers: expect.any(Number) });
  expect(scoped_learners).toBeUndefined();
});

/** What the class record of a load shows of its learners' grades. */
async function gradesShown(send: Send, { id, period }: DashboardLoad) {
  const { students, is_finalized } = (await send('GET', `/tavrel/class-records/${id}?period=${period}`)).data;
  type Learner = { exit_type: string | null; term_grades: Record<string, number | null> };
  // A grade counts only once the record is finalized. A period missing from the term grades is
  // treated like one whose grade is null.
  const hasGrade = (learner: Learner) => is_finalized && (learner.term_grades[period] ?? null) !== null;
  // The two counts need not add up to the class: a learner who has left and has no final grade is
  // in neither, while one who left with a final grade is still in the first.
  return {
    finalized: students.filter(hasGrade).length,
    not_final: students.filter((one: Learner) => !hasGrade(one) && !one.exit_type).length,
  };
}

it('counts final and missing grades as the class records show them', async () => {
  const send = await school.signIn('principal');
  const before = await startPage(send);
  // Each load takes a request of its own, so only a sample is compared: ids 1, 6, 11 and so on, in
  // the first two terms. The third is checked separately below.
  for (const load of before.scoped_loads?.filter(({ id, period }) => id % 5 === 1 && period < 3) ?? []) {
    expect(load.grade_status, `${load.subject.name}, Term ${load.period}`).toEqual(
      await gradesShown(send, load),
    );
  }
  expect(before.metrics.computed_grades).toBe(total(before.charts.term_completion));

  // A term that is yet to begin keeps nobody waiting.
  const ahead = before.scoped_loads?.filter(({ period }) => period === 3) ?? [];
  // Needed because every() is true for an empty list, so without a load of the third term the next
  // check would pass and prove nothing.
  expect(ahead.length).toBeGreaterThan(0);
  expect(ahead.every(({ grade_status }) => grade_status?.not_final === 0)).toBe(true);
});

it('counts the missing grades of the advisory class also where the adviser has an hour of the subject', async () => {
  const send = await school.signIn('adviser');
  const { metrics, scoped_loads } = await startPage(send);
  const { db } = school.server;
  // Hands one hour of the second term to the adviser of the same section. The inner query takes
  // section_id from the row being updated, so the adviser always belongs to the class of that
  // hour.
  db.run(
    `UPDATE schedule_entries SET teacher_id = (SELECT adviser_id FROM sections WHERE id = section_id)
     WHERE id = (SELECT e.id FROM schedule_entries e JOIN sections s ON s.id = e.section_id
       JOIN subjects b ON b.id = e.subject_id
       WHERE s.section_name = 'Sampaguita' AND b.name = 'Science 7' AND e.term = 2)`,
  );
  const after = await startPage(send);
  // The whole list must stay as it was: the load may neither appear twice, once as advisory class
  // and once as own teaching, nor change its counts.
  expect(after.scoped_loads).toEqual(scoped_loads);
  expect(after.metrics.pending_grades).toBe(metrics.pending_grades);
});

it('counts anew when a teacher finalizes a term in which one learner has no grade', async () => {
  const { db } = school.server;
  const send = await school.signIn('teacher');
  const before = await startPage(send);
  // Sends the finalization of one period of a load. The test calls it twice, first to open the
  // term and then to close it again.
  const finalize = (load: DashboardLoad, finalized: boolean) =>
    send('PUT', `/tavrel/class-records/${load.id}/finalization`, { period: load.period, finalized });
  const load = before.scoped_loads?.find(({ period }) => period === 1);
  if (!load) throw new Error('The teacher has no load.');
  // The term has to be open first, so that the drop in computed grades can be measured and the
  // later finalization happens with a score already missing.
  await finalize(load, false);
  const [learner] = (await send('GET', `/tavrel/class-records/${load.id}?period=1`)).data.students;
  // Takes away all scores of one learner in the first period. Those of other periods and
  // classmates stay, so exactly one grade should be missing afterwards.
  db.run(
    `DELETE FROM grade_scores WHERE learner_id = ? AND item_id IN
       (SELECT id FROM grade_items WHERE load_id = ? AND period = 1)`,
    [learner.id, load.id],
  );
  // Opening the term takes all its final grades out of the total, not just that of the learner
  // without scores. If the load had 30 final grades, the metric falls by 30.
  expect((await startPage(send)).metrics.computed_grades).toBe(
    (before.metrics.computed_grades ?? 0) - (load.grade_status?.finalized ?? 0),
  );
  await finalize(load, true);
  const after = (await startPage(send)).scoped_loads?.find(
    ({ id, period }) => id === load.id && period === 1,
  );
  // The fixed number guards the comparison below, which would also hold if page and class record
  // were both wrong in the same way.
  expect(after?.grade_status).toMatchObject({ not_final: 1 });
  expect(after?.grade_status).toEqual(await gradesShown(send, load));
});

it('counts today’s marks as the daily page has them, and tells a parent only those of the children', async () => {
  const adviser = await school.signIn('adviser');
  const section_id = (await startPage(adviser)).scoped_learners?.[0]?.section_id;
  const path = `/tavrel/attendance/daily?section_id=${section_id}`;
  const roster = (await adviser('GET', path)).data;
  const { class_schedule_id, term } = roster.selected_schedule;
  // Marks the whole roster, so that the chart has no gaps. Only learners with one surname are
  // late, and only they get a time of arrival.
  const records = roster.students.map(({ id, lastname }: { id: number; lastname: string }) => ({
    student_id: id,
    status: lastname === 'Dela Cruz' ? 'late' : 'present',
    ...(lastname === 'Dela Cruz' && { time_in: '07:20' }),
  }));
  const body = { section_id, date: roster.date, term, attendance_schedule_id: class_schedule_id, records };
  expect(await adviser('PUT', '/tavrel/attendance/daily', body)).toMatchObject({ status: 200 });

  // The page is read again after saving, so the expected counts are those that were stored and not
  // those that were sent.
  const marks = (await adviser('GET', path)).data.students.map(({ status }: { status: string }) => status);
  const countOf = (wanted: string) => marks.filter((status: string) => status === wanted).length;
  // The order is part of the check and follows the labels in attendanceOn. There is no bar for
  // absent or cutting class, because a status without marks is left out.
  expect((await startPage(adviser)).charts.attendance_today).toEqual([
    { label: 'Present', total: countOf('present') },
    { label: 'Late', total: countOf('late') },
  ]);
  const parent = await startPage(await school.signIn('parent'));
  // The other mark is that of a child in Senior High, whose first period is over.
  expect(parent.charts.attendance_today).toEqual([
    { label: 'Present', total: 1 },
    { label: 'Late', total: 1 },
  ]);
});

it('names the learners who were away on a fifth of the days, by the rules of the monthly form', async () => {
  const { db } = school.server;
  // Someone who came late in the term, and one whose marks were cleared.
  db.run("UPDATE enrollments SET enrolled_on = '2026-09-21' WHERE learner_id = 30 AND school_year_id = 2");
  // With a late start on 21 September, this learner has far fewer days than the class. It tests
  // the candidates that learnersAtRisk takes by enrollment date and not by number of marks.
  db.run("UPDATE attendance_marks SET status = 'absent' WHERE learner_id = 30 AND date = '2026-09-30'");
  db.run("UPDATE attendance_marks SET status = 'absent' WHERE learner_id = 31 AND date > '2026-09-28'");
  // The rows stay, with null as status. A cleared day thus still has records but gives no result,
  // so it must be left out of the recorded days and not count as present.
  db.run("UPDATE attendance_marks SET status = NULL WHERE learner_id = 31 AND date < '2026-09-15'");
  // On 2 October there were classes in the morning only; the second one has but a mark of the afternoon.
  db.run("DELETE FROM attendance_marks WHERE learner_id = 31 AND date = '2026-10-02'");
  // Replaces the marks of that Friday, deleted above, by a single one from a period after noon.
  // LIMIT 1 keeps it to one, which lies wholly in the half of the day without classes.
  db.run(`INSERT INTO attendance_marks (learner_id, date, schedule_id, section_id, status, recorded_at)
    SELECT 31, '2026-10-02', p.id, p.section_id, 'present', '' FROM schedule_entries p JOIN enrollments e
      ON e.section_id = p.section_id AND e.learner_id = 31 AND e.school_year_id = 2
    WHERE p.term = 2 AND p.day = 'Friday' AND p.time_start > '12:00' LIMIT 1`);
  // One belongs to the next class since a day on which the former one still marked them.
  const next = 'SELECT section_id FROM enrollments WHERE learner_id = 30 AND school_year_id = 2';
  // The former stay ends on 27 September and the next one begins on the 28th, so that the two
  // never overlap. Marks of the former class up to 2 October are left in place and fall into the
  // new stay.
  db.run(
    "UPDATE enrollments SET is_active = 0, exit_date = '2026-09-27', exit_type = 'moved_section' WHERE learner_id = 2 AND school_year_id = 2",
  );
  db.run(
    `INSERT INTO enrollments (learner_id, school_year_id, section_id, enrolled_on) VALUES (2, 2, (${next}), '2026-09-28')`,
  );
  db.run("DELETE FROM attendance_marks WHERE learner_id = 2 AND date > '2026-10-02'");
  // Adds an absence for each period that the new class has on Mondays. As later marks were deleted
  // just before, 5 October is the one day of the new stay with marks of the new class.
  db.run(`INSERT INTO attendance_marks (learner_id, date, schedule_id, section_id, status, recorded_at)
    SELECT 2, '2026-10-05', id, section_id, 'absent', '' FROM schedule_entries
    WHERE section_id = (${next}) AND term = 2 AND day = 'Monday'`);
  // The expectation is worked out for this date, so it can match only while the page takes the
  // same day as today.
  const today = '2026-10-06';
  const sections = db.all<SectionRow>('SELECT * FROM sections WHERE school_id = 1 AND school_year_id = 2');
  const expected = sections.flatMap((section) => {
    // Goes the long way, over all learners and days of each section, where learnersAtRisk looks
    // only at candidates. Going back 55 days gives 56 with today, eight weeks from 12 August on.
    // This has to agree with riskWeeks, from which the page works out its start.
    const { days, learners, recordsOf } = sectionAttendance(db, section, addDays(today, -55), today);
    return learners.flatMap((learner) => {
      // Days outside the stay of the learner are dropped first, then those without a result, for
      // which the empty list adds nothing. What remains is the number of recorded days.
      const results = days
        .filter(({ date }) => attendsOn(learner, date))
        .flatMap((day) => resultOf(recordsOf(learner, day)) ?? []);
      const absences = results.reduce((sum, result) => sum + absenceOf(result), 0);
      const attendance_rate = percentage(results.length - absences, results.length);
      // The limit itself is at risk: 8 of 10 days present gives 80 and is listed, 9 of 10 gives 90
      // and is not.
      const isAtRisk = !learner.exit_type && attendance_rate <= 80;
      return isAtRisk ? [{ id: learner.id, recorded_days: results.length, attendance_rate }] : [];
    });
  });
  const { attendance_risk = [] } = await startPage(await school.signIn('guidance'));
  const found = attendance_risk.map(({ id, recorded_days, attendance_rate }) => ({
    id,
    recorded_days,
    attendance_rate,
  }));
  const byId = (one: { id: number }, other: { id: number }) => one.id - other.id;
  // Makes sure that the comparison below isn't one of two empty lists.
  expect(found.length).toBeGreaterThan(1);
  // The expected learners come section by section and the page has the lowest rate first, so both
  // are put in order of id. The order of the page is thus not tested here.
  expect(found.sort(byId)).toEqual(expected.sort(byId));
});

it('no longer follows a learner who has left the school', async () => {
  const send = await school.signIn('guidance');
  // Takes the first learner of the list and keeps the rest, in their order, as what the page
  // should show once that one is gone.
  const { attendance_risk: [left, ...others] = [] } = await startPage(send);
  school.server.db.run(
    "UPDATE enrollments SET exit_date = '2026-10-05', exit_type = 'transferred_out' WHERE learner_id = ? AND school_year_id = 2",
    [left?.id ?? 0],
  );
  const { attendance_risk = [] } = await startPage(send);
  expect(attendance_risk.map(({ id }) => id)).toEqual(others.map(({ id }) => id));
});

it('ranks the subjects with the most entries first, and leaves out what is hidden', async () => {
  const send = await school.signIn('teacher');
  const { active_subjects = [], show_active_subjects } = await startPage(send);
  expect(show_active_subjects).toBe(true);
  const entries = active_subjects.map(({ activity }) => activity.class_record_entries);
  // The copy matters: sort() changes its array in place, and without the spread the list would be
  // compared with itself.
  expect(entries).toEqual([...entries].sort((one, other) => other - one));
  // A list of zeros would also be in order, so the first entry has to be more than that.
  expect(entries[0]).toBeGreaterThan(0);
  const plain = (await send('GET', '/tavrel/dashboard')).data;
  // What wasn't asked for is told in two ways: the subjects come as an empty list, with the flag
  // still true, while the attendance risk is missing altogether.
  expect(plain).toMatchObject({ active_subjects: [], show_active_subjects: true });
  expect(plain).not.toHaveProperty('attendance_risk');
});

it('counts the scores of an assessment that classes share in the class of each learner', async () => {
  const send = await school.signIn('teacher');
  const scores = async () =>
    new Map(
      (await startPage(send)).active_subjects?.map(
        ({ id, activity }) => [id, activity.score_entries] as const,
      ),
    );
  const before = await scores();
  // The first two entries serve as the pair of classes. Their ids are used as load ids in the
  // statements below.
  const [one = 0, other = 0] = [...before.keys()];
  const { db } = school.server;
  db.run("UPDATE grade_items SET item_scope = 'shared' WHERE load_id = ?", [one]);
  const columns = 'period, component, title, highest_possible_score, item_scope, recorded_at';
  // The copies keep the ids of the originals and differ only in their load. Scores refer to an
  // item by its id, so joining on that alone would find each score under both loads and change the
  // counts.
  db.run(
    `INSERT INTO grade_items (id, load_id, ${columns}) SELECT id, ?, ${columns} FROM grade_items WHERE load_id = ?`,
    [other, one],
  );
  expect(await scores()).toEqual(before);
});

test.each(['learner', 'beadle', 'parent'])('the %s learns nothing of other learners', async (user) => {
  const send = await school.signIn(user);
  const own = (await listed(send, '/tavrel/students')) as { id: number; lrn?: string }[];
  const page = JSON.stringify(await startPage(send));
  const text = page + JSON.stringify((await send('GET', '/payments')).data);
  // Everyone whose number isn't in the user's own directory is another learner. Those numbers are
  // then searched for in the text of the start page and the payments.
  const others = school.server.db
    .all<{ lrn: string }>('SELECT lrn FROM learners')
    .filter(({ lrn }) => !own.some((learner) => learner.lrn === lrn));
  // Comparing the filtered list with an empty one, instead of testing for a match, makes a failure
  // show which learners were found.
  expect(others.filter(({ lrn }) => text.includes(lrn))).toEqual([]);
  // Looks at the names of the fields: scoped_learners, scoped_loads and grade_status must not
  // occur at all, not even empty.
  expect(page).not.toMatch(/scoped_l|grade_status/);
});

test.each(['nurse', 'librarian', 'guidance', 'registrar'])('the %s gets no grades', async (user) => {
  const page = await startPage(await school.signIn(user));
  // For these users the lists are there but empty and the metrics are zero, unlike the page of a
  // learner, where such fields are missing.
  expect(page).toMatchObject({ scoped_loads: [], active_subjects: [] });
  expect(page.metrics).toMatchObject({ pending_grades: 0, computed_grades: 0 });
});

it('gives a learner the own subjects, teachers and released grades', async () => {
  // Gives each subject a text made from its own name, so that a description shown with the wrong
  // subject would be noticed.
  school.server.db.run("UPDATE subjects SET description = 'About ' || name");
  const send = await school.signIn('learner');
  const { student_overview, current_period, period_mode } = await startPage(send);
  expect({ current_period, period_mode }).toEqual({ current_period: 2, period_mode: 'terms' });
  const { subjects = [], teachers = [], student } = student_overview ?? {};
  expect(subjects).toHaveLength(8);
  expect(subjects.map(({ description }) => description)).toEqual(subjects.map(({ name }) => `About ${name}`));
  expect(teachers.filter(({ is_adviser }) => is_adviser)).toMatchObject([{ section: 'Sampaguita' }]);
  const loads = await listed(send, '/tavrel/loads');
  // Only loads with ids 1 to 4 are compared, and of those only the first period, as each needs a
  // request.
  for (const load of loads.filter(({ id }) => id < 5) as (DashboardLoad & { subject_id: number })[]) {
    if (load.period > 1) continue;
    const [row] = (await send('GET', `/tavrel/class-records/${load.id}?period=1`)).data.students;
    expect(row.id).toBe(student?.id);
    const subject = subjects.find(({ id }) => id === load.subject_id);
    // The array must have exactly one element, so this also shows that no grade of a later period
    // is given out.
    expect(subject?.finalized_grades).toMatchObject([{ period: 1, grade: row.term_grades[1] }]);
  }
});

it('names each teacher of a subject that several have in one class', async () => {
  const { db } = school.server;
  const other = db.run(
    "INSERT INTO teachers (school_id, firstname, lastname) VALUES (1, 'Liza', 'Abueva')",
  ).id;
  const hour = db.get<{ id: number; subject_id: number }>(
    `SELECT e.* FROM schedule_entries e JOIN sections s ON s.id = e.section_id JOIN subjects b ON b.id = e.subject_id
     WHERE s.section_name = 'Sampaguita' AND b.name = 'Science 7' AND e.term = 2`,
  );
  // Only this one entry changes hands. The other hours of the subject stay with the former
  // teacher, which is why two names are expected below.
  db.run('UPDATE schedule_entries SET teacher_id = ? WHERE id = ?', [other, hour?.id ?? 0]);
  for (const user of ['parent', 'adviser']) {
    const { scoped_teachers, scoped_subjects } = await startPage(await school.signIn(user));
    expect(scoped_teachers).toContainEqual({ id: other, name: 'Liza Abueva' });
    const subject = scoped_subjects?.find(({ id }) => id === hour?.subject_id);
    expect(subject?.teachers).toEqual(['Jose Rafael I. Santiago', 'Liza Abueva']);
  }
});

it('tells a learner how complete the own record is, and others nothing of it', async () => {
  const { data } = await (await school.signIn('learner'))('GET', '/profile?school_year_id=2');
  expect(data).toMatchObject({
    firstname: 'Juan Carlos',
    profile_photo_ready: true,
    student_completion: { grade_level: 7, enrollment_status: 'enrolled', other_info_completed: true },
  });
  expect((await (await school.signIn('teacher'))('GET', '/profile')).data.student_completion).toBeNull();
});

it('shows a new account every part of the start page, the grades closed', async () => {
  const { data } = await (await school.signIn('principal'))(
    'GET',
    '/tavrel/section-visibility?page=dashboard',
  );
  // Each name becomes a key with the value true. Other keys in the answer are ignored, so a new
  // part doesn't break this test.
  const parts = ['workspace', 'events', 'quality', 'active_subjects', 'attendance_risk'];
  expect(data.sections).toMatchObject(Object.fromEntries(parts.map((part) => [part, true])));
  expect(data.sections).toMatchObject({ grade_7: false, grade_12: false, grade_other: false });
});

it('names a section everywhere as it is called since it was renamed', async () => {
  const { id } =
    school.server.db.get<{ id: number }>(
      "SELECT id FROM sections WHERE section_name = 'Sampaguita' AND is_active = 1 AND school_year_id = 2",
    ) ?? {};
  const adviser = await school.signIn('adviser');
  // Gathers the names from the attendance risk and the scoped sections into one set. It has a
  // single name only if both agree, so an old name left in either would show.
  const named = async () => {
    const { attendance_risk = [], scoped_sections = [] } = await startPage(adviser);
    return new Set([
      ...attendance_risk.map(({ section }) => section),
      ...scoped_sections.map(({ name }) => name),
    ]);
  };
  expect(await named()).toEqual(new Set(['Sampaguita']));
  const registrar = await school.signIn('registrar');
  expect((await registrar('PUT', `/tavrel/sections/${id}`, { section_name: 'Rosas' })).status).toBe(200);
  // The adviser hasn't signed in again, so the new name has to reach a session that began before
  // the section was renamed.
  expect(await named()).toEqual(new Set(['Rosas']));
});
