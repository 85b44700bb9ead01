/*
 * Puts together the learner support report: who is monitored, the evidence about each, the
 * recommendations that follow, and the last decision where it still holds. The scope made from the
 * call limits the learners, the year and the day, and the same scope goes to evidence, decisions
 * and grouping, so that they agree. Evidence yields signs, signs yield recommendations, and
 * decisions are attached before the learners are grouped, since an attached decision can close a
 * recommendation and so move its learner down the list. Nothing is written here.
 */
import type {
  LearnerSupportReport,
  MonitoredLearner,
  SupportRecommendation,
} from '../../../../src/support/governance/learner-support/records.ts';
import type { Database } from '../../../core/database.ts';
import { groupedBy } from '../../../core/lists.ts';
import { manyRows } from '../../../core/manyRows.ts';
import type { Call } from '../../../core/request.ts';
import { hasPhoto } from '../../../directory/roster.ts';
import { evidenceBy } from './evidence.ts';
import { confidenceLegend, groupOf, holds, recommendationsFor } from './rules.ts';
import { decides, type SupportScope, supportScope } from './scope.ts';

const notice =
  'These are patterns in the records, not judgments of a learner. A person checks the evidence and decides.';

type Person = Omit<MonitoredLearner, 'evidence' | 'recommendations'>;
type Decision = NonNullable<SupportRecommendation['decision']>;
/**
 * One row as SQL gives it: the records are still JSON text and are parsed in lastDecisions.
 */
type LastDecision = Decision & { learner: number; rule: string; records: string };

/** Those first about whom something is to be decided; within each group by name. */
export function learnerSupport(call: Call): LearnerSupportReport {
  const scope = supportScope(call);
  // The query orders people by name and the grouping comes after it, so the names stay in order
  // within a group only if grouping keeps the order of its input.
  const groups = groupedBy(monitoredLearners(call.db, scope), ({ recommendations }) =>
    groupOf(recommendations, scope.today),
  );
  return {
    notice,
    confidence_legend: confidenceLegend,
    learners: ([0, 1, 2] as const).flatMap((group) => groups.get(group) ?? []),
    can_decide: decides(call),
  };
}

/**
 * Returns the learners by name, not yet grouped. Someone without any sign is included, with an
 * empty list of recommendations.
 */
export function monitoredLearners(db: Database, scope: SupportScope): MonitoredLearner[] {
  const { learners, year } = scope;
  // Evidence and decisions are prepared once for the whole scope, then looked up per person below.
  const evidenceOf = evidenceBy(db, scope);
  const decided = lastDecisions(db, scope);
  const people = manyRows<Person>(
    db,
    ['id', 'firstname', 'middlename', 'lastname', 'suffix', 'lrn', 'section_name', 'profile_photo_ready'],
    `SELECT l.id, l.firstname, l.middlename, l.lastname, l.suffix, l.lrn, s.section_name,
       ${hasPhoto()} AS profile_photo_ready
     FROM stays_now e JOIN learners l ON l.id = e.learner_id JOIN sections s ON s.id = e.section_id
     WHERE e.school_year_id = :year AND l.id IN (SELECT value FROM json_each(:learners))
     ORDER BY l.list_name, l.id`,
    { learners, year },
  );
  return people.map((person) => {
    const { evidence, signs } = evidenceOf(person.id);
    const recommendations = recommendationsFor(signs).map((recommendation): SupportRecommendation => {
      // The key joins learner and rule, such as "12 missed-days", and must be built just as in
      // lastDecisions.
      const last = decided.get(`${person.id} ${recommendation.key}`);
      // A decision that no longer holds is left off, not deleted, so the recommendation counts as
      // undecided again.
      return last && holds(recommendation, last, scope.today)
        ? { ...recommendation, decision: last.decision }
        : recommendation;
    });
    return {
      ...person,
      profile_photo_ready: Boolean(person.profile_photo_ready),
      evidence,
      recommendations,
    };
  });
}

/**
 * Gives the newest decision per learner and rule in the year. SQLite takes the bare columns from
 * the row that has MAX(id); without that aggregate they could come from any row of the group. A
 * snapshot without records counts as an empty list, so no record can match it.
 */
function lastDecisions(db: Database, { learners, year }: SupportScope) {
  const rows = db.all<LastDecision>(
    `SELECT learner_id AS learner, rule_key AS rule, status, defer_until,
       json_extract(snapshot, '$.confidence') AS confidence, COALESCE(json_extract(snapshot, '$.records'), '[]') AS records, MAX(id) FROM support_decisions
     WHERE school_year_id = :year AND learner_id IN (SELECT value FROM json_each(:learners))
     GROUP BY learner_id, rule_key`,
    { learners, year },
  );
  return new Map(
    rows.map(({ learner, rule, records, status, defer_until, confidence }) => [
      `${learner} ${rule}`,
      { records: JSON.parse(records) as string[], decision: { status, defer_until, confidence } },
    ]),
  );
}
