/*
 * Checks the conversions between units, alone and in a row.
 */
import { expect, test } from 'vitest';
import { type HeightUnit, roundHundredths, toCentimetres, toFeetAndInches, typedHeight } from './heights';

// 182.8 cm are 719.7 tenths of an inch, rounded to 720: 6 ft 0, not 5 ft 12.
test.each([
  [182.8, 6, 0],
  [165, 5, 5],
  [152.4, 5, 0],
  [50, 1, 7.7],
])('%s cm are %s ft %s in', (centimetres, feet, inches) => {
  expect(toFeetAndInches(centimetres)).toEqual({ feet, inches });
});

// Feet and inches keep tenths of an inch, so 165 cm return as 65 in, or 165.1 cm.
test.each<[number, HeightUnit[], number]>([
  [165.4, ['m', 'cm'], 165.4],
  [165, ['m', 'ft_in', 'cm'], 165.1],
  [166.37, ['ft_in', 'cm'], 166.37],
  [0, ['m', 'ft_in', 'cm'], 0],
])('%s cm, shown as %s, are then %s cm', (centimetres, units, expected) => {
  const last = units.reduce((height, unit) => toCentimetres(typedHeight(unit, height)), centimetres);
  expect(roundHundredths(last)).toBe(expected);
});
