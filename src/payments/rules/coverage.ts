import { type Centavos, centavosOf, shareOf, sumOf } from '../money';
import { expectedOf } from '../payers';
import type { PaymentCategoryGroup, PaymentLearner, PaymentNotice, ReceiptClaim } from '../records';
import { covers, paymentsOf } from './households';
import { isOfficial } from './labels';
import { claimsOn, type GroupSummary, isApproved } from './notices';

export type PayerStatus = 'paid' | 'partial' | 'unpaid';

export type Payer = PaymentLearner & {
  obligations: number;
  /** At least one of them is owed by the household. */
  hasFamilyCharge: boolean;
  expected: Centavos;
  paid: Centavos;
  balance: Centavos;
  status: PayerStatus;
  percentage: number;
};

/** A figure of the dashboard: a group of contributions, or what is counted over all of them. */
export type Metric = PaymentCategoryGroup | 'pending' | 'categories' | 'coverage_paid' | 'coverage_unpaid';

type Counted = {
  title: string;
  counts?: (notice: PaymentNotice) => boolean;
  /** The figure counts the contributions that stand so, whatever else the same learner has paid. */
  only?: PayerStatus;
};

const counted: { [Name in Metric]?: Counted } = {
  pending: { title: 'Pending', counts: ({ status }) => status === 'pending' },
  categories: { title: 'Categories' },
  coverage_paid: {
    title: 'Paid payers',
    counts: (notice) => isApproved(notice) && notice.collected_count !== 0,
    only: 'paid',
  },
  coverage_unpaid: {
    title: 'Unpaid payers',
    counts: (notice) => isApproved(notice) && notice.unpaid_count !== 0,
    only: 'unpaid',
  },
};

/** The notices behind a figure, and what the dialog about them is called. */
export function metricNotices(
  metric: Metric,
  notices: readonly PaymentNotice[],
  groups: readonly GroupSummary[],
): { title: string; notices: readonly PaymentNotice[] } {
  const { title, counts } = counted[metric] ?? {};
  if (title) return { title, notices: counts ? notices.filter(counts) : notices };
  const group = groups.find(({ key }) => key === metric);
  return { title: group?.label ?? '', notices: group?.notices ?? [] };
}

/** What each learner owes of these notices and has officially paid; cash that waits for the treasurer doesn't count. */
export function payerCoverage(
  notices: readonly PaymentNotice[],
  learners: readonly PaymentLearner[],
  claims: readonly ReceiptClaim[],
  metric?: Metric,
) {
  const expected = notices.reduce((sum, notice) => sum + expectedOf(notice), 0);
  const collected = sumOf(notices, ({ collected_total }) => collected_total);
  const only = metric && counted[metric]?.only;
  const charges = notices.map((notice) => ({
    notice,
    amount: centavosOf(notice.amount),
  }));
  return {
    payers: learners.flatMap((learner) => payerOf(learner, charges, only) ?? []),
    expected,
    collected,
    balance: Math.max(0, expected - collected),
    completion: shareOf(collected, expected),
    ...claimsOn(notices, claims),
  };
}

type Charge = {
  notice: PaymentNotice;
  amount: Centavos;
};

const statusOf = (paid: Centavos, expected: Centavos): PayerStatus =>
  paid <= 0 ? 'unpaid' : paid < expected ? 'partial' : 'paid';

function payerOf(learner: PaymentLearner, charges: readonly Charge[], only?: PayerStatus): Payer | null {
  const owed = charges
    .filter(({ notice }) => covers(notice, learner))
    .map(({ notice, amount }) => {
      const official = sumOf(paymentsOf(notice, learner).filter(isOfficial), (payment) => payment.amount);
      // What was paid too much for one contribution doesn't cover another.
      return { notice, amount, paid: Math.min(official, amount) };
    })
    .filter(({ paid, amount }) => !only || statusOf(paid, amount) === only);
  if (owed.length === 0) return null;
  const expected = owed.reduce((sum, { amount }) => sum + amount, 0);
  const paid = owed.reduce((sum, charge) => sum + charge.paid, 0);
  return {
    ...learner,
    obligations: owed.length,
    hasFamilyCharge: owed.some(({ notice }) => notice.is_per_parent),
    expected,
    paid,
    balance: Math.max(0, expected - paid),
    status: statusOf(paid, expected),
    percentage: shareOf(paid, expected) ?? 0,
  };
}
