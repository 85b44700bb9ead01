/*
 * Builds the readiness report of the viewer's school for the viewer's school year. Facts are
 * counted in the database first, the gates then judge them, and the result is put into the
 * report's fields with the time of the call. It reads and counts, but stores nothing, so each
 * reading reflects the records of that moment.
 */
import type { ReadinessReport } from '../../../../src/support/governance/readiness/records.ts';
import { manilaTimestamp } from '../../../core/clock.ts';
import type { Call } from '../../../core/request.ts';
import { phaseSummaries } from '../research/report.ts';
import { assess, type Facts } from './gates.ts';

/** The same for everyone who reads it: it is about the school, and holds no record of a person. */
export function readinessReport(call: Call): ReadinessReport {
  const { checks, passed, research, prediction } = assess(factsOf(call));
  // With complete records this reads "6 of 13 evidence gates passed", as the other seven have
  // fixed answers.
  return {
    proposal_alignment: `${passed} of ${checks.length} evidence gates passed`,
    assessed_at: manilaTimestamp(call.now),
    research_data_collection_ready: research,
    predictive_ml_ready: prediction,
    checks,
  };
}

function factsOf({ db, viewer }: Call): Facts {
  const school = viewer.school_id;
  const ofYear = { school, year: viewer.school_year_id };
  // NULLIF turns an empty result into NULL, which COUNT skips, so only noted results are counted.
  // Both numbers come from the same rows, so results can't exceed interventions.
  const acted = db.get<{ interventions: number; results: number }>(
    `SELECT COUNT(*) AS interventions, COUNT(NULLIF(follow_up_result, '')) AS results FROM interventions
     WHERE school_id = :school AND school_year_id = :year AND status <> 'cancelled'`,
    ofYear,
  );
  // The school is found through the learner's sections of that year. A learner who changed
  // sections has several enrollments and would have each decision counted once for each, hence
  // DISTINCT.
  const decided = db.get<{ decisions: number }>(
    `SELECT COUNT(DISTINCT d.id) AS decisions FROM support_decisions d
     JOIN enrollments e ON e.learner_id = d.learner_id JOIN sections s ON s.id = e.section_id
     WHERE d.school_year_id = :year AND s.school_year_id = :year AND s.school_id = :school`,
    ofYear,
  );
  // A phase without a summary is absent from the map and becomes zero below.
  const samples = new Map(phaseSummaries({ db, viewer }).map((summary) => [summary.phase, summary.samples]));
  // Looks at the school's whole history, not at the year alone, and stops at the first row. A
  // table name can't be bound as a value, so the type limits what is put into the SQL to these two
  // names.
  const has = (table: 'authorization_decisions' | 'audit_events') =>
    db.get(`SELECT 1 FROM ${table} WHERE school_id = ? LIMIT 1`, [school]) !== undefined;
  return {
    keepsAccess: has('authorization_decisions'),
    keepsChanges: has('audit_events'),
    decisions: decided?.decisions ?? 0,
    interventions: acted?.interventions ?? 0,
    results: acted?.results ?? 0,
    before: samples.get('before') ?? 0,
    after: samples.get('after') ?? 0,
  };
}
