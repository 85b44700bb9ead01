/*
 * Checks the month grid on July 2026, with a selection from the 2nd to the 13th. The sample has a
 * day for each rule that sets a status, and the grid built from it once serves all the tests.
 */
import { expect, test } from 'vitest';
import { anecdotalMonthGrid, countEvidenceDays, evidenceStatusLetter, evidenceStatusName } from './monthGrid';

const closed = { date: '2026-07-08', is_class_day: false, event_title: 'Foundation day' };
const classDay = (day: string) => ({ date: `2026-07-${day}`, is_class_day: true, event_title: null });
/**
 * The 1st and the 10th are marked absent on purpose: one lies before the selection and the other
 * is excluded, and both rules must win over the mark.
 */
const learner = {
  id: 4,
  name: 'Reyes, Ana',
  lrn: '101',
  days: {
    '2026-07-01': 'absent',
    '2026-07-02': 'absent',
    '2026-07-03': 'late',
    '2026-07-06': 'half_day_absent_morning',
    '2026-07-07': 'half_day_absent_afternoon',
    '2026-07-10': 'absent',
  },
  excluded_dates: ['2026-07-10'],
  incomplete_days: ['2026-07-13'],
} as const;
const month = {
  month: '2026-07',
  dates: [...['01', '02', '03', '06', '07'].map(classDay), closed, ...['09', '10', '13', '14'].map(classDay)],
};
/**
 * `as const` made these lists readonly, so they are copied into ordinary arrays.
 */
const cells = anecdotalMonthGrid(
  month,
  { ...learner, excluded_dates: [...learner.excluded_dates], incomplete_days: [...learner.incomplete_days] },
  { start_date: '2026-07-02', end_date: '2026-07-13' },
);

test.each([
  [1, 'Outside selection', ''],
  [2, 'Absent', 'X'],
  [3, 'Late', 'L'],
  [4, 'Weekend', ''],
  [6, 'Morning absent', '½ AM'],
  [7, 'Afternoon absent', '½ PM'],
  [8, 'No class', ''],
  [9, 'Present', 'P'],
  [10, 'Not enrolled', ''],
  [13, 'Incomplete', '?'],
  [14, 'Outside selection', ''],
])('July %i reads "%s", with the letter "%s"', (day, name, letter) => {
  const cell = cells.find((entry) => entry?.number === day);
  if (!cell) throw new Error(`No ${day}`);
  expect([evidenceStatusName(cell.status), evidenceStatusLetter(cell.status)]).toEqual([name, letter]);
});

test('a month starts below its weekday, has all its days, and counts those that were asked for', () => {
  // 1 July 2026 is a Wednesday, so Sunday, Monday and Tuesday stay blank.
  expect(cells.findIndex(Boolean)).toBe(3);
  expect(cells).toHaveLength(3 + 31);
  // The six are the 2nd, 3rd, 6th, 7th, 9th and 13th. The incomplete 13th counts as selected but
  // adds to no other total.
  expect(countEvidenceDays(cells)).toEqual({ selected: 6, absent: 1, late: 1, halfDays: 2 });
});
