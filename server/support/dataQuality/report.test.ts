/*
 * Tests the data-quality report through its HTTP interface, against a test school opened afresh
 * for each test. Most tests read a report, change the database or the clock directly, and read the
 * report again to see which findings came or went. Signing in as different users shows where the
 * scope and the rights end. The later tests follow a finding to its correction or its
 * recommendation.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { DataQualityFinding, DataQualityReport } from '../../../src/support/dataQuality.ts';
import { openTestSchool } from '../../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

type Report = Required<DataQualityReport>;
/**
 * Signs in and fetches anew on each call, so a change made to the database in between shows in the
 * next report.
 */
const reportFor = async (user: string): Promise<Report> =>
  (await (await school.signIn(user))('GET', '/tavrel/data-quality')).data;
const ofRule = ({ issues }: Report, rule: string): DataQualityFinding[] =>
  issues.filter(({ category }) => category === rule);

// Numbers are compared on three levels: the total against the list of issues, the sum by status
// against the same list, and each check's missing count against its own findings. A rule whose
// tally and findings drift apart fails here, under its key.
it('tells one number wherever the same records are counted', async () => {
  const { summary, scope, checks, section_quality, issues } = await reportFor('principal');
  expect(scope?.section_count).toBe(11);
  // A status without findings may be absent from the summary, hence the zeros.
  const { conflicts = 0, needs_review = 0, incomplete = 0, awaiting_sync = 0 } = summary;
  const byStatus = conflicts + needs_review + incomplete + awaiting_sync;
  expect([summary.issues, byStatus]).toEqual([issues.length, issues.length]);
  // The ids must be unique, since corrections and recommendations address a finding by its id
  // alone.
  expect(new Set(issues.map(({ id }) => id)).size).toBe(issues.length);
  for (const { key, expected, present, missing } of checks) {
    const found = issues.filter(({ category }) => category === key).length;
    expect(missing, key).toBe(expected - present);
    // Only a profile or a section may lack several details.
    if (['learner_records', 'sections'].includes(key)) expect(missing, key).toBeGreaterThanOrEqual(found);
    else expect(missing, key).toBe(found);
  }
  const rizal = section_quality.find(({ name }) => name === 'Rizal');
  expect(rizal?.subsections?.length).toBeGreaterThan(1);
});

// The label depends on how far the viewer's scope reaches: the whole school, one advisory section,
// or the classes of a subject teacher.
it.each([
  ['principal', 'Maliwanag National High School'],
  ['adviser', 'Grade 7 Sampaguita'],
  ['teacher', 'Your classes'],
])('says whose records they are, to the %s', async (user, label) => {
  expect((await reportFor(user)).scope?.label).toBe(label);
});

// The percentage is worked out for the report and for the student list. The test needs the adviser
// to have at least one incomplete profile, and compares the first one with the same learner in the
// list.
it('finds a profile as complete as the class list and the learner’s own page show it', async () => {
  const adviser = await school.signIn('adviser');
  const [finding] = ofRule(await reportFor('adviser'), 'learner_records');
  const { data } = (await adviser('GET', `/tavrel/students?section_id=${finding?.section_id}`)).data;
  const listed = data.find(({ id }: { id: number }) => finding?.id === `profile-${id}`);
  expect(finding?.explainability?.completeness_percent).toBe(listed.profile_completion_percentage);
});

