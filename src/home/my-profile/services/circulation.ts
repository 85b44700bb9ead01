/*
 * Turns textbook assignments and loans, which name their dates differently, into rows of one shape
 * and sorts them by date.
 */
import type { LibraryAssignment, LibraryBorrowing } from '@/resources/api';

type Book = Pick<
  LibraryAssignment | LibraryBorrowing,
  'id' | 'book_title' | 'book_number' | 'isbn' | 'student_name' | 'section_name'
>;

export type CirculationRow = Book & {
  type: 'Textbook assignment' | 'Short-term loan';
  date: string | null;
  status: string;
};

/**
 * Each list may carry just its own date field. Item<never> has none, which is why rowOf takes the
 * date apart.
 */
type Item<Dated extends string> = Book & { status?: string | null; approval_status?: string | null } & {
  [date in Dated]?: string | null;
};

/** Textbooks and loans in one list, the newest first, and last what has no date. */
export function circulationRows(
  assignments: Item<'assigned_date'>[],
  loans: Item<'borrow_date'>[],
): CirculationRow[] {
  // Empty strings count as missing here, for the date as for the status.
  const rowOf = (type: CirculationRow['type'], item: Item<never>, date?: string | null): CirculationRow => ({
    ...item,
    type,
    date: date || null,
    status: item.status || item.approval_status || 'recorded',
  });
  const rows = [
    ...assignments.map((item) => rowOf('Textbook assignment', item, item.assigned_date)),
    ...loans.map((item) => rowOf('Short-term loan', item, item.borrow_date)),
  ];
  // The empty string is below every date, so in descending order undated rows come last.
  const dateOf = ({ date }: CirculationRow) => date ?? '';
  // Compared as text, which is right while dates are written year first. The sort is stable: on
  // the same day textbooks stay before loans. It reorders the new array, not the caller's lists.
  return rows.sort((one, other) =>
    dateOf(one) === dateOf(other) ? 0 : dateOf(one) < dateOf(other) ? 1 : -1,
  );
}
