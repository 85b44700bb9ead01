import { expect, test } from 'vitest';
import type { PaymentNotice } from '@/payments/api';
import type { SectionQuality } from '@/support/api';
import { qualityByGrade, sectionCollectionRate } from './sectionQuality';

const section = (grade_level: number | null, present: number, expected: number): SectionQuality => ({
  name: `Of ${grade_level}`,
  grade_level,
  score: 0,
  present,
  expected,
});

test('the grade with the least complete records comes first, sections without a grade after their equals', () => {
  const report = {
    summary: { score: 0, issues: 0 },
    section_quality: [
      section(null, 5, 10),
      section(11, 5, 10),
      section(9, 0, 0),
      section(8, 2, 4),
      section(8, 3, 6),
      section(7, 1, 10),
    ],
  };
  const groups = qualityByGrade(report).map(({ key, score, sections }) => [key, score, sections.length]);
  expect(groups).toEqual([
    ['grade_7', 10, 1],
    ['grade_8', 50, 2],
    ['grade_11', 50, 1],
    ['grade_other', 50, 1],
    ['grade_9', 100, 1],
  ]);
});

test.each<[string, Partial<PaymentNotice>, number | null]>([
  ['of each learner', { eligible_count: 10, collected_total: 250 }, 25],
  [
    'of each family',
    { is_per_parent: true, eligible_parent_count: 5, eligible_count: 10, collected_total: 250 },
    50,
  ],
  ['with more collected than due', { eligible_count: 1, collected_total: 250 }, 100],
  ['not yet approved', { status: 'pending', eligible_count: 10 }, null],
  ['of other sections', { section_ids: [9], eligible_count: 10 }, null],
])('the collection rate of a payment %s', (_, change, rate) => {
  const payment = { id: 1, title: '', status: 'approved', amount: 100, section_ids: [1, 2], ...change };
  expect(sectionCollectionRate([2, 3], [payment])).toBe(rate);
});
