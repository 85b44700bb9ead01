/*
 * Checks which start nearestFreeStart picks for a 30-minute class, with clock times turned into
 * minutes after midnight and back.
 */
import { expect, test } from 'vitest';
import { minutesOf } from '../core/dates.ts';
import { nearestFreeStart } from './freeTime.ts';
import { clockOf } from './suggestions.ts';

// For 08:10 with 08:00-09:00 taken, the candidates are 07:30, 40 minutes away, and 09:00, 50 away,
// so the earlier wins; from 08:40 it is 70 against 20.
test.each([
  ['the wish, when it is free', '08:00-09:00', '09:00', '09:00'],
  ['right before what is in the way', '08:00-09:00', '08:10', '07:30'],
  ['right after it when that is nearer', '08:00-09:00', '08:40', '09:00'],
  ['not in a gap that is too short', '07:45-09:00 09:15-12:00', '08:45', '13:00'],
  ['the same for what is in the way twice', '08:00-09:00 08:00-09:00 08:30-09:30', '08:45', '09:30'],
  ['none on a full day', '07:30-12:00 13:00-15:45', '10:00', null],
])('a free half hour is %s', (_, taken, wished, expected) => {
  const busy = taken.split(' ').map((stretch) => {
    const [start = '', end = ''] = stretch.split('-');
    return { start: minutesOf(start), end: minutesOf(end) };
  });
  const found = nearestFreeStart(busy, 30, minutesOf(wished));
  expect(found === null ? null : clockOf(found)).toBe(expected);
});
