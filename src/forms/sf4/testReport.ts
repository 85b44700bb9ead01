/*
 * Supplies the report that the tests share. Grade 8 stands before Grade 7 in its rows, so a list
 * in the right order shows that the lines were sorted, and the summaries have no grade name, so
 * theirs must be made from the number.
 */
import type { Sf4Figures, Sf4Report } from './api';

/**
 * Averages follow from the learners, but the percentages are fixed: 20 and 19 give averages of
 * 19.5, 19 and 38.5. The half is taken off once per call, so a total's average is not the sum of
 * its sections' averages.
 */
const figures = (male: number, female: number): Sf4Figures => ({
  registered: { male, female, total: male + female },
  attendance: {
    daily_average: { male: male - 0.5, female, total: male + female - 0.5 },
    percentage: { male: 95.5, female: 100, total: 97.8 },
  },
  transferred_in: { end: { male: 1, total: 1 } },
});

/** Two sections in each of Grades 7 and 8, and none in senior high school. */
export const testSf4Report: Sf4Report = {
  month: '2026-10',
  generated_at: '2026-11-02T09:05:00+08:00',
  school: {
    school_id: '300412',
    school_name: 'Hill View High School (Annex)',
    principal: { firstname: 'Maria Clara', middlename: 'Santos', lastname: 'Reyes' },
  },
  school_year: { year_label: '2026-2027', start_date: '2026-06-08', end_date: '2027-03-31' },
  rows: [8, 7].flatMap((grade_level) =>
    ['Rizal', 'Mabini & Luna'].map((section) => ({
      grade_level,
      grade_name: `Grade ${grade_level}`,
      section,
      source_section: section,
      adviser: 'Ana L. Cruz',
      ...figures(20, 19),
    })),
  ),
  grade_summaries: [7, 8].map((grade_level) => ({ grade_level, ...figures(40, 38) })),
  level_summaries: { JHS: figures(80, 76) },
  total: figures(80, 76),
  mortality: { previous: { total: 0 }, month: { total: 1 }, end: { total: 1 } },
};
