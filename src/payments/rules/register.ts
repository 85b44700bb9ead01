import { finderOf } from '@/app/textSearch';
import { type Centavos, centavosOf, sumOf } from '../money';
import type { PaymentCollection, PaymentLearner, PaymentNotice } from '../records';
import { covers, paymentsOf } from './households';
import { isOfficial, type Pill } from './labels';

/** Of a row of the register; a payment and a claim have states of their own. */
export type RowStatus = 'paid' | 'partial' | 'held' | 'unpaid';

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
  return learners.filter((learner) => covers(notice, learner)).map((learner) => rowOf(notice, learner));
}

function rowOf(notice: PaymentNotice, learner: PaymentLearner): RegisterRow {
  const payments = paymentsOf(notice, learner);
  const amountOf = ({ amount }: PaymentCollection) => amount;
  const held = payments.filter((payment) => !isOfficial(payment));
  const paid = sumOf(payments.filter(isOfficial), amountOf);
  const balance = Math.max(0, centavosOf(notice.amount) - paid);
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
