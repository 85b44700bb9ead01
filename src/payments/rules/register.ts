import { groupedBy } from '@/app/groupedBy';
import { finderOf } from '@/app/textSearch';
import { type Centavos, centavosOf, sumOf } from '../money';
import type { PaymentCollection, PaymentLearner, PaymentNotice, PaymentsWorkspace } from '../records';
import { covers, paymentsOf } from './households';
import { isOfficial, type Pill } from './labels';

/** Of a row of the register; a payment and a claim have states of their own. */
type RowStatus = 'paid' | 'partial' | 'held' | 'unpaid';

export type RegisterRow = {
  learner: PaymentLearner;
  payments: readonly PaymentCollection[];
  paid: Centavos;
  held: Centavos;
  /** The part of the held cash that the treasurer has yet to accept. */
  remitted: Centavos;
  balance: Centavos;
  status: RowStatus;
};

export function registerRows(notice: PaymentNotice, learners: readonly PaymentLearner[]): RegisterRow[] {
  const rows = learners
    .filter((learner) => covers(notice, learner))
    .map((learner) => rowOf(learner, paymentsOf(notice, learner), centavosOf(notice.amount)));
  // Who has left the class owes nothing more, but what they paid is in its total.
  const listed = new Set(rows.flatMap(({ payments }) => payments.map(({ id }) => id)));
  const others = groupedBy(
    (notice.collections ?? []).filter(({ id }) => !listed.has(id)),
    ({ student_id }) => Number(student_id),
  );
  return [...rows, ...[...others].map(([id, payments]) => rowOf(formerPayer(id, payments), payments, 0))];
}

/** The names of the classes whose payments the register holds: not of all that are asked to pay, when the page is narrowed. */
export const classesInRegister = (
  { section_ids = [] }: PaymentNotice,
  { sections, shown_section_ids }: Pick<PaymentsWorkspace, 'sections' | 'shown_section_ids'>,
): string[] =>
  sections
    .filter(({ id }) => section_ids.includes(id) && shown_section_ids.includes(id))
    .map(({ name }) => name);

const formerPayer = (id: number, [payment]: readonly PaymentCollection[]): PaymentLearner => ({
  id,
  name: `${payment?.student_name ?? `Learner ${id}`} (not in the class now)`,
  section_id: 0,
  profile_photo_ready: false,
});

function rowOf(learner: PaymentLearner, payments: readonly PaymentCollection[], due: Centavos): RegisterRow {
  const amountOf = ({ amount }: PaymentCollection) => amount;
  const held = payments.filter((payment) => !isOfficial(payment));
  const paid = sumOf(payments.filter(isOfficial), amountOf);
  const balance = Math.max(0, due - paid);
  const none: RowStatus = held.length > 0 ? 'held' : 'unpaid';
  return {
    learner,
    payments,
    paid,
    held: sumOf(held, amountOf),
    remitted: sumOf(
      held.filter(({ custody_status }) => custody_status === 'remittance_pending'),
      amountOf,
    ),
    balance,
    status: paid <= 0 ? none : balance > 0 ? 'partial' : 'paid',
  };
}

/**
 * What the reader may do with cash: its holder corrects it, and whoever manages the contribution, who can also take it
 * back. What came in with a receipt is decided with that receipt.
 */
export function cashRights(
  { can_collect = false, can_manage = false }: PaymentNotice,
  { payment_status, custody_status, submission_id, can_remit, collector_left }: PaymentCollection,
) {
  const isOpen =
    payment_status === 'pending_remittance' && custody_status === 'teacher_held' && !submission_id;
  const isHolder = Boolean(can_remit) && !collector_left;
  const canArchive = isOpen && can_manage && (isHolder || can_collect);
  return { canCorrect: canArchive || (isOpen && isHolder), canArchive };
}

export function filteredRows(rows: readonly RegisterRow[], status: string, search: string): RegisterRow[] {
  const matches = finderOf(search);
  return rows.filter(
    (row) => (!status || row.status === status) && matches(row.learner.name, row.learner.lrn, row.status),
  );
}

export function rowPill({ status, remitted }: RegisterRow): Pill {
  if (status === 'paid') return { text: status, tone: 'success' };
  if (status === 'unpaid') return { text: status, tone: 'danger' };
  if (status === 'partial') return { text: status, tone: 'warning' };
  return { text: remitted > 0 ? 'With treasurer for approval' : 'Held by teacher', tone: 'warning' };
}
