import type { PaymentCollection } from '../../src/payments/records.ts';
import type { Database, SqlValue } from '../core/database.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import { hasLeft } from '../directory/employment.ts';
import { hasPhoto } from '../directory/roster.ts';
import { governsPayments, opensPayments } from './access.ts';
import { type Category, familyOf, payerKey, receiptUrl } from './ledger.ts';

/** A payment as it is kept; the amounts are centavos. */
export type StoredPayment = {
  id: number;
  category_id: number;
  learner_id: number;
  /** The class in which it was paid. */
  section_id: number | null;
  learner: string;
  photo: number;
  family: number | null;
  amount: number;
  paid_on: string;
  status: 'official_paid' | 'pending_remittance';
  custody: 'teacher_held' | 'remittance_pending' | null;
  receipt: string | null;
  reference: string | null;
  method: string;
  remarks: string | null;
  collected_by: number | null;
  collector: string | null;
  /** The cash of who can't hand it over any more is handed over by the head's office. */
  collector_left: number;
  claim_id: number | null;
  /** How much of it official paper receipts cover, and the newest of these. */
  receipted: number;
  evidence: number | null;
  /** Who has attached these, if that was one person. */
  receipted_by: number | null;
};

/** What the sums of a contribution follow from. */
export const paidColumns = [
  ...(['category_id', 'learner_id', 'section_id', 'family', 'amount', 'status'] as const),
  ...(['custody', 'collected_by'] as const),
];
export type PaidAmount = Pick<StoredPayment, (typeof paidColumns)[number]>;

export const paymentColumns = [
  ...paidColumns,
  ...(['id', 'learner', 'photo', 'paid_on', 'receipt', 'reference', 'method', 'remarks'] as const),
  ...(['collector', 'collector_left', 'claim_id', 'receipted', 'evidence', 'receipted_by'] as const),
];

/** In SQL: whether `u`, who has received a payment, can't hand it over any more. */
export const hasCollectorLeft = `(u.id IS NULL OR u.is_active = 0 OR ${hasLeft()} OR NOT ${opensPayments})`;

/** The payments `p` for which the condition holds, the newest first. The database looks up only what is asked for. */
export function storedPayments<Column extends keyof StoredPayment>(
  db: Database,
  columns: Column[],
  condition: string,
  values: Record<string, SqlValue>,
): Pick<StoredPayment, Column>[] {
  return manyRows<Pick<StoredPayment, Column>>(
    db,
    columns,
    `SELECT p.*, ${familyOf('p.learner_id')} AS family, u.spoken_name AS collector, ${hasCollectorLeft} AS collector_left,
       l.list_name AS learner,
       ${hasPhoto()} AS photo,
       (SELECT COALESCE(SUM(v.amount), 0) FROM payment_evidence_lines v WHERE v.payment_id = p.id) AS receipted,
       (SELECT MAX(v.evidence_id) FROM payment_evidence_lines v WHERE v.payment_id = p.id) AS evidence,
       (SELECT iif(MIN(e.attached_by) = MAX(e.attached_by), MAX(e.attached_by), NULL) FROM payment_evidence e
         JOIN payment_evidence_lines v ON v.evidence_id = e.id WHERE v.payment_id = p.id) AS receipted_by
     FROM payments p JOIN learners l ON l.id = p.learner_id LEFT JOIN users u ON u.id = p.collected_by
     WHERE p.archived_at IS NULL AND (${condition}) ORDER BY p.paid_on DESC, p.id DESC`,
    values,
  );
}

/** What each learner or family has paid of a contribution, whether or not it is official by now. */
export function paidByPayer(db: Database, { id: category, is_per_parent }: Category): Map<string, number> {
  const paid = new Map<string, number>();
  const columns = [...(['learner_id', 'family', 'amount'] as const)];
  for (const payment of storedPayments(db, columns, 'p.category_id = :category', { category })) {
    const payer = payerKey(Boolean(is_per_parent), payment.learner_id, payment.family);
    paid.set(payer, (paid.get(payer) ?? 0) + payment.amount);
  }
  return paid;
}

export type Reader = {
  isFamily: boolean;
  knowsLearner: boolean;
  /** In a class of that learner: paper receipts are attached there. */
  collects: boolean;
};

/** What a reader gets of it. A brother or sister in another class may be none of the reader's learners. */
export function collectionOf(
  call: Call,
  payment: StoredPayment,
  { isFamily, knowsLearner, collects }: Reader,
): PaymentCollection {
  const isOfficial = payment.status === 'official_paid';
  const isLeftBehind =
    payment.custody === 'teacher_held' && Boolean(payment.collector_left) && governsPayments(call.viewer);
  return {
    id: payment.id,
    student_id: payment.learner_id,
    household_key: payerKey(true, payment.learner_id, payment.family),
    amount: payment.amount / 100,
    payment_status: payment.status,
    custody_status: payment.custody,
    can_remit: isHeldBy(call, payment) || isLeftBehind,
    ...(isLeftBehind && { collector_left: true }),
    receipt_unreceipted_amount:
      isOfficial && collects ? Math.max(0, payment.amount - payment.receipted) / 100 : 0,
    receipt: payment.receipt,
    date: payment.paid_on,
    method: payment.method as PaymentCollection['method'],
    collector: payment.collector,
    qr_url: receiptUrl(call, payment.receipt),
    student_name: knowsLearner ? payment.learner : null,
    profile_photo_ready: knowsLearner && Boolean(payment.photo),
    submission_id: payment.claim_id,
    receipt_evidence:
      payment.evidence && knowsLearner && !isFamily
        ? { id: payment.evidence, is_own: collects && payment.receipted_by === call.viewer.account.id }
        : null,
    ...(!isFamily && {
      receipt_number: payment.reference,
      remarks: knowsLearner ? payment.remarks : null,
    }),
  };
}

export const isHeldBy = ({ viewer }: Call, { custody, collected_by }: PaidAmount) =>
  custody === 'teacher_held' && collected_by === viewer.account.id;
