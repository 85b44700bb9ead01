import type { PaymentProfile } from '../../src/directory/learner/records.ts';
import { percentage } from '../attendance/dayResult.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { categoriesOf, officiallyPaid, sectionOf } from './ledger.ts';

/** How much of the approved contributions has been paid for a learner; a family's own counts for each of its children. */
export function paymentProfile(call: Call, learner: number): PaymentProfile {
  const section = sectionOf(call, learner);
  const owed = section === undefined ? [] : categoriesOf(call, section);
  const categories = [...groupedBy(owed, ({ category_type }) => category_type)].map(([category, notices]) => {
    const due = notices.reduce((sum, { amount }) => sum + amount, 0);
    const paid = notices.reduce(
      (sum, notice) => sum + Math.min(notice.amount, officiallyPaid(call.db, notice, learner)),
      0,
    );
    return { category: category.replaceAll('_', ' '), percentage: percentage(paid, due), paid: paid / 100 };
  });
  return { categories, total_contributions: categories.reduce((sum, { paid }) => sum + paid, 0) };
}
