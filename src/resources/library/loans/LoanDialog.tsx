/*
 * Shows the form for a short-term loan in one of two roles: a learner's request, or a loan that
 * the library gives out. newLoan supplies the starting values, SaveDialog holds the draft, and the
 * fields read and change it through field and change. The teacher and the subject depend on the
 * section, so they are cleared when it changes. On submit, lendBook gets the draft together with
 * the location.
 */
import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { FormSectionHeader } from '../../inventory/FormSectionHeader';
import { withLocation } from '../../withLocation';
import { dueInAWeek } from '../actionForm';
import { type LibraryWorkspace, type LoanBody, lendBook } from '../api';
import { LearnerFields, TeacherFields } from '../ClassProgramFields';
import { releaseConditions } from '../vocabulary';

/**
 * In a request, the first student of the workspace counts as the learner who asks. The section is
 * theirs, or else the first in the list: without a section_id, and with sections that begin with
 * id 7, it becomes '7'. A release leaves learner and section open, to be chosen in the form. Ids
 * become text because the values of the choices are text.
 */
function newLoan({ students: [self], sections }: LibraryWorkspace, isRequest: boolean): LoanBody {
  return {
    book_id: '',
    book_number: '',
    student_id: isRequest ? String(self?.id ?? '') : '',
    section_id: isRequest ? String(self?.section_id ?? sections[0]?.id ?? '') : '',
    released_to_teacher_id: '',
    subject_id: '',
    borrow_date: manilaDate(),
    due_date: dueInAWeek(),
    release_condition: 'good',
    remarks: '',
  };
}

type Props = {
  /**
   * Has to be loaded already: the loans page draws the dialog only once it has this data.
   */
  workspace: LibraryWorkspace;
  /** A learner asks for a book; otherwise the library gives one out. */
  isRequest: boolean;
  onSaved: () => void;
  /**
   * Unlike onSaved, this doesn't make the loans page close the dialog; it only catches up with the
   * current data.
   */
  onRefused: () => void;
  onClose: () => void;
};

export function LoanDialog({ workspace, isRequest, onSaved, onRefused, onClose }: Props) {
  // Made once, when the dialog opens. The workspace can be loaded anew while the form is open, and
  // a record made at each render would then change the starting values beneath the draft.
  const [record] = useState(() => newLoan(workspace, isRequest));
  // A learner may ask for a title with 0 copies available, which is then labelled “request for
  // approval”. A release needs a copy to hand out, so there the same title is missing.
  const books = workspace.books.filter(({ available_copies }) => isRequest || available_copies > 0);
  // A request shows no fields for learner, section or book number, so these go out as newLoan set
  // them. In a release, another learner of the same section keeps the chosen teacher and subject,
  // while another section clears both, as they came from the former class. The due date can't be
  // set before the borrow date of the draft.
  return (
    <SaveDialog
      size="lg"
      eyebrow="Library circulation"
      title={isRequest ? 'Request a library book' : 'Release short-term loan'}
      submitLabel={isRequest ? 'Submit request' : 'Release and notify'}
      keepAs={isRequest ? `book request of learner ${record.student_id}` : 'library loan'}
      record={record}
      save={(draft, options) => withLocation((location) => lendBook({ ...draft, location }, options))}
      onSaved={onSaved}
      onRefused={onRefused}
      onClose={onClose}
    >
      {(field, { draft, change }) => (
        <>
          {isRequest ? (
            <div className="form-grid__wide">
              <Notice>
                This request is for {workspace.students[0]?.name ?? 'your learner record'}. The library will
                assign the physical book number after approval.
              </Notice>
            </div>
          ) : (
            <>
              <FormSectionHeader
                icon="book"
                title="Learner and book"
                description="Select the learner and the copy being borrowed."
              />
              <LearnerFields
                workspace={workspace}
                section={field('section_id')}
                learner={field('student_id')}
                onChange={(chosen) =>
                  change(
                    chosen.section_id === draft.section_id
                      ? chosen
                      : { ...chosen, released_to_teacher_id: '', subject_id: '' },
                  )
                }
              />
            </>
          )}
          <ChoiceField
            label="Book title"
            required
            blank="Select available title"
            hint={!isRequest && 'Textbooks for the school year are given out under “Textbook Assignments”.'}
            {...field('book_id')}
            choices={books.map(({ id, title, available_copies }) => ({
              value: String(id),
              label: `${title} · ${available_copies > 0 ? `${available_copies} available` : 'request for approval'}`,
            }))}
          />
          {!isRequest && <TextField label="Book number" required maxLength={60} {...field('book_number')} />}
          <FormSectionHeader
            icon="user"
            title="Responsible teacher"
            description="Choose the teacher and subject for this loan."
          />
          <TeacherFields
            workspace={workspace}
            section={draft.section_id}
            label="Released to teacher / adviser"
            blank="Library / direct to learner"
            hint="Teachers and advisers come from the learner’s current class program."
            teacher={field('released_to_teacher_id')}
            subject={field('subject_id')}
            subjectBlank="Advisory / no subject tag"
            subjectHint="Auto-selected when this teacher has one subject load."
            onChange={(released_to_teacher_id, subject_id) => change({ released_to_teacher_id, subject_id })}
          />
          <FormSectionHeader
            icon="calendar"
            title="Loan dates and condition"
            description="Confirm the borrowing period and physical condition."
          />
          <DateField label="Borrow date" type="date" required {...field('borrow_date')} />
          <DateField label="Due date" type="date" required min={draft.borrow_date} {...field('due_date')} />
          <ChoiceField
            label={isRequest ? 'Requested condition' : 'Release condition'}
            hint={
              isRequest
                ? 'The library confirms the actual physical condition during approval and release.'
                : 'Record the verified condition at release.'
            }
            choices={releaseConditions}
            {...field('release_condition')}
          />
          <TextAreaField
            className="form-grid__wide"
            label={isRequest ? 'Purpose / note' : 'Remarks'}
            {...field('remarks')}
          />
        </>
      )}
    </SaveDialog>
  );
}
