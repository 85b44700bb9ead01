/*
 * Checks that times print on the twelve-hour clock, a lone hour gets "00" minutes, and other text
 * stays.
 */
import { expect, test } from 'vitest';
import { printClockTime } from './printClockTime';

test.each([
  ['13:05:00', '1:05 PM'],
  ['7', '7:00 AM'],
  ['noon', 'noon'],
  ['', '—'],
])('%j is printed as %s', (value, printed) => {
  expect(printClockTime(value)).toBe(printed);
});
