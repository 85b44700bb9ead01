/*
 * Checks the rows of the register, the classes it names, its filters and the rights over held
 * cash. Row cases start from a notice and its payments and go through registerRows, so status,
 * balance and pill are tested on derived rows and not on handmade ones. Expected sums are in
 * centavos.
 */
import { expect, it, test } from 'vitest';
import type { PaymentCollection } from '../records';
import { cashRights, classesInRegister, filteredRows, registerRows, rowPill } from './register';
import { heldCash, learnerOf, noticeOf, paymentOf } from './testRecords';

// Held cash leaves the balance at 10,000 because it isn't official yet. A payment of 99.99 leaves
// 1 centavo and stays partial, while '10.10' and 89.9 add up to exactly 10,000, as text and
// numbers are both read as centavos.
test.each<[string, PaymentCollection[], object, string]>([
  ['nothing', [], { status: 'unpaid', balance: 10_000 }, 'unpaid'],
  ['cash', [paymentOf(100, heldCash)], { status: 'held', balance: 10_000, held: 10_000 }, 'Held by teacher'],
  [
    'cash that was handed on',
    [paymentOf(100, { ...heldCash, custody_status: 'remittance_pending' })],
    { status: 'held', balance: 10_000, remitted: 10_000 },
    'With treasurer for approval',
  ],
  ['all but a centavo', [paymentOf(99.99)], { status: 'partial', balance: 1 }, 'partial'],
  ['in two parts', [paymentOf('10.10'), paymentOf(89.9)], { status: 'paid', balance: 0 }, 'paid'],
])('has a row for a learner who paid %s', (_what, collections, row, text) => {
  const [found] = registerRows(noticeOf({ collections }), [learnerOf(1)]);
  expect(found).toMatchObject(row);
  expect(found && rowPill(found).text).toBe(text);
});

it('lists who has paid and left since, so that the rows add up to what was collected', () => {
  const collections = [paymentOf(100), paymentOf(40, { id: 2, student_id: 9, student_name: 'Cruz, Ana' })];
  const rows = registerRows(noticeOf({ collections }), [learnerOf(1)]);
  // The payer outside the class list is due 0, so 4,000 paid leaves no balance and reads as paid.
  // Both rows together give the 14,000 collected.
  expect(rows.map(({ learner, paid, balance, status }) => [learner.name, paid, balance, status])).toEqual([
    ['Learner 1', 10_000, 0, 'paid'],
    ['Cruz, Ana (not in the class now)', 4_000, 0, 'paid'],
  ]);
});

it('is of the classes that the page shows, though others are asked to pay as well', () => {
  const sections = ['Narra', 'Molave', 'Rosal'].map((name, at) => ({ id: at + 1, name, grade_level: 8 }));
  const namesOf = (...shown_section_ids: number[]) =>
    classesInRegister(noticeOf({ section_ids: [1, 2] }), { sections, shown_section_ids });
  // A class must be both asked and shown: Rosal is shown in the second call but not asked, so it
  // stays out.
  expect([namesOf(2), namesOf(1, 2, 3)]).toEqual([['Molave'], ['Narra', 'Molave']]);
});

it('finds rows by status and by name, number or status', () => {
  const rows = registerRows(noticeOf({ collections: [paymentOf(100)] }), [
    learnerOf(1),
    learnerOf(2, { lrn: '1082' }),
  ]);
  const idsOf = (status: string, search: string) =>
    filteredRows(rows, status, search).map(({ learner }) => learner.id);
  // Status and search must both match. '108' finds the number 1082 of learner 2, who is unpaid, so
  // adding the status 'paid' leaves nothing.
  expect([idsOf('paid', ''), idsOf('', '108'), idsOf('', 'UNPAID'), idsOf('paid', '108')]).toEqual([
    [1],
    [2],
    [2],
    [],
  ]);
});

const collects = { can_collect: true };
const manages = { can_manage: true };
const own = { ...heldCash, can_remit: true };

// The last two columns are canCorrect and canArchive. Archiving needs can_manage, plus being the
// holder or having can_collect, and it brings correcting with it. In the last case collector_left
// cancels can_remit and can_collect is absent, so neither right remains.
test.each([
  ['a colleague who collects too', collects, heldCash, false, false],
  ['its holder', collects, own, true, false],
  ['its holder, who has another class by now', {}, own, true, false],
  ['whoever manages the contribution', { ...collects, ...manages }, heldCash, true, true],
  ['its holder, who has issued the contribution', manages, own, true, true],
  ['nobody once it is on its way', collects, { ...own, custody_status: 'remittance_pending' }, false, false],
  ['nobody if it came in with a receipt', collects, { ...own, submission_id: 3 }, false, false],
  [
    'nobody in a closed class once its holder has left',
    manages,
    { ...own, collector_left: true },
    false,
    false,
  ],
] as const)('of held cash, what may be done by %s', (_who, notice, payment, canCorrect, canArchive) => {
  expect(cashRights(noticeOf(notice), paymentOf(50, payment))).toEqual({ canCorrect, canArchive });
});
