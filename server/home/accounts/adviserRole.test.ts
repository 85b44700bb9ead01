/*
 * Drives a fresh test school through its own requests to check when being named adviser of a class
 * also opens that class to the account. Sections are saved by the registrar in the first two
 * tests; in the third the class was held before registering. Results are read from the teacher's
 * own answers or straight from the role columns of `users`.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool } from '../../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

const idOf = (sql: string) => school.server.db.get<{ id: number }>(sql)?.id ?? 0;
const roleOf = (username: string) =>
  school.server.db.get('SELECT role, roles, work_modes FROM users WHERE username = ?', [username]);

it('a teacher whom the registrar makes an adviser opens the class at once', async () => {
  const registrar = await school.signIn('registrar');
  // Signed in before the appointment and not again after it, so the later calls show that a
  // session already open gets the new role.
  const teacher = await school.signIn('teacher');
  const adviser_id = idOf("SELECT teacher_id AS id FROM users WHERE username = 'teacher'");
  const narra = idOf("SELECT id FROM sections WHERE section_name = 'Narra' AND school_year_id = 2");
  const lastYears = idOf("SELECT id FROM sections WHERE section_name = 'Narra' AND school_year_id = 1");

  // Last year's class has to come first: once the current one is given, `is_adviser` is true
  // anyway and the check below would prove nothing.
  await registrar('PUT', `/tavrel/sections/${lastYears}?school_year_id=1`, { adviser_id });
  expect((await teacher('GET', '/context')).data.is_adviser).toBe(false);
  await registrar('PUT', `/tavrel/sections/${narra}`, { adviser_id });
  expect((await teacher('GET', '/notifications')).data.items[0].title).toBe('You are the adviser of Narra');
  const { data } = await teacher('GET', '/context');
  expect(data).toMatchObject({ is_adviser: true, advisory_sections: [{ id: narra }] });
  expect((await teacher('GET', `/tavrel/attendance/sf2?section_id=${narra}&month=2026-10`)).status).toBe(200);
});

it('offices stay what they are, and who is a parent too still switches', async () => {
  const registrar = await school.signIn('registrar');
  const { db } = school.server;
  db.run(
    `UPDATE users SET roles = '["parent"]', work_modes = '["subject_teacher","parent"]', active_work_mode = 'parent'
     WHERE username = 'teacher'`,
  );
  // Three different sections, so that no appointment in the loop takes the class from the one
  // before.
  const sections = db.all<{ id: number }>('SELECT id FROM sections WHERE school_year_id = 2 LIMIT 3');
  for (const [at, username] of ['principal', 'headteacher', 'teacher'].entries()) {
    const adviser_id = idOf(`SELECT teacher_id AS id FROM users WHERE username = '${username}'`);
    await registrar('PUT', `/tavrel/sections/${sections[at]?.id}`, { adviser_id });
  }
  // `letAdvise` leaves the principal alone, adds `adviser` behind the head teacher's office, and
  // puts it in the place of `teacher` for the third, whose `parent` stays.
  expect(['principal', 'headteacher', 'teacher'].map(roleOf)).toEqual([
    { role: 'principal', roles: '[]', work_modes: '[]' },
    { role: 'head_teacher', roles: '["adviser"]', work_modes: '[]' },
    { role: 'adviser', roles: '["parent"]', work_modes: '["adviser","parent"]' },
  ]);
});

it('an adviser who registers finds the own class', async () => {
  const { db } = school.server;
  const known = db.get<{ employee_id: string; firstname: string; lastname: string; section: number }>(
    `SELECT t.employee_id, t.firstname, t.lastname, s.id AS section FROM teachers t JOIN sections s ON s.adviser_id = t.id
     WHERE s.section_name = 'Narra' AND s.school_year_id = 2`,
  );
  const password = 'Bagong-guro-2026';
  const email = 'narra@morvad.example';
  await school.send('POST', '/registration/teacher', {
    ...known,
    email,
    school_id: '1',
    position: 'Teacher I',
    password,
    password_confirmation: password,
    accept_privacy: true,
  });
  const principal = await school.signIn('principal');
  const { registration_requests } = (await principal('GET', '/tavrel/accounts')).data;
  // Relies on the request just sent being the last in the list.
  await principal('POST', `/tavrel/accounts/registrations/${registration_requests.at(-1).id}`, {
    decision: 'approved',
    review_note: null,
  });
  const { data } = await school.send('POST', '/auth/login', { identifier: email, password });
  expect(data.user.is_adviser).toBe(true);
});
