/*
 * Draws the filter fields of the exam list and a one-line summary of what is set. It keeps no
 * state: each field reports a partial change through onChange, and the new filters come back as
 * props. Grade and section appear only when classes is given. Ids are turned into text throughout,
 * because the filters hold text.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Toolbar } from '@/app/ui/Toolbar';
import type { Subject } from '@/directory/records';
import { termChoices } from '@/scheduling/calendarModel';
import type { ExamFilters } from '../api';
import type { ClassChoices } from './useExamCatalogue';

type Props = {
  filters: ExamFilters;
  /** Grades and sections, for those who see more than their own. */
  classes?: ClassChoices;
  subjects: readonly Subject[];
  onChange: (change: Partial<ExamFilters>) => void;
};

export function ExamFilterFields({ filters, classes, subjects, onChange }: Props) {
  const { term, grade_level, section_id, subject_id } = filters;
  const grades = (classes?.grade_levels ?? []).map(({ level, name }) => ({
    value: String(level),
    label: name,
  }));
  // Without a grade all sections are offered, otherwise only those of that grade. That is why a
  // change of grade also empties the section: the chosen one might no longer be in the list.
  const sections = (classes?.sections ?? [])
    .filter((section) => !grade_level || String(section.grade_level) === grade_level)
    .map(({ id, section_name }) => ({ value: String(id), label: section_name }));
  const linked = subjects.map(({ id, name }) => ({ value: String(id), label: name }));
  // One triple for each visible field, in the order of the fields: its choices, the set value and
  // the text for no choice.
  const chosen = [
    [termChoices, term, 'All terms'],
    ...(classes
      ? ([
          [grades, grade_level, 'All grades'],
          [sections, section_id, 'All sections'],
        ] as const)
      : []),
    [linked, subject_id, 'All integrated subjects'],
  ] as const;
  // A value found in no list, for example while the sections are not loaded yet, reads as its
  // blank text.
  const summary = chosen.map(
    ([choices, value, blank]) => choices.find((choice) => choice.value === value)?.label ?? blank,
  );
  return (
    <Toolbar summary={summary.join(' · ')}>
      <ChoiceField
        label="Term"
        blank="All terms"
        choices={termChoices}
        value={term}
        onChange={(value) => onChange({ term: value })}
      />
      {classes && (
        <>
          <ChoiceField
            label="Grade"
            blank="All grades"
            choices={grades}
            value={grade_level}
            onChange={(value) => onChange({ grade_level: value, section_id: '' })}
          />
          <ChoiceField
            label="Section"
            blank="All sections"
            choices={sections}
            value={section_id}
            onChange={(value) => onChange({ section_id: value })}
          />
        </>
      )}
      <ChoiceField
        label="Subject"
        blank="All integrated subjects"
        choices={linked}
        value={subject_id}
        onChange={(value) => onChange({ subject_id: value })}
      />
    </Toolbar>
  );
}
