import { groupedBy } from '@/app/groupedBy';
import { type Centavos, centavosOf, sumOf } from '../money';
import type { PaymentCollection, PaymentLearner, PaymentNotice, PaymentsWorkspace } from '../records';

/** A learner without a verified household is one alone, and is never merged with another. */
export const householdOf = ({ id, household_key }: Pick<PaymentLearner, 'id' | 'household_key'>) =>
  household_key || `student:${id}`;

export const covers = ({ section_ids = [] }: PaymentNotice, { section_id }: PaymentLearner) =>
  section_ids.includes(section_id);

/** For whom this account may receive money, or send in a receipt: some of the staff see more classes than they collect in. */
export function payingLearners({
  students,
  sections,
}: Pick<PaymentsWorkspace, 'students' | 'sections'>): PaymentLearner[] {
  const onlyRead = new Set(sections.filter(({ is_only_read }) => is_only_read).map(({ id }) => id));
  return students.filter(({ section_id }) => !onlyRead.has(section_id));
}

const sorted = new WeakMap<PaymentNotice, Map<unknown, PaymentCollection[]>>();

/** By who has paid: a table of 3,000 learners looks for the payments of each. */
function paymentsByPayer(notice: PaymentNotice): Map<unknown, PaymentCollection[]> {
  const known = sorted.get(notice);
  if (known) return known;
  const payers = groupedBy(notice.collections ?? [], (payment): unknown =>
    notice.is_per_parent ? payment.household_key : Number(payment.student_id),
  );
  sorted.set(notice, payers);
  return payers;
}

/** What was paid for a learner: of a family's contribution, whatever the household has paid. */
export const paymentsOf = (notice: PaymentNotice, learner: PaymentLearner): PaymentCollection[] =>
  paymentsByPayer(notice).get(notice.is_per_parent ? householdOf(learner) : Number(learner.id)) ?? [];

/** What may still be received. Cash that a teacher holds counts already: it must not be received twice. */
export function remainingBalance(notice?: PaymentNotice, learner?: PaymentLearner): Centavos {
  if (!notice || !learner) return 0;
  const received = sumOf(paymentsOf(notice, learner), ({ amount }) => amount);
  return Math.max(0, centavosOf(notice.amount) - received);
}

/**
 * For which of the own children a family still has to pay; of what it pays once for all, that is any of them. Until it is
 * approved, there are none.
 */
export function familyDues(notice: PaymentNotice, family: readonly PaymentLearner[]) {
  if (notice.status === 'pending') return [];
  const charged = family.filter((learner) => covers(notice, learner));
  return (notice.is_per_parent ? oneOfEach(charged) : charged)
    .map((learner) => ({ learner, balance: remainingBalance(notice, learner) }))
    .filter(({ balance }) => balance > 0);
}

/** One learner of each household. */
export function oneOfEach(learners: readonly PaymentLearner[]): PaymentLearner[] {
  const first = new Map<string, PaymentLearner>();
  for (const learner of learners) {
    const household = householdOf(learner);
    if (!first.has(household)) first.set(household, learner);
  }
  return [...first.values()];
}
