/*
 * Turns a borrowing into the columns of a loan table. A column either hands the whole row to a
 * component or builds its cell from a few fields, and a fallback text stands in where a name or
 * number is null, undefined or empty.
 */
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { SectionLabel } from '@/directory/SectionLabel';
import { pesoText } from '@/payments/money';
import type { LibraryBorrowing } from '../api';
import { BookAndLearner } from '../BookAndLearner';
import { formatLibraryDate } from '../formatLibraryDate';
import { LibraryStatusPill } from '../LibraryStatusPill';

export const loanColumns: RecordColumn<LibraryBorrowing>[] = [
  { label: 'Book / learner', cell: BookAndLearner },
  {
    label: 'Loan period',
    className: 'library-list__line',
    cell: ({ borrow_date, due_date, book_number }) => (
      <>
        {formatLibraryDate(borrow_date)} — {formatLibraryDate(due_date)}
        <small>No. {book_number || '—'}</small>
      </>
    ),
  },
  {
    label: 'Teacher / subject',
    cell: ({ released_to_teacher_name, subject_name, section_name }) => (
      <>
        {released_to_teacher_name || 'Library / direct to learner'}
        <small>
          {subject_name || 'Learning resource'} · <SectionLabel name={section_name} />
        </small>
      </>
    ),
  },
  {
    label: 'Processed by',
    // A fine of null, undefined or 0 reads "No fine", and `fine_paid` is then ignored. With an
    // amount, " · paid" is added only when `fine_paid` is true.
    cell: ({ processed_by, fine_amount, fine_paid }) => (
      <>
        {processed_by || 'Nimbra user'}
        <small>
          {fine_amount ? `Fine ${pesoText(fine_amount)}${fine_paid ? ' · paid' : ''}` : 'No fine'}
        </small>
      </>
    ),
  },
  { label: 'Status', cell: ({ status }) => <LibraryStatusPill value={status} /> },
];
