import { expect, test } from 'vitest';
import { checkInStatus, periodToShow, timeWindows } from './periodClock.ts';

test.each([
  ['07:20', 'present'],
  ['07:40', 'present'],
  ['07:41', 'late'],
  ['07:49', 'late'],
  ['07:50', 'absent'],
])('a check-in at %s for 07:30 is %s', (time, status) => {
  expect(checkInStatus({ time_start: '07:30' }, time)).toBe(status);
});

test('the windows of a period go on after midnight', () => {
  expect(timeWindows({ time_start: '07:55' })).toEqual({
    present: { min: '07:55', max: '08:05' },
    late: { min: '08:06', max: '08:14' },
  });
  expect(timeWindows({ time_start: '23:55' }).present).toEqual({ min: '23:55', max: '00:05' });
});

const period = (id: number, time_start: string, teacher_id: number, closed = false) => ({
  id,
  time_start,
  teacher_id,
  closed,
  time_end: '',
  subject_name: '',
  teacher: null,
  room: null,
  term: 1,
  day: 'Monday',
});
const day = [
  period(1, '07:30', 1),
  period(2, '08:15', 2),
  period(3, '09:00', 1),
  period(4, '13:00', 2, true),
];

test.each([
  ['another day', null, null, 1],
  ['before classes', '06:00', null, 1],
  ['five minutes before the next period', '08:10', null, 2],
  ['after classes, on a half-day', '15:00', null, 3],
  ['a teacher before the own period', '07:30', 2, 2],
  ['a teacher after the own period', '09:30', 2, 2],
  ['a teacher without a period today', '08:30', 9, 2],
])('a roster opens with the right period: %s', (_case, time, teacher, shown) => {
  expect(periodToShow(day, time, teacher)?.id).toBe(shown);
});
