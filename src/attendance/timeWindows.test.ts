/*
 * Checks the time windows of a period and the time-in proposed for a mark. Tests that depend on
 * the present time set the clock, and it is put back after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import type { AttendanceMark } from './marks';
import { defaultTimeIn, periodTimeWindows } from './timeWindows';

/**
 * Does nothing at first, so that the cleanup also works after tests that never set a clock.
 */
let restoreClock = () => {};
afterEach(() => restoreClock());

// Present runs from the start to 10 minutes after it, late from minute 11 to 19. Seconds are
// dropped, and 23:55 runs past midnight to 00:05.
test.each([
  ['07:55', '07:55', '08:05', '08:06', '08:14'],
  ['07:00:00', '07:00', '07:10', '07:11', '07:19'],
  ['23:55', '23:55', '00:05', '00:06', '00:14'],
])('a period from %s', (start, presentMin, presentMax, lateMin, lateMax) => {
  expect(periodTimeWindows(start)).toEqual({
    present: { min: presentMin, max: presentMax },
    late: { min: lateMin, max: lateMax },
  });
});

// The period starts at 07:00. A known 07:30 lies outside 07:00 to 07:10, so the clock's 07:06 is
// taken; at 09:00 neither would fit, which leaves the window's start.
test.each<[string, string, AttendanceMark, string, string]>([
  ['keeps a time that fits', '07:03', 'present', '09:00', '07:03'],
  ['takes the present time when the known one does not fit', '07:30', 'present', '07:06', '07:06'],
  ['falls back on the start of the window', '', 'present', '09:00', '07:00'],
  ['looks at the window of the mark', '07:03', 'late', '09:00', '07:11'],
  ['is empty for an absence', '07:03', 'absent', '07:04', ''],
  ['is empty for a cut class', '07:03', 'cutting_class', '07:04', ''],
])('the time-in %s', (_, known, mark, time, expected) => {
  restoreClock = setClock(() => new Date(`2026-10-05T${time}:00+08:00`));
  expect(defaultTimeIn({ time_in: known }, mark, periodTimeWindows('07:00'))).toBe(expected);
});

test('without windows the time-in is the known one, else the present time', () => {
  restoreClock = setClock(() => new Date('2026-10-05T13:42:00+08:00'));
  expect(defaultTimeIn({ time_in: null }, 'present', null)).toBe('13:42');
  expect(defaultTimeIn({ time_in: '06:58' }, 'present', null)).toBe('06:58');
});
