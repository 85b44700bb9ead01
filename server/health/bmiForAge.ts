import { bodyMassIndex } from '../../src/health/bodyMass.ts';
import { roundHundredths } from '../../src/health/heights.ts';
import { type BmiCategory, bmiCategories } from '../../src/health/records.ts';
import { boys, firstMonth, girls } from './bmiReference.ts';

/** Of a learner at the day of the measurement. */
export type Measured = {
  sex: string;
  birthdate: string;
  measurement_date: string;
  height_cm: number;
  weight_kg: number;
};

/** The BMI at −4, −3, −2, +1, +2 and +3 standard deviations: the ends of the dial and what lies between its categories. */
type Limits = [
  least: number,
  severelyWasted: number,
  wasted: number,
  normal: number,
  overweight: number,
  most: number,
];

export type Screening = {
  bmi: number | null;
  months: number;
  category: BmiCategory | null;
  limits: Limits | null;
};

function ageInMonths(birthdate: string, date: string): number {
  const [year = 0, month = 0, day = 0] = date.split('-').map(Number);
  const [bornIn = 0, bornMonth = 0, bornOn = 0] = birthdate.split('-').map(Number);
  return (year - bornIn) * 12 + month - bornMonth - (day < bornOn ? 1 : 0);
}

/** Without limits and category where the reference has none for the age or sex. */
export function screen({ sex, birthdate, measurement_date, height_cm, weight_kg }: Measured): Screening {
  const bmi = bodyMassIndex(height_cm, weight_kg);
  const months = ageInMonths(birthdate, measurement_date);
  const limits = limitsFor(sex, months);
  return { bmi, months, limits, category: bmi === null ? null : limits && categoryOf(bmi, limits) };
}

/** Rounded as a BMI is, so that a result and the limit beside it never seem to disagree. */
function limitsFor(sex: string, months: number): Limits | null {
  const reference = { M: boys, F: girls }[sex.trim().charAt(0).toUpperCase()];
  const values = reference?.[months - firstMonth];
  if (!values) return null;
  const [l, m, s] = values;
  return [-4, -3, -2, 1, 2, 3].map((z) => roundHundredths(m * (1 + l * s * z) ** (1 / l))) as Limits;
}

function categoryOf(bmi: number, [, severelyWasted, wasted, normal, overweight]: Limits): BmiCategory {
  const [first, second, third, fourth, fifth] = bmiCategories;
  if (bmi < severelyWasted) return first;
  if (bmi < wasted) return second;
  if (bmi <= normal) return third;
  return bmi <= overweight ? fourth : fifth;
}
