/*
 * Checks that pesos, as text or number, become whole centavos, and that malformed, zero, negative
 * or overlong amounts give a problem.
 */
import { expect, it } from 'vitest';
import { amount } from './fields.ts';

it.each([
  ['10.10', 1010],
  [140.2, 14_020],
  ['25.5000', 2_550],
  ['999999999', 99_999_999_900],
  ['0.001', null],
  ['0.00', null],
  ['12300000000000', null],
  ['-5', null],
  ['1e3', null],
  ['', null],
])('reads %s as %s centavos', (sent, centavos) => {
  expect(amount(sent)).toEqual(centavos === null ? { problem: expect.any(String) } : { value: centavos });
});
