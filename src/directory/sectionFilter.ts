/** A section, or a part of the section that `base_name` names. */
export type ListedSection = {
  id: number;
  name: string;
  grade_level?: number | null;
  base_name?: string | null;
};

/** Narrows the list of sections; 0 and the empty text let all pass. */
export type SectionFilter = { grade: number; base: string };

export const noFilter: SectionFilter = { grade: 0, base: '' };

export function sectionsWithin<S extends Pick<ListedSection, 'grade_level' | 'base_name'>>(
  sections: readonly S[],
  { grade, base }: SectionFilter,
): S[] {
  return sections.filter(
    (section) => (!grade || section.grade_level === grade) && (!base || section.base_name === base),
  );
}