// Breaks three things for one learner: a mark loses its status, the family link moves to another
// learner, and the measurement of Term 1 goes. Each must add exactly one finding to its rule, and
// the score must fall.
it('finds what goes missing, only in the classes of the reader, and forgets what was mended', async () => {
  const { db } = school.server;
  const before = await reportFor('adviser');
  expect(before.scope).toMatchObject({ label: 'Grade 7 Sampaguita', section_count: 1 });
  const learner = "(SELECT student_id FROM users WHERE username = 'learner')";
  const mark = db.get<{ id: number; schedule_id: number }>(
    `SELECT id, schedule_id FROM attendance_marks
     WHERE learner_id = ${learner} AND date = '2026-10-02' ORDER BY schedule_id`,
  );
  db.run('UPDATE attendance_marks SET status = NULL WHERE id = ?', [mark?.id ?? 0]);
  db.run(`UPDATE family_links SET learner_id = 40 WHERE learner_id = ${learner}`);
  db.run(`DELETE FROM health_measurements WHERE term = 1 AND learner_id = ${learner}`);

  // The test school has findings of its own, so the difference is compared and not the bare
  // number.
  const added = (report: Report, rule: string) => ofRule(report, rule).length - ofRule(before, rule).length;
  const after = await reportFor('adviser');
  for (const rule of ['attendance_consistency', 'family_records', 'health_term_1']) {
    expect(added(after, rule), rule).toBe(1);
  }
  expect(after.summary.score).toBeLessThan(before.summary.score);
  // No mark waits on a device.
  expect(after.summary.domain_scores).toContainEqual(
    expect.objectContaining({ key: 'attendance', status: 'incomplete' }),
  );

  // An absence is a complete answer: the finding disappears as soon as the mark has some status,
  // whether or not the learner was there.
  db.run("UPDATE attendance_marks SET status = 'absent' WHERE id = ?", [mark?.id ?? 0]);
  expect(added(await reportFor('adviser'), 'attendance_consistency')).toBe(0);
});

// Two records of one class get the same birthdate and two spellings of one name. The pair must
// give one finding, not one for each record.
it('finds a learner who is on record as “Maria” and as “Ma.”', async () => {
  const { db } = school.server;
  const [one, other] = db.all<{ id: number }>(
    `SELECT learner_id AS id FROM stays_now e JOIN sections s ON s.id = e.section_id
     WHERE s.section_name = 'Sampaguita' AND e.school_year_id = 2 LIMIT 2`,
  );
  const before = ofRule(await reportFor('adviser'), 'duplicates').length;
  const rename = (id = 0, ...name: string[]) =>
    db.run("UPDATE learners SET firstname = ?, lastname = ?, birthdate = '2013-05-04' WHERE id = ?", [
      ...name,
      id,
    ]);
  rename(one?.id, 'Maria Teresa', 'Dela Cruz');
  rename(other?.id, 'Ma. Teresa', 'De la Cruz');
  expect(ofRule(await reportFor('adviser'), 'duplicates')).toHaveLength(before + 1);
});

// The classmate drops out on 30 September, and the learner's marks of 1 October are emptied. The
// gap of that day must be reported, along with the gaps that were there before.
it('misses a mark also when a classmate who has left was marked that day', async () => {
  const { db } = school.server;
  const gaps = async () => ofRule(await reportFor('adviser'), 'attendance_consistency').map(({ id }) => id);
  const before = await gaps();
  const [learner, classmate] = db.all<{ id: number }>(
    `SELECT learner_id AS id FROM class_lists WHERE section_id = (
       SELECT id FROM sections WHERE section_name = 'Sampaguita' AND school_year_id = 2)`,
  );
  db.run(
    `UPDATE enrollments SET exit_date = '2026-09-30', exit_type = 'dropped_out'
     WHERE learner_id = ? AND school_year_id = 2`,
    [classmate?.id ?? 0],
  );
  db.run("UPDATE attendance_marks SET status = NULL WHERE learner_id = ? AND date = '2026-10-01'", [
    learner?.id ?? 0,
  ]);
  expect(await gaps()).toEqual(expect.arrayContaining([...before, `open-${learner?.id}-2026-10-01`]));
});

// Two places have to hold back: healthRules returns no rules, and profileCompletions passes no
// terms. The search through the issues as text catches the second, where a missing measurement
// would appear among a profile's missing details.
it('tells nothing of health to those who may not know it', async () => {
  const { checks, issues } = await reportFor('registrar');
  expect(checks.filter(({ key }) => key.startsWith('health'))).toEqual([]);
  expect(JSON.stringify(issues)).not.toMatch(/health|measure/);
});

// Every birthdate is emptied first, so that the profile check would have something to name if it
// looked at them. The report must neither contain the family rule nor mention the personal details
// in any text.
it('tells a subject teacher nothing of personal data', async () => {
  school.server.db.run("UPDATE learners SET birthdate = ''");
  const report = await reportFor('teacher');
  expect(report.checks.map(({ key }) => key)).not.toContain('family_records');
  expect(JSON.stringify(report.issues)).not.toMatch(/birthdate|other learner information|parent/);
});

