/*
 * Checks the report forms by sending requests to a test school and comparing the answers with its
 * database and with other pages. beforeAll opens the school, signs in one sender per role and
 * finds the demo learner, on whom most requests rest. The tests share that one database and undo
 * nothing, so marks, teachers and subjects that one of them changes stay changed for those after
 * it. Keep this in mind when adding or moving a test.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { ReportSubject } from '../../src/forms/report-cards/api.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
const senders = new Map<string, Send>();
let learner: { id: number; section_id: number };

beforeAll(async () => {
  school = openTestSchool();
  for (const name of ['adviser', 'teacher', 'registrar', 'principal', 'learner', 'beadle', 'parent']) {
    senders.set(name, await school.signIn(name));
  }
  // Joining through the user account gives the learner whom the "learner" sender signs in as,
  // which the tests on own and foreign forms need.
  const found = school.server.db.get<typeof learner>(
    `SELECT e.learner_id AS id, e.section_id FROM users u JOIN enrollments e ON e.learner_id = u.student_id
     WHERE u.username = 'learner' AND e.is_active = 1 AND e.school_year_id = 2`,
  );
  if (!found) throw new Error('The demo learner is in no class.');
  learner = found;
});
afterAll(() => school.server.close());

/**
 * Sends GET requests only. A name missing from beforeAll fails here with a clear message instead
 * of a call on undefined.
 */
function ask(who: string, path: string) {
  const send = senders.get(who);
  if (!send) throw new Error(`Nobody signed in as ${who}.`);
  return send('GET', path);
}

/**
 * The default is read at the time of the call, so it finds the learner that beforeAll sets later.
 * Passing undefined also means the demo learner.
 */
const report = (form: string, { id, section_id } = learner) =>
  `/tavrel/reports/${form}?section_id=${section_id}&student_id=${id}`;

it('prints the grades that the class records hold', async () => {
  const { subjects } = (await ask('principal', report('sf9'))).data;
  // Without this an empty list would skip the loop and pass.
  expect(subjects.length).toBeGreaterThan(5);
  for (const subject of subjects as ReportSubject[]) {
    const load = school.server.db.get<{ id: number }>(
      'SELECT id FROM teaching_loads WHERE section_id = ? AND subject_id = ?',
      [learner.section_id, subject.id],
    );
    // The card and the class record are two routes to the same grades. The row carries the grades
    // of the terms and the final grade, so one request per subject is enough.
    const record = (await ask('principal', `/tavrel/class-records/${load?.id}?period=1`)).data;
    const row = record.students.find(({ id }: { id: number }) => id === learner.id);
    expect(subject.grades).toEqual(row.term_grades);
    expect(subject.final_grade).toBe(row.final_grade);
  }
});

it('counts today as a class day from the first mark on', async () => {
  // Takes the last month of the card. The recorded days are present and absent ones together, to
  // be held against the class days.
  const october = async () => {
    const { school_days, present, absent } = (await ask('principal', report('sf9'))).data.attendance.at(-1);
    return { school_days, recorded: present + absent };
  };
  const { school_days, recorded } = await october();
  // Today has no mark yet and is not a class day so far. If it were counted, school_days would be
  // one more than the recorded days.
  expect(school_days).toBe(recorded);
  // One mark for the first period of that Tuesday is enough. MIN(id) makes the query yield a
  // single row, hence a single mark.
  school.server.db.run(
    `INSERT INTO attendance_marks (learner_id, date, schedule_id, section_id, status, recorded_at)
     SELECT ?, '2026-10-06', MIN(id), section_id, 'present', '2026-10-06T08:00:00+08:00' FROM schedule_entries
     WHERE section_id = ? AND day = 'Tuesday' AND term = 2`,
    [learner.id, learner.section_id],
  );
  // Both sides rise by one: the day now counts and has a result.
  expect(await october()).toEqual({ school_days: school_days + 1, recorded: recorded + 1 });
});

