/*
 * Checks when growth is reported and which measurements it is counted from.
 */
import { expect, test } from 'vitest';
import type { ReviewStatus } from '../records';
import { growthOf } from './growth';

const at = (measurement_date: string, height_cm: number, review_status: ReviewStatus = 'approved') => ({
  measurement_date,
  height_cm,
  review_status,
});

// In the last case the rejected 140 and the pending 160 lie at both ends, so counting them would
// give 20 and not 2.4. The plain difference of 152.6 and 150.2 isn't exactly 2.4 in floating
// point, so the case relies on the rounding too.
test.each([
  ['nothing measured', [], null],
  ['one measurement', [at('2026-06-17', 150)], null],
  ['less than a hand can measure', [at('2026-06-17', 150), at('2026-09-30', 150.3)], null],
  [
    'what the clinic has approved',
    [
      at('2026-06-10', 140, 'rejected'),
      at('2026-06-17', 150.2),
      at('2026-09-30', 152.6),
      at('2026-12-01', 160, 'pending'),
    ],
    { centimetres: 2.4, since: '2026-06-17' },
  ],
])('growth from %s', (_, history, growth) => {
  expect(growthOf(history)).toEqual(growth);
});
