import { expect, test } from 'vitest';
import { usedWindow } from './states';

test.each([
  [45, 30, 100],
  [15, 30, 50],
  [null, 30, 0],
  [1, 0, 100],
])('an age of %s days in a window of %s uses up %s %%', (age_days, freshness_days, percent) => {
  expect(usedWindow({ age_days, freshness_days })).toBe(percent);
});
