/*
 * Checks the edges: a Sunday closes its week, a Monday opens one, and a mode other than week gives
 * the month.
 */
import { expect, test } from 'vitest';
import { dateRangeOf } from './dateRanges';

test.each([
  ['2026-06-07', 'week', '2026-06-01', '2026-06-07'],
  ['2026-06-01', 'week', '2026-06-01', '2026-06-07'],
  ['2026-02-10', 'month', '2026-02-01', '2026-02-28'],
  ['2026-06-03', 'calendar', '2026-06-01', '2026-06-30'],
])('around %s the %s runs from %s to %s', (date, mode, start, end) => {
  expect(dateRangeOf(date, mode)).toEqual({ start, end });
});
