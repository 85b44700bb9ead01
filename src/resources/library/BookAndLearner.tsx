/*
 * Shows a book title with the learner's name and LRN under it, in a cell that identifies the
 * learner.
 */
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import type { LibraryAssignment, LibraryBorrowing } from './api';

type Props = Pick<
  LibraryAssignment | LibraryBorrowing,
  'book_title' | 'student_id' | 'student_name' | 'lrn' | 'profile_photo_ready'
>;

/** A book, and who has it. */
export function BookAndLearner({ book_title, student_id, student_name, lrn, profile_photo_ready }: Props) {
  // Only an explicit false marks the photo as not ready; a missing value counts as ready.
  return (
    <PersonIdentityCell
      learnerId={student_id}
      ready={profile_photo_ready !== false}
      name={student_name ?? 'Learner'}
    >
      <strong>{book_title}</strong>
      <small>{[student_name, lrn].filter(Boolean).join(' · ')}</small>
    </PersonIdentityCell>
  );
}
