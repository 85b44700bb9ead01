/*
 * Shows a borrower from a possibly incomplete group record.
 */
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import type { BorrowerGroup } from './records';

export function BorrowerCell({ item }: { item: Partial<BorrowerGroup> }) {
  const { borrower_name, borrower_lrn, lrn, username, role } = item;
  // The name prefers a username to the LRN, while the line below prefers the LRN. A photo counts
  // as ready unless the flag is exactly false.
  return (
    <PersonIdentityCell
      learnerId={item.borrower_student_id}
      accountId={item.borrower_user_id}
      ready={item.profile_photo_ready !== false}
      name={borrower_name || username || borrower_lrn || lrn || 'Borrower'}
      meta={borrower_lrn || lrn || username || role || ''}
    />
  );
}
