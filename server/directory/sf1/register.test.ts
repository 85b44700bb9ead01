/*
 * Checks which rows of a small sheet registersIn takes for learners.
 */
import { expect, it } from 'vitest';
import { registersIn } from './register.ts';

it('finds the learners of a list with its own totals, and not who signs it', () => {
  // NORA and REYES both have only a name; NORA counts because she stands above the last total.
  const rows = [
    ['LRN', 'NAME', 'SEX', 'BIRTH DATE'],
    [null, 'BABAE'],
    [139910100001, 'ABAD, NENA', 'F', '08/15/2013'],
    [null, 'ABAD, NORA'],
    [2, 'TOTAL'],
    [null, 'REYES, MARIA LOURDES'],
  ];
  const [register] = registersIn([{ name: 'SF1', rows, hidden: [] }]);
  expect(register?.rows.map(({ name }) => name)).toEqual(['ABAD, NENA', 'ABAD, NORA']);
});
