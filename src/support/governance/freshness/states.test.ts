/*
 * Pins the arithmetic of usedWindow and the two conditions of isCurrentRecord with tables of
 * cases.
 */
import { expect, test } from 'vitest';
import type { FreshnessSource } from './records';
import { isCurrentRecord, usedWindow } from './states';

// 45 of 30 days would be 150 and is capped at 100; a null age counts as 0; a window of 0 is raised
// to 1, which avoids dividing by zero and gives 100 for an age of 1.
test.each([
  [45, 30, 100],
  [15, 30, 50],
  [null, 30, 0],
  [1, 0, 100],
])('an age of %s days in a window of %s uses up %s %%', (age_days, freshness_days, percent) => {
  expect(usedWindow({ age_days, freshness_days })).toBe(percent);
});

// A record counts as current only if its source is current and its own status is not among the
// unverified ones; each false row breaks one of the two.
test.each([
  ['current', 'approved', true],
  ['current', 'pending', false],
  ['current', 'no_assessments', false],
  ['stale', 'approved', false],
])('in a source that is %s, a record that is %s counts as current: %s', (state, status, current) => {
  expect(isCurrentRecord({ status: state } as FreshnessSource, { id: 1, status })).toBe(current);
});
