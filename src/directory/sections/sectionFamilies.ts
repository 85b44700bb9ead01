import { groupedBy } from '@/app/groupedBy';
import { sectionBaseName, sectionFamilyKey } from '../recordRules';
import type { Section } from '../records';

/** A section as the list shows it: for itself, for all its subsections, or as one of them. */
export type SectionRow = Section & {
  /** The sections for which it stands; itself alone, where there are no subsections. */
  members: Section[];
  hasSubsections: boolean;
  /** It stands for its subsections only and is no record of its own. */
  isVirtual: boolean;
  isSubsection: boolean;
};

/** A section that stands for itself, whatever its family. */
export const alone = (section: Section): SectionRow => ({
  ...section,
  members: [section],
  hasSubsections: false,
  isVirtual: false,
  isSubsection: false,
});

/** The sections in order, those of Grades 11 and 12 with their subsections folded away until they are expanded. */
export function sectionRows(sections: readonly Section[], expanded: ReadonlySet<string>): SectionRow[] {
  return [...groupedBy(sections, sectionFamilyKey)].flatMap(([key, family]) => {
    const members = family.toSorted((one, other) => one.section_name.localeCompare(other.section_name));
    const [first] = members;
    if (!first || Number(first.grade_level) < 11) return members.map(alone);
    const root = rootOf(members, first);
    if (!expanded.has(key)) return [root];
    const others = members.filter(({ id }) => root.isVirtual || id !== root.id);
    return [root, ...others.map((member) => ({ ...alone(member), isSubsection: true }))];
  });
}

function rootOf(members: Section[], first: Section): SectionRow {
  const base = sectionBaseName(first.section_name);
  const real = members.find(({ section_name }) => section_name.trim().toLowerCase() === base.toLowerCase());
  const sum = (count: 'male_count' | 'female_count' | 'total_count') =>
    members.reduce((total, member) => total + (member[count] ?? 0), 0);
  return {
    ...(real ?? first),
    section_name: base,
    male_count: sum('male_count'),
    female_count: sum('female_count'),
    total_count: sum('total_count'),
    members,
    hasSubsections: members.some((member) => member !== real),
    isVirtual: !real,
    isSubsection: false,
  };
}
