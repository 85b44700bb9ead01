import { groupedBy } from '@/app/groupedBy';
import type { DataQualityReport, SectionQuality } from './dataQuality';

/** In percent; where nothing is expected, nothing is missing. */
export function completeness(present: number, expected: number): number {
  return expected ? (present / expected) * 100 : 100;
}

export type GradeQuality = {
  /** "7" to "12", else "Other". */
  grade: string;
  /** Under which the account keeps whether it is folded open. */
  key: string;
  score: number;
  sections: SectionQuality[];
};

function gradeOf({ grade_level, subsections }: SectionQuality): string {
  const grade = Number(grade_level ?? subsections?.[0]?.grade_level);
  return grade ? String(grade) : 'Other';
}

/** The grades with the least complete records first. */
export function qualityByGrade({ section_quality = [] }: DataQualityReport): GradeQuality[] {
  const sum = (sections: SectionQuality[], part: 'present' | 'expected') =>
    sections.reduce((total, section) => total + section[part], 0);
  const order = ({ grade }: GradeQuality) => (grade === 'Other' ? Number.POSITIVE_INFINITY : Number(grade));
  return [...groupedBy(section_quality, gradeOf)]
    .map(([grade, sections]) => ({
      grade,
      key: `grade_${grade.toLowerCase()}`,
      score: completeness(sum(sections, 'present'), sum(sections, 'expected')),
      sections,
    }))
    .sort((a, b) => a.score - b.score || (order(a) < order(b) ? -1 : 1));
}
