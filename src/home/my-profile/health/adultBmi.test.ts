/*
 * Pins down the limits of the BMI categories, the scale of the dial, and the choice of needles.
 */
import { expect, test } from 'vitest';
import { type AdultMeasurement, bmiCategory, bmiGaugePercent, gaugeNeedles, previewOf } from './adultBmi';

// The limits hold for the BMI as displayed, with two decimals: 24.994 reads 24.99 and is Normal,
// 24.999 reads 25.00 and is Overweight. Zero, undefined and NaN have no category.
test.each([
  [18.49, 'Underweight'],
  [18.5, 'Normal'],
  [24.994, 'Normal'],
  [24.999, 'Overweight'],
  [30, 'Obesity'],
  [45, 'Obesity'],
  [0, null],
  [undefined, null],
  [Number.NaN, null],
])('a BMI of %s is %s', (bmi, category) => {
  expect(bmiCategory(bmi)).toBe(category);
});

test('the dial goes from 14 to 40, and no needle leaves it', () => {
  // 27 lies halfway, as (27 − 14) / (40 − 14) is 0.5. Values outside stop at the ends, and NaN
  // rests at 0.
  expect([10, 14, 27, 40, 45, Number.NaN].map(bmiGaugePercent)).toEqual([0, 0, 50, 100, 100, 0]);
});

const typed = (height_cm: string, weight_kg: string) =>
  previewOf({ measurement_date: '2026-10-06', height_cm, weight_kg });

test('only what can be saved has a preview', () => {
  expect(typed('170', '70')).toMatchObject({ bmi: 24.22 });
  for (const [height, weight] of [
    ['79', '70'],
    ['170', '501'],
    ['', '70'],
  ]) {
    // One centimetre too short, one kilogram too heavy, and an empty field.
    expect(typed(height ?? '', weight ?? '')).toBeNull();
  }
});

test('the gauge shows the newest four, and what is typed in place of the same day', () => {
  const history = [6, 5, 4, 3, 2, 1].map(
    (id) => ({ id, measurement_date: `2026-10-0${id}` }) as AdultMeasurement,
  );
  // Reduces the needles to their day of the month, in the order drawn.
  const days = (preview: ReturnType<typeof typed>) =>
    gaugeNeedles(history, preview).map(({ measurement_date }) => Number(measurement_date.slice(-1)));
  expect(days(null)).toEqual([3, 4, 5, 6]);
  const preview = typed('170', '70');
  expect(days(preview)).toEqual([3, 4, 5, 6]);
  // The same object and not an equal one, because the gauge's legend finds the preview by
  // identity.
  expect(gaugeNeedles(history, preview).at(-1)).toBe(preview);
  expect(days(preview && { ...preview, measurement_date: '2026-10-07' })).toEqual([3, 4, 5, 6, 7]);
});
