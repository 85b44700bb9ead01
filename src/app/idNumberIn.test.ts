/*
 * Checks that a twelve-digit run in a pasted row wins, and that otherwise all digits are joined
 * uncut.
 */
import { expect, test } from 'vitest';
import { idNumberIn } from './idNumberIn';

test.each([
  ['108200000001', '108200000001'],
  ['1082000000011', '1082000000011'],
  ['108-200 000 001', '108200000001'],
  ['12\t108200000001\tDela Cruz, Juan\t08/15/2013', '108200000001'],
  ['', ''],
])('%j gives the LRN "%s"', (text, lrn) => {
  expect(idNumberIn(text, 12)).toBe(lrn);
});
