import { expect, test } from 'vitest';
import { dateRangeOf, monthGrid42 } from './dateRanges';

test.each([
  ['2026-06-07', 'week', '2026-06-01', '2026-06-07'],
  ['2026-06-01', 'week', '2026-06-01', '2026-06-07'],
  ['2026-02-10', 'month', '2026-02-01', '2026-02-28'],
  ['2026-06-03', 'calendar', '2026-06-01', '2026-06-30'],
])('around %s the %s runs from %s to %s', (date, mode, start, end) => {
  expect(dateRangeOf(date, mode)).toEqual({ start, end });
});

test.each([
  ['2026-06', '2026-05-31', '2026-07-11', 30],
  ['2026-02', '2026-02-01', '2026-03-14', 28],
])('%s is drawn from %s to %s', (month, first, last, days) => {
  const cells = monthGrid42(month);
  expect(cells).toHaveLength(42);
  expect([cells.at(0)?.date, cells.at(-1)?.date]).toEqual([first, last]);
  expect(cells.filter((cell) => cell.current)).toHaveLength(days);
});
