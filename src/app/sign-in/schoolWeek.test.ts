/*
 * Checks `schoolWeek` across the end of a month: Wednesday 30 September gives 28 to 2, while
 * Saturday the 3rd already gives the week of the 5th, with no day marked.
 */
import { expect, test } from 'vitest';
import { schoolWeek } from './schoolWeek';

test.each([
  ['2026-09-30', [28, 29, 30, 1, 2], 'W'],
  ['2026-10-02', [28, 29, 30, 1, 2], 'F'],
  ['2026-10-03', [5, 6, 7, 8, 9], undefined],
  ['2026-10-04', [5, 6, 7, 8, 9], undefined],
  ['2026-10-05', [5, 6, 7, 8, 9], 'M'],
])('the school week of %s', (date, days, today) => {
  const week = schoolWeek(date);
  expect(week.map(({ dayOfMonth }) => dayOfMonth)).toEqual(days);
  expect(week.find((day) => day.today)?.letter).toBe(today);
});
