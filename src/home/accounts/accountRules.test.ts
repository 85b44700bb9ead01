import { expect, test } from 'vitest';
import { accountFilters, livenessText, sortedBy, withPrimaryRole } from './accountRules';

test.each([
  ['teacher', ['teacher', 'adviser'], 'registrar', ['registrar', 'adviser']],
  ['teacher', ['teacher', 'adviser'], 'adviser', ['adviser']],
  ['teacher', ['teacher', 'adviser'], 'parent', ['parent']],
  ['parent', ['parent'], 'nurse', ['nurse']],
])('from %s with %j to %s the roles are %j', (role, roles, next, expected) => {
  expect(withPrimaryRole({ role, roles }, next)).toEqual({ role: next, roles: expected });
});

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
  expect(sortedBy({ ...accountFilters, ...byName }, 3)).toEqual({ sort: 'role', direction: 'asc' });
});
