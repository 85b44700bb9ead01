/*
 * Covers the figures of the summary table and the grouping of learners by sex, both with
 * incomplete data. The report fixture leaves out much of what the table asks for, so the fallbacks
 * are tested along with the sums.
 */
import { expect, test } from 'vitest';
import type { Sf2Report } from '../api';
import { learnerGroups } from './learnerGroups';
import { monthSummary } from './monthSummary';

/**
 * There is no `movements`, so the transfers are read from `sf4_contribution`. Attendance is 1.75
 * of 2, or 87.5%, rounded to 88 for the males, and 2.5 of 3, rounded to 83, for all; the females
 * have no figures and get 0.
 */
const report: Sf2Report = {
  month: '2026-10',
  dates: [],
  students: [],
  summary: { learners: 3, average_daily_attendance: 2.5, five_day_absences: 1 },
  sex_summary: { Male: { enrollment: 2, average_daily_attendance: 1.75 } },
  enrollment_summary: { first_friday: '2026-06-05', percentage: { male: 100, female: 50, total: 75 } },
  sf4_contribution: {
    transferred_out: { month: { male: 1, female: 0, total: 1 }, end: { male: 4, female: 2, total: 6 } },
  },
};

test('the summary takes the month’s own transfers, and what is missing counts as 0', () => {
  const rows = Object.fromEntries(monthSummary(report).map(([label, ...figures]) => [label, figures]));
  expect(rows).toMatchObject({
    'Enrollment as of the first Friday (June 5, 2026)': ['0', '0', '0'],
    'Percentage of enrollment as of end of month': ['100%', '50%', '75%'],
    'Percentage of attendance for the month': ['88%', '0%', '83%'],
    'Transferred Out': ['1', '0', '1'],
    'Transferred In': ['0', '0', '0'],
  });
});

test('a learner without a recorded sex is listed too, in a group that others don’t see', () => {
  const learner = (id: number, name: string, sex: string | null) => ({ id, name, sex });
  const known = [
    learner(1, 'Reyes, Ana', 'female'),
    learner(2, 'Ñañez, Ben', 'M'),
    learner(3, 'Abad, Leo', 'Male'),
  ];
  const listed = (students: typeof known) =>
    learnerGroups(students).map(({ label, learners }) => [label, ...learners.map(({ id }) => id)]);
  // Males come first and by name, so Abad (3) precedes Ñañez (2); "M", "Male" and "female" are all
  // recognised.
  expect(listed(known)).toEqual([
    ['MALE', 3, 2],
    ['FEMALE', 1],
  ]);
  expect(listed([...known, learner(4, 'Cruz, Sam', null)]).at(-1)).toEqual(['SEX NOT RECORDED', 4]);
});
