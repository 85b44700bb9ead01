import type { PaymentNotice } from '@/payments/api';
import { centavosOf } from '@/payments/money';
import { expectedOf } from '@/payments/payers';
import type { SectionQuality } from '@/support/api';

/**
 * What was collected of what the sections owe, in percent; null when nothing is due. One of the whole school counts with
 * what these sections paid, if the notice tells it.
 */
export function sectionCollectionRate(
  sectionIds: readonly number[],
  payments: readonly PaymentNotice[],
): number | null {
  const wanted = new Set(sectionIds.map(Number));
  let expected = 0;
  let collected = 0;
  for (const payment of payments) {
    if (payment.status !== 'approved') continue;
    if (!payment.section_ids?.some((id) => wanted.has(Number(id)))) continue;
    const ofClasses = payment.section_totals?.filter(({ section_id }) => wanted.has(section_id));
    for (const totals of ofClasses ?? [{}]) {
      const part = { ...payment, ...totals };
      expected += expectedOf(part);
      collected += centavosOf(part.collected_total);
    }
  }
  return expected > 0 ? Math.min(100, (collected / expected) * 100) : null;
}

export const sectionIdsOf = (section: SectionQuality): number[] =>
  (section.subsections ?? []).map((subsection) => subsection.section_id);

export const rateText = (rate: number | null): string => (rate === null ? 'N/A' : `${rate.toFixed(1)}%`);
