/*
 * Checks the tone and detail of compareScreenings for pairs of results, including missing
 * categories and the limit between stable and changed.
 */
import { expect, test } from 'vitest';
import type { BmiCategory } from '../records';
import { compareScreenings } from './compareScreenings';

/**
 * Category and BMI before, the same two after, then the expected tone and detail.
 */
type Case = [BmiCategory | null, number, BmiCategory | null, number, string, string];

// 18 to 18.05 rounds to 0.05 and is stable, while 18 to 18.1 rounds to 0.1 and already counts as
// changed.
test.each<Case>([
  ['Wasted', 15, 'Normal', 18, 'improved', 'Wasted to Normal'],
  ['Normal', 18, 'Obese', 28, 'review', 'Normal to Obese'],
  ['Wasted', 15, 'Overweight', 23, 'changed', '+8.00 BMI'],
  ['Normal', 18, 'Normal', 18.05, 'stable', '+0.05 BMI'],
  ['Normal', 18, 'Normal', 18.1, 'changed', '+0.10 BMI'],
  ['Normal', 18, 'Normal', 18, 'stable', '+0.00 BMI'],
  ['Normal', 18.5, 'Normal', 18, 'changed', '-0.50 BMI'],
  [null, 18, 'Obese', 28, 'changed', '+10.00 BMI'],
  ['Normal', 18, null, 18.5, 'changed', '+0.50 BMI'],
])('%s with %s, then %s with %s', (from, before, to, after, tone, detail) => {
  const compared = compareScreenings({ bmi_category: from, bmi: before }, { bmi_category: to, bmi: after });
  expect(compared).toMatchObject({ tone, detail });
});
