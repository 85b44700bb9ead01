/*
 * Tests when the final grade of a subject stops waiting for later terms, with science as the
 * subject and the first-term grade as its sole result. The setup opens a fresh school per test and
 * puts its learner and section in shared variables, which the SQL snippets and finalGrades read. A
 * test then changes the schedule or moves the learner, sets the clock where days matter, and has
 * finalGrades gather the grade from three places. A waiting grade is null with the remark 'Not yet
 * final'; a settled one equals the first-term grade.
 */
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { dataOf, openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let learner: number;
let section: number;
/**
 * A subquery in parentheses, so it can be spliced into a statement wherever a subject id is
 * expected, in a condition as well as in a select list.
 */
const science = "(SELECT id FROM subjects WHERE code = 'SCI7' AND school_id = 1)";
const run = (sql: string) => school.server.db.run(sql);

/** Science of a learner, of which the first term is released and no other one planned. */
beforeEach(() => {
  school = openTestSchool();
  onTestFinished(() => school.server.close());
  const found = school.server.db.get<{ learner: number; section: number }>(
    `SELECT e.learner_id AS learner, e.section_id AS section FROM users u JOIN stays_now e ON e.learner_id = u.student_id
     WHERE u.username = 'learner'`,
  );
  ({ learner, section } = found ?? { learner: 0, section: 0 });
  run('PRAGMA foreign_keys = OFF');
  run(`DELETE FROM grade_items WHERE period > 1 AND load_id IN (SELECT id FROM teaching_loads
    WHERE section_id = ${section} AND subject_id = ${science})`);
  run(`DELETE FROM schedule_entries WHERE term > 1 AND section_id = ${section} AND subject_id = ${science}`);
  run('PRAGMA foreign_keys = ON');
});

/** On the report card, on the permanent record and in the class record. */
async function finalGrades(inSection = section) {
  const principal = await school.signIn('principal');
  const registrar = await school.signIn('superadmin');
  const asked = `section_id=${inSection}&student_id=${learner}`;
  const [card, permanent] = [
    await dataOf(principal('GET', `/tavrel/reports/sf9?${asked}`)),
    await dataOf(registrar('GET', `/tavrel/reports/sf10?${asked}`)),
  ];
  // The record is that of the section from the setup even if the two reports are asked for
  // inSection. After a move the learner must therefore still be listed in the class record of the
  // former class, or the lookup in students below fails.
  const record = school.server.db.get<{ id: number }>(
    `SELECT id FROM class_records WHERE section_id = ? AND subject_id = ${science}`,
    [section],
  );
  const { students } = await dataOf(principal('GET', `/tavrel/class-records/${record?.id}?period=1`));
  const isScience = ({ code }: { code: string }) => code === 'SCI7';
  const subjects = [card.subjects.find(isScience), permanent.students[0].subjects.find(isScience)];
  return {
    first: subjects[0].grades[1],
    final: [
      ...subjects.map((subject) => subject.final_grade),
      students.find(({ id }: { id: number }) => id === learner).final_grade,
    ],
    remarks: subjects.map((subject) => subject.remarks),
  };
}

const vacancy = `INSERT INTO schedule_entries (section_id, subject_id, term, day, time_start, time_end)
  SELECT section_id, ${science}, term, 'Friday', '15:00', '15:30' FROM schedule_entries WHERE term = 3 AND section_id = `;

// Columns: name, day, change, whether the grade is final. A change is SQL left open at its end for
// the section id. The one on subjects needs no section, so its end becomes a condition like 0 < 5,
// true for a positive id.
it.each([
  ['waits for a term that is still to be planned', '2026-12-18', '', false],
  ['is there once the next term has begun without the subject', '2027-01-05', '', true],
  [
    'waits while the section has no classes at all',
    '2027-01-05',
    'DELETE FROM schedule_entries WHERE term = 3 AND section_id = ',
    false,
  ],
  [
    'waits while the first class of the term was entered less than a week ago',
    '2027-01-05',
    "UPDATE schedule_entries SET updated_at = '2026-12-30T02:00:00.000Z' WHERE term = 3 AND section_id = ",
    false,
  ],
  [
    'is there a week after the first class of the term was entered, though that has ended since',
    '2027-01-05',
    `UPDATE schedule_entries SET updated_at = iif(id % 2, '2026-12-29T02:00:00.000Z', '2027-01-04T02:00:00.000Z'),
       effective_end = iif(id % 2, '2027-01-03', NULL) WHERE term = 3 AND section_id = `,
    true,
  ],
  [
    'is there on the first day of a term that was planned before, with that day',
    '2026-12-28',
    `UPDATE schedule_entries SET added_on = '2026-12-28', updated_at = '2026-12-01T02:00:00.000Z'
       WHERE term = 3 AND section_id = `,
    true,
  ],
  ['waits while the subject has no teacher', '2027-01-05', `${vacancy}`, false],
  [
    'is there at once when no later term offers the subject',
    '2026-12-18',
    `UPDATE subjects SET offered_terms = '[1]' WHERE id = ${science} AND 0 < `,
    true,
  ],
  [
    'stays after the year',
    '2027-06-20',
    'DELETE FROM schedule_entries WHERE term = 3 AND section_id = ',
    true,
  ],
])('%s', async (_, day, change, isFinal) => {
  run('PRAGMA foreign_keys = OFF');
  if (change) run(change + section);
  // Ten o'clock at +08:00 is 02:00 UTC, the hour of the timestamps in the table. So on 2027-01-05
  // an entry of 2026-12-29T02:00 is exactly seven days old and one of 2026-12-30T02:00 six, which
  // is too young.
  school.server.clock.set(`${day}T10:00:00+08:00`);
  const { first, final, remarks } = await finalGrades();
  // Without this check a missing first grade could pass the comparison below, as null would equal
  // null.
  expect(first).toBeGreaterThan(74);
  const one = isFinal ? first : null;
  expect(final).toEqual([one, one, one]);
  const remark = isFinal ? 'Passed' : 'Not yet final';
  expect(remarks).toEqual([remark, remark]);
});

it('follows from the terms before a learner went to a class without the subject', async () => {
  const registrar = await school.signIn('registrar');
  const next = school.server.db.get<{ id: number }>(
    `SELECT id FROM sections WHERE section_name = 'Rosal' AND school_year_id = 2 AND school_id = 1`,
  );
  run('PRAGMA foreign_keys = OFF');
  run(`DELETE FROM schedule_entries WHERE section_id = ${next?.id} AND subject_id = ${science}`);
  run(`DELETE FROM teaching_loads WHERE section_id = ${next?.id} AND subject_id = ${science}`);
  // The former class goes on with it.
  run(`INSERT INTO schedule_entries (section_id, subject_id, teacher_id, term, day, time_start, time_end)
    SELECT section_id, subject_id, teacher_id, 2, day, time_start, time_end FROM schedule_entries
    WHERE term = 1 AND section_id = ${section} AND subject_id = ${science}`);
  const place = { section_id: next?.id, grade_level: null, enrollment_date: '2026-10-06' };
  await dataOf(registrar('PUT', `/tavrel/students/${learner}`, place));
  // The reports are asked for the new section, yet the class record read is the former one. All
  // three must give the first-term grade although the former class still has science in term 2.
  const { first, final, remarks } = await finalGrades(next?.id);
  expect(first).toBeGreaterThan(74);
  expect(final).toEqual([first, first, first]);
  expect(remarks).toEqual(['Passed', 'Passed']);
});

// The second run dates the first class back to 2026-09-21. By 2026-10-12 that start is three weeks
// past, yet the grade must still wait: the week runs from when the class was entered.
it.each(['', '2026-09-21'])(
  'waits until the class that a learner has gone to has had a program for a week, entered as of "%s"',
  async (effective_start) => {
    const registrar = await school.signIn('registrar');
    const { id: next } = school.server.db.run(
      `INSERT INTO sections (school_id, school_year_id, grade_level_id, section_name, base_name, curriculum)
     SELECT school_id, school_year_id, grade_level_id, 'Ilang-ilang', 'Ilang-ilang', curriculum FROM sections WHERE id = ?`,
      [section],
    );
    const place = { section_id: next, grade_level: null, enrollment_date: '2026-10-06' };
    await dataOf(registrar('PUT', `/tavrel/students/${learner}`, place));
    const waits = { final: [null, null, null], remarks: ['Not yet final', 'Not yet final'] };
    expect(await finalGrades(next)).toMatchObject(waits);
    const principal = await school.signIn('principal');
    // The setup removed science from term 2 of this section, so the hour taken over belongs to
    // another subject. The new class thus gets a program without science.
    const other = school.server.db.get<object>(
      `SELECT subject_id, teacher_id FROM schedule_entries
     WHERE section_id = ? AND term = 2 AND teacher_id IS NOT NULL`,
      [section],
    );
    const hour = { day_of_week: 'Friday', time_start: '16:00', time_end: '16:45' };
    const first = { semester: 2, section_id: next, ...other, ...hour, effective_start };
    await dataOf(principal('POST', '/tavrel/class-program/schedules', first));
    // Six days after the move on 2026-10-06 the program is still too new; one day later, on
    // 2026-10-13, the week is full and the remarks turn.
    school.server.clock.set('2026-10-12T10:00:00+08:00');
    expect(await finalGrades(next)).toMatchObject(waits);
    school.server.clock.set('2026-10-13T10:00:00+08:00');
    expect(await finalGrades(next)).toMatchObject({ remarks: ['Passed', 'Passed'] });
  },
);

it('stays when all classes of the later term move to another room', async () => {
  const later = `WHERE term = 3 AND section_id = ${section}`;
  run(`UPDATE schedule_entries SET added_on = '2026-12-01' ${later}`);
  school.server.clock.set('2027-01-20T10:00:00+08:00');
  const principal = await school.signIn('principal');
  // All hours of the term are moved in one request, so no untouched one is left that could keep
  // the grade final by itself.
  const schedule_ids = school.server.db
    .all<{ id: number }>(`SELECT id FROM schedule_entries ${later}`)
    .map(({ id }) => id);
  const move = { schedule_ids, room: 'Garden' };
  await dataOf(principal('PATCH', '/tavrel/class-program/schedules/location', move));
  expect(await finalGrades()).toMatchObject({ remarks: ['Passed', 'Passed'] });
});
