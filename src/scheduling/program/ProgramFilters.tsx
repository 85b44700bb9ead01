/*
 * Lets the user narrow the programs by term and either by grade, section, subsection and subject
 * or by teacher, depending on the view. Every field is controlled: it shows a value from the page
 * state and reports changes back to it, so nothing is stored here. The toolbar also gets a short
 * text summary of the current choice.
 */
import { useId } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Field } from '@/app/ui/Field';
import { TextInput } from '@/app/ui/TextInput';
import { Toolbar } from '@/app/ui/Toolbar';
import { termChoices } from '../calendarModel';
import { teacherChoiceLabel } from './teacherChoices';
import type { ClassProgramState } from './useClassProgram';
import './ProgramFilters.css';

type Props = { page: ClassProgramState };

export function ProgramFilters({ page }: Props) {
  const { view, teacher, filter, term } = page;
  // The summary names the base section only, even when a subsection or a subject is chosen as
  // well.
  const chosen = view === 'teacher' ? teacher.text : filter.base || 'All sections';
  // Dropping empty parts keeps a cleared teacher field from leaving a leading dot: the summary is
  // then just "Term 2".
  return (
    <Toolbar className="program-filters" summary={[chosen, `Term ${term}`].filter(Boolean).join(' · ')}>
      {view === 'class' ? <ClassFilters page={page} /> : <TeacherField page={page} />}
      <ChoiceField
        label="Term"
        choices={termChoices}
        value={String(term)}
        onChange={(chosenTerm) => page.setTerm(Number(chosenTerm))}
      />
    </Toolbar>
  );
}

/**
 * When the page is not selectable, grade, section and subsection are left out and only the subject
 * can be chosen. Each field passes its own filter key to the same choose function.
 */
function ClassFilters({ page }: Props) {
  const { filter, choices, choose, selectable } = page;
  return (
    <>
      {selectable && (
        <>
          <ChoiceField
            label="Grade level"
            blank="All grades"
            choices={choices.grades}
            value={filter.grade}
            onChange={(value) => choose('grade', value)}
          />
          <ChoiceField
            label="Section"
            blank="All sections"
            choices={choices.bases}
            value={filter.base}
            onChange={(value) => choose('base', value)}
          />
          <ChoiceField
            label="Subsection"
            blank="All subsections in section"
            choices={choices.subsections}
            value={filter.subsection}
            onChange={(value) => choose('subsection', value)}
          />
        </>
      )}
      <ChoiceField
        label="Subject"
        blank="All subjects"
        choices={choices.subjects}
        value={filter.subject}
        onChange={(value) => choose('subject', value)}
      />
    </>
  );
}

/**
 * The datalist only suggests: picking an option puts its label into the input as text, so
 * teacher.type receives labels and half-typed words alike, never an id. Focus selects the whole
 * text, so the next key replaces the present name.
 */
function TeacherField({ page: { teacher } }: Props) {
  // The input finds its datalist by this id, which useId keeps unique on the page.
  const listId = useId();
  return (
    <Field label="Teacher" className="program-filters__teacher">
      {(id) => (
        <>
          <TextInput
            id={id}
            type="search"
            list={listId}
            placeholder="Search teacher name or employee ID"
            value={teacher.text}
            disabled={!teacher.enabled}
            onChange={(event) => teacher.type(event.target.value)}
            onFocus={(event) => event.target.select()}
            onBlur={teacher.endTyping}
          />
          <datalist id={listId}>
            {teacher.choices.map((choice) => (
              <option key={choice.id} value={teacherChoiceLabel(choice)} />
            ))}
          </datalist>
        </>
      )}
    </Field>
  );
}
