/*
 * Checks the wording of single cells of a section line. Each case names a figure by its path and a
 * sex, and expects the exact value and reason; the source is the same for all of them. The cases
 * cover plain values, totals split by sex, a percentage without learners and numbers that are
 * absent.
 */
import { expect, it } from 'vitest';
import type { Sf4Figures } from './api';
import { explainSf4Cell } from './explainSf4Cell';
import { type Sex, sf4Figures } from './figures';

/**
 * Has gaps for the cases to meet: the month's transfers lack a female number and `nlpa` is absent,
 * and both must read as 0. The section also differs from its source section, so the expected
 * source shows that "Rizal" is preferred to "Rizal (STEM)".
 */
const figures: Sf4Figures & { source_section?: string; section?: string } = {
  section: 'Rizal (STEM)',
  source_section: 'Rizal',
  registered: { male: 20, female: 0, total: 20 },
  attendance: {
    daily_average: { male: 19.25, female: 0, total: 19.25 },
    percentage: { male: 96.3, female: 0, total: 96.3 },
  },
  transferred_out: {
    previous: { male: 1, female: 1, total: 2 },
    month: { male: 1, total: 1 },
    end: { male: 2, female: 1, total: 3 },
  },
};

it.each<[path: string, sex: Sex, value: string, reason: string]>([
  [
    'registered',
    'total',
    '20',
    'Learners registered at the end of the selected month in this section’s SF2. Male 20 + female 0.',
  ],
  [
    'attendance.percentage',
    'male',
    '96.3%',
    'Average daily attendance 19.25 ÷ month-end registered learners 20 × 100',
  ],
  [
    'attendance.percentage',
    'female',
    '0%',
    'Average daily attendance 0 ÷ month-end registered learners 0 × 100. No registered learners; reported as 0%.',
  ],
  [
    'transferred_out.previous',
    'total',
    '2',
    'transferred out learner enrollment records from the school-year start through the previous month. Male 1 + female 1.',
  ],
  ['transferred_out.end', 'female', '1', 'transferred out through previous month 1 + this month 0.'],
  [
    'nlpa.month',
    'male',
    '0',
    'no longer participating learner enrollment records dated within the selected month.',
  ],
])('explains %s of a section, %s', (path, sex, value, reason) => {
  // A mistyped path fails here with its own name, rather than later as a missing figure.
  const figure = sf4Figures.find((each) => each.path === path);
  if (!figure) throw new Error(path);
  const explained = explainSf4Cell({ kind: 'section', figures, sections: 1 }, figure, sex);
  expect(explained).toMatchObject({ value, reason });
  expect(explained.source).toBe('Source: official SF2 for Rizal and learner enrollment records.');
});
