/*
 * Runs cleanText over control characters, a length limit, blank text and a non-string value.
 */
import { expect, test } from 'vitest';
import { cleanText } from './cleanText';

test.each([
  ['  Room\t1 \u0007 A\u00a0', 180, 'Room 1 A'],
  ['Laboratory', 3, 'Lab'],
  [' \n ', 180, null],
  [12, 180, null],
])('cleans the text %j', (value, most, cleaned) => {
  expect(cleanText(value, most)).toBe(cleaned);
});
