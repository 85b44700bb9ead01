/*
 * Checks the rounding to hundredths and that the height limits, 50 and 250 cm, are themselves
 * allowed.
 */
import { expect, test } from 'vitest';
import { bodyMassIndex } from './bodyMass';

test.each([
  [155, 40, 16.65],
  [50, 9.9, 39.6],
  [250, 100, 16],
  [15.5, 40, null],
  [49.9, 10, null],
  [250.1, 100, null],
  [0, 40, null],
])('%s cm and %s kg are a BMI of %s', (height, weight, bmi) => {
  expect(bodyMassIndex(height, weight)).toBe(bmi);
});
