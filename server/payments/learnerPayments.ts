import type { PaymentProfile } from '../../src/directory/learner/records.ts';
import type { PaymentProfile as OwnPayments } from '../../src/home/my-profile/records.ts';
import { percentage } from '../attendance/dayResult.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { type Category, categoriesOf, officiallyPaid, remainingBalance, sectionOf } from './ledger.ts';

/** How much of the approved contributions has been paid for a learner; a family's own counts for each of its children. */
export function paymentProfile(call: Call, learner: number): PaymentProfile {
  const section = sectionOf(call, learner);
  const owed = section === undefined ? [] : categoriesOf(call, section);
  const paidElsewhere = paidBefore(call, learner).filter(
    (former) => !owed.some(({ id }) => id === former.id),
  );
  const notices = [...owed, ...paidElsewhere].map((notice) => {
    const paid = paidFor(call, notice, learner);
    // Of a former class nothing more is due.
    return { type: notice.category_type, paid, due: owed.includes(notice) ? notice.amount : paid };
  });
  const sum = (rows: typeof notices, column: 'paid' | 'due') =>
    rows.reduce((total, row) => total + row[column], 0);
  const categories = [...groupedBy(notices, ({ type }) => type)].map(([category, own]) => ({
    category: category.replaceAll('_', ' '),
    percentage: percentage(sum(own, 'paid'), sum(own, 'due')),
    paid: sum(own, 'paid') / 100,
  }));
  return {
    categories,
    overall_percentage: notices.length > 0 ? percentage(sum(notices, 'paid'), sum(notices, 'due')) : null,
    total_contributions: sum(notices, 'paid') / 100,
  };
}

/** To a family, cash that a teacher holds is paid; the staff count it once it is official, as their registers do. */
const paidFor = ({ db, viewer }: Call, notice: Category, learner: number): number =>
  viewer.viewerMode === 'staff'
    ? Math.min(notice.amount, officiallyPaid(db, notice, learner))
    : notice.amount - remainingBalance(db, notice, learner);

/** The contributions for which something was paid, in whichever class. */
const paidBefore = ({ db, viewer }: Call, learner: number): Category[] =>
  db.all<Category>(
    `SELECT * FROM payment_categories WHERE school_id = ? AND school_year_id = ? AND status = 'approved'
       AND id IN (SELECT category_id FROM payments WHERE learner_id = ? AND archived_at IS NULL
         AND status = 'official_paid')`,
    [viewer.school_id, viewer.school_year_id, learner],
  );

/**
 * What the learner's own profile says of the contributions of this class: cash that a teacher holds is paid, and voluntary
 * ones leave nothing to do.
 */
export function ownPayments(call: Call, learner: number): OwnPayments {
  const { db } = call;
  const section = sectionOf(call, learner);
  const notices = (section === undefined ? [] : categoriesOf(call, section)).map((notice) => ({
    ...notice,
    due: remainingBalance(db, notice, learner),
  }));
  const pending = db.get<{ receipts: number }>(
    `SELECT COUNT(*) AS receipts FROM payment_claims c
     WHERE c.status = 'pending' AND c.school_year_id = ?
       AND EXISTS (SELECT 1 FROM payment_claim_lines i WHERE i.claim_id = c.id AND i.learner_id = ?)`,
    [call.viewer.school_year_id, learner],
  );
  return {
    paid_obligations: notices.filter(({ due }) => due === 0).length,
    approved_obligations: notices.length,
    outstanding_balance: notices.reduce((sum, { due }) => sum + due, 0) / 100,
    pending_receipts: pending?.receipts ?? 0,
    complete: notices.every(({ due, mandatory }) => due === 0 || !mandatory),
  };
}
