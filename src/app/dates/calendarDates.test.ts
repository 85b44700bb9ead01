/*
 * Pins down the calendar arithmetic, the labels, the accepted range of dates and the month grid.
 * Labels turn a moment with a time zone into the Manila day, while arithmetic cuts the text after
 * the date. Only the clamping cases need a fixed clock, which is put back after each test.
 */
import { afterEach, expect, test } from 'vitest';
import {
  addDays,
  clampMonth,
  dateLabel,
  isCalendarDate,
  isMonth,
  lastDayOfMonth,
  longDateLabel,
  monthGrid,
  monthTitle,
  shiftMonth,
  shortDateLabel,
} from './calendarDates';
import { setClock } from './clock';

let restoreClock = () => {};
afterEach(() => restoreClock());

test('dates and months move across month, year and leap-day borders', () => {
  expect(addDays('2026-12-31', 1)).toBe('2027-01-01');
  // 16:00 UTC is already August 4 in Manila, yet the count starts from the written August 3.
  expect(addDays('2026-08-03T16:00:00Z', -3)).toBe('2026-07-31');
  expect(shiftMonth('2026-01', -1)).toBe('2025-12');
  expect(shiftMonth('2026-12', 1)).toBe('2027-01');
  expect(lastDayOfMonth('2028-02')).toBe('2028-02-29');
});

test('dates read as people write them here, and other texts stay', () => {
  expect(longDateLabel('2026-06-01')).toBe('Monday, June 1, 2026');
  expect(longDateLabel('soon')).toBe('soon');
  expect(longDateLabel(null)).toBe('');
  expect(shortDateLabel('2026-12-23')).toBe('Wed, Dec 23');
  expect(shortDateLabel('2026-00-00')).toBe('2026-00-00');
  expect(monthTitle('2026-06')).toBe('June 2026');
  expect(monthTitle('soon')).toBe('soon');
  expect(dateLabel('2026-06-01T00:00:00Z')).toBe('Jun 1, 2026');
  expect(dateLabel('2026-06-01T00:00:00')).toBe('Jun 1, 2026');
  // Seven in the morning of the next day.
  expect(dateLabel('2026-06-01T23:00:00.000Z')).toBe('Jun 2, 2026');
});

test.each([
  ['2026-10-06', true],
  ['2026-02-29', false],
  ['1900-01-01', true],
  ['1899-12-31', false],
  ['2100-12-31', true],
  ['2101-01-01', false],
  ['9999-12-31', false],
])('%s is a date here: %s', (text, expected) => {
  expect(isCalendarDate(text)).toBe(expected);
  // 2026 has no February 29, but its month part, 2026-02, is still valid.
  expect(isMonth(text.slice(0, 7))).toBe(expected || text === '2026-02-29');
});

test.each([
  ['2026-05', '2026-06', '2027-03', '2026-06'],
  ['2027-04', '2026-06', '2027-03', '2027-03'],
  ['2026-10', '2026-06', '2027-03', '2026-10'],
  ['', '2026-06', '2027-03', '2026-06'],
  ['', null, '2027-03', '2027-03'],
  ['', null, null, '2026-10'],
])('the month %j within %j to %j is %s', (month, min, max, expected) => {
  // This moment is 01:00 on October 1 in Manila, hence 2026-10 when neither month nor window is
  // given.
  restoreClock = setClock(() => new Date('2026-09-30T17:00:00Z'));
  expect(clampMonth(month, min, max)).toBe(expected);
});

// June 1, 2026 is a Monday, so one day of May leads; February 1 is a Sunday, so none does. Both
// fill 42 cells.
test.each([
  ['2026-06', '2026-05-31', '2026-07-11', 30],
  ['2026-02', '2026-02-01', '2026-03-14', 28],
])('%s is drawn from %s to %s', (month, first, last, days) => {
  const weeks = monthGrid(month);
  expect(weeks.map((week) => week.length)).toEqual([7, 7, 7, 7, 7, 7]);
  const cells = weeks.flat();
  expect([cells.at(0)?.date, cells.at(-1)?.date]).toEqual([first, last]);
  expect(cells.filter((cell) => cell.current)).toHaveLength(days);
});
