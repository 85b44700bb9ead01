/*
 * Checks that either the name or the code alone rules a subject out, whatever its capitals or
 * outer spaces.
 */
import { expect, test } from 'vitest';
import { isGradedLoad } from './gradedLoads';

test.each([
  [' Homeroom ', 'HR7', false],
  ['Guidance', 'k12_hr', false],
  ['Mathematics', 'MATH7', true],
  ['Mathematics', null, true],
])('%s (%s) has a class record: %s', (name, code, graded) => {
  expect(isGradedLoad({ subject: { id: 1, name, code } })).toBe(graded);
});
