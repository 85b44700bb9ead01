/*
 * Adds a completion percentage, and for viewers with the right to see payments a payment profile,
 * to the learner list when it is asked for one class. The tags, measurements and terms are loaded
 * once for the whole list and then combined learner by learner. Learners the caller does not keep
 * pass through unchanged.
 */
import { completionSummary } from '../../src/app/ui/completion.ts';
import type { ProfileLearner } from '../../src/directory/learner/records.ts';
import { learnerCompletion } from '../../src/directory/learnerCompletion.ts';
import type { DirectoryList, Learner } from '../../src/directory/records.ts';
import type { HealthMeasurement } from '../../src/health/api.ts';
import { manilaDate } from '../core/clock.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { healthSections } from '../health/access.ts';
import { paymentProfile } from '../payments/learnerPayments.ts';
import { keeps, listLearners } from './learners.ts';
import { otherInformation } from './otherInformation.ts';
import { idList } from './reach.ts';
import { termsBegun } from './schoolYear.ts';

/** The list of one class also tells how complete its records and payments are, as the learners' own pages show it. */
export function listWithProgress(call: Call): DirectoryList<Learner> {
  const list = listLearners(call);
  // Without a section in the query the list goes out as it came, sparing the extra queries.
  return call.query.section_id ? { ...list, data: withProgress(call, list.data) } : list;
}

function withProgress(call: Call, learners: Learner[]): Learner[] {
  const { db, viewer, now } = call;
  const kept = keeps(call);
  // Learners who are not kept get no row in tags, and that is what later returns them untouched.
  const ids = idList(learners.filter(kept.of).map(({ id }) => id));
  const tags = new Map(
    db
      .all<{ id: number; learner_tags: string }>(
        'SELECT id, learner_tags FROM learners WHERE id IN (SELECT value FROM json_each(?))',
        [ids],
      )
      .map((row) => [row.id, row]),
  );
  // Without the health right the set stays empty, which also skips the query for measurements.
  const known = new Set(viewer.flags.has('view_health') ? healthSections(call).map(({ id }) => id) : []);
  const measured =
    known.size > 0
      ? db.all<HealthMeasurement & { learner_id: number }>(
          `SELECT learner_id, term, review_status FROM health_measurements
         WHERE school_year_id = ? AND learner_id IN (SELECT value FROM json_each(?))`,
          [viewer.school_year_id, ids],
        )
      : [];
  const history = groupedBy(measured, ({ learner_id }) => learner_id);
  const terms = termsBegun(db, viewer.school_year_id, manilaDate(now)).map(({ term }) => term);
  return learners.map((learner) => {
    const row = tags.get(learner.id);
    if (!row) return learner;
    const { completed } = otherInformation(row);
    const profile: ProfileLearner = { ...learner, payment_profile: null, other_info_completed: completed };
    // Outside the viewer's health sections no terms are passed on, and a learner without a section
    // falls under 0.
    const begun = known.has(learner.section_id ?? 0) ? terms : [];
    const { percentage } = completionSummary(learnerCompletion(profile, history.get(learner.id), begun));
    // Spreading false adds nothing, so without the right to see payments the learner's own fields
    // stay as they were.
    return {
      ...learner,
      profile_completion_percentage: percentage,
      ...(viewer.flags.has('view_payments') && { payment_profile: paymentProfile(call, learner.id) }),
    };
  });
}
