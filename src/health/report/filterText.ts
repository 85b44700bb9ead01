/*
 * Puts the chosen filters into words for the head of a report, joined by dots. Choices with a
 * label are looked up in the lists of the filter form, and whatever is unset or unknown drops out
 * before joining.
 */
import type { HealthFilters, HealthSection, HealthWorkspaceData } from '../records';
import { noteChoices, recordChoices, sexChoices } from '../workspace/filters';

const labelIn = (choices: readonly { value: string; label: string }[], chosen: string | undefined) =>
  choices.find(({ value }) => value === chosen)?.label;

const nameOf = ({ grade_level, name }: HealthSection) => `Grade ${grade_level} ${name}`;

type Reported = Pick<HealthWorkspaceData, 'sections' | 'is_whole_school'>;

/** Whom of the school a report is about, in a few words; empty when it is about everyone. */
export function filterText(filters: HealthFilters, { sections, is_whole_school }: Reported): string {
  const { grade, section_id, sex, bmi_status, bmi_category, remark_status, q } = filters;
  // Compared as text, since a filter may hold '4' where the section's id is 4.
  const section = sections.find(({ id }) => String(id) === String(section_id));
  const ofGrade = sections.filter(({ grade_level }) => !grade || String(grade_level) === String(grade));
  // A chosen section stands alone. Otherwise someone who doesn't see the whole school gets their
  // own classes named, narrowed by grade, while for the whole school the list stays empty and at
  // most "Grade 7" is said.
  const classes = section ? [section] : is_whole_school ? [] : ofGrade;
  return [
    classes.map(nameOf).join(', ') || (grade && `Grade ${grade}`),
    labelIn(sexChoices, sex),
    labelIn(recordChoices, bmi_status),
    bmi_category,
    labelIn(noteChoices, remark_status),
    q && `“${q}”`,
  ]
    .filter(Boolean)
    .join(' · ');
}
