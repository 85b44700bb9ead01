/*
 * Checks which meetings and payments currentEvents lists, in what order and with what text. The
 * tests vary copies of one meeting and one payment and pass the day in as a fixed string, so the
 * outcome does not depend on the clock.
 */
import { expect, test } from 'vitest';
import type { PtaMeeting } from '@/family/api';
import type { PaymentNotice } from '@/payments/api';
import { currentEvents } from './events';

const today = '2026-10-06';
const meeting: PtaMeeting = { id: 1, date: today, title: 'Assembly' };
/**
 * Listed as it stands: approved, due the day before today, and collected from 3 of 40.
 */
const payment: PaymentNotice = {
  id: 2,
  title: 'Lanyard',
  status: 'approved',
  due_date: '2026-10-05',
  amount: 1120,
  collected_count: 3,
  eligible_count: 40,
};

test('what is late comes first, then meetings before payments of the same day', () => {
  const dueToday = { ...payment, id: 3, due_date: today, category_type: 'class' };
  // Dropped for its date, while the payment due on that same day stays and is marked overdue.
  const past = { ...meeting, id: 4, date: '2026-10-05' };
  const events = currentEvents([past, meeting], [dueToday, payment], today);
  expect(events).toMatchObject([
    { id: 'payment:2', overdue: true, meta: 'CONTRIBUTION · ₱1,120.00' },
    { id: 'pta:1', overdue: false, meta: 'PTA · Venue to be announced' },
    { id: 'payment:3', overdue: false, meta: 'CLASS · ₱1,120.00' },
  ]);
});

// Each row changes the base payment and says whether it is still listed. Where my_balances has
// entries they alone decide: with 40 of 40 collected, a balance of 20 keeps the payment in. An
// empty or absent list falls back to comparing collected_count with the number of payers.
test.each<[string, Partial<PaymentNotice>, boolean]>([
  ['others still owe it, the own family has paid', { my_balances: [{ balance: 0 }] }, false],
  ['one child of the family is not paid for', { my_balances: [{ balance: 0 }, { balance: 20 }] }, true],
  ['everybody else has paid', { my_balances: [{ balance: 20 }], collected_count: 40 }, true],
  ['staff see that some still owe it', { my_balances: [] }, true],
  ['the collection is complete', { collected_count: 40 }, false],
  [
    'each family has paid, some for two learners',
    { is_per_parent: true, eligible_parent_count: 35, collected_count: 35 },
    false,
  ],
  ['one family still owes it', { is_per_parent: true, eligible_parent_count: 35, collected_count: 34 }, true],
  ['it is not approved', { status: 'pending' }, false],
  ['it has no due date', { due_date: null }, false],
])('%s', (_, change, listed) => {
  expect(currentEvents([], [{ ...payment, ...change }], today)).toHaveLength(listed ? 1 : 0);
});

test('a family reads what it has yet to pay for all of its children, the staff what is asked', () => {
  // 70.10 + 0 + 120.20 makes 190.30; the child that is paid for adds nothing.
  const family = { ...payment, my_balances: [{ balance: 70.1 }, { balance: 0 }, { balance: 120.2 }] };
  const metaOf = (one: PaymentNotice) => currentEvents([], [one], today)[0]?.meta;
  expect(metaOf(family)).toBe('CONTRIBUTION · ₱190.30');
  expect(metaOf(payment)).toBe('CONTRIBUTION · ₱1,120.00');
});

test('the list stays short', () => {
  // None of the twelve is filtered out, as all are dated today; only the limit cuts them to eight.
  const meetings = Array.from({ length: 12 }, (_, id) => ({ ...meeting, id }));
  expect(currentEvents(meetings, [], today)).toHaveLength(8);
});