// A refusal with 403 is expected, not an empty report.
it('is not for families, nor for staff without statistics', async () => {
  for (const user of ['parent', 'learner', 'librarian', 'nurse']) {
    expect((await (await school.signIn(user))('GET', '/tavrel/data-quality')).status, user).toBe(403);
  }
});

// Walks through the outcomes of correctLoad in turn: a teacher who is taken, a wrong term, a user
// without the right, a successful save, its repetition, and a late attempt with someone else.
it('gives an open class its teacher, whom no other class needs at that time', async () => {
  const principal = await school.signIn('principal');
  const [finding] = ofRule(await reportFor('principal'), 'teacher_loads');
  const path = `/tavrel/data-quality/issues/${finding?.id}/correction`;
  const { record, teachers } = (await principal('GET', path)).data;
  expect(record.teacher_id).toBeNull();
  // Joins the entries without a teacher to others of the same term, day and starting time. Whoever
  // stands in those others is taken for at least one open hour.
  const busy = school.server.db
    .all<{ id: number }>(
      `SELECT DISTINCT o.teacher_id AS id FROM schedule_entries e JOIN schedule_entries o
       ON o.term = e.term AND o.day = e.day AND o.time_start = e.time_start AND o.teacher_id IS NOT NULL
       JOIN sections s ON s.id = o.section_id AND s.school_year_id = 2
       WHERE e.teacher_id IS NULL`,
    )
    .map(({ id }) => id);
  // The first teacher offered who isn't among the busy ones, so the save below can't fail on a
  // clash at those hours.
  const free = teachers.find(({ id }: { id: number }) => !busy.includes(id));
  const save = (teacher_id?: number, more = {}) => principal('PUT', path, { ...record, teacher_id, ...more });
  // The words “already teaches” aren't among the messages of correctLoad itself: this refusal
  // comes from the planning code that it calls, and reaches the form under teacher_id.
  expect(await save(busy[0])).toMatchObject({
    status: 422,
    errors: { teacher_id: [expect.stringContaining('already teaches')] },
  });
  // The teacher would do, but Term 1 is not the term of the finding, and the correction may not
  // move a class.
  expect((await save(free.id, { semester: 1 })).status).toBe(422);
  const adviser = await school.signIn('adviser');
  expect((await adviser('PUT', path, { ...record, teacher_id: free.id })).status).toBe(403);

  // The reply was lost, and the office presses again.
  expect([(await save(free.id)).status, (await save(free.id)).status]).toEqual([200, 200]);
  // The class now has its teacher and its finding is gone, yet the address of the correction still
  // answers. Choosing somebody else there is a conflict and not a second correction.
  expect(ofRule(await reportFor('principal'), 'teacher_loads')).toEqual([]);
  expect((await save(busy[0])).status).toBe(409);
});

