/*
 * Checks that reports, certificates and records go on naming the learners a class had at the time
 * they tell of, after one of them has moved or left. Each test opens a fresh school in which the
 * learner starts in Sampaguita, with Rosal as the other class. Some changes go through the API,
 * others are written straight into the database to prepare a past. The clock is set by hand where
 * a change has to be seen from a later day, and the papers are read afterwards.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { dataOf, openTestSchool, type Send } from './testSchool.ts';

/** Who is named by what a class has done: those who were in it then. It is 6 October, in the second term. */
let school: ReturnType<typeof openTestSchool>;
let asOffice: Send;
let asRegistrar: Send;
let learner: number;
let sampaguita: number;
let rosal: number;

type Named = { id: number; name: string };
/**
 * Gives 0 when no row matches, so a wrong name shows up later as an unknown id and not as an
 * exception here.
 */
const idIn = (sql: string, values: (string | number)[] = []) =>
  school.server.db.get<{ id: number }>(sql, values)?.id ?? 0;

beforeEach(async () => {
  school = openTestSchool();
  asOffice = await school.signIn('principal');
  asRegistrar = await school.signIn('registrar');
  learner = idIn("SELECT student_id AS id FROM users WHERE username = 'learner'");
  const section = 'SELECT id FROM sections WHERE school_year_id = 2 AND section_name = ?';
  sampaguita = idIn(section, ['Sampaguita']);
  rosal = idIn(section, ['Rosal']);
});
afterEach(() => school.server.close());

/**
 * The default sender is evaluated at each call, so it is the session that beforeEach opened for
 * the running test.
 */
const read = (path: string, send = asOffice) => dataOf(send('GET', path));
/**
 * The date is the first day in the new class; the days before it stay with the old one.
 */
const move = (section_id: number, enrollment_date: string) =>
  dataOf(asRegistrar('PUT', `/tavrel/students/${learner}`, { section_id, enrollment_date }));

const examIn = (section: number, subject: string) =>
  idIn(`SELECT e.id FROM exams e JOIN subjects b ON b.id = e.subject_id WHERE section_id = ? AND code = ?`, [
    section,
    subject,
  ]);

/**
 * The changes are wrapped in functions because this table is built before beforeEach runs, when
 * the ids and sessions are still undefined.
 */
const changes: [string, () => Promise<unknown>][] = [
  ['moves to another class', () => move(rosal, '2026-10-07')],
  [
    'leaves the school',
    () =>
      dataOf(
        asRegistrar('PUT', `/tavrel/sections/${sampaguita}/learners/${learner}/attendance-scope`, {
          attendance_start_date: '2026-06-01',
          entry_type: 'regular',
          attendance_end_date: '2026-10-06',
          exit_type: 'transferred_out',
        }),
      ),
  ],
];

it.each(changes)('is the same on papers of finished days when a learner %s', async (_, change) => {
  const { db, clock } = school.server;
  clock.set('2026-10-06T17:30:00+08:00');
  // One meeting belongs to no class and two belong to one class each, so attendance lists of both
  // kinds are compared.
  const meetings = [null, sampaguita, rosal].map(
    (section) =>
      db.run(
        `INSERT INTO pta_meetings (school_id, school_year_id, type, section_id, date, title)
         VALUES (1, 2, 'hrpta', ?, '2026-09-11', 'Class meeting')`,
        [section],
      ).id,
  );
  const exams = [examIn(sampaguita, 'SCI7'), examIn(rosal, 'AP7')];
  // A function, so that the very same requests run before and after the change. Of the health
  // workspace, the summary and the ids are compared, not the whole rows of the learners.
  const papers = () =>
    Promise.all([
      ...[sampaguita, rosal].flatMap((section) => [
        read(`/library/reports/sf3?section_id=${section}&term=1`).then(({ students }) => students),
        read(`/health/workspace?section_id=${section}&term=1&export=1`).then(({ summary, students }) => [
          summary,
          students.map(({ id }: Named) => id),
        ]),
      ]),
      ...meetings.map((id) => read(`/community/pta/${id}/attendance`)),
      ...exams.map((id) => read(`/tavrel/exams/report?exam_id=${id}`)),
    ]);
  const before = await papers();
  // Without this, the comparison below would also pass if the learner had been on none of the
  // papers. The comma after the number keeps id 1 from matching 12.
  expect(JSON.stringify(before)).toContain(`"student_id":${learner},`);
  await change();
  // Both changes take effect after 6 October, so the clock has to pass that day before the second
  // reading can prove anything.
  clock.set('2026-10-08T09:05:00+08:00');
  expect(await papers()).toEqual(before);
});

