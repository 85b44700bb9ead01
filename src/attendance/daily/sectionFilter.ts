import type { AttendanceOptions } from '../api';

type Section = AttendanceOptions['sections'][number];

/** Narrows the list of sections; 0 and the empty text let all pass. */
export type SectionFilter = { grade: number; base: string };

export const noFilter: SectionFilter = { grade: 0, base: '' };

export function sectionsWithin(sections: readonly Section[], { grade, base }: SectionFilter): Section[] {
  return sections.filter(
    (section) => (!grade || section.grade_level === grade) && (!base || section.base_name === base),
  );
}
