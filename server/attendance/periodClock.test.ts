/*
 * Fixes the minutes at which a check-in turns from present to late to absent, and which period a
 * roster opens with, by time, teacher and closed or later entered classes.
 */
import { expect, test } from 'vitest';
import { checkInStatus, periodToShow } from './periodClock.ts';

// Counted from the start at 07:30, 10 minutes are still present, 11 to 19 late, and 20 absent.
test.each([
  ['07:20', 'present'],
  ['07:40', 'present'],
  ['07:41', 'late'],
  ['07:49', 'late'],
  ['07:50', 'absent'],
])('a check-in at %s for 07:30 is %s', (time, status) => {
  expect(checkInStatus({ time_start: '07:30' }, time)).toBe(status);
});

const period = (id: number, time_start: string, time_end: string, teacher_id: number, closed = false) => ({
  id,
  time_start,
  time_end,
  teacher_id,
  closed,
  is_due: true,
  subject_name: '',
  teacher: null,
  room: null,
  term: 1,
  day: 'Monday',
});
/**
 * The break is from 09:00 to 09:20, and the closed period 4 makes it a half-day. Teacher 2
 * therefore has only period 2 left.
 */
const day = [
  period(1, '07:30', '08:15', 1),
  period(2, '08:15', '09:00', 2),
  period(3, '09:20', '10:05', 1),
  period(4, '13:00', '13:45', 2, true),
];

// Without a time the first period is shown. Teacher 9 has none here, so all open periods count and
// 08:30 gives period 2.
test.each([
  ['another day', null, null, 1],
  ['before classes', '06:00', null, 1],
  ['the last minutes of a period', '08:14', null, 1],
  ['the change of periods', '08:15', null, 2],
  ['a break', '09:05', null, 3],
  ['after classes, on a half-day', '15:00', null, 3],
  ['a teacher before the own period', '07:30', 2, 2],
  ['a teacher between two own periods', '08:30', 1, 3],
  ['a teacher after the own period', '09:30', 2, 2],
  ['a teacher without a period today', '08:30', 9, 2],
])('a roster opens with the right period: %s', (_case, time, teacher, shown) => {
  expect(periodToShow(day, time, teacher)?.id).toBe(shown);
});

test('a former day opens with a period that was marked then, and not with a class entered since', () => {
  // Stands first in the list but isn't due, so period 1 is chosen; alone, it is shown all the
  // same.
  const entered = { ...period(5, '07:00', '07:30', 1), is_due: false };
  expect(periodToShow([entered, ...day], null, null)?.id).toBe(1);
  expect(periodToShow([entered], null, null)?.id).toBe(5);
});
