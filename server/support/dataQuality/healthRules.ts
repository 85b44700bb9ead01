/*
 * Checks, term by term, whether learners have an approved health measurement. termResults reads
 * the measurements of the whole school year, and the profile check in learnerRules.ts uses it too.
 * healthRules builds one rule for each term of the scope and binds that term into its check.
 */
import type { HealthMeasurement } from '../../../src/health/records.ts';
import { groupedBy } from '../../core/lists.ts';
import { manyRows } from '../../core/manyRows.ts';
import { classLearners } from './classLearners.ts';
import { type Checked, type Found, type Rule, type Scope, tally } from './rule.ts';

type TermResult = Pick<HealthMeasurement, 'term' | 'review_status'> & { learner_id: number };

/** Which terms a learner has been measured in, and whether that counts yet. */
export function termResults({ db, school_year_id: year }: Scope): Map<number, TermResult[]> {
  // The key names the year because the statement depends on nothing else of the scope. Rejected
  // measurements are left out, so a term with no others counts as not measured.
  const results = db.remembered(`terms measured ${year}`, () =>
    manyRows<TermResult>(
      db,
      ['learner_id', 'term', 'review_status'],
      `SELECT DISTINCT learner_id, term, review_status FROM health_measurements
       WHERE school_year_id = :year AND review_status <> 'rejected'`,
      { year },
    ),
  );
  return groupedBy(results, ({ learner_id }) => learner_id);
}

function unmeasured(scope: Scope, term: number): Checked {
  const sum = tally();
  const found: Found[] = [];
  const results = termResults(scope);
  for (const learner of classLearners(scope)) {
    const { id, name, section_id, section_name } = learner;
    // Learners outside healthSections are skipped before the tally, so they count neither as
    // expected nor as missing.
    if (!scope.healthSections.has(section_id)) continue;
    const own = (results.get(id) ?? []).filter((result) => result.term === term);
    // One approved result is enough, even if another one of that term still waits. Results without
    // an approved one give a finding with needs_review, and no results at all leave the rule's
    // incomplete.
    const isMeasured = own.some(({ review_status }) => review_status === 'approved');
    sum.add(learner, 1, isMeasured ? 1 : 0);
    if (isMeasured) continue;
    found.push({
      id: `health-${term}-${id}`,
      entity: name,
      path: `/health?student=${id}&term=${term}`,
      section_id,
      section_name,
      ...(own.length > 0
        ? {
            status: 'needs_review',
            explanation: `What the learner has measured in Term ${term} waits for the clinic’s review.`,
          }
        : { explanation: `No height and weight are on record for Term ${term}.` }),
    });
  }
  return { counts: sum.counts(), found };
}

/**
 * Without a section whose health data the viewer may see, there are no health rules at all, not
 * even empty checks. Severity rises to medium on the day after a term's end_date; on that day
 * itself it is still low.
 */
export const healthRules = ({ terms, healthSections, today }: Scope): Rule[] =>
  (healthSections.size > 0 ? terms : []).map(({ term, end_date }) => ({
    key: `health_term_${term}`,
    label: `Term ${term} health measurements`,
    domain: 'health',
    title: `Missing Term ${term} health measurement`,
    status: 'incomplete',
    severity: end_date < today ? 'medium' : 'low',
    reason: 'The nutritional status of a class is known only when everyone was measured.',
    source: 'learner health record',
    roles: ['School nurse', 'Class adviser'],
    action: 'Measure the learner, or enter what was measured on paper.',
    module: 'health',
    check: (scope) => unmeasured(scope, term),
  }));
