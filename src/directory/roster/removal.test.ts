/*
 * Runs leaverRemark over four kinds of learner and checks for which of them the hint about
 * recording a transfer appears.
 */
import { expect, test } from 'vitest';
import { leaverRemark } from './removal';

test.each<[string, Parameters<typeof leaverRemark>[0], boolean]>([
  ['is in class', { section_id: 4, enrollment_status: 'enrolled' }, true],
  ['has transferred', { section_id: 4, enrollment_status: 'transferred_out' }, false],
  ['is in no class', { section_id: null }, false],
  ['was here in another year', { section_id: 4, can_edit: false }, false],
])('who removes a learner who %s reads how a transfer is recorded, if it can be', (_, learner, isSaid) => {
  // Matching one phrase leaves the rest of the wording free to change.
  expect(leaverRemark(learner).includes('arrows under “Students”')).toBe(isSaid);
});
