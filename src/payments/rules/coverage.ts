import { type Centavos, centavosOf, shareOf, sumOf } from '../money';
import type { PaymentLearner, PaymentNotice, ReceiptClaim } from '../records';
import { covers, paymentsOf } from './households';
import { isOfficial, titleCaseCode } from './labels';
import { claimsOn, expectedOf, type GroupSummary } from './notices';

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

export type Metric = 'pending' | 'categories' | 'coverage_paid' | 'coverage_unpaid' | (string & {});

/** The notices behind a figure, and what the dialog about them is called. */
export function metricNotices(
  metric: Metric,
  notices: readonly PaymentNotice[],
  groups: readonly GroupSummary[],
): { title: string; notices: readonly PaymentNotice[] } {
  const group = groups.find(({ key }) => key === metric);
  if (group) return { title: group.label, notices: group.notices };
  if (metric === 'pending') {
    return { title: 'Pending', notices: notices.filter(({ status }) => status === 'pending') };
  }
  const titles: Record<string, string> = { coverage_paid: 'Paid payers', coverage_unpaid: 'Unpaid payers' };
  return { title: titles[metric] ?? titleCaseCode(metric), notices };
}

/** What each learner owes of these notices and has officially paid; cash that waits for the treasurer doesn't count. */
export function payerCoverage(
  notices: readonly PaymentNotice[],
  learners: readonly PaymentLearner[],
  claims: readonly ReceiptClaim[],
  metric: Metric = '',
) {
  const expected = notices.reduce(
    (sum, notice) =>
      sum + (notice.expected_total == null ? expectedOf(notice) : centavosOf(notice.expected_total)),
    0,
  );
  const collected = sumOf(notices, ({ collected_total }) => collected_total);
  const only = { coverage_paid: 'paid', coverage_unpaid: 'unpaid' }[metric as 'coverage_paid'];
  const payers = learners
    .flatMap((learner) => payerOf(learner, notices) ?? [])
    .filter(({ status }) => !only || status === only);
  return {
    payers,
    expected,
    collected,
    balance: Math.max(0, expected - collected),
    completion: shareOf(collected, expected),
    ...claimsOn(notices, claims),
  };
}

function payerOf(learner: PaymentLearner, notices: readonly PaymentNotice[]): Payer | null {
  const owed = notices.filter((notice) => covers(notice, learner));
  if (owed.length === 0) return null;
  const expected = sumOf(owed, ({ amount }) => amount);
  // What was paid too much for one contribution doesn't cover another.
  const paid = owed.reduce((sum, notice) => {
    const official = sumOf(paymentsOf(notice, learner).filter(isOfficial), ({ amount }) => amount);
    return sum + Math.min(official, centavosOf(notice.amount));
  }, 0);
  return {
    ...learner,
    obligations: owed.length,
    hasFamilyCharge: owed.some(({ is_per_parent }) => is_per_parent),
    expected,
    paid,
    balance: Math.max(0, expected - paid),
    status: paid <= 0 ? 'unpaid' : paid < expected ? 'partial' : 'paid',
    percentage: shareOf(paid, expected) ?? 0,
  };
}
