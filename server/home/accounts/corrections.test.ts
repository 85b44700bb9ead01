/*
 * Checks that a registration still waiting can be sent again to correct it, provided the sender
 * repeats what proves it is the same person: the password for a teacher, email and birthdate for a
 * learner. Both tests share one school, so what the first leaves pending is still there in the
 * second.
 */
import { afterAll, expect, it } from 'vitest';
import { openTestSchool } from '../../testSchool.ts';

const school = openTestSchool();
const { db } = school.server;
afterAll(() => school.server.close());

const password = 'Guro-2026-bago';
const teacher = {
  firstname: 'Hannah Mae',
  lastname: 'Bautista',
  email: 'hanna.bautista@morvad.example',
  employee_id: '4990017',
  position: 'Teacher I',
  school_id: '2',
  password,
  password_confirmation: password,
  accept_privacy: true,
};
const waiting = () =>
  db.all(
    `SELECT identifier, school_id, section_id, details ->> 'email' AS email FROM registration_requests
     WHERE status = 'pending' AND user_id IS NULL`,
  );
const withPassword = (secret: string) => ({ password: secret, password_confirmation: secret });

it('lets a colleague correct what waits, with the same password only', async () => {
  const register = async (changes = {}) =>
    (await school.send('POST', '/registration/teacher', { ...teacher, ...changes })).status;
  expect(await register()).toBe(200);
  const superadmin = await school.signIn('superadmin');
  // The highest id is the request just made; it is kept to try approving it after it has been
  // corrected.
  const { id } = db.get<{ id: number }>('SELECT MAX(id) AS id FROM registration_requests') ?? {};

  const right = { email: 'hannah.bautista@morvad.example', school_id: '1' };
  expect(await register({ ...right, ...withPassword('Ibang-tao-2026') })).toBe(422);
  expect(waiting()).toMatchObject([{ email: teacher.email, school_id: 2 }]);
  expect(await register(right)).toBe(200);
  expect(await register({ ...right, employee_id: '4990071' })).toBe(200);
  // One entry, not three: `toMatchObject` also compares the length of the list, so a correction
  // that left the old request pending would fail here.
  expect(waiting()).toMatchObject([{ email: right.email, school_id: 1, identifier: '4990071' }]);

  // The page of yesterday still shows the first one.
  const decision = { decision: 'approved', review_note: null };
  const late = await superadmin('POST', `/tavrel/accounts/registrations/${id}`, decision);
  expect(late).toMatchObject({ status: 409, message: expect.stringContaining('corrected') });

  const guesses = Array.from({ length: 8 }, (_, n) => withPassword(`Hula-2026-${n}`));
  // Only the last call is checked: after these eight wrong passwords even the right one gets 429.
  for (const guess of guesses) await register({ ...right, employee_id: '4990071', ...guess });
  expect(await register({ ...right, employee_id: '4990071' })).toBe(429);
});

it('lets a learner correct the class, and nobody the address that the way in may be sent to', async () => {
  const [first, second] = db.all<{ id: number }>(
    'SELECT id FROM sections WHERE school_id = 1 AND school_year_id = 2 AND is_active = 1 LIMIT 2',
  );
  const learner = {
    lrn: '108999000002',
    firstname: 'Tala',
    lastname: 'Lakan',
    sex: 'F',
    birthdate: '2013-02-03',
    email: 'tala@mail.example',
    school_id: 1,
    section_id: first?.id,
    registration_type: 'new',
    accept_privacy: true,
  };
  const register = async (changes = {}) =>
    (await school.send('POST', '/registration/student', { ...learner, ...changes })).status;
  expect(await register()).toBe(200);
  const moved = { section_id: second?.id };
  expect(await register({ ...moved, email: 'stranger@mail.example' })).toBe(422);
  expect(await register({ ...moved, birthdate: '2013-02-04' })).toBe(422);
  expect(await register(moved)).toBe(200);
  // Looks for one entry among several, since the teacher's request from the first test is still
  // pending. The email must be the first one, as the refused changes may leave no trace.
  expect(waiting()).toContainEqual({
    identifier: learner.lrn,
    school_id: 1,
    section_id: second?.id,
    email: learner.email,
  });
});
