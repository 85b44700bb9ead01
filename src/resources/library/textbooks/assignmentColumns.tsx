/*
 * Describes the table of textbook assignments as data: each column has a label and a function that
 * draws its cell from one assignment, some also a class name. The cells keep no state and fetch
 * nothing, so a row changes only with its record. Those written here put a main value above a
 * smaller line and fill gaps with a substitute text.
 */
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { SectionLabel } from '@/directory/SectionLabel';
import type { LibraryAssignment } from '../api';
import { BookAndLearner } from '../BookAndLearner';
import { formatLibraryDate } from '../formatLibraryDate';
import { LibraryStatusPill } from '../LibraryStatusPill';

export const assignmentColumns: RecordColumn<LibraryAssignment>[] = [
  { label: 'Book / learner', cell: BookAndLearner },
  {
    label: 'Issue',
    className: 'library-list__line',
    // A missing book number shows as a dash, and without a due date the whole '· due …' part is
    // left out.
    cell: ({ book_number, assigned_date, return_due_date }) => (
      <>
        No. {book_number || '—'}
        <small>
          {formatLibraryDate(assigned_date)}
          {return_due_date && ` · due ${formatLibraryDate(return_due_date)}`}
        </small>
      </>
    ),
  },
  {
    label: 'Subject / section',
    className: 'library-list__teacher',
    cell: ({ subject_name, issuing_teacher_name, section_name }) => (
      <>
        {subject_name || 'Learning resource'}
        <small>
          {issuing_teacher_name || 'Teacher not assigned'} · <SectionLabel name={section_name} />
        </small>
      </>
    ),
  },
  {
    label: 'Approval',
    className: 'library-list__approver',
    // The small line names the approver, failing that the issuer, and only without both says that
    // a review is awaited.
    cell: ({ approval_status, approved_by, issued_by }) => (
      <>
        <LibraryStatusPill value={approval_status} />
        <small>{approved_by || issued_by || 'Awaiting review'}</small>
      </>
    ),
  },
  {
    label: 'Status',
    // A pending return goes before a confirmed receipt: a row that has both shows only the return.
    // With neither there is no second line.
    cell: ({ status, return_status, received_at }) => (
      <>
        <LibraryStatusPill value={status} />
        {return_status === 'pending' ? (
          <small>Return awaiting confirmation</small>
        ) : (
          received_at && <small>Learner receipt confirmed</small>
        )}
      </>
    ),
  },
];