it('has who has left a class on its health report of that time, but measures them elsewhere', async () => {
  school.server.clock.set('2026-10-06T17:30:00+08:00');
  await move(rosal, '2026-10-07');
  school.server.clock.set('2026-10-07T09:05:00+08:00');
  const asAdviser = await school.signIn('adviser');
  const { students, student_options } = await read('/health/workspace?term=1&export=1', asAdviser);
  // An array in toMatchObject must have the same length, so this also says that nobody else is
  // marked as having left.
  expect(students.filter(({ has_left }: { has_left?: boolean }) => has_left)).toMatchObject([
    { id: learner },
  ]);
  expect(student_options.map(({ id }: Named) => id)).not.toContain(learner);
});

// The books are dated 21 September, when the learner sat in Sampaguita, and the move follows on 7
// October within the same term. Both forms therefore list the learner, but the four books belong
// on the first.
it('has a book on the form of the class that got it, though its reader is on two lists of the term', async () => {
  school.server.db.run(
    "UPDATE library_assignments SET assigned_date = '2026-09-21' WHERE learner_id = ? AND school_year_id = 2",
    [learner],
  );
  school.server.clock.set('2026-10-06T17:30:00+08:00');
  await move(rosal, '2026-10-07');
  const booksIn = async (section: number) => {
    const { students } = await read(`/library/reports/sf3?section_id=${section}&term=2`);
    // A learner who is missing from the form gives undefined, one who is listed without books
    // gives 0. The expected 0 for Rosal thus proves that the learner is on that list too.
    return students.find(({ id }: Named) => id === learner)?.books.length;
  };
  expect([await booksIn(sampaguita), await booksIn(rosal)]).toEqual([4, 0]);
});

// The books of 10 September are older than the enrolment of 16 September. The form of term 1
// doesn't name the learner, hence undefined, so the four books must turn up in term 2 or they
// would be on no form.
it('has a book that a newcomer got before the first day on the first form that names the learner', async () => {
  const newcomer = 'learner_id = ? AND school_year_id = 2';
  school.server.db.run(`UPDATE library_assignments SET assigned_date = '2026-09-10' WHERE ${newcomer}`, [
    learner,
  ]);
  school.server.db.run(`UPDATE enrollments SET enrolled_on = '2026-09-16' WHERE ${newcomer}`, [learner]);
  const booksOf = async (term: number) => {
    const { students } = await read(`/library/reports/sf3?section_id=${sampaguita}&term=${term}`);
    return students.find(({ id }: Named) => id === learner)?.books.length;
  };
  expect([await booksOf(1), await booksOf(2)]).toEqual([undefined, 4]);
});

it('misses an examination only of those who were there when it ended', async () => {
  const { db } = school.server;
  const exam = examIn(sampaguita, 'SCI7');
  // With the result gone, the learner is the one person who can count as not having taken it,
  // which makes the expected numbers 1 or 0.
  db.run('DELETE FROM exam_results WHERE exam_id = ? AND learner_id = ?', [exam, learner]);
  const notTaken = async (available_until: string | null) => {
    db.run('UPDATE exams SET available_until = ? WHERE id = ?', [available_until, exam]);
    return (await read(`/tavrel/exams/report?exam_id=${exam}`))[0].summary.not_taken;
  };
  // The move is dated back to 28 September, so the learner's marks from that day on are cleared
  // first.
  db.run('DELETE FROM attendance_marks WHERE learner_id = ? AND date >= ?', [learner, '2026-09-28']);
  await move(rosal, '2026-09-28');
  // Without a day of its own, the examination counts for those with whom the term began.
  expect(await notTaken(null)).toBe(1);
  // The end is stored in UTC: 09:00Z is 17:00 at +08:00, still the same day. On 25 September the
  // learner was in Sampaguita and is missed; by 2 October the learner was in Rosal and isn't.
  expect(await notTaken('2026-09-25T09:00:00.000Z')).toBe(1);
  expect(await notTaken('2026-10-02T09:00:00.000Z')).toBe(0);
  expect(await notTaken('2026-10-30T09:00:00.000Z')).toBe(0);
});

