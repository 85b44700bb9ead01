/*
 * Checks the drawn figure: its proportions, the style of a category and the reading of a sex.
 */
import { expect, test } from 'vitest';
import { figureSex, figureShape, healthFigureFor } from './figure';

// For 160 cm and 51.2 kg the BMI is 51.2 / 1.6² = 20, so the torso is 34 and the scale 0.82 + 40 ×
// 0.0032 = 0.948.
test.each([
  ['an average learner', 160, 51.2, 34, 0.948],
  ['the smallest scale without a limit', 120, 28.8, 34, 0.82],
  ['very tall', 250, 125, 34, 1.08],
  ['very small', 80, 12.8, 34, 0.78],
  ['very thin', 200, 10, 20, 1.076],
  ['very heavy', 150, 300, 58, 0.916],
  ['too small to be true', 79, 30, 23, 1],
  ['too heavy to be true', 150, 301, 23, 1],
  ['not measured', null, null, 23, 1],
])('the figure of a body: %s', (_case, height_cm, weight_kg, torso, scale) => {
  // The width 23 comes back as the torso only when the measurement is unusable, with a scale of 1.
  const shape = figureShape({ width: 23 }, { height_cm, weight_kg });
  expect(shape.torso).toBeCloseTo(torso, 5);
  expect(shape.scale).toBeCloseTo(scale, 5);
});

test.each([
  ['OBESE', 'Obese'],
  ['Obesity', 'Obese'],
  ['Underweight', 'Wasted'],
  ['Severely wasted', 'Severely Wasted'],
  ['Calculating…', 'Normal'],
  [null, 'Normal'],
])('the category %s has the style %s', (category, label) => {
  expect(healthFigureFor(category).label).toBe(label);
});

test.each([
  [' f ', 'female'],
  ['Male', 'male'],
  ['', 'unspecified'],
])('the sex "%s" is drawn as %s', (text, sex) => {
  expect(figureSex(text)).toBe(sex);
});
