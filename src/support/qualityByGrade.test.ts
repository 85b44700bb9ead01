/*
 * Checks how sections are gathered by grade, how a grade's score is worked out and in which order
 * the grades come.
 */
import { expect, test } from 'vitest';
import type { SectionQuality } from './dataQuality';
import { qualityByGrade } from './qualityByGrade';

/**
 * The section's own score is 0 throughout, so the expected scores can only come from the counts.
 */
const section = (grade_level: number | null, present: number, expected: number): SectionQuality => ({
  name: `Of ${grade_level}`,
  grade_level,
  score: 0,
  present,
  expected,
});

// Grade 8 adds up to 5 of 10 and scores 50, level with grade 11 and the sections without a grade.
// Grade 9 expects nothing, which counts as 100 and puts it last.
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