it('keeps the grades of a teacher whom another one has replaced', async () => {
  const { db } = school.server;
  const science = async () => {
    const { subjects } = (await ask('principal', report('sf9'))).data;
    return (subjects as ReportSubject[]).find(({ code }) => code === 'SCI7');
  };
  const before = await science();
  // Makes sure that there is a grade to lose; two empty lists would be equal as well.
  expect(before?.grades?.[1]).toBeGreaterThan(0);
  const other = db.get<{ id: number }>(
    'SELECT max(id) AS id FROM teachers WHERE is_active = 1 AND school_id = 1',
  );
  // Hands over the schedule alone. The grades stay under the load of the former teacher, and the
  // card must still find them.
  db.run('UPDATE schedule_entries SET teacher_id = ? WHERE section_id = ? AND subject_id = ?', [
    other?.id ?? 0,
    learner.section_id,
    before?.id ?? 0,
  ]);
  const after = await science();
  // Also proves that the teacher picked above is not the one who had the class before.
  expect(after?.teacher).not.toBe(before?.teacher);
  expect(after?.grades).toEqual(before?.grades);

  // Neither teacher's record takes the own terms for the whole year.
  const loads = db.all<{ id: number }>(
    'SELECT id FROM teaching_loads WHERE section_id = ? AND subject_id = ?',
    [learner.section_id, before?.id ?? 0],
  );
  expect(loads).toHaveLength(2);
  // Leaves the first load with grades of period 1 at most, so that the two records cover different
  // terms.
  db.run('DELETE FROM grade_items WHERE period > 1 AND load_id = ?', [loads[0]?.id ?? 0]);
  const { grades } = (await science()) ?? {};
  // Whichever record is opened, it must show the same term grades as the card and no final grade,
  // since the three terms are not complete.
  for (const { id } of loads) {
    const { students, year_periods } = (await ask('principal', `/tavrel/class-records/${id}`)).data;
    const row = students.find((one: { id: number }) => one.id === learner.id);
    expect(year_periods).toEqual([1, 2, 3]);
    expect(row).toMatchObject({ term_grades: grades, final_grade: null, final_remarks: null });
  }
});

it('counts the months as the attendance form does', async () => {
  const { attendance } = (await ask('adviser', report('sf9'))).data;
  const sf2 = `/tavrel/attendance/sf2?section_id=${learner.section_id}&month=2026-09`;
  const { students } = (await ask('adviser', sf2)).data;
  const row = students.find(({ id }: { id: number }) => id === learner.id);
  const september = attendance.find(({ month }: { month: string }) => month === '2026-09');
  expect(september.absent).toBe(row.absent);
  // The attendance form counts late days apart, while the card counts them as present: 18 present
  // and 2 late there make 20 here.
  expect(september.present).toBe(row.present + row.late);
});

it("names a senior-high section's track and specialization, with a strand or without", async () => {
  const { db } = school.server;
  const senior = db.get<typeof learner>(
    `SELECT e.learner_id AS id, s.id AS section_id FROM sections s JOIN enrollments e ON e.section_id = s.id
     WHERE s.curriculum = 'sshs' AND s.strand_id IS NULL AND s.school_year_id = 2 AND e.is_active = 1`,
  );
  // Sets track and specialization on the section itself. With no strand to take the track from,
  // both names must come from these columns.
  db.run(
    `UPDATE sections SET track_id = (SELECT id FROM tracks WHERE code = 'ACADEMIC'),
       specialization_subject_id = (SELECT id FROM subjects WHERE code = 'SSHS-BIO') WHERE id = ?`,
    [senior?.section_id ?? 0],
  );
  const { section } = (await ask('principal', report('sf9b', senior))).data;
  expect(section).toMatchObject({ track_name: 'Academic', specialization_name: 'Biology' });
});

it('keeps the permanent record of a learner who was deactivated, in the class of last', async () => {
  // The inner condition on NULL is needed: NOT IN against a list that contains NULL matches no row
  // at all.
  const { id = 0 } =
    school.server.db.get<{ id: number }>(
      `SELECT learner_id AS id FROM class_lists WHERE section_id = ? AND learner_id NOT IN
         (SELECT student_id FROM users WHERE student_id IS NOT NULL)`,
      [learner.section_id],
    ) ?? {};
  const path = report('sf10', { ...learner, id });
  const listed = async (form: string) => {
    const options = `/tavrel/reports/options?form=${form}&section_id=${learner.section_id}`;
    return (await ask('registrar', options)).data.students.some((one: { id: number }) => one.id === id);
  };
  const before = (await ask('registrar', path)).data;
  expect(before.students[0].subjects[0].grades[1]).toBeGreaterThan(0);
  expect((await senders.get('registrar')?.('DELETE', `/tavrel/students/${id}`))?.status).toBe(200);
  // The permanent record goes by all who were in the section, the report card by the present class
  // list, so the two part ways once the learner is deactivated.
  expect([await listed('sf10'), await listed('sf9')]).toEqual([true, false]);
  expect((await ask('registrar', path)).data.students[0].subjects).toEqual(before.students[0].subjects);
});