// Covers a teacher who leaves in the middle of a term, with grade items already entered. The class
// must be found as open, take a new teacher, and keep its class record with the items in it.
it('finds the classes of a teacher who has left; the next one goes on with their class record', async () => {
  const { db } = school.server;
  const principal = await school.signIn('principal');
  // Picks a load that has grade items in period 2, since a class record without items couldn't
  // show whether they survive.
  const left = db.get<{ id: number; section_id: number; subject_id: number; load: number; items: number }>(
    `SELECT l.teacher_id AS id, l.section_id, l.subject_id, l.id AS load, COUNT(*) AS items
     FROM teaching_loads l JOIN sections s ON s.id = l.section_id AND s.school_year_id = 2
     JOIN grade_items i ON i.load_id = l.id AND i.period = 2 GROUP BY l.id`,
  );
  // Built by hand in the form that requireLoad reads: section, subject, then term.
  const id = `load-${left?.section_id}-${left?.subject_id}-2`;
  // Today's lessons are over, and next week each of them is elsewhere.
  school.server.clock.set('2026-10-06T17:30:00+08:00');
  const hours = db.all<{ id: number; day: string }>(
    `SELECT * FROM schedule_entries WHERE term = 2 AND section_id = ? AND subject_id = ?`,
    [left?.section_id ?? 0, left?.subject_id ?? 0],
  );
  // The change covers a single week, from 12 to 16 October, and leaves the regular hours in place
  // beside it. Each hour gets a room of its own, so the moves don't compete for one.
  const nextWeek = { effective_start: '2026-10-12', effective_end: '2026-10-16' };
  for (const hour of hours) {
    const moved = { ...hour, semester: 2, day_of_week: hour.day, room: `Hut ${hour.id}`, ...nextWeek };
    expect((await principal('PUT', `/tavrel/class-program/schedules/${hour.id}`, moved)).status).toBe(200);
  }
  db.run("UPDATE teachers SET employment_status = 'resigned' WHERE id = ?", [left?.id ?? 0]);
  const isFound = async () =>
    ofRule(await reportFor('principal'), 'teacher_loads').some((finding) => finding.id === id);
  expect(await isFound()).toBe(true);

  const path = `/tavrel/data-quality/issues/${id}/correction`;
  const { record, teachers } = (await principal('GET', path)).data;
  // Nothing has emptied the schedule entries themselves: the class reads as open because its
  // teacher has resigned.
  expect(record.teacher_id).toBeNull();
  let status = 0;
  // Which teacher is free at these hours isn't known here, so they are tried in turn until one is
  // accepted. After the first 200 the loop sends nothing more, as another teacher would be
  // refused.
  for (const { id: teacher_id } of teachers) {
    if (status !== 200) status = (await principal('PUT', path, { ...record, teacher_id })).status;
  }
  expect([status, await isFound()]).toEqual([200, false]);
  expect(left?.items).toBeGreaterThan(0);
  // The record is fetched under the same load id as before: same number of items, different
  // teacher.
  const classRecord = (await principal('GET', `/tavrel/class-records/${left?.load}?period=2`)).data;
  expect(classRecord.items).toHaveLength(left?.items ?? 0);
  expect(classRecord.load.teacher_id).not.toBe(left?.id);
});

// A teacher resigns on 11 December and the report is read on 11 January. At first both Term 2, now
// over, and Term 3 are found without a teacher.
it('misses no teacher for an ended term whose grades the next one can release', async () => {
  const { db, clock } = school.server;
  db.run(
    "UPDATE teachers SET employment_status = 'resigned', employment_status_date = '2026-12-11' WHERE id = 3",
  );
  clock.set('2027-01-11T17:30:00+08:00');
  const principal = await school.signIn('principal');
  const found = async () =>
    ofRule(await reportFor('principal'), 'teacher_loads')
      .filter(({ entity }) => entity?.startsWith('English 7 · Grade 7 Sampaguita'))
      .map(({ id }) => id);
  const [before, present] = await found();
  expect([before, present]).toEqual([expect.stringMatching(/-2$/), expect.stringMatching(/-3$/)]);

  // Only the Term 3 class is corrected, yet both findings must go: once the class has a new
  // teacher, nobody is missing for the ended term either.
  const path = `/tavrel/data-quality/issues/${present}/correction`;
  const { record, teachers } = (await principal('GET', path)).data;
  let status = 0;
  for (const { id: teacher_id } of teachers) {
    if (status !== 200) status = (await principal('PUT', path, { ...record, teacher_id })).status;
  }
  expect([status, await found()]).toEqual([200, []]);
});

// A section opened during Term 2 is asked for its program of that term, not for Term 1. Enrolling
// a learner in it must not bring the earlier term back.
it('misses no class program of a term that was over when the section was opened', async () => {
  const registrar = await school.signIn('registrar');
  const section = { section_name: 'Ilang-Ilang', grade_level_id: 1 };
  const { id } = (await registrar('POST', '/tavrel/sections', section)).data;
  const found = async () =>
    ofRule(await reportFor('principal'), 'class_program')
      .filter(({ section_id }) => section_id === id)
      .map((finding) => finding.id);
  expect(await found()).toEqual([`program-${id}-2`]);
  await registrar('PUT', '/tavrel/students/1', { section_id: id, enrollment_date: '2026-10-06' });
  expect(await found()).toEqual([`program-${id}-2`]);
});

