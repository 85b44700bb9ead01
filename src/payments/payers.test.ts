/*
 * Checks that `withHeldCash` changes the figures for a family but not for staff, by running both
 * versions of one notice through the coverage and count rules.
 */
import { expect, test } from 'vitest';
import { withHeldCash } from './payers';
import { payerCoverage } from './rules/coverage';
import { obligationCounts } from './rules/notices';
import { heldCash, learnerOf, noticeOf, paymentOf } from './rules/testRecords';

test('a family has paid what a teacher holds, the staff count what is official', () => {
  const ofStaff = noticeOf({
    ...{ collected_count: 1, partial_count: 0, unpaid_count: 2, collected_total: 100, expected_total: 300 },
    collections: [paymentOf(100), paymentOf(100, { ...heldCash, student_id: 2 })],
  });
  // Only these balances set the family apart. The second holds 100 pesos pending, so that learner
  // moves from unpaid to paid and the open balance falls from 200_00 to 100_00 centavos.
  const ofFamily = {
    ...ofStaff,
    my_balances: [
      { balance: 0, official_amount_paid: 100, pending_remittance_amount: 0 },
      { balance: 0, official_amount_paid: 0, pending_remittance_amount: 100 },
      { balance: 100, official_amount_paid: 0, pending_remittance_amount: 0 },
    ],
  };
  const learners = [1, 2, 3].map((id) => learnerOf(id));
  const told = [ofStaff, ofFamily].map(withHeldCash).map((notice) => {
    const { balance, payers } = payerCoverage([notice], learners, []);
    const { paid, unpaid } = obligationCounts([notice]);
    return { balance, paid, unpaid, payers: payers.map(({ status }) => status) };
  });
  expect(told).toEqual([
    { balance: 200_00, paid: 1, unpaid: 2, payers: ['paid', 'unpaid', 'unpaid'] },
    { balance: 100_00, paid: 2, unpaid: 1, payers: ['paid', 'paid', 'unpaid'] },
  ]);
});
