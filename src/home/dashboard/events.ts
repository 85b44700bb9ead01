import type { PtaMeeting } from '@/family/api';
import type { PaymentNotice } from '@/payments/api';
import { moneyText, pesoText, sumOf } from '@/payments/money';
import { payerCount } from '@/payments/payers';

/** A meeting or a due date that lies ahead, or a payment that is late. */
export type DashboardEvent = {
  id: string;
  kind: 'meeting' | 'payment';
  date: string;
  time?: string | null;
  title: string;
  meta: string;
  path: string;
  overdue: boolean;
};

const eventsShown = 8;

/** A family that has paid owes nothing, whatever the others do. */
function isOwed(notice: PaymentNotice): boolean {
  const { my_balances = [], collected_count = 0 } = notice;
  if (my_balances.length > 0) return my_balances.some(({ balance }) => balance > 0);
  return collected_count < payerCount(notice);
}

function fromMeeting({ id, date, time, title, type, venue }: PtaMeeting): DashboardEvent {
  const meta = `${(type || 'PTA').toUpperCase()} · ${venue || 'Venue to be announced'}`;
  return { id: `pta:${id}`, kind: 'meeting', date, time, title, meta, path: '/pta', overdue: false };
}

/** A family reads what it has yet to pay, for all of its children; the staff what is asked of each payer. */
const amountText = ({ my_balances = [], amount }: PaymentNotice): string =>
  my_balances.length > 0 ? moneyText(sumOf(my_balances, ({ balance }) => balance)) : pesoText(amount);

function fromPayment(payment: PaymentNotice, date: string, today: string): DashboardEvent {
  const { id, title, category_type } = payment;
  const type = (category_type || 'Contribution').replaceAll('_', ' ').toUpperCase();
  const meta = `${type} · ${amountText(payment)}`;
  return {
    id: `payment:${id}`,
    kind: 'payment',
    date,
    title,
    meta,
    path: '/payments',
    overdue: date < today,
  };
}

/** What comes next, the oldest debt first; on the same day, meetings before payments. */
export function currentEvents(
  meetings: readonly PtaMeeting[],
  payments: readonly PaymentNotice[],
  today: string,
): DashboardEvent[] {
  const due = payments.flatMap((payment) =>
    payment.status === 'approved' && payment.due_date && isOwed(payment)
      ? [fromPayment(payment, payment.due_date, today)]
      : [],
  );
  return [...meetings.filter(({ date }) => date >= today).map(fromMeeting), ...due]
    .sort((a, b) => (a.date < b.date ? -1 : a.date > b.date ? 1 : 0))
    .slice(0, eventsShown);
}
