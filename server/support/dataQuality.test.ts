/*
 * Asks the data quality route as different users and checks the totals, the scope and who is let
 * in. Each test opens a school of its own and closes its server afterwards, so the record emptied
 * in one test can't change the counts of another.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { DataQualityReport } from '../../src/support/api.ts';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

const reportFor = async (user: string) =>
  (await (await school.signIn(user))('GET', '/tavrel/data-quality')).data as DataQualityReport;

it('counts what the records of the whole school lack', async () => {
  const { summary, scope, section_quality = [] } = await reportFor('principal');
  expect(scope?.section_count).toBe(11);
  // Adding up the sections again must give the issues of the summary, since each section falls
  // into one group.
  const missing = section_quality.reduce((sum, { expected, present }) => sum + expected - present, 0);
  expect(summary).toMatchObject({ issues: missing, status: 'incomplete' });
  // Subsections stand under their section.
  const rizal = section_quality.find(({ name }) => name === 'Rizal');
  expect(rizal?.subsections?.length).toBeGreaterThan(1);
});

it('finds a detail that goes missing in the class of the adviser', async () => {
  const before = await reportFor('adviser');
  expect(before.scope).toEqual({ label: 'Grade 7 Sampaguita', section_count: 1 });
  // One emptied field is one condition less that holds, so the issues rise by exactly 1.
  school.server.db.run(
    "UPDATE learners SET middlename = NULL WHERE id IN (SELECT student_id FROM users WHERE username = 'learner')",
  );
  const after = await reportFor('adviser');
  expect(after.summary.issues).toBe(before.summary.issues + 1);
  expect(after.summary.score).toBeLessThan(before.summary.score);
});

it('is not for families, nor for staff without statistics', async () => {
  for (const user of ['parent', 'learner', 'librarian', 'nurse']) {
    // The user's name is the message of a failure, which tells the four rounds apart.
    expect((await (await school.signIn(user))('GET', '/tavrel/data-quality')).status, user).toBe(403);
  }
});
