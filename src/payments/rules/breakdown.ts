import { type Centavos, centavosOf, fillInOrder, moneyText, pesosOf, splitEvenly } from '../money';
import type { PaymentLearner, PaymentNotice } from '../records';
import { covers, householdOf, oneOfEach, remainingBalance } from './households';

/** One amount that is written on one receipt, or was handed over at once, and what it is for. */
export type ReceiptLine = { payment_category_id: string; student_id: string; amount: string };
export const emptyLine: ReceiptLine = { payment_category_id: '', student_id: '', amount: '' };
export const mostLines = 30;

export type AllocationChoice = {
  /** A notice's id, or `package:` and the key of a package. */
  contribution: string;
  learnerIds: number[];
  /** Who brought the money. */
  carrierId: number | null;
  total: string;
  rule: 'equal' | 'complete';
};
export const noAllocation: AllocationChoice = {
  contribution: '',
  learnerIds: [],
  carrierId: null,
  total: '',
  rule: 'equal',
};

type AllocationRow = { notice: PaymentNotice; learner: PaymentLearner; amount: Centavos };
type Allocation = { rows: AllocationRow[]; unallocated: Centavos };

/** Whom the chosen contributions concern, in the order of the contributions. */
export function eligibleLearners(
  notices: readonly PaymentNotice[],
  learners: readonly PaymentLearner[],
): PaymentLearner[] {
  return [...new Set(notices.flatMap((notice) => learners.filter((learner) => covers(notice, learner))))];
}

/** Each learner's charges, and a household's once. */
function capacities(notices: readonly PaymentNotice[], learners: readonly PaymentLearner[]) {
  return notices.flatMap((notice) => {
    const charged = learners.filter((learner) => covers(notice, learner));
    return (notice.is_per_parent ? oneOfEach(charged) : charged).map((learner) => ({
      notice,
      learner,
      capacity: remainingBalance(notice, learner),
    }));
  });
}

export const outstandingTotal = (notices: readonly PaymentNotice[], learners: readonly PaymentLearner[]) =>
  capacities(notices, learners).reduce((sum, { capacity }) => sum + capacity, 0);

export function allocateReceiptAmount(
  notices: readonly PaymentNotice[],
  learners: readonly PaymentLearner[],
  total: Centavos,
  rule: AllocationChoice['rule'],
): Allocation {
  const rows = capacities(notices, learners);
  const split = rule === 'complete' ? fillInOrder : splitEvenly;
  const amounts = split(
    Math.max(0, total),
    rows.map(({ capacity }) => capacity),
  );
  const given = amounts.reduce((sum, amount) => sum + amount, 0);
  return {
    rows: rows.map(({ notice, learner }, index) => ({ notice, learner, amount: amounts[index] ?? 0 })),
    unallocated: Math.max(0, total - given),
  };
}

/** The lines that the breakdown suggests, with the total that they make up, or why there are none. */
export function suggestedLines(
  notices: readonly PaymentNotice[],
  learners: readonly PaymentLearner[],
  { total: typed, rule }: Pick<AllocationChoice, 'total' | 'rule'>,
): { lines: ReceiptLine[]; total: string } | { problem: string } {
  if (notices.length === 0) return { problem: 'Choose an approved contribution or contribution package.' };
  if (learners.length === 0) {
    return { problem: 'Choose one or more learners before applying the suggested breakdown.' };
  }
  const total = centavosOf(typed) > 0 ? centavosOf(typed) : outstandingTotal(notices, learners);
  if (total <= 0) {
    return { problem: 'The selected learners have no outstanding balance for this contribution.' };
  }
  const { rows, unallocated } = allocateReceiptAmount(notices, learners, total, rule);
  if (unallocated > 0) {
    const left = moneyText(total - unallocated);
    return { problem: `The selected learners have only ${left} remaining for this contribution.` };
  }
  const lines = rows
    .filter(({ amount }) => amount > 0)
    .map(({ notice, learner, amount }) => ({
      payment_category_id: String(notice.id),
      student_id: String(learner.id),
      amount: pesosOf(amount),
    }));
  if (lines.length > mostLines) {
    return {
      problem: `This package allocation creates more than ${mostLines} receipt lines. Reduce the number of learners or submit a second receipt.`,
    };
  }
  return { lines, total: pesosOf(total) };
}

/** What belongs to the present choice: lines that were made for another one must not be sent under it. */
export const choiceKey = ({ contribution, learnerIds, total, rule }: AllocationChoice) =>
  contribution && JSON.stringify([contribution, [...learnerIds].sort(), total && centavosOf(total), rule]);

/** A learner's whole household; staff add it to those chosen before, a family has only its own. */
export function withHousehold(
  choice: AllocationChoice,
  learner: PaymentLearner,
  eligible: readonly PaymentLearner[],
  adds: boolean,
): AllocationChoice {
  const household = eligible
    .filter((other) => householdOf(other) === householdOf(learner))
    .map(({ id }) => id);
  return {
    ...choice,
    carrierId: adds && choice.carrierId ? choice.carrierId : learner.id,
    learnerIds: adds ? [...new Set([...choice.learnerIds, ...household])] : household,
  };
}

const isComplete = ({ payment_category_id, student_id, amount }: ReceiptLine) =>
  Boolean(payment_category_id && student_id) && centavosOf(amount) > 0;

/** Why these lines can't be sent. Behind the panel of a choice they must be those that it shows. */
export function lineProblem(
  { lines, linesFor }: { lines: readonly ReceiptLine[]; linesFor: string },
  choice: AllocationChoice,
  incomplete: string,
): string {
  const isSuggested = choice.contribution !== '';
  const fits = !isSuggested || linesFor === choiceKey(choice);
  if (fits && lines.length > 0 && lines.every(isComplete)) return '';
  return isSuggested
    ? 'Review the suggested amounts, then select “Use suggested breakdown” before submitting the receipt.'
    : incomplete;
}
