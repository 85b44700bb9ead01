import type { Choice } from '@/app/ui/ChoiceField';
import type { InventoryOptions } from '../../inventory/records';

type Section = InventoryOptions['sections'][number];

const choices = (values: readonly string[]): Choice[] =>
  [...new Set(values)].filter(Boolean).map((value) => ({ value, label: value }));

/** "Rizal (STEM)" is the subsection STEM. */
const subsectionOf = ({ name }: Section): string => /\(([^()]*)\)\s*$/.exec(name)?.[1] ?? '';

/** The classes by which requests can be filtered; sections are those of the chosen grade. */
export function classChoices(sections: readonly Section[], grade: string) {
  const ofGrade = sections.filter(({ grade_name }) => !grade || grade_name === grade);
  return {
    grades: choices(sections.map(({ grade_name }) => grade_name)),
    sections: ofGrade.map(({ id, name }) => ({ value: String(id), label: name })),
    subsections: choices(ofGrade.map(subsectionOf).sort()),
  };
}
