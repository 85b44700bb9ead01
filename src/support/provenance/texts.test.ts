/*
 * Pins down which month the calendar opens on, how a month is padded to weeks and how a rate
 * reads.
 */
import { expect, test } from 'vitest';
import { calendarMonths, calendarOf, formatAttendanceRate } from './texts';

const day = (attendance_date: string) => ({ attendance_date, calendar_status: 'late' });

// The first row lists the asked 2026-07 beside the recorded 2026-09, hence two choices.
test.each([
  ['the month of the address, also without records', '2026-07', [day('2026-09-01')], '2026-07', 2],
  ['else the newest with records', '', [day('2026-08-31'), day('2026-09-01')], '2026-09', 2],
  ['else the present one', '', [], '2026-10', 1],
])('a calendar opens on %s', (_, asked, days, shown, choices) => {
  // The present month is fixed, so the result does not depend on the clock.
  const months = calendarMonths(days, asked, '2026-10');
  expect([months.shown, months.choices.length]).toEqual([shown, choices]);
});

test('a month stands in whole weeks with the result of each day', () => {
  // 1 September 2026 is a Tuesday: two empty places and 30 days make 32, which takes five weeks or
  // 35 cells.
  const cells = calendarOf('2026-09', [day('2026-09-01')]);
  expect(cells.slice(0, 4)).toEqual([
    null,
    null,
    { date: '2026-09-01', status: 'late' },
    { date: '2026-09-02', status: '' },
  ]);
  expect(cells).toHaveLength(35);
});

test('a rate has one decimal, and none without records', () => {
  expect([formatAttendanceRate(90), formatAttendanceRate(null)]).toEqual(['90.0%', 'No records']);
});
