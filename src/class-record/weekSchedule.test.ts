/*
 * Checks that class entries are sorted into weekdays without repeats.
 */
import { expect, test } from 'vitest';
import { scheduleByWeekday } from './weekSchedule';

test('each day lists its distinct class times', () => {
  // "07:30:00" and "07:30" give the same text, so Wednesday lists it once. "Holiday" matches no
  // weekday and is dropped.
  const week = scheduleByWeekday([
    { day: 'monday / Wednesday', time_start: '07:30:00', time_end: '08:30:00' },
    { day: 'Wednesday', time_start: '07:30', time_end: '08:30' },
    { day: 'Wednesday, Holiday', time_start: '13:00' },
    { day: 'Friday' },
  ]);
  expect(week.map(({ day }) => day)).toHaveLength(7);
  expect(week.filter(({ times }) => times.length > 0)).toEqual([
    { day: 'Monday', times: ['7:30 AM–8:30 AM'] },
    { day: 'Wednesday', times: ['7:30 AM–8:30 AM', '1:00 PM'] },
    { day: 'Friday', times: ['Schedule set'] },
  ]);
});
