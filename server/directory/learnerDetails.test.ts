/*
 * Signs in as one role after another and reads the same learner, to see which personal fields each
 * role's reply has.
 */
import { afterAll, expect, test } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

const school = openTestSchool();
afterAll(() => school.server.close());

/** Of Juan Carlos Dela Cruz, who is in the adviser's class and in the subject teacher's. */
test.each([
  ['registrar', true, true],
  ['principal', true, true],
  ['adviser', true, true],
  ['parent', true, true],
  ['learner', true, true],
  ['teacher', false, false],
  ['nurse', false, true],
  ['guidance', false, true],
  ['librarian', false, false],
])('the %s may know a birthdate: %s, and how to reach the family: %s', async (user, birthdate, contact) => {
  const { data } = await (await school.signIn(user))('GET', '/tavrel/students/1');
  expect(data).toMatchObject({ lastname: 'Dela Cruz', grade_name: 'Grade 7', enrollment_status: 'enrolled' });
  // Presence of the key is what counts, since a family without a number still gives null to those
  // who may see it. The birthdate and `is_4ps` go together, hence the same expectation twice.
  expect(['birthdate' in data, 'is_4ps' in data, 'guardian_contact_number' in data]).toEqual([
    birthdate,
    birthdate,
    contact,
  ]);
  // Not even the registrar gets the raw tags.
  expect(data).not.toHaveProperty('learner_tags');
});
