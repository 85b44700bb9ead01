import type { HealthFilters, HealthSection } from '../records';
import { noteChoices, recordChoices, sexChoices } from '../workspace/filters';

const labelIn = (choices: readonly { value: string; label: string }[], chosen: string | undefined) =>
  choices.find(({ value }) => value === chosen)?.label;

/** Whom a report leaves out, in a few words; empty when it is about everyone. */
export function filterText(filters: HealthFilters, sections: readonly HealthSection[]): string {
  const { grade, section_id, sex, bmi_status, bmi_category, remark_status, q } = filters;
  const section = sections.find(({ id }) => String(id) === String(section_id));
  return [
    section ? `Grade ${section.grade_level} ${section.name}` : grade && `Grade ${grade}`,
    labelIn(sexChoices, sex),
    labelIn(recordChoices, bmi_status),
    bmi_category,
    labelIn(noteChoices, remark_status),
    q && `“${q}”`,
  ]
    .filter(Boolean)
    .join(' · ');
}
