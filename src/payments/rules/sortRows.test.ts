/*
 * Checks that rows sort by number, by the digits within a text and without regard to case, and
 * that ties keep their input order.
 */
import { expect, it } from 'vitest';
import { sortRowsBy } from './sortRows';

it('puts numbers in their order, also inside of texts', () => {
  expect(sortRowsBy([0.5, 1 / 3, 0.25], (share) => share, 'asc')).toEqual([0.25, 1 / 3, 0.5]);
  expect(sortRowsBy(['Grade 10', 'grade 9', ''], (name) => name, 'asc')).toEqual(['', 'grade 9', 'Grade 10']);
});

it('keeps rows of equal value in their order, whichever way it sorts', () => {
  const rows = ['b1', 'a1', 'a2'];
  expect(sortRowsBy(rows, ([letter]) => letter, 'asc')).toEqual(['a1', 'a2', 'b1']);
  // Reversing the ascending result instead would give b1, a2, a1.
  expect(sortRowsBy(rows, ([letter]) => letter, 'desc')).toEqual(['b1', 'a1', 'a2']);
});
