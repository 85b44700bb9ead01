/*
 * Checks which notices, payments and claims the rules select, and the figures they draw from them.
 * Records come from the builders in ./testRecords, with a case's own fields passed in, and mostly
 * ids are compared, so order counts as well. Records hold pesos while sums come back in centavos:
 * 10.1 is expected as 1010.
 */
import { describe, expect, it, test } from 'vitest';
import type { PaymentNotice } from '../records';
import {
  claimsOn,
  contributionPackages,
  filteredNotices,
  groupSummaries,
  isCollectable,
  obligationCounts,
  offeredNotices,
  receiptablePayments,
  remittablePayments,
} from './notices';
import { heldCash, learnerOf, noticeOf, paymentOf } from './testRecords';

const sections = [
  { id: 1, name: 'Sampaguita', grade_level: 7 },
  { id: 2, name: 'Rosal', grade_level: 7 },
  { id: 3, name: 'Narra', grade_level: 8 },
];
/**
 * The first notice asks classes of two grades and names no group, so it tests both the match on
 * any one class and the fallback group.
 */
const categories = [
  noticeOf({ id: 1, title: 'School ID', section_ids: [1, 3], category_group: null }),
  noticeOf({ id: 2, title: 'Lab fee', section_ids: [2], created_by: { id: 9, name: 'Ana Reyes' } }),
  noticeOf({ id: 3, title: 'Roof', description: 'Covered court', section_ids: [3], category_group: 'gpta' }),
];

test.each([
  ['nothing chosen', {}, [1, 2, 3]],
  ['a section', { section: '1' }, [1]],
  ['a grade', { grade: '7' }, [1, 2]],
  ['words of the description', { search: ' covered ' }, [3]],
  ['who made it', { search: 'ana r' }, [2]],
  ['a group, with the notices that name none', { category: 'classroom' }, [1, 2]],
])('finds notices by %s', (_what, chosen, ids) => {
  // Empty text means that a filter is off; a case overrides only what it chooses. Grade '7' stands
  // for sections 1 and 2, which finds notices 1 and 2.
  const filters = { grade: '', section: '', category: '', search: '', ...chosen };
  expect(filteredNotices({ categories, sections }, filters).map(({ id }) => id)).toEqual(ids);
});

const paid = noticeOf({ id: 4, collections: [paymentOf(100)] });
const partlyPaid = noticeOf({ id: 5, collections: [paymentOf(40)] });

// With 100 asked, a payment of 40 leaves notice 5 open, so a family is offered that one alone.
// When nothing is open, the full list comes back instead of an empty one. For staff, can_collect
// decides and the payments don't matter.
test.each([
  ['a family, what is open', true, [paid, partlyPaid], [5]],
  ['a family that owes nothing, all that it was asked for', true, [paid], [4]],
  ['the staff, what they collect', false, [{ ...paid, can_collect: true }, partlyPaid], [4]],
])('a receipt is offered for: %s', (_whom, is_family, asked, ids) => {
  const offered = offeredNotices({ categories: asked, is_family, students: [learnerOf(1)] });
  expect(offered.map(({ id }) => id)).toEqual(ids);
});

describe('the figures of the groups', () => {
  const perFamily = { is_per_parent: true, eligible_count: 9, eligible_parent_count: 3 };
  const groups = groupSummaries([
    noticeOf({ category_group: 'gpta', ...perFamily, collected_total: '100.00' }),
    noticeOf({ category_group: 'hrpta', eligible_count: 0 }),
    noticeOf({ category_group: 'canteen', eligible_count: 5 }),
  ]);

  it('expect one payment of each household for what a family pays once', () => {
    // Three households at 100.00 make 30,000 centavos, not nine learners' worth. With 10,000 paid,
    // 20,000 remains and completion is 33.3 percent.
    expect(groups[0]).toMatchObject({ expected: 30_000, paid: 10_000, balance: 20_000, completion: 33.3 });
  });

  // The 'hrpta' notice has no eligible payers, so its completion is null rather than 0. The
  // 'canteen' notice gets no row, because summaries are built from the listed groups and not from
  // the groups found on notices.
  it('leave out groups without notices, and say nothing of a group that expects nothing', () => {
    expect(groups.map(({ key, completion }) => [key, completion])).toEqual([
      ['gpta', 33.3],
      ['hrpta', null],
    ]);
  });
});