it('gives the examination of a closed class to the record of the next one', async () => {
  const asAdviser = await school.signIn('adviser');
  const exam = examIn(rosal, 'ENG7');
  const listed = async (send: Send) =>
    (await read('/tavrel/exams', send)).find(({ id }: { id: number }) => id === exam);
  // Read before the class is closed, since these same learners are enrolled in Sampaguita
  // afterwards.
  const learners = school.server.db.all<{ id: number }>(
    'SELECT learner_id AS id FROM stays_now WHERE section_id = ?',
    [rosal],
  );
  // The adviser doesn't see the examination yet, so its appearance further down comes from closing
  // the class and taking over its learners.
  expect(await listed(asAdviser)).toBeUndefined();
  await dataOf(asOffice('DELETE', `/tavrel/sections/${rosal}`));
  school.server.clock.set('2026-10-07T06:30:00+08:00');
  const student_ids = learners.map(({ id }) => id);
  await dataOf(asRegistrar('POST', `/tavrel/sections/${sampaguita}/learners`, { student_ids }));
  const closed = { section_name: 'Rosal (closed)', can_manage: false };
  expect([await listed(asOffice), await listed(asAdviser)]).toMatchObject([closed, closed]);
  const load_id = idIn(
    `SELECT r.id FROM class_records r JOIN subjects b ON b.id = r.subject_id WHERE section_id = ? AND code = 'ENG7'`,
    [sampaguita],
  );
  // No scores are sent along, so the number of learners in the answer has to come from the
  // examination itself.
  const sent = { load_id, period: 2, exam_type: 'term_exam', exam_id: exam, scores: [] };
  const imported = await asAdviser('POST', '/tavrel/exams/import-scores', sent);
  expect(imported.message).toContain(`${learners.length} learners`);
});

it('certifies attendance from the day on which the learner came back', async () => {
  const { db } = school.server;
  const stay = 'learner_id = ? AND school_year_id = 2';
  const from = async (back: string) => {
    // Removes the stay that an earlier call of this helper added. Otherwise the update below would
    // end that one as well, and the second date would be tested on top of the first.
    db.run(`DELETE FROM enrollments WHERE ${stay} AND enrolled_on > '2026-09-18'`, [learner]);
    db.run(
      `UPDATE enrollments SET is_active = 0, exit_type = 'removed', exit_date = '2026-09-18' WHERE ${stay}`,
      [learner],
    );
    db.run(
      'INSERT INTO enrollments (learner_id, school_year_id, section_id, enrolled_on) VALUES (?, 2, ?, ?)',
      [learner, sampaguita, back],
    );
    const { items } = await read('/tavrel/certificates/attendance?term=2');
    return items.find(({ id }: Named) => id === learner).start_date;
  };
  // 18 September is a Friday and 28 September a Monday, so a whole school week lies between and
  // the certificate starts anew.
  expect(await from('2026-09-28')).toBe('2026-09-28');
  // Away for a weekend, nobody misses a class.
  expect(await from('2026-09-21')).toBe('2026-09-14');
});

it('names in a guidance record the class that a learner was in at the end of each month', async () => {
  school.server.db.run('DELETE FROM attendance_marks WHERE learner_id = ? AND date >= ?', [
    learner,
    '2026-09-28',
  ]);
  // Two days before the end of the month is enough: September goes to Rosal although most of it
  // was spent in Sampaguita.
  await move(rosal, '2026-09-28');
  const { id } = await dataOf(
    asOffice('POST', '/anecdotal/records', {
      section_id: rosal,
      student_ids: [learner],
      incident_level: 'minor',
      offense_category: 'Tardiness',
      observation_date: '2026-10-05',
      observation_time: '08:00',
      narrative_description: 'Comes late every other day.',
      action_taken: 'Talked with the learner.',
      evidence_selection: {
        type: 'attendance',
        period: 'custom',
        start_date: '2026-08-03',
        end_date: '2026-10-02',
      },
    }),
  );
  const { attendance } = (await read(`/anecdotal/records/${id}`)).evidence;
  expect(
    attendance.map(({ month, section }: { month: string; section: { section_name: string } }) => [
      month,
      section.section_name,
    ]),
  ).toEqual([
    ['2026-08', 'Sampaguita'],
    ['2026-09', 'Rosal'],
    ['2026-10', 'Rosal'],
  ]);
});
