/*
 * Sums the learners of the sections by grade and gives one figure for each grade, lowest first.
 */
import type { Section } from '../records';
import type { Figure } from '../records/figures';

/** The learners of each grade; a press filters by it. */
export function gradeFigures(sections: readonly Section[]): Figure[] {
  // A missing or null grade becomes NaN or 0 and is dropped here, so such sections count in no
  // figure.
  const grades = [...new Set(sections.map(({ grade_level }) => Number(grade_level)))].filter(Boolean);
  return grades
    .sort((one, other) => one - other)
    .map((grade) => {
      const ofGrade = sections.filter(({ grade_level }) => Number(grade_level) === grade);
      // A missing count adds 0, where undefined would turn the whole sum into NaN.
      const sum = (count: 'total_count' | 'male_count' | 'female_count') =>
        ofGrade.reduce((total, section) => total + (section[count] ?? 0), 0);
      return {
        label: `Grade ${grade}`,
        value: sum('total_count'),
        note: `${sum('male_count')} Male · ${sum('female_count')} Female`,
        filters: { grade: String(grade) },
      };
    });
}
