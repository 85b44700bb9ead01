import { type Centavos, centavosOf, pesosOf, sumOf } from './money';
import type { PaymentNotice } from './records';

/** Who owes it: households for what a family pays once, else learners. */
export const payerCount = ({ is_per_parent, eligible_parent_count, eligible_count }: PaymentNotice) =>
  (is_per_parent ? eligible_parent_count : eligible_count) ?? 0;

/** All that has been or is to be paid, also by learners who have left since. */
export const expectedOf = (notice: PaymentNotice): Centavos =>
  notice.expected_total == null
    ? centavosOf(notice.amount) * payerCount(notice)
    : centavosOf(notice.expected_total);

/** Of the reader's own payments, the cash that isn't official yet. */
export const heldCash = ({ my_balances = [] }: PaymentNotice): Centavos =>
  sumOf(my_balances, ({ pending_remittance_amount }) => pending_remittance_amount);

/**
 * As its reader counts: to a family, cash that a teacher holds is paid. The staff have no balances of their own, and count
 * what is official.
 */
export function withHeldCash(notice: PaymentNotice): PaymentNotice {
  const { my_balances: own = [], amount, collected_total, collections } = notice;
  const held = heldCash(notice);
  if (held === 0) return notice;
  const paid = own.map(
    (one) => centavosOf(one.official_amount_paid) + centavosOf(one.pending_remittance_amount),
  );
  const full = paid.filter((sum) => sum >= centavosOf(amount)).length;
  const none = paid.filter((sum) => sum === 0).length;
  return {
    ...notice,
    collected_total: pesosOf(centavosOf(collected_total) + held),
    collected_count: full,
    partial_count: paid.length - full - none,
    unpaid_count: none,
    collections: collections?.map((payment) => ({ ...payment, payment_status: 'official_paid' })),
  };
}

/** A family pays through one of its parents or guardians. */
export const noFamilyText =
  'A family contribution requires a linked parent or guardian for the selected learner. The learner names them in “My profile”, under “Family tree”, and the adviser approves that.';