it('counts payers of approved notices only', () => {
  const counts = { collected_count: 2, partial_count: 1, unpaid_count: 4 };
  // Two approved notices count, so paid is 2 + 2 and unpaid 4 + 4; the pending one adds nothing.
  // The is_per_parent flag then splits these totals evenly between families and learners.
  expect(
    obligationCounts([
      noticeOf(counts),
      noticeOf({ ...counts, is_per_parent: true }),
      noticeOf({ ...counts, status: 'pending' }),
    ]),
  ).toEqual({
    ...{ paid: 4, partial: 2, unpaid: 8 },
    ...{ familyPaid: 2, familyUnpaid: 4, learnerPaid: 2, learnerUnpaid: 4 },
  });
});

it('collects a package as a whole only when each of its items may be collected', () => {
  const item = (more: Partial<PaymentNotice>) =>
    noticeOf({ package_title: 'Fees', category_type: 'hrpta', can_collect: true, ...more });
  const packages = contributionPackages([
    item({ id: 1 }),
    item({ id: 2, category_type: 'gpta' }),
    item({ id: 3, can_collect: false }),
    item({ id: 4, status: 'pending' }),
  ]);
  // Packages are keyed by type and title, so 'gpta' stands apart although the title is the same.
  // The pending item 4 is dropped before grouping, and item 3 alone makes the first package
  // uncollectable.
  expect(packages.map((found) => [found.items.map(({ id }) => id), isCollectable(found)])).toEqual([
    [[1, 3], false],
    [[2], true],
  ]);
});

it('tells apart which payments may be handed on and which still lack a paper receipt', () => {
  const collections = [
    paymentOf(100, { id: 1 }),
    paymentOf(100, { id: 2, receipt_unreceipted_amount: 0 }),
    paymentOf(100, { id: 3, ...heldCash, can_remit: true }),
    paymentOf(100, { id: 4, ...heldCash, can_remit: true, custody_status: 'remittance_pending' }),
    paymentOf(100, { id: 5, ...heldCash }),
    paymentOf(100, { id: 6, receipt_unreceipted_amount: 0, receipt_evidence: { id: 1, is_own: false } }),
    paymentOf(100, { id: 7, receipt_unreceipted_amount: 0, receipt_evidence: { id: 2, is_own: true } }),
    paymentOf(100, { id: 8 }),
  ];
  const idsOf = (payments: { id: number }[]) => payments.map(({ id }) => id);
  const notices = [noticeOf({ collections, can_collect: true })];
  // Payment 7 is fully covered, but by this account's own receipt, so it may be replaced and sorts
  // last. Payments 2 and 6 are covered without an own receipt, and 3 to 5 are not official yet.
  expect(idsOf(receiptablePayments(notices))).toEqual([1, 8, 7]);
  // Payment 4 is already on its way and 5 lacks can_remit, which leaves 3.
  expect(idsOf(remittablePayments(notices))).toEqual([3]);
  expect(receiptablePayments([noticeOf({ collections })])).toEqual([]);
});

it('counts of a claim only the lines on these notices', () => {
  const line = (payment_category_id: number, amount: number) => ({
    payment_category_id,
    student_id: 1,
    amount,
  });
  const claim = (id: number, lines: ReturnType<typeof line>[]) => ({
    ...{ id, system_receipt_number: `CLM-${id}`, total_amount: 0, status: 'pending', lines },
  });
  const claims = [claim(1, [line(1, 10.1), line(2, 50)]), claim(2, [line(2, 5)])];
  // Claim 1 is returned whole, but only its line of 10.1 on notice 1 is summed. Its total_amount
  // of 0 shows that the sum comes from the lines.
  expect(claimsOn([noticeOf()], claims)).toEqual({ claims: [claims[0]], claimed: 1010 });
});
