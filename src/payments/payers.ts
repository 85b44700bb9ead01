import type { PaymentNotice } from './records';

/** Who owes it: households for what a family pays once, else learners. */
export const payerCount = ({ is_per_parent, eligible_parent_count, eligible_count }: PaymentNotice) =>
  (is_per_parent ? eligible_parent_count : eligible_count) ?? 0;
