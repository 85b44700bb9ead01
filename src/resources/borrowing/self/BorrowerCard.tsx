/*
 * Shows the signed-in learner's name, LRN, class and the fixed quantity of one. The caller has to
 * make sure that a student exists; a missing or empty LRN is replaced by a note.
 */
import { FactList } from '@/app/ui/FactList';
import type { SelfBorrowOptions } from '../records';
import './BorrowerCard.css';

/** In whose name the device borrows. */
export function BorrowerCard({ student }: { student: NonNullable<SelfBorrowOptions['student']> }) {
  const { full_name, lrn, grade_name, section_name } = student;
  return (
    <section className="borrower-card" aria-label="Signed-in learner borrowing identity">
      <p>
        <strong>{full_name}</strong>
        <br />
        {lrn || 'No LRN recorded'}
      </p>
      <FactList
        facts={[
          ['Grade level', grade_name],
          ['Section', section_name],
          ['Quantity', 'Always 1'],
        ]}
      />
    </section>
  );
}
