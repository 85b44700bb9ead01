/*
 * Checks that spacing, capitals and suffixes don't make two last names of one, while a lone "III"
 * counts.
 */
import { expect, it } from 'vitest';
import { isSameName } from './corrections.ts';

it.each([
  ['Dela Cruz', 'De la Cruz', true],
  ['Cruz Jr.', 'Cruz', true],
  ['Cruz III', 'CRUZ', true],
  ['Cruz', 'Cruz Santos', false],
  ['III', '', false],
  ['N/A', '-', true],
])('"%s" and "%s" are one name: %s', (one, other, isOne) => {
  expect(isSameName(one, other)).toBe(isOne);
});
