/*
 * Checks that an identity loses its work mode, and that the school and year in front of it come
 * back as the scope.
 */
import { expect, test } from 'vitest';
import { earlierIdentity } from './earlierCopies';

test.each([
  ['1:9:subject_teacher', 'subject_teacher', '1:9'],
  ['1:9:subject_teacher:3:2026-10-06', 'subject_teacher', '1:9:3:2026-10-06'],
  ['1:9:default:3:2', '', '1:9:3:2'],
  ['{"status":"due","scope":"1:9:default"}', '', '{"status":"due","scope":"1:9"}'],
])('%s was called without its work mode', (identity, workMode, earlier) => {
  expect(earlierIdentity(identity, workMode)).toEqual({ identity: earlier, scope: '1:9' });
});

// Neither identity contains the mode looked for, so no scope is found and the answer is null.
test('another work mode, and what belongs to none, has no earlier name', () => {
  expect(earlierIdentity('1:9:parent:3', 'subject_teacher')).toBeNull();
  expect(earlierIdentity('profile', '')).toBeNull();
});
