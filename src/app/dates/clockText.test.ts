/*
 * Pins how clock times read on a twelve-hour clock, alone and as a range.
 */
import { expect, test } from 'vitest';
import { formatClockTime, formatTimeRange } from './clockText';

// 24:00 fails the hour check and 7:5 lacks a second minute digit, so both stay as written.
test.each([
  ['00:15', '12:15 AM'],
  ['12:00:00', '12:00 PM'],
  ['7:30', '7:30 AM'],
  ['24:00', '24:00'],
  ['7:5', '7:5'],
  [null, ''],
])('%s reads %s', (time, text) => {
  expect(formatClockTime(time)).toBe(text);
});

test('a range shows the sides that are known', () => {
  expect(formatTimeRange('07:30', '13:05:00')).toBe('7:30 AM–1:05 PM');
  expect(formatTimeRange(undefined, '13:05')).toBe('1:05 PM');
});
