/*
 * Checks that a month's cells start on the right weekday, end with its last day and carry the
 * report's entries.
 */
import { expect, test } from 'vitest';
import { monthGridCells } from './monthGrid';

// These months begin on a Sunday, a Tuesday in a leap year, and a Saturday.
test.each([
  ['2026-02', 0, 28],
  ['2028-02', 2, 29],
  ['2026-08', 6, 31],
])('%s has %d blanks and %d days', (month, blanks, days) => {
  const cells = monthGridCells(month);
  // Blanks have no date, so the first dated place equals their number.
  expect(cells.findIndex((cell) => cell.date)).toBe(blanks);
  expect(cells).toHaveLength(blanks + days);
});

test('days carry what the report says of them', () => {
  const entry = { date: '2026-06-12', day: 'Fri', number: 12, is_class_day: false };
  const cells = monthGridCells('2026-06', [entry]);
  expect(cells.find((cell) => cell.date === '2026-06-12')).toMatchObject({
    number: 12,
    weekday: 'Fri',
    report: entry,
  });
  expect(cells.find((cell) => cell.date === '2026-06-13')).toMatchObject({ report: null });
});