it('lets nobody open the forms of others', async () => {
  const classmate = school.server.db.get<typeof learner>(
    'SELECT learner_id AS id, section_id FROM enrollments WHERE section_id = ? AND learner_id <> ?',
    [learner.section_id, learner.id],
  );
  const elsewhere = school.server.db.get<typeof learner>(
    'SELECT learner_id AS id, section_id FROM enrollments WHERE section_id <> ? AND school_year_id = 2',
    [learner.section_id],
  );
  // 403 means that the role may not open the form at all, 404 that it may, but not for this
  // section or learner.
  const refused: [who: string, path: string, status: number][] = [
    ['learner', report('sf9', classmate), 404],
    ['learner', report('sf10'), 403],
    ['adviser', report('sf9', elsewhere), 404],
    ['teacher', report('sf9'), 403],
    ['parent', report('sf9'), 403],
  ];
  for (const [who, path, status] of refused) {
    // Comparing who and path along with the status makes a failure name its case.
    expect([who, path, (await ask(who, path)).status]).toEqual([who, path, status]);
  }
  const { students } = (
    await ask('learner', `/tavrel/reports/options?form=sf9&section_id=${learner.section_id}`)
  ).data;
  expect(students.map(({ id }: { id: number }) => id)).toEqual([learner.id]);
});

it('leaves the grades out for a learner without a profile picture', async () => {
  const beadle = school.server.db.get<typeof learner>(
    `SELECT e.learner_id AS id, e.section_id FROM users u JOIN enrollments e ON e.learner_id = u.student_id
     WHERE u.username = 'beadle' AND e.is_active = 1 AND e.school_year_id = 2`,
  );
  const { subjects, grade_access } = (await ask('beadle', report('sf9', beadle))).data;
  expect(grade_access).toMatchObject({ requires_profile_photo: true, grades_visible: false });
  const told = (subjects as ReportSubject[]).map(
    ({ grades, final_grade, temporary_grade, period_summaries }) => [
      grades,
      final_grade,
      temporary_grade,
      period_summaries,
    ],
  );
  // JSON turns the fields that were left out into null. All subjects must give this one text, and
  // an empty list of subjects would fail too, as its set is empty.
  expect(new Set(told.map((grades) => JSON.stringify(grades)))).toEqual(new Set(['[{},null,null,null]']));
  // The counterpart: the demo learner sees grades, so it is not the role of a learner that hides
  // them.
  const own = (await ask('learner', report('sf9'))).data;
  expect(own.subjects.some(({ temporary_grade }: ReportSubject) => temporary_grade)).toBe(true);
});

it('waits for no grade of homeroom', async () => {
  const { db } = school.server;
  const subject = db.run(
    `INSERT INTO subjects (school_id, code, name, curriculum, category, subject_type)
     VALUES (1, 'K12_HR', 'Homeroom', 'matatag', 'core', 'core')`,
  ).id;
  // The subject needs a place in the schedule to appear among the learner's subjects.
  db.run(
    `INSERT INTO schedule_entries (section_id, subject_id, teacher_id, term, day, time_start, time_end)
     VALUES (?, ?, 3, 1, 'Friday', '16:00', '17:00')`,
    [learner.section_id, subject],
  );
  const [{ subjects }] = (await ask('registrar', report('sf10'))).data.students;
  const homeroom = subjects.find(({ id }: ReportSubject) => id === subject);
  // The status is final although there are no grades, so the record does not treat homeroom as
  // unfinished.
  expect(homeroom).toMatchObject({ grades: {}, remarks: null, remarks_status: 'final' });
});
