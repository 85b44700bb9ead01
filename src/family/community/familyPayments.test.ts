/*
 * Runs familyPaymentStatus over a small set of families and checks the mark and balance of each
 * parent's row, then what those rows add up to for collection. Amounts go in as pesos, in numbers
 * or text, and are compared as centavos.
 */
import { expect, test } from 'vitest';
import type { PaymentNotice } from '@/payments/records';
import { collectibleOf, familyPaymentStatus, isInGroup } from './familyPayments';

/**
 * Ana and Ben share household h1. Cora has no household key and sits in section 8, which the
 * default notice doesn't ask.
 */
const students = [
  { id: 1, name: 'Ana', section_id: 7, household_key: 'h1', household_kind: 'parents' as const },
  { id: 2, name: 'Ben', section_id: 7, household_key: 'h1', household_kind: 'parents' as const },
  { id: 3, name: 'Cora', section_id: 8, household_kind: 'single_parent' as const },
];
/**
 * Parent 10 stands here twice, once for each child, and the last link points to a learner who
 * isn't among the students.
 */
const parents = [
  { id: 10, student_id: 1, name: 'Mother' },
  { id: 11, student_id: 1, name: 'Father' },
  { id: 10, student_id: 2, name: 'Mother' },
  { id: 12, student_id: 3, name: 'Aunt', is_guardian: true },
  { id: 13, student_id: 99, name: 'Someone' },
];
const notice = (id: number, fields: Partial<PaymentNotice>): PaymentNotice => ({
  id,
  title: `Due ${id}`,
  amount: 500,
  status: 'approved',
  section_ids: [7],
  collections: [],
  ...fields,
});

test('a family pays once for all of its children, a learner for oneself, and fractions stay exact', () => {
  const categories = [
    notice(1, {
      is_per_parent: true,
      collections: [{ id: 1, student_id: 1, household_key: 'h1', amount: 500 }],
    }),
    notice(2, {
      amount: '0.30',
      collections: [0.1, 0.2].map((amount, id) => ({ id, student_id: 1, amount })),
    }),
    notice(3, { status: 'pending' }),
  ];
  const rows = familyPaymentStatus({ categories, parents, students });
  // Ben's row is partial because the family's 500 counts for him through h1, while his own 0.30 is
  // still open.
  expect(rows.map(({ status, balance }) => [status, balance])).toEqual([
    ['paid', 0],
    ['paid', 0],
    ['partial', 30],
    ['none', 0],
    ['none', 0],
  ]);
  // Notice 1 counts once for h1, notice 2 once each for Ana and Ben; Ana's second parent adds
  // nothing.
  expect(collectibleOf(rows)).toBe(500_00 + 2 * 30);
  expect(rows.filter(isInGroup('guardian')).map(({ name }) => name)).toEqual(['Aunt']);
  expect(rows.at(-1)).toMatchObject({ student_name: 'Learner 99', household_kind: 'unlinked' });
});

test('cash that a teacher still holds is no payment yet', () => {
  // The 500 is recorded, so nothing is left to ask for, but the official sum stays 0 and keeps the
  // row from being paid.
  const collections = [{ id: 1, student_id: 1, amount: 500, payment_status: 'pending_remittance' as const }];
  const [row] = familyPaymentStatus({ categories: [notice(1, { collections })], parents, students });
  expect(row).toMatchObject({ status: 'partial', balance: 0, official: 0 });
});
