/*
 * Shows a learner's library history as two tables, textbook assignments and borrowings, on one
 * sheet. The loaded module passes through SectionGuard, which calls the inner function only once
 * there is data, so the tables can read both lists without null checks. Each column list pairs a
 * heading with a function from row to cell, and ProfileRecordTable applies them.
 */
import type { Loaded } from '@/app/http/useLoad';
import type { LibraryAssignment, LibraryBorrowing, LibraryHistory } from '@/resources/api';
import { type ProfileColumn, ProfileRecordTable } from './ProfileRecordTable';
import { SectionGuard } from './SectionGuard';
import { TabSection } from './TabSection';
import { formatDateTime, labelFromKey } from './texts';

/**
 * Dates go through formatDateTime, which gives "—" for an absent one, and the other cells may
 * return nothing because the table puts its own dash there.
 */
const assignmentColumns: ProfileColumn<LibraryAssignment>[] = [
  { label: 'Title', value: (row) => row.book_title },
  { label: 'Book number', value: (row) => row.book_number },
  { label: 'Teacher', value: (row) => row.issuing_teacher_name },
  { label: 'Subject', value: (row) => row.subject_name },
  { label: 'Assigned', value: (row) => formatDateTime(row.assigned_date) },
  { label: 'Status', value: (row) => labelFromKey(row.status) },
  { label: 'Return due', value: (row) => formatDateTime(row.return_due_date) },
];

/**
 * An empty teacher name counts like a missing one, so both read "Direct to learner" instead of a
 * dash.
 */
const borrowingColumns: ProfileColumn<LibraryBorrowing>[] = [
  { label: 'Title', value: (row) => row.book_title },
  { label: 'Teacher / adviser', value: (row) => row.released_to_teacher_name || 'Direct to learner' },
  { label: 'Subject', value: (row) => row.subject_name },
  { label: 'Borrowed', value: (row) => formatDateTime(row.borrow_date) },
  { label: 'Due', value: (row) => formatDateTime(row.due_date) },
  { label: 'Returned', value: (row) => formatDateTime(row.return_date) },
  { label: 'Status', value: (row) => labelFromKey(row.status) },
];

type Props = { module: Loaded<LibraryHistory>; lrn?: string | null };

/**
 * The fallback to an empty text matters for the link: encodeURIComponent would turn a null lrn
 * into the search word "null".
 */
export function LibraryTab({ module, lrn }: Props) {
  return (
    <SectionGuard module={module} title="library record">
      {({ assignments, borrowings }) => (
        <TabSection
          eyebrow="Learning resources"
          title="Library and textbook history"
          links={[['Open library workspace', `/library/assignments?q=${encodeURIComponent(lrn ?? '')}`]]}
        >
          <h3>Textbook assignments</h3>
          <ProfileRecordTable
            columns={assignmentColumns}
            rows={assignments}
            empty="No textbook assignments are recorded."
          />
          <h3>Borrowing and returns</h3>
          <ProfileRecordTable
            columns={borrowingColumns}
            rows={borrowings}
            empty="No library borrowing is recorded."
          />
        </TabSection>
      )}
    </SectionGuard>
  );
}
