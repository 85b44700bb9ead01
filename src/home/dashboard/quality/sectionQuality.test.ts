/*
 * Checks the collection rate for sections 2 and 3 against one payment at a time, each row changing
 * a few fields of a common approved payment.
 */
import { expect, test } from 'vitest';
import type { PaymentNotice } from '@/payments/api';
import { sectionCollectionRate } from './sectionQuality';

// With an amount of 100, ten learners owe 1,000, so 250 is 25%, and five families owe 500, so it
// is 50%. In the school-wide row, sections 2 and 3 paid 100 of 800, which is 12.5%; section 1 is
// left out.
test.each<[string, Partial<PaymentNotice>, number | null]>([
  ['of each learner', { eligible_count: 10, collected_total: 250 }, 25],
  [
    'of each family',
    { is_per_parent: true, eligible_parent_count: 5, eligible_count: 10, collected_total: 250 },
    50,
  ],
  [
    'of the whole school, by what these classes paid',
    {
      section_ids: [1, 2, 3],
      collected_total: 250,
      expected_total: 1_000,
      section_totals: [
        { section_id: 1, collected_total: 150, expected_total: 200 },
        { section_id: 2, collected_total: 100, expected_total: 500 },
        { section_id: 3, collected_total: 0, expected_total: 300 },
      ],
    },
    12.5,
  ],
  ['with more collected than due', { eligible_count: 1, collected_total: 250 }, 100],
  ['not yet approved', { status: 'pending', eligible_count: 10 }, null],
  ['of other sections', { section_ids: [9], eligible_count: 10 }, null],
])('the collection rate of a payment %s', (_, change, rate) => {
  // Only section 2 is shared with the sections asked for, which is enough to count.
  const payment = { id: 1, title: '', status: 'approved', amount: 100, section_ids: [1, 2], ...change };
  expect(sectionCollectionRate([2, 3], [payment])).toBe(rate);
});
