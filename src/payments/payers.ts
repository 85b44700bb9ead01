import { type Centavos, centavosOf } from './money';
import type { PaymentNotice } from './records';

/** Who owes it: households for what a family pays once, else learners. */
export const payerCount = ({ is_per_parent, eligible_parent_count, eligible_count }: PaymentNotice) =>
  (is_per_parent ? eligible_parent_count : eligible_count) ?? 0;

/** All that has been or is to be paid, also by learners who have left since. */
export const expectedOf = (notice: PaymentNotice): Centavos =>
  notice.expected_total == null
    ? centavosOf(notice.amount) * payerCount(notice)
    : centavosOf(notice.expected_total);

/** A family pays through one of its parents or guardians. */
export const noFamilyText =
  'A family contribution requires a linked parent or guardian for the selected learner. The learner names them in “My profile”, under “Family tree”, and the adviser approves that.';
