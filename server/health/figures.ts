/*
 * Turns a list of screened learners into the summary, the bars and the completion counts of the
 * health workspace, without asking the database. A learner counts as measured when `latest` is
 * there, and each function starts from that same test. `completionEvidence` runs one count over
 * the whole list, then over each grade and each section, so the parts add up to the whole.
 */
import { monthTitle, shiftMonth } from '../../src/app/dates/calendarDates.ts';
import {
  bmiCategories,
  type ChartEntry,
  type CompletionCounts,
  type HealthWorkspaceData,
} from '../../src/health/records.ts';
import { distinct, groupedBy } from '../core/lists.ts';
import { referenceUrl } from './assessment.ts';
import { modelStatus } from './measurements.ts';
import { needsReview, type Screened } from './workspaceLearners.ts';

/**
 * Two states lie behind a null category: nobody measured the learner, or the reference has nothing
 * for the age. Only the second counts here.
 */
const lacksReference = ({ latest, category }: Screened) => latest !== undefined && category === null;

export function summaryOf(learners: Screened[]): HealthWorkspaceData['summary'] {
  const measured = learners.filter(({ latest }) => latest).length;
  // Coverage is a percentage with one decimal: 2 of 3 gives 667 / 10 = 66.7. Without learners it
  // is 0, as 0 / 0 would be NaN.
  return {
    learners: learners.length,
    measured,
    unmeasured: learners.length - measured,
    at_risk: learners.filter(needsReview).length,
    reference_unavailable: learners.filter(lacksReference).length,
    coverage: learners.length ? Math.round((measured / learners.length) * 1000) / 10 : 0,
  };
}

/** Those whose age the reference doesn't cover stand last, so that the bars add up to all who were measured. */
export function distributionOf(learners: Screened[]): ChartEntry[] {
  const measured = learners.filter(({ latest }) => latest);
  // A category that nobody falls into keeps its bar, with the value 0.
  const entries = bmiCategories.map((label) => ({
    label: label as string,
    value: measured.filter(({ category }) => category === label).length,
  }));
  const others = measured.filter(lacksReference).length;
  return others ? [...entries, { label: 'No reference for the age', value: others }] : entries;
}

/** How many learners were measured in each month so far. */
export function monthlyCoverage(learners: Screened[], from: string, to: string): ChartEntry[] {
  const counts = new Map<string, number>();
  for (const { approved } of learners) {
    // A set, so that a learner who was measured twice in a month counts once in it.
    const months = new Set(approved.map(({ measurement_date }) => measurement_date.slice(0, 7)));
    for (const month of months) counts.set(month, (counts.get(month) ?? 0) + 1);
  }
  // The range decides which months appear: one without measurements shows 0, and one outside it is
  // dropped.
  return monthsBetween(from, to).map((month) => ({
    label: monthTitle(month),
    value: counts.get(month) ?? 0,
  }));
}

function completionOf(learners: Screened[]): CompletionCounts {
  const measured = learners.filter(({ latest }) => latest);
  return {
    learners: learners.length,
    approved_measurements: measured.length,
    missing_approved_measurement: learners.length - measured.length,
    pending_review: learners.filter(({ awaits_review }) => awaits_review).length,
    reference_unavailable: measured.filter(lacksReference).length,
    screening_review: learners.filter(needsReview).length,
  };
}

export function completionEvidence(learners: Screened[]): NonNullable<HealthWorkspaceData['evidence']> {
  const bySection = groupedBy(learners, ({ section_id }) => section_id);
  const byGrade = groupedBy(learners, ({ grade_level }) => grade_level);
  return {
    scope: completionOf(learners),
    grades: [...byGrade].map(([grade_level, members]) => ({ grade_level, ...completionOf(members) })),
    sections: distinct(learners, ({ section_id }) => section_id).map(
      ({ section_id, section_name, grade_level }) => ({
        id: section_id,
        name: section_name,
        grade_level,
        ...completionOf(bySection.get(section_id) ?? []),
      }),
    ),
    model_status: modelStatus,
    reference_url: referenceUrl,
  };
}

/** The months, YYYY-MM, in which the dates lie, and those between them. */
export function monthsBetween(from: string, to: string): string[] {
  const months: string[] = [];
  // Text in the form YYYY-MM sorts like the dates themselves. From 2026-08-03 to 2026-10-05 this
  // gives 2026-08, 2026-09 and 2026-10; if `from` lies in a later month than `to`, the list is
  // empty.
  for (let month = from.slice(0, 7); month <= to.slice(0, 7); month = shiftMonth(month, 1))
    months.push(month);
  return months;
}
