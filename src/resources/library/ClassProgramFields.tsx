/*
 * Provides two pairs of linked fields for library forms: section with learner, and teacher with
 * subject. The values live in the parent form; a choice is reported together with the value that
 * depends on it, so that the two change in one step. Learners are loaded for the chosen section,
 * whereas teachers and subjects are taken from the workspace that is passed in.
 */
import { useMemo } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { StatePanel } from '@/app/ui/StatePanel';
import { type LibraryWorkspace, listReaders } from './api';
import {
  impliedSubject,
  learnerChoices,
  sectionChoices,
  subjectChoices,
  teacherChoices,
} from './classPrograms';

type FieldProps = { name: string; value: string; error: string | undefined; theirs: unknown };
/**
 * Both ids travel together: a new section is reported with an empty student_id, since the old
 * learner may not be in it.
 */
type Chosen = { section_id: string; student_id: string };

type LearnerProps = {
  workspace: LibraryWorkspace;
  section: FieldProps;
  learner: FieldProps;
  /** Another section has other learners and teachers. */
  onChange: (chosen: Chosen) => void;
};

export function LearnerFields({ workspace, section, learner, onChange }: LearnerProps) {
  // Nothing is asked while no section is chosen. Each other section value loads its own learners.
  const readers = useLoad((signal) => listReaders(section.value, signal), [section.value], {
    enabled: section.value !== '',
    fallback: 'The learners of this section could not be loaded.',
  });
  const choices = useMemo(() => learnerChoices(readers.data ?? []), [readers.data]);
  // On failure the error panel takes the place of the learner field only, so the section can still
  // be changed.
  return (
    <>
      <ChoiceField
        label="Section"
        required
        blank="Select section"
        {...section}
        choices={sectionChoices(workspace.sections)}
        onChange={(section_id) => onChange({ section_id, student_id: '' })}
      />
      {readers.error ? (
        <StatePanel
          type="error"
          compact
          message={readers.error}
          onRetry={readers.reload}
          retrying={readers.loading}
        />
      ) : (
        <ChoiceField
          label="Learner"
          required
          blank={readers.loading ? 'Loading learners…' : 'Select learner'}
          {...learner}
          choices={choices}
          onChange={(student_id) => onChange({ section_id: section.value, student_id })}
        />
      )}
    </>
  );
}

type TeacherProps = {
  workspace: LibraryWorkspace;
  section: string;
  label: string;
  blank: string;
  hint?: string;
  required?: boolean;
  teacher: FieldProps;
  subject: FieldProps;
  subjectBlank: string;
  subjectHint?: string;
  onChange: (teacher: string, subject: string) => void;
};

/** A teacher of the learner's class, and for which of the class's subjects the book is. */
export function TeacherFields(props: TeacherProps) {
  // Choosing a teacher also sets the subject that impliedSubject returns for that teacher in this
  // section, replacing the earlier one. Choosing a subject keeps the teacher. Without a teacher
  // the subject field is disabled.
  const { workspace, section, label, blank, hint, required, teacher, subject, onChange } = props;
  const { teacher_loads } = workspace;
  return (
    <>
      <ChoiceField
        label={label}
        blank={blank}
        hint={hint}
        required={required}
        {...teacher}
        choices={teacherChoices(teacher_loads, section)}
        onChange={(id) => onChange(id, impliedSubject(teacher_loads, section, id))}
      />
      <ChoiceField
        label="Subject"
        blank={props.subjectBlank}
        hint={props.subjectHint}
        {...subject}
        disabled={!teacher.value}
        choices={subjectChoices(teacher_loads, section, teacher.value)}
        onChange={(id) => onChange(teacher.value, id)}
      />
    </>
  );
}
