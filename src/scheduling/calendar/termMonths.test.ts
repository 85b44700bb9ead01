/*
 * Checks the grids of a term that crosses the end of a year, and two ends that must give no grid.
 */
import { expect, test } from 'vitest';
import { isWeekend } from '@/app/dates/calendarDates';
import { termMonthGrids } from './termMonths';

test('a term shows whole weeks of its own dates only', () => {
  const months = termMonthGrids({
    term: 1,
    start_date: '2026-12-15T00:00:00Z',
    end_date: '2027-01-10T00:00:00Z',
  });
  expect(months.map(({ label }) => label)).toEqual(['December 2026', 'January 2027']);
  const [december = [], january = []] = months.map(({ cells }) => cells);
  // December 1 is a Tuesday, January 1 a Friday.
  expect(december).toHaveLength(35);
  // Tuesday has index 2 in a week from Sunday, so the 15th stands at 2 + 14 = 16.
  expect(december.indexOf('2026-12-15')).toBe(16);
  expect(december.filter(Boolean)).toHaveLength(17);
  // Five blanks and 31 days make 36 cells, which need six weeks.
  expect(january).toHaveLength(42);
  expect(january.indexOf('2027-01-01')).toBe(5);
  expect(january.filter(Boolean)).toHaveLength(10);
  expect(december.filter((date) => date && isWeekend(date))).toEqual([
    '2026-12-19',
    '2026-12-20',
    '2026-12-26',
    '2026-12-27',
  ]);
});

// Both ends must fail the date check; with 9999 the loop would run through thousands of months.
test.each([null, '9999-12-31'])('a term that ends on %s has no months', (end_date) => {
  expect(termMonthGrids({ term: 1, start_date: '2026-06-01', end_date })).toEqual([]);
});
