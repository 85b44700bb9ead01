/*
 * Narrows the sections by grade and then by section name, down to the subsection that the report
 * keeps, and asks for intensity, category, subject and time. Grade and name live in `choices`;
 * subsection and subject live in the draft. A choice higher up empties what hangs on it, so
 * picking a subsection drops the learners, the subject and the period. For a stored record the
 * class is fixed, while its subject can still be corrected.
 */
import { useId } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { withHeld } from '@/app/ui/heldChoice';
import { TextField } from '@/app/ui/TextField';
import { gradeChoices, nameChoices } from '@/directory/sectionChoices';
import { sectionsWithin } from '@/directory/sectionFilter';
import { incidentLevels } from '../records';
import { FormPartHeader, type FormPartProps } from './FormPart';
import { anecdotalCurriculumKey, subjectsOf } from './pickLists';
import { withoutPeriod } from './recordForm';
import { TimeFields } from './TimeFields';

/** Which class it was, what happened there and when. */
export function ClassFields(form: FormPartProps) {
  const { options, edited, field, draft, change, choices, choose } = form;
  const listId = useId();
  const { sections, school_year } = options;
  const { grade, base } = choices.within;
  // Undefined while `section_id` is empty; `subjectsOf` and the curriculum label both accept that.
  const section = sections.find(({ id }) => id === draft.section_id);
  // The ids are made text for the field, and its handler turns them back with `Number`, because
  // `section_id` is compared strictly with numeric ids elsewhere.
  const subsections = sectionsWithin(sections, choices.within).map(({ id, grade_level, section_name }) => ({
    value: String(id),
    label: `Grade ${grade_level} — ${section_name}`,
  }));
  const subjects = subjectsOf(options, section);
  // The subject is required when no evidence is attached; with attendance or grades it may stay
  // empty.
  const needsSubject = draft.evidence_selection.type === 'none';

  // The learners belong to the subsection, so they go with it. Subject and period are left alone
  // here: the next choice of a subsection clears them.
  function narrow(within: typeof choices.within) {
    choose({ within });
    change({ section_id: '', student_ids: [] });
  }

  // Where `field(...)` is spread, `value` and `onChange` have to come after it, because the later
  // prop wins. `Number('')` is 0: the grade keeps that 0 and is shown as blank, while the ids turn
  // it into ''. The Section list is built with an empty `base`, or it would be narrowed by the
  // name already picked.
  return (
    <>
      <FormPartHeader
        title="Learners and record context"
        description="Choose the class and learners involved. Attach attendance or grade evidence below."
      />
      <ChoiceField
        label="Grade level"
        blank="Select grade"
        choices={gradeChoices(sections.map(({ grade_level }) => grade_level))}
        value={grade ? String(grade) : ''}
        disabled={Boolean(edited)}
        onChange={(level) => narrow({ grade: Number(level), base: '' })}
      />
      <ChoiceField
        label="Section"
        blank="Select section"
        choices={nameChoices(sectionsWithin(sections, { grade, base: '' }).map(({ base_name }) => base_name))}
        value={base}
        disabled={Boolean(edited)}
        onChange={(name) => narrow({ grade, base: name })}
      />
      <ChoiceField
        label="Subsection"
        required
        blank="Select subsection"
        choices={withHeld(subsections, draft.section_id, edited?.section)}
        {...field('section_id')}
        value={String(draft.section_id)}
        disabled={Boolean(edited)}
        onChange={(id) =>
          change({
            section_id: Number(id) || '',
            student_ids: [],
            subject_id: '',
            subject_name: '',
            ...withoutPeriod(draft),
          })
        }
      />
      <ChoiceField label="Intensity" choices={incidentLevels} {...field('incident_level')} />
      <TextField
        label="Category / violation"
        required
        list={listId}
        hint="Existing categories are suggested; a new entry is saved with this record."
        {...field('offense_category')}
      />
      <datalist id={listId}>
        {options.violation_categories.map((category) => (
          <option key={category} value={category} />
        ))}
      </datalist>
      <ChoiceField
        label={`Subject (${anecdotalCurriculumKey(section, school_year?.year_label).toUpperCase()})`}
        required={needsSubject}
        blank="Select subject"
        choices={withHeld(
          subjects.map(({ id, code, name }) => ({ value: String(id), label: `${code} · ${name}` })),
          draft.subject_id,
          draft.subject_name,
        )}
        {...field('subject_id')}
        value={String(draft.subject_id)}
        disabled={!draft.section_id}
        onChange={(id) =>
          change({
            subject_id: Number(id) || '',
            subject_name: subjects.find((subject) => subject.id === Number(id))?.name ?? '',
            ...withoutPeriod(draft),
          })
        }
      />
      <TimeFields {...form} />
    </>
  );
}
