/*
 * Checks how a receipt total is spread over notices and learners, and when the resulting lines may
 * be sent. The tests share two notices and four learners, the first two of one household, and none
 * of them changes these records. Totals go in as typed peso strings for a suggestion, but as
 * centavos where the allocation is called directly.
 */
import { expect, test } from 'vitest';
import type { PaymentLearner, PaymentNotice } from '../records';
import {
  allocateReceiptAmount,
  choiceKey,
  eligibleLearners,
  lineProblem,
  noAllocation,
  outstandingTotal,
  suggestedLines,
  withHousehold,
} from './breakdown';

const learner = (id: number, household_key: string | null, section_id = 1): PaymentLearner => ({
  id,
  household_key,
  section_id,
  name: `Learner ${id}`,
});
const [ana, ben, carla, dan] = [
  learner(1, 'family:1'),
  learner(2, 'family:1'),
  learner(3, 'family:2'),
  learner(4, null, 2),
] as const;
const notice = (id: number, amount: number, more: Partial<PaymentNotice> = {}): PaymentNotice => ({
  id,
  amount,
  title: `Notice ${id}`,
  status: 'approved',
  section_ids: [1],
  ...more,
});
/**
 * Learner 1 has paid 20.50 of 120, which leaves 99.50 open; the others still owe the full 120.
 */
const perLearner = notice(7, 120, { collections: [{ id: 1, student_id: 1, amount: '20.50' }] });
const perFamily = notice(8, 250, { is_per_parent: true });

test('gives a family charge one row, and none to learners of other sections', () => {
  // A total of 0 still yields a row for each charge, with amount 0, so the rows can be checked
  // apart from the split.
  const { rows } = allocateReceiptAmount([perLearner, perFamily], [ana, ben, carla, dan], 0, 'equal');
  expect(rows.map((row) => [row.notice.id, row.learner.id])).toEqual([
    [7, 1],
    [7, 2],
    [7, 3],
    [8, 1],
    [8, 3],
  ]);
  expect(outstandingTotal([perLearner, perFamily], [ana, ben])).toBe(9_950 + 12_000 + 25_000);
  // The order follows the notices first: perFamily covers only ana, then notice 9 adds dan, and
  // the Set drops the second ana.
  expect(eligibleLearners([perFamily, notice(9, 1, { section_ids: [2, 1] })], [dan, ana])).toEqual([
    ana,
    dan,
  ]);
});

// The open balances are 99.50, 120.00 and 250.00. An even third of 350 is 116.67, more than ana's
// 99.50 can take; half of the remaining 250.50 is 125.25, more than ben's 120.00, so the family
// charge takes the last 130.50.
test.each([
  ['all that is open, without a total', '', 'equal', ['99.50', '120.00', '250.00'], '469.50'],
  ['as evenly as the balances allow', '350', 'equal', ['99.50', '120.00', '130.50'], '350.00'],
  ['one after the other', '150', 'complete', ['99.50', '50.50'], '150.00'],
  ['no line for what gets nothing', '0.02', 'equal', ['0.01', '0.01'], '0.02'],
] as const)('suggests %s', (_what, total, rule, amounts, sum) => {
  const found = suggestedLines([perLearner, perFamily], [ana, ben], { total, rule });
  expect(found).toMatchObject({ total: sum, lines: amounts.map((amount) => ({ amount })) });
  // The `in` check narrows the union for TypeScript; if a problem came back, `false` would reach
  // toHaveLength and fail the test.
  expect('lines' in found && found.lines).toHaveLength(amounts.length);
});

/**
 * Without a household key each of them counts alone, so one notice makes 31 rows.
 */
const many = Array.from({ length: 31 }, (_, index) => learner(index + 10, null));
// In the third case 20.50 was paid on a charge of 20, and the balance stops at 0 instead of going
// negative. In the fourth a single centavo too much is enough to refuse the total.
test.each([
  ['no contribution', [], [ana], '', /Choose an approved contribution/],
  ['no learner', [perLearner], [], '', /Choose one or more learners/],
  [
    'nothing open',
    [notice(1, 20, { collections: perLearner.collections })],
    [ana],
    '',
    /no outstanding balance/,
  ],
  ['more than is open', [notice(1, 1_500)], [ana], '1500.01', /have only ₱1,500\.00 remaining/],
  ['31 lines', [notice(1, 5)], many, '', /more than 30 receipt lines/],
])('says why there is no breakdown: %s', (_what, notices, learners, total, problem) => {
  const found = suggestedLines(notices, learners, { total, rule: 'equal' });
  expect(found).toEqual({ problem: expect.stringMatching(problem) });
});

test('takes 30 lines', () => {
  // Exactly 30 learners at 5 pesos: the limit refuses only what is above it.
  const found = suggestedLines([notice(1, 5)], many.slice(1), { total: '', rule: 'equal' });
  expect(found).toMatchObject({ total: '150.00' });
});

const choice = { ...noAllocation, contribution: '7', learnerIds: [1, 2], total: '100' };
const lines = [{ payment_category_id: '7', student_id: '1', amount: '100.00' }];
const empty = { payment_category_id: '', student_id: '', amount: '' };
// The key sorts the learner ids and turns the total into centavos, so [2, 1] with "100.0" matches
// [1, 2] with "100". Lines without a chosen contribution need no matching key, only to be
// complete.
test.each([
  ['lines of the choice that is shown', lines, choiceKey(choice), choice, ''],
  [
    'the same choice in other words',
    lines,
    choiceKey(choice),
    { ...choice, learnerIds: [2, 1], total: '100.0' },
    '',
  ],
  ['lines of an earlier total', lines, choiceKey(choice), { ...choice, total: '80' }, 'Review the suggested'],
  [
    'lines of another learner',
    lines,
    choiceKey(choice),
    { ...choice, learnerIds: [3] },
    'Review the suggested',
  ],
  ['lines entered by hand', lines, '', noAllocation, ''],
  ['one of them empty', [...lines, empty], '', noAllocation, 'Incomplete'],
  ['no lines', [], '', noAllocation, 'Incomplete'],
])('sends or refuses %s', (_what, sent, linesFor, shown, problem) => {
  const found = lineProblem({ lines: sent, linesFor }, shown, 'Incomplete');
  // Every string starts with an empty one, so the cases without a problem must be compared
  // exactly.
  expect(problem ? found.startsWith(problem) : found === '').toBe(true);
});

test('adds households for the staff, and keeps a family to its own', () => {
  const everyone = [ana, ben, carla, dan];
  const first = withHousehold(noAllocation, carla, everyone, true);
  // Staff keep the first carrier, 3, and append ben's household to the ids; a family's choice is
  // replaced, and ben becomes the carrier.
  expect(withHousehold(first, ben, everyone, true)).toMatchObject({ learnerIds: [3, 1, 2], carrierId: 3 });
  expect(withHousehold(first, ben, everyone, false)).toMatchObject({ learnerIds: [1, 2], carrierId: 2 });
});
