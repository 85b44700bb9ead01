/*
 * Pins down the centavo arithmetic: rounding of typed pesos, sums, shares in percent and both ways
 * of dividing an amount.
 */
import { expect, test } from 'vitest';
import { centavosOf, fillInOrder, moneyText, pesosOf, pesoText, shareOf, splitEvenly, sumOf } from './money';

test.each([
  [10.1, 1010],
  ['140.20', 14020],
  [1.005, 101],
  [0.29, 29],
  [1.15, 115],
  ['', 0],
  [null, 0],
  ['ten', 0],
])('%s pesos are %i centavos', (pesos, centavos) => {
  expect(centavosOf(pesos)).toBe(centavos);
});

test('adds and writes amounts without losing a centavo', () => {
  expect(pesosOf(sumOf([10.1, 140.2], (amount) => amount))).toBe('150.30');
  expect(moneyText(123450)).toBe('₱1,234.50');
  expect(pesoText(undefined)).toBe('₱0.00');
  expect([shareOf(1, 3), shareOf(5, 4), shareOf(0, 0)]).toEqual([33.3, 100, null]);
});

// In the first case 100,000 among three offers 33,334 to the first, which holds only 20,000; the
// other two then share the remaining 80,000. In the second, 10,001 leaves 2 centavos over, one
// each for the first two.
test.each([
  ['with a full one', 100_000, [20_000, 50_000, 50_000], [20_000, 40_000, 40_000]],
  ['with centavos over', 10_001, [50_000, 50_000, 50_000], [3_334, 3_334, 3_333]],
  ['less than there are', 2, [100, 100, 100], [1, 1, 0]],
  ['more than fits', 1_000, [100, 0, 200], [100, 0, 200]],
])('splits evenly, %s', (_what, amount, capacities, shares) => {
  expect(splitEvenly(amount, capacities)).toEqual(shares);
});

test('fills one after the other', () => {
  expect(fillInOrder(100_000, [20_000, 50_000, 50_000])).toEqual([20_000, 50_000, 30_000]);
});
