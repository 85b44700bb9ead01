import { groupedBy } from '@/app/groupedBy';
import type { PaymentNotice } from '@/payments/api';
import type { DataQualityReport, SectionQuality } from '@/support/api';

/** What was collected of what the sections owe, in percent; null when nothing is due. */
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
    const payers = payment.is_per_parent ? payment.eligible_parent_count : payment.eligible_count;
    expected += Number(payment.amount) * (payers ?? 0);
    collected += Number(payment.collected_total ?? 0);
  }
  return expected > 0 ? Math.min(100, (collected / expected) * 100) : null;
}

export const sectionIdsOf = (section: SectionQuality): number[] =>
  (section.subsections ?? []).map((subsection) => subsection.section_id);

export function completeness(present: number, expected: number): number {
  return expected ? (present / expected) * 100 : 100;
}

export type GradeQuality = {
  /** "7" to "12", else "Other". */
  grade: string;
  /** Under which the account keeps whether it is folded open. */
  key: string;
  score: number;
  sections: SectionQuality[];
};

function gradeOf({ grade_level, subsections }: SectionQuality): string {
  const grade = Number(grade_level ?? subsections?.[0]?.grade_level);
  return grade ? String(grade) : 'Other';
}

/** The grades with the least complete records first. */
export function qualityByGrade({ section_quality = [] }: DataQualityReport): GradeQuality[] {
  const sum = (sections: SectionQuality[], part: 'present' | 'expected') =>
    sections.reduce((total, section) => total + section[part], 0);
  const order = ({ grade }: GradeQuality) => (grade === 'Other' ? Number.POSITIVE_INFINITY : Number(grade));
  return [...groupedBy(section_quality, gradeOf)]
    .map(([grade, sections]) => ({
      grade,
      key: `grade_${grade.toLowerCase()}`,
      score: completeness(sum(sections, 'present'), sum(sections, 'expected')),
      sections,
    }))
    .sort((a, b) => a.score - b.score || (order(a) < order(b) ? -1 : 1));
}

export const rateText = (rate: number | null): string => (rate === null ? 'N/A' : `${rate.toFixed(1)}%`);
