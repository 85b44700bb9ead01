/*
 * Checks what is still open on a charge, per learner and per household, and whom a family still
 * has to pay for. One notice with three payments serves the balance cases, switched between the
 * two ways of charging.
 */
import { expect, test } from 'vitest';
import type { PaymentLearner, PaymentNotice } from '../records';
import { familyDues, oneOfEach, remainingBalance } from './households';

const learner = (id: number, household_key?: string): PaymentLearner => ({
  id,
  household_key,
  name: '',
  section_id: 1,
});
/**
 * The last two have no key, so each falls back to a household of its own, such as "student:3".
 */
const [ana, ben, alone, other] = [learner(1, 'family:1'), learner(2, 'family:1'), learner(3), learner(4)];

/**
 * Each call builds a new notice, which matters because payments are sorted once per notice object
 * and then remembered. Learner 1 has 100.10 and 200.20 against 500, so 199.70 is left.
 */
const charging = (is_per_parent: boolean): PaymentNotice => ({
  id: 1,
  title: '',
  status: 'approved',
  amount: '500.00',
  is_per_parent,
  collections: [
    { id: 1, student_id: 1, household_key: 'family:1', amount: '100.10' },
    // Cash that a teacher holds must not be received twice.
    { id: 2, student_id: 1, household_key: 'family:1', amount: 200.2, payment_status: 'pending_remittance' },
    { id: 3, student_id: 3, household_key: 'student:3', amount: 650 },
  ],
});

test.each([
  ['a learner who has paid a part', false, ana, 199_70],
  ['a brother who owes his own', false, ben, 500_00],
  ['a brother of whom the family has paid', true, ben, 199_70],
  ['somebody who has paid too much', true, alone, 0],
  ['another one without a household', true, other, 500_00],
])('knows what is left for %s', (_whom, perFamily, whom, centavos) => {
  expect(remainingBalance(charging(perFamily), whom)).toBe(centavos);
});

test.each([
  [
    'each child',
    false,
    [
      [1, 199_70],
      [2, 500_00],
    ],
  ],
  ['the family once', true, [[1, 199_70]]],
])('tells a family what is left of a charge for %s', (_whom, perFamily, dues) => {
  // Without section_ids a notice covers nobody, so they are added here; the learner moved to
  // section 9 must then drop out.
  const notice = { ...charging(perFamily), section_ids: [1] };
  const found = familyDues(notice, [ana, ben, { ...other, section_id: 9 }]);
  expect(found.map(({ learner, balance }) => [learner.id, balance])).toEqual(dues);
  expect(familyDues({ ...notice, status: 'pending' }, [ana, ben])).toEqual([]);
});

test('never takes two learners without a household for one', () => {
  expect(oneOfEach([alone, ana, other, ben])).toEqual([alone, ana, other]);
});
