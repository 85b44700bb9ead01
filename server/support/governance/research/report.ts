/*
 * Reads the timed runs of the school's work and sums them up for the research page. researchReport
 * joins the single measurements with the averages of each phase, both limited to the viewer's
 * school and school year. measurements also serves the lookup of one row before it is changed.
 */
import type {
  Phase,
  PhaseSummary,
  ResearchMeasurement,
  ResearchReport,
} from '../../../../src/support/governance/research/records.ts';
import { managers } from '../../../core/callers.ts';
import type { Call } from '../../../core/request.ts';

/**
 * The database keeps this yes or no as a number; measurements turns it back into a boolean.
 */
type Stored = Omit<ResearchMeasurement, 'traceability_success'> & { traceability_success: number };

export function researchReport(call: Call): ResearchReport {
  // A phase without measurements has no row in the grouping, so it is absent from the summary
  // instead of showing zeros.
  return {
    summary: Object.fromEntries(phaseSummaries(call).map(({ phase, ...averages }) => [phase, averages])),
    records: measurements(call),
    can_edit: managers.include(call.viewer),
    separation_notice:
      'These measurements are about the school’s work, and stand apart from the records of its learners. Write codes, never names.',
  };
}

/** The newest first; with an id, at most that one. */
export function measurements({ db, viewer }: Call, only: number | null = null): ResearchMeasurement[] {
  // With only at null, the last condition lets every row through. An id narrows the list to one
  // row, yet school and year still apply, so a measurement of another school gives an empty list.
  const rows = db.all<Stored>(
    `SELECT m.id, m.phase, m.workflow_name, m.participant_code, m.task_completion_seconds, m.manual_steps,
       m.duplicate_entries, m.inconsistency_rate, m.synchronization_failures, m.traceability_success,
       m.usability_rating, m.decision_usefulness_rating, m.notes, u.spoken_name AS recorder
     FROM workflow_measurements m JOIN users u ON u.id = m.recorded_by
     WHERE m.school_id = :school AND m.school_year_id = :year AND (:only IS NULL OR m.id = :only)
     ORDER BY m.id DESC`,
    { school: viewer.school_id, year: viewer.school_year_id, only },
  );
  return rows.map((row) => ({ ...row, traceability_success: Boolean(row.traceability_success) }));
}

export function phaseSummaries({ db, viewer }: Pick<Call, 'db' | 'viewer'>) {
  // The flag is stored as 0 or 1, so its average times 100 is the share of successes in percent:
  // one success in two runs gives 50. Seconds and this share are rounded to whole numbers, the
  // other averages to one decimal.
  return db.all<PhaseSummary & { phase: Phase }>(
    `SELECT phase, COUNT(*) AS samples,
       ROUND(AVG(task_completion_seconds)) AS completion_seconds,
       ROUND(AVG(manual_steps), 1) AS manual_steps,
       ROUND(AVG(duplicate_entries), 1) AS duplicates,
       ROUND(AVG(inconsistency_rate), 1) AS inconsistency_rate,
       ROUND(AVG(synchronization_failures), 1) AS sync_failures,
       ROUND(100 * AVG(traceability_success)) AS traceability_success,
       ROUND(AVG(usability_rating), 1) AS usability,
       ROUND(AVG(decision_usefulness_rating), 1) AS decision_usefulness
     FROM workflow_measurements WHERE school_id = ? AND school_year_id = ? GROUP BY phase`,
    [viewer.school_id, viewer.school_year_id],
  );
}
