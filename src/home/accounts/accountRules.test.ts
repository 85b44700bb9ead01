/*
 * Checks the pure account rules by plain calls with worked cases: which roles survive a change of
 * main role, how a status reads, what a face check says and how the sorting turns.
 */
import { expect, test } from 'vitest';
import { accountFilters, accountStatus, livenessText, sortedBy, withPrimaryRole } from './accountRules';

// The former main role is dropped, not kept as an additional one: from teacher to registrar,
// adviser alone is carried over. A locked role such as parent clears the others too.
test.each([
  ['teacher', ['teacher', 'adviser'], 'registrar', ['registrar', 'adviser']],
  ['teacher', ['teacher', 'adviser'], 'adviser', ['adviser']],
  ['teacher', ['teacher', 'adviser'], 'parent', ['parent']],
  ['parent', ['parent'], 'nurse', ['nurse']],
])('from %s with %j to %s the roles are %j', (role, roles, next, expected) => {
  expect(withPrimaryRole({ role, roles }, next)).toEqual({ role: next, roles: expected });
});

test.each([
  [true, null, 'Active'],
  [false, null, 'Inactive'],
  [true, { on: '2026-10-01', is_parent: false }, 'Left on Oct 1, 2026'],
  [true, { on: null, is_parent: true }, 'Has left, active as a parent'],
  [false, { on: null, is_parent: true }, 'Has left'],
])('an account that is open (%s) of someone who left (%j): %s', (is_active, left, expected) => {
  expect(accountStatus({ is_active, left })).toBe(expected);
});

// A single score, however high, doesn't pass. Scores are rounded to whole percents: 0.936 gives
// 94%.
test('a live face has passed only with both scores', () => {
  expect(livenessText({})).toBe('');
  expect(livenessText({ liveness: { liveness_score: 0.97 } })).toBe('Live face check incomplete');
  expect(livenessText({ liveness: { liveness_score: 0.97, antispoof_score: 0.936 } })).toBe(
    'Live face passed · liveness 97% · anti-spoof 94%',
  );
});

test('a second press on a heading turns the order around', () => {
  const byName = sortedBy(accountFilters, 0);
  expect(byName).toEqual({ sort: 'name', direction: 'desc' });
  expect(sortedBy({ ...accountFilters, ...byName }, 0).direction).toBe('asc');
  // Another column starts ascending, although the order before was descending.
  expect(sortedBy({ ...accountFilters, ...byName }, 3)).toEqual({ sort: 'role', direction: 'asc' });
});
