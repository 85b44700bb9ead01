/*
 * Checks how payments turn into a learner's standing, and which notices and payers open behind a
 * dashboard figure. Notices and payments come from shared builders, and each case overrides only
 * what matters to it. Amounts go in as pesos, while balances come out in centavos.
 */
import { expect, it, test } from 'vitest';
import type { PaymentNotice } from '../records';
import { metricNotices, payerCoverage } from './coverage';
import { groupSummaries } from './notices';
import { heldCash, learnerOf, noticeOf, paymentOf } from './testRecords';

/**
 * Reads only the first payer; if nothing were owed there would be none, and both values would be
 * undefined.
 */
const standing = (notices: PaymentNotice[]) => {
  const [payer] = payerCoverage(notices, [learnerOf(1)], []).payers;
  return [payer?.status, payer?.balance];
};

// The last case caps the 200 at the 100 that the first notice asks, so the surplus doesn't reach
// the second and 10,000 centavos stay open.
test.each<[string, PaymentNotice[], [string, number]]>([
  [
    'in thirds',
    [noticeOf({ collections: [paymentOf(33.33), paymentOf(33.33), paymentOf('33.34')] })],
    ['paid', 0],
  ],
  ['but for a centavo', [noticeOf({ collections: [paymentOf(99.99)] })], ['partial', 1]],
  [
    'in cash that a teacher holds',
    [noticeOf({ collections: [paymentOf(100, heldCash)] })],
    ['unpaid', 10_000],
  ],
  [
    'too much for one thing and nothing for another',
    [noticeOf({ collections: [paymentOf(200)] }), noticeOf({ id: 2 })],
    ['partial', 10_000],
  ],
])('says how a learner stands who has paid %s', (_what, notices, expected) => {
  expect(standing(notices)).toEqual(expected);
});

// Learner 3 has no household key and so doesn't share in the family's payment; learner 4 is in a
// section that the notice doesn't cover.
it('shows the payment of a household with each of its learners, and nobody who owes nothing', () => {
  const learners = [
    learnerOf(1),
    learnerOf(2),
    learnerOf(3, { household_key: null }),
    learnerOf(4, { section_id: 2 }),
  ];
  const notice = noticeOf({ is_per_parent: true, collections: [paymentOf(100)] });
  const { payers } = payerCoverage([notice], learners, []);
  expect(payers.map(({ id, status }) => [id, status])).toEqual([
    [1, 'paid'],
    [2, 'paid'],
    [3, 'unpaid'],
  ]);
  expect(payerCoverage([notice], learners, [], 'coverage_unpaid').payers.map(({ id }) => id)).toEqual([3]);
});

it('opens behind the unpaid obligations what is owed, also by who has paid for something else', () => {
  // Over both notices the learner would be partial, with 300 of 400 open. The metric filters the
  // single charges before they are added up, so each figure shows only its own notice.
  const [lanyard, trip] = [noticeOf({ collections: [paymentOf(100)] }), noticeOf({ id: 2, amount: 300 })];
  const openOf = (metric: 'coverage_paid' | 'coverage_unpaid') =>
    payerCoverage([lanyard, trip], [learnerOf(1)], [], metric).payers.map(({ expected, balance }) => [
      expected,
      balance,
    ]);
  expect(openOf('coverage_unpaid')).toEqual([[300_00, 300_00]]);
  expect(openOf('coverage_paid')).toEqual([[100_00, 0]]);
});

// The classroom figure is found among the group summaries, which keep pending notices too; the two
// coverage figures leave them out.
test.each([
  ['categories', 'Categories', [1, 2]],
  ['pending', 'Pending', [2]],
  // What isn't approved is asked of nobody yet.
  ['coverage_paid', 'Paid payers', [1]],
  ['coverage_unpaid', 'Unpaid payers', [1]],
  ['classroom', 'Classroom Student Payments', [1, 2]],
] as const)('opens behind the figure %s the notices that it counts', (metric, title, ids) => {
  const notices = [noticeOf({ id: 1 }), noticeOf({ id: 2, status: 'pending' })];
  const shown = metricNotices(metric, notices, groupSummaries(notices));
  expect([shown.title, shown.notices.map(({ id }) => id)]).toEqual([title, ids]);
});
