/*
 * Looks back over the last eight weeks of one learner's attendance and turns what needs attention
 * into findings. The day results give the dates of absence, the incomplete days give the past days
 * with open periods, and both together give the figures that the findings share. At most four come
 * out: one for the absences and up to three for open days. A learner whose class isn't among the
 * given sections gets none.
 */
import type { DataQualityFinding } from '../../src/support/api.ts';
import { absenceOf, percentage } from '../attendance/dayResult.ts';
import { momentOf } from '../attendance/recorders.ts';
import { classesInReach, yearOfLearner } from '../attendance/yearOfLearner.ts';
import { manilaTimestamp } from '../core/clock.ts';
import { addDays } from '../core/dates.ts';
import type { Call } from '../core/request.ts';
import { requireLearner } from '../directory/learnerInReach.ts';
import type { SectionRow } from '../directory/reach.ts';
import { learnerDays } from '../forms/sf2Learner.ts';

const weeks = 8;
const manyAbsences = 3;
const mostDays = 3;

/** What stands out in a learner's attendance of the last weeks: many absences, and days with periods left open. */
export function attendanceFindings(
  call: Call,
  sections: SectionRow[],
  learnerId: number,
): DataQualityFinding[] {
  const { db } = call;
  const { section_id } = requireLearner(call, learnerId);
  const section = sections.find(({ id }) => id === section_id);
  if (!section) return [];
  const now = momentOf(call.now);
  // Both ends of the range count: 1 - 7 * 8 = -55, so today and the 55 days before it make 56
  // days.
  const { learner, ...attendance } = yearOfLearner(
    db,
    classesInReach(call, learnerId),
    addDays(now.date, 1 - 7 * weeks),
    now.date,
  );
  const { results, incomplete } = learnerDays(attendance, learner, now);
  const absences = [...results].filter(([, result]) => absenceOf(result) > 0).map(([date]) => date);
  // Today is kept out of the open days but can still be an expected day below. Reversed, so that
  // the slice further down takes its days from the end of the map.
  const open = [...incomplete].filter(([date, periods]) => date < now.date && periods > 0).reverse();
  // A day in both maps counts once: 30 results and 4 incomplete days with 2 in common give 32.
  const expected = new Set([...results.keys(), ...incomplete.keys()]).size;
  const details = {
    recorded_days: results.size,
    expected_days: expected,
    latest_at: latestMark(call, learnerId),
  };
  const explainability = {
    as_of: manilaTimestamp(call.now),
    confidence_percent: percentage(results.size, expected),
    completeness_percent: percentage(expected - open.length, expected),
    authorized_roles: ['Class adviser', 'School head'],
  };
  const shared = { section_name: section.section_name };
  const findings: DataQualityFinding[] = [];
  if (absences.length >= manyAbsences) {
    findings.push({
      ...shared,
      id: `absences-${learnerId}`,
      category: 'attendance_indicators',
      status: 'needs_review',
      title: 'Repeated absences',
      explanation: `Absent for all or half of ${absences.length} days in the last ${weeks} weeks.`,
      path: `/students/${learnerId}`,
      records: absences.length,
      details: { ...details, absence_dates: absences },
      explainability: {
        ...explainability,
        recommended_action: 'Check the dates, then talk with the learner and the family.',
      },
    });
  }
  for (const [date, periods] of open.slice(0, mostDays)) {
    findings.push({
      ...shared,
      id: `open-${learnerId}-${date}`,
      category: 'attendance',
      status: 'incomplete',
      title: 'Periods without a mark',
      explanation: `${periods} of this day’s periods are over and have no mark.`,
      path: `/students/${learnerId}?date=${date}`,
      records: periods,
      details,
      explainability: { ...explainability, recommended_action: 'Mark the open periods of this day.' },
    });
  }
  return findings;
}

/**
 * MAX over no rows still gives one row holding null, so a learner without marks gets null. The
 * eight weeks don't limit this.
 */
function latestMark({ db }: Call, learner: number): string | null {
  const sql = 'SELECT MAX(recorded_at) AS at FROM attendance_marks WHERE learner_id = ?';
  return db.get<{ at: string | null }>(sql, [learner])?.at ?? null;
}
