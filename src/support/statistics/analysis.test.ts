/*
 * Pins down how analysisOf picks the years to compare and which years count towards average and
 * peak, and how signed writes a change.
 */
import { expect, test } from 'vitest';
import { analysisOf, signed } from './analysis';
import type { PopulationYear } from './records';

/**
 * Leaving out current marks no year, since an index never equals undefined. Labels count from Y1.
 */
const years = (totals: number[], current?: number) =>
  totals.map(
    (selected_total, index) =>
      ({ label: `Y${index + 1}`, selected_total, current: index === current }) as PopulationYear,
  );

// Expected values are previous value, change, average and the label of the peak. In the first case
// 370 / 3 is rounded to 123.3; in the second the zero year is left out, so 241 / 2 gives 120.5.
test.each([
  ['the year before the marked one', years([100, 130, 140], 1), [100, 30, 123.3, 'Y3']],
  ['the last year where none is marked', years([0, 120, 121]), [120, 1, 120.5, 'Y3']],
  ['the first of two peaks', years([121, 0, 121]), [0, 121, 121, 'Y1']],
  ['one year alone', years([45], 0), [null, null, 45, 'Y1']],
  ['no years', [], [null, null, 0, undefined]],
])('compares with %s', (_case, series, expected) => {
  const { previousValue, change, average, peak } = analysisOf(series, { field: 'selected_total' });
  expect([previousValue, change, average, peak?.label]).toEqual(expected);
});

test('changes carry their sign', () => {
  expect([12, -5, 0, null].map(signed)).toEqual(['+12', '-5', '0', '—']);
});
