import { sectionBaseName, sectionFamilyKey } from '../recordRules';
import type { Section } from '../records';

/** One entry for each section and its subsections, by grade and name; the last-listed member stands for them. */
export function baseSections(sections: readonly Section[]): (Section & { label: string })[] {
  const families = new Map<string, Section & { label: string }>();
  for (const section of sections) {
    const base = sectionBaseName(section.section_name);
    const grade = section.grade_name || `Grade ${section.grade_level}`;
    families.set(sectionFamilyKey(section), { ...section, label: `${grade} — ${base}` });
  }
  return [...families.values()].sort(
    (one, other) =>
      Number(one.grade_level) - Number(other.grade_level) ||
      sectionBaseName(one.section_name).localeCompare(sectionBaseName(other.section_name)),
  );
}