// The day of leaving counts, not the status alone: with a date still ahead, the retired adviser is
// not reported, and with a past one the section is.
it('finds the section of an adviser who has left', async () => {
  const found = async () => {
    const issues = ofRule(await reportFor('principal'), 'sections');
    return issues.find(({ entity }) => entity === 'Grade 7 Sampaguita')?.explanation;
  };
  const leave = (day: string) =>
    school.server.db.run(
      `UPDATE teachers SET employment_status = 'retired', employment_status_date = ?
       WHERE id = (SELECT teacher_id FROM users WHERE username = 'adviser')`,
      [day],
    );
  leave('2026-11-03');
  expect(await found()).toBeUndefined();
  leave('2026-10-05');
  expect(await found()).toBe('The section’s adviser has left the school.');
});

// The registrar writes advice on a finding taken from the adviser's report, and the adviser then
// reads it: it belongs to the school, not to its author.
it('keeps what the school has decided to do about a finding, which stays', async () => {
  const registrar = await school.signIn('registrar');
  const [finding] = ofRule(await reportFor('adviser'), 'family_records');
  const path = `/tavrel/data-quality/issues/${finding?.id}/recommendation`;
  expect((await registrar('GET', path)).data).toMatchObject({ recommendation: '', can_edit: true });
  const decided = { recommendation: 'Ask at the next meeting.', module_key: 'learners' };
  expect((await registrar('PUT', path, decided)).status).toBe(200);
  const shown = ofRule(await reportFor('adviser'), 'family_records').find(({ id }) => id === finding?.id);
  expect(shown?.explainability?.recommended_action).toBe(decided.recommendation);

  const teacher = await school.signIn('teacher');
  // Two different refusals follow. The subject teacher may not save advice and gets 403; the
  // adviser asks for a finding of another section and gets 404, as it isn't in that adviser's
  // report.
  expect((await teacher('PUT', path, decided)).status).toBe(403);
  const elsewhere = ofRule(await reportFor('principal'), 'family_records').find(
    ({ section_name }) => section_name !== 'Sampaguita',
  );
  const adviser = await school.signIn('adviser');
  const foreign = `/tavrel/data-quality/issues/${elsewhere?.id}/recommendation`;
  expect((await adviser('GET', foreign)).status).toBe(404);
});

// The due date is moved to 1 September, which makes the textbook late. Asking for its return must
// end the finding, though the library hasn't taken the book back yet.
it('calls no textbook overdue that waits for the library to take it back', async () => {
  const { db } = school.server;
  const book = db.get<{ id: number }>(
    `SELECT id FROM library_assignments WHERE status = 'assigned' AND approval_status = 'approved'
     AND learner_id = (SELECT student_id FROM users WHERE username = 'learner')`,
  );
  db.run("UPDATE library_assignments SET return_due_date = '2026-09-01' WHERE id = ?", [book?.id ?? 0]);
  const isLate = async () =>
    ofRule(await reportFor('adviser'), 'library_assignment_returns').some(
      ({ id }) => id === `assignment-${book?.id}`,
    );
  expect(await isLate()).toBe(true);
  const adviser = await school.signIn('adviser');
  await adviser('POST', `/library/assignments/${book?.id}/action`, { action: 'request_return' });
  expect(await isLate()).toBe(false);
});

// The vacation lasts from 19 December to 3 January, and the report is read on 5 January. Days
// before it must still be asked for, although 15 December lies 21 calendar days back.
it('still asks after the Christmas vacation for the attendance of the days before it', async () => {
  school.server.db.run(
    `INSERT INTO calendar_events (school_id, school_year_id, event_date, end_date, title, event_type, class_session)
     VALUES (1, 2, '2026-12-19', '2027-01-03', 'Christmas vacation', 'no_class', 'none')`,
  );
  school.server.clock.set('2027-01-05T09:05:00+08:00');
  // The last ten characters of these ids are the date, such as 2026-12-18.
  const dates = ofRule(await reportFor('adviser'), 'attendance').map(({ id }) => id.slice(-10));
  expect(dates).toHaveLength(10);
  expect(dates).toEqual(expect.arrayContaining(['2026-12-15', '2026-12-18', '2027-01-04']));
});
