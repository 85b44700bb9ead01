import { expect, test } from 'vitest';
import { screen } from './bmiForAge.ts';

const born = '2013-10-06';
/** One metre tall, so that the weight is the BMI. */
const screened = (sex: string, measurement_date: string, weight_kg: number) =>
  screen({ sex, birthdate: born, measurement_date, height_cm: 100, weight_kg });

// biome-ignore format: a table
test.each([
  // A boy of 156 months has 13.3 at −3, 14.9 at −2, 20.8 at +1 and 24.8 at +2.
  ['Male', '2026-10-06', 13.2, 'Severely wasted'],
  ['Male', '2026-10-06', 14.0, 'Wasted'],
  ['Male', '2026-10-06', 14.95, 'Normal'],
  ['Male', '2026-10-06', 20.7, 'Normal'],
  ['Male', '2026-10-06', 20.9, 'Overweight'],
  ['Male', '2026-10-06', 24.9, 'Obese'],
  // A girl of that age still counts as normal with 21.7.
  ['Male', '2026-10-06', 21.7, 'Overweight'],
  [' female', '2026-10-06', 21.7, 'Normal'],
  // The reference covers 61 to 228 completed months.
  ['Male', '2018-11-05', 15, null],
  ['Male', '2018-11-06', 15, 'Normal'],
  ['Male', '2032-11-05', 22, 'Normal'],
  ['Male', '2032-11-06', 22, null],
  ['', '2026-10-06', 18, null],
])('%s on %s with a BMI of %d: %s', (sex, date, bmi, category) => {
  expect(screened(sex, date, bmi)).toMatchObject({ bmi, category });
});

test('a height in metres has no BMI', () => {
  const slip = { sex: 'M', birthdate: born, measurement_date: '2026-10-06', height_cm: 1.55, weight_kg: 40 };
  expect(screen(slip)).toMatchObject({ bmi: null, category: null });
});

test('the limits are those that the reference publishes', () => {
  const { limits } = screened('Male', '2026-10-06', 18);
  expect(limits?.slice(2, 5).map((limit) => limit.toFixed(1))).toEqual(['14.9', '20.8', '24.8']);
});
