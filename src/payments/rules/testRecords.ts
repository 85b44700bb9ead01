import type { PaymentCollection, PaymentLearner, PaymentNotice } from '../records';

/** For tests: a contribution of ₱100 from each learner of section 1. */
export const noticeOf = (more: Partial<PaymentNotice> = {}): PaymentNotice => ({
  id: 1,
  title: 'School ID',
  amount: 100,
  status: 'approved',
  section_ids: [1],
  ...more,
});

/** Of learner 1, official unless it says otherwise. */
export const paymentOf = (
  amount: PaymentCollection['amount'],
  more: Partial<PaymentCollection> = {},
): PaymentCollection => ({
  id: 1,
  student_id: 1,
  household_key: 'family:7',
  amount,
  ...more,
});

export const heldCash = { payment_status: 'pending_remittance', custody_status: 'teacher_held' } as const;

export const learnerOf = (id: number, more: Partial<PaymentLearner> = {}): PaymentLearner => ({
  id,
  name: `Learner ${id}`,
  section_id: 1,
  household_key: 'family:7',
  ...more,
});
