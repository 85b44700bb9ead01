/*
 * Stores what a school has decided about single findings, and builds the findings that the report
 * shows. Rules deliver sparse results; findingsOf fills them up with the words of their rule and
 * looks up a saved recommendation by the finding's id.
 */
import type { DataQualityFinding } from '../../../src/support/dataQuality.ts';
import { manilaTimestamp } from '../../core/clock.ts';
import type { Call } from '../../core/request.ts';
import type { RuleResult } from './checks.ts';

/**
 * A finding is no stored row, so finding_id is plain text without a foreign key.
 * saveRecommendation inserts without naming columns and relies on their order here.
 */
export const dataQualitySchema = `
-- What the school has decided to do about a finding, in place of the general advice.
CREATE TABLE finding_recommendations (
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  finding_id TEXT NOT NULL,
  recommendation TEXT NOT NULL,
  module_key TEXT NOT NULL,
  PRIMARY KEY (school_id, school_year_id, finding_id)
) WITHOUT ROWID;
`;

type Saved = { finding_id: string; recommendation: string; module_key: string };

export function savedRecommendations({ db, viewer }: Call) {
  const rows = db.all<Saved>(
    `SELECT finding_id, recommendation, module_key FROM finding_recommendations
     WHERE school_id = ? AND school_year_id = ?`,
    [viewer.school_id, viewer.school_year_id],
  );
  return new Map(rows.map((row) => [row.finding_id, row]));
}

/** The findings, each with the words of its rule or, where someone has written one, the recommendation. */
export function findingsOf(call: Call, results: RuleResult[]): DataQualityFinding[] {
  const recommended = savedRecommendations(call);
  // The finding's own fields are spread after those of the rule and win over them, as when an
  // offline change sets conflicting over awaiting_sync. An empty saved recommendation falls back
  // to the rule's action.
  return results.flatMap(({ rule, found }) =>
    found.map(({ completeness = 0, records = 1, ...own }) => ({
      title: rule.title,
      category: rule.key,
      status: rule.status,
      severity: rule.severity,
      records,
      ...own,
      explainability: {
        reason: rule.reason,
        source: rule.source,
        as_of: manilaTimestamp(call.now),
        confidence_percent: 100,
        completeness_percent: completeness,
        authorized_roles: rule.roles,
        recommended_action: recommended.get(own.id)?.recommendation || rule.action,
      },
    })),
  );
}
