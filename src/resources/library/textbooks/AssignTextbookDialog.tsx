/*
 * Shows the form that releases a textbook to a learner and hands the filled record to
 * `assignTextbook`. A starting record is built once from the workspace's sections, and SaveDialog
 * gives back a `field` binder, the current draft and a `change` function to the render function
 * that lays out the fields. The fields depend on each other through that draft: the chosen class
 * goes to the teacher fields, and the issue date bounds the return date. What follows a save, a
 * refusal or a close is left to the caller's callbacks.
 */
import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { ChecklistField } from '../../ChecklistField';
import { FormSectionHeader } from '../../inventory/FormSectionHeader';
import { type AssignmentBody, assignTextbook, type LibraryWorkspace } from '../api';
import { LearnerFields, TeacherFields } from '../ClassProgramFields';
import { releaseConditions } from '../vocabulary';

/**
 * A workspace with a single section has it chosen already: one section with id 7 gives '7', while
 * none or several give '' and leave the choice to the user. Ids are held as strings here because
 * the values of the choice fields are strings. The checklist starts with `good` ticked, in line
 * with the starting condition.
 */
const newAssignment = (sections: LibraryWorkspace['sections']): AssignmentBody => ({
  book_id: '',
  book_number: '',
  student_id: '',
  section_id: sections.length === 1 ? String(sections[0]?.id) : '',
  issuing_teacher_id: '',
  subject_id: '',
  assigned_date: manilaDate(),
  return_due_date: '',
  release_condition: 'good',
  release_condition_checklist: { good: true, with_cover: true },
  release_remarks: '',
});

type Props = {
  workspace: LibraryWorkspace;
  onSaved: () => void;
  onRefused: () => void;
  onClose: () => void;
};

export function AssignTextbookDialog({ workspace, onSaved, onRefused, onClose }: Props) {
  // The function form of useState builds the record on the first render only, so a workspace that
  // is loaded again while the dialog is open doesn't replace it.
  const [record] = useState(() => newAssignment(workspace.sections));
  // Worked out on each render, so unlike the record it follows a newer workspace. With 3, 0 and 1
  // copies left, the first and third titles are offered.
  const available = workspace.books.filter(({ available_copies }) => available_copies > 0);
  // When the class changes, say from '3' to '4', the teacher and subject are emptied in the same
  // change, because they were picked for the former class. Another learner of the same class
  // leaves them as they are.
  return (
    <SaveDialog
      size="lg"
      eyebrow="Textbook release"
      title="Assign textbook to learner"
      submitLabel="Assign and notify"
      keepAs="textbook assignment"
      record={record}
      save={assignTextbook}
      onSaved={onSaved}
      onRefused={onRefused}
      onClose={onClose}
    >
      {(field, { draft, change }) => (
        <>
          <FormSectionHeader
            icon="book"
            title="Learner and textbook"
            description="Choose the class, learner, and textbook to assign."
          />
          <LearnerFields
            workspace={workspace}
            section={field('section_id')}
            learner={field('student_id')}
            onChange={(chosen) =>
              change(
                chosen.section_id === draft.section_id
                  ? chosen
                  : { ...chosen, issuing_teacher_id: '', subject_id: '' },
              )
            }
          />
          <ChoiceField
            label="Book title"
            required
            blank="Select available title"
            {...field('book_id')}
            choices={available.map(({ id, title, available_copies }) => ({
              value: String(id),
              label: `${title} · ${available_copies} available`,
            }))}
          />
          <TextField label="Book number" required maxLength={60} {...field('book_number')} />
          <FormSectionHeader
            icon="user"
            title="Accountability and condition"
            description="Identify the issuing teacher and inspect the book."
          />
          <TeacherFields
            workspace={workspace}
            section={draft.section_id}
            label="Teacher issuing"
            blank="Select teacher from class program"
            required
            teacher={field('issuing_teacher_id')}
            subject={field('subject_id')}
            subjectBlank="Advisory / general learning resource"
            onChange={(issuing_teacher_id, subject_id) => change({ issuing_teacher_id, subject_id })}
          />
          <ChoiceField label="Condition" choices={releaseConditions} {...field('release_condition')} />
          <ChecklistField
            label="Assignment / release checklist"
            hint="Record the physical book condition separately from the return checklist."
            kind="book"
            {...field('release_condition_checklist')}
          />
          <FormSectionHeader
            icon="calendar"
            title="Dates and notes"
            description="Set the issue date and expected return."
          />
          <DateField label="Issued date" type="date" required {...field('assigned_date')} />
          <DateField
            label="Return due"
            type="date"
            optional
            min={draft.assigned_date}
            {...field('return_due_date')}
          />
          <TextAreaField className="form-grid__wide" label="Release notes" {...field('release_remarks')} />
        </>
      )}
    </SaveDialog>
  );
}
