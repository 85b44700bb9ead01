/*
 * Checks over HTTP what a teacher's profile shows to staff and to learners. Each test signs in to
 * a newly opened school and takes its expected teachers straight from the database.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

it('tells the staff all of a teacher, with the classes and subject areas of the year', async () => {
  const send = await school.signIn('registrar');
  // Starting from a section's adviser ensures that the profile has an advisory class to show,
  // which is expected first in the list.
  const adviser = school.server.db.get<{ id: number }>(
    'SELECT adviser_id AS id FROM sections WHERE adviser_id IS NOT NULL ORDER BY id',
  );
  const { data } = await send('GET', `/tavrel/teachers/${adviser?.id}`);
  expect(data).toHaveProperty('contact_number');
  expect(data.sections[0]).toMatchObject({ is_advisory: true, name: expect.any(String) });
  expect(data.sections.some((section: { is_advisory: boolean }) => !section.is_advisory)).toBe(true);
  expect(data.subject_areas[0]).toEqual({
    key: expect.any(String),
    name: expect.any(String),
    source: expect.any(String),
  });
});

it('shows families the teachers of their own classes, without what is private', async () => {
  const { db } = school.server;
  const asLearner = await school.signIn('learner');
  const own = db.get<{ section: number }>(
    `SELECT e.section_id AS section FROM enrollments e JOIN users u ON u.student_id = e.learner_id
     WHERE u.username = 'learner' AND e.is_active = 1`,
  )?.section;
  // `teaches` comes back as 1 or 0: whether the teacher advises the learner's section or stands in
  // its schedule. `read` picks the first teacher with the given value.
  const teachers = db.all<{ id: number; teaches: number }>(
    `SELECT t.id, t.id IN (SELECT adviser_id FROM sections WHERE id = :own)
       OR t.id IN (SELECT teacher_id FROM schedule_entries WHERE section_id = :own) AS teaches FROM teachers t`,
    { own: own ?? 0 },
  );
  const read = async (teaches: number) =>
    asLearner('GET', `/tavrel/teachers/${teachers.find((teacher) => teacher.teaches === teaches)?.id}`);
  const known = await read(1);
  expect(known.status).toBe(200);
  // The fields must be absent altogether; a null value would fail too.
  for (const field of ['contact_number', 'email', 'employee_id', 'birthdate', 'license_number']) {
    expect(known.data).not.toHaveProperty(field);
  }
  // Another class's teacher is answered as not found, not as forbidden.
  expect((await read(0)).status).toBe(404);
  const listed = (await asLearner('GET', '/tavrel/teachers')).data;
  // The list must follow the same rule as the single profile, in its summary and its rows alike.
  expect(listed.summary.teachers).toBe(teachers.filter(({ teaches }) => teaches).length);
  expect(listed.data).toHaveLength(listed.summary.teachers);
});
