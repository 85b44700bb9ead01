/*
 * Puts one clock text through normalizing, counting and display together: 07:05:30 loses its
 * seconds and shows 7:05 AM, while 24:00 and 7:5 give null and a dash.
 */
import { expect, test } from 'vitest';
import { clockMinutes, formatProgramClock, formatProgramMinutes, normalizeClockText } from './programClock';

test.each([
  ['7:05', '07:05', 425, '7:05 AM'],
  [' 07:05:30 ', '07:05', 425, '7:05 AM'],
  ['00:00', '00:00', 0, '12:00 AM'],
  ['12:30', '12:30', 750, '12:30 PM'],
  ['16:30', '16:30', 990, '4:30 PM'],
  ['24:00', null, null, '—'],
  ['7:5', null, null, '—'],
  ['noon', null, null, '—'],
  [null, null, null, '—'],
])('reads the clock text %s', (text, normalized, minutes, shown) => {
  expect(normalizeClockText(text)).toBe(normalized);
  expect(clockMinutes(text)).toBe(minutes);
  expect(formatProgramClock(text)).toBe(shown);
  // Texts that are no time have no minutes to format.
  if (minutes !== null) expect(formatProgramMinutes(minutes)).toBe(shown);
});
