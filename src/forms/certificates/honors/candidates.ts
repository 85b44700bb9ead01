/*
 * Narrows the candidates by section and search text and puts each row's result into words, without
 * holding state, so the hook can run it at every render.
 */
import { finderOf } from '@/app/textSearch';
import { type SectionFilter, sectionsWithin } from '@/directory/sectionFilter';
import type { HonorsCandidateRegister, HonorsCandidateRow } from '../records';

export type CandidateSection = HonorsCandidateRegister['sections'][number];

type CandidateFilter = SectionFilter & {
  /** 0 lets all subsections pass. */
  subsection: number;
  search: string;
};

/** The sections as the filters name them; one without subsections is its own base. */
export function filterSections(sections: readonly CandidateSection[]): CandidateSection[] {
  // Grade 7 with the name "A" and no base_name gives the name "Grade 7 — A" and the base_name "A":
  // the fallback reads the original name, without the prefix.
  return sections.map((section) => ({
    ...section,
    name: `Grade ${section.grade_level} — ${section.name}`,
    base_name: section.base_name || section.name,
  }));
}

export function filterCandidates(
  items: readonly HonorsCandidateRow[],
  sections: readonly CandidateSection[],
  { subsection, search, ...filter }: CandidateFilter,
): HonorsCandidateRow[] {
  // The sections go through filterSections first, so a section without subsections can be found by
  // its own name as base.
  const within = new Set(sectionsWithin(filterSections(sections), filter).map(({ id }) => id));
  // With neither grade nor base chosen the section test is skipped, so rows whose section is
  // missing from the list still pass.
  const open = !filter.grade && !filter.base;
  const matches = finderOf(search);
  return items.filter(
    ({ section_id, name, lrn, section_name }) =>
      (open || within.has(section_id)) &&
      (!subsection || section_id === subsection) &&
      matches(name, lrn, section_name),
  );
}

export function resultOf(row: HonorsCandidateRow) {
  // Tone and text are decided apart: a row that is eligible, but neither officially eligible nor
  // perfect to date, reads "Eligible" in the warning tone.
  const tone = row.officially_eligible || row.perfect_to_date ? 'success' : 'warning';
  if (row.eligible) return { text: 'Eligible', tone } as const;
  return { text: row.complete ? 'Below threshold' : 'Incomplete', tone } as const;
}
