/*
 * Turns one measurement into the BMI result that learners and staff see. The short form gives the
 * figure and its category; the full form adds the limits of the dial, the pointer's place on it, a
 * remark and advice. Both take figure and category from screen, so a list and a detail page agree
 * on the same measurement. The texts are looked up by category and hold nothing about the single
 * learner.
 */
import { counted } from '../../src/app/ui/counted.ts';
import type {
  BmiAssessment,
  BmiCategory,
  BmiResult,
  HealthRecommendation,
} from '../../src/health/records.ts';
import { type Measured, screen } from './bmiForAge.ts';

export const referenceName = 'WHO BMI-for-age reference 2007 for 5–19 years';
export const referenceUrl =
  'https://www.who.int/tools/growth-reference-data-for-5to19years/indicators/bmi-for-age';

/** For lists, which show no advice. */
export function resultOf(measured: Measured): BmiResult {
  const { bmi, category } = screen(measured);
  return { bmi, bmi_category: category };
}

export function assess(measured: Measured): BmiResult & { bmi_assessment: BmiAssessment | null } {
  const { bmi, months, limits, category } = screen(measured);
  // Outside the reference's ages, or without a known sex, the BMI is still returned, only without
  // category and advice. A height typed in metres, such as 1.55, gives a null BMI.
  if (!bmi || !limits || !category) return { bmi, bmi_category: null, bmi_assessment: null };
  // The order is that of the Limits tuple, from −4 to +3 standard deviations. A BMI equal to
  // wasted_max already counts as Normal, while one equal to normal_max is still Normal.
  const [scale_min, severe_wasted_max, wasted_max, normal_max, overweight_max, scale_max] = limits;
  // On a dial from 12 to 32, a BMI of 17 stands at 25 percent. Values beyond either end are held
  // at 0 or 100 below, then rounded to one decimal.
  const position = ((bmi - scale_min) / (scale_max - scale_min)) * 100;
  return {
    bmi,
    bmi_category: category,
    bmi_assessment: {
      thresholds: { scale_min, severe_wasted_max, wasted_max, normal_max, overweight_max, scale_max },
      position_percent: Math.round(Math.min(100, Math.max(0, position)) * 10) / 10,
      remark: remarks[category],
      age_label: ageLabel(months),
      reference: referenceName,
      recommendations: recommendations[category],
      source_url: referenceUrl,
    },
  };
}

function ageLabel(months: number): string {
  // 158 months become 13 and 2; 156 leave no rest, so the years stand alone.
  const [years, rest] = [Math.floor(months / 12), months % 12];
  return rest ? `${counted(years, 'year')} ${counted(rest, 'month')}` : counted(years, 'year');
}

/** Learners read these about themselves: they say what helps, and blame nobody. */
const remarks: Record<BmiCategory, string> = {
  'Severely wasted':
    'Well below the expected range for this age and sex. The school nurse should see the learner soon.',
  Wasted: 'Below the expected range for this age and sex. A talk with the school nurse is a good next step.',
  Normal: 'Within the expected range for this age and sex.',
  Overweight:
    'Above the expected range for this age and sex. A talk with the school nurse is a good next step.',
  Obese: 'Well above the expected range for this age and sex. The school nurse should see the learner soon.',
};

const nextMeasurement: HealthRecommendation = {
  icon: 'calendar',
  title: 'Measure again next month',
  detail: 'Several measurements tell more than one.',
};
const seeNurse: HealthRecommendation = {
  icon: 'nurse',
  title: 'See the school nurse',
  detail: 'The nurse measures again, asks how things are, and knows who can help further.',
};
const regularMeals: HealthRecommendation = {
  icon: 'meal',
  title: 'Eat regular, varied meals',
  detail:
    'Rice or root crops, fish, egg, meat or beans, vegetables and fruit each day. Don’t skip breakfast.',
};
const keepMoving: HealthRecommendation = {
  icon: 'activity',
  title: 'Move every day',
  detail: 'An hour of play, sports, dancing or walking keeps heart and muscles strong.',
};

/**
 * The lists share the same objects, so changing one entry in place would change it for the other
 * categories too.
 */
const recommendations: Record<BmiCategory, HealthRecommendation[]> = {
  'Severely wasted': [seeNurse, regularMeals, nextMeasurement],
  Wasted: [regularMeals, seeNurse, nextMeasurement],
  Normal: [regularMeals, keepMoving, nextMeasurement],
  Overweight: [keepMoving, regularMeals, seeNurse, nextMeasurement],
  Obese: [seeNurse, keepMoving, regularMeals, nextMeasurement],
};
