/*
 * Stores a decision about one recommendation for a learner, after working out that recommendation
 * anew and comparing it with what the person had on screen. The right to decide comes first, then
 * whether the learner is within reach, then the fields, then the comparison, and nothing is
 * written if one of them fails.
 */
import { isDeepStrictEqual } from 'node:util';
import { nameLearner } from '../../../core/audit.ts';
import { forbidden, notFound, RequestError } from '../../../core/errors.ts';
import { date, oneOf, optional, readFields, text } from '../../../core/fields.ts';
import { type Call, pathId } from '../../../core/request.ts';
import { atLeast } from '../reason.ts';
import { monitoredLearners } from './report.ts';
import { decides, supportScope } from './scope.ts';

/** Keeps what someone has decided about a recommendation, with the evidence that they have seen. */
export function decideRecommendation(call: Call): null {
  const { db, viewer, now, params, body } = call;
  if (!decides(call)) throw forbidden('Only those who answer for this learner may decide.');
  const learner = pathId(call);
  const scope = supportScope(call, learner);
  const [known] = monitoredLearners(db, scope);
  if (!known) throw notFound('This learner was not found.');
  // A date is required only when the decision is to defer.
  const { decision, reason, defer_until } = readFields(body, {
    decision: oneOf('approved', 'deferred', 'dismissed'),
    reason: atLeast(5),
    defer_until: body.decision === 'deferred' ? date : optional(text(), null),
  });
  const recommendation = known.recommendations.find(({ key }) => key === params.key);
  // The whole recommendation is compared, its evidence included, so any difference refuses the
  // decision. A field set to undefined would be lost in the client's JSON and never match.
  if (!recommendation || !isDeepStrictEqual(recommendation, body.snapshot)) {
    throw new RequestError(
      409,
      'The evidence or its last decision has changed since you opened this page. Close this, then look at it again.',
    );
  }
  // Each decision adds a row, so earlier ones stay. A date sent along with an approval or
  // dismissal is stored as null.
  db.run(
    `INSERT INTO support_decisions
       (learner_id, school_year_id, rule_key, status, reason, defer_until, snapshot, decided_by, decided_at)
     VALUES (:learner, :year, :rule, :decision, :reason, :defer_until, :snapshot, :user, :now)`,
    {
      learner,
      year: viewer.school_year_id,
      rule: recommendation.key,
      decision,
      reason,
      defer_until: decision === 'deferred' ? defer_until : null,
      snapshot: JSON.stringify(recommendation),
      user: viewer.account.id,
      now: now.toISOString(),
    },
  );
  // The reason may tell the learner's story, which not every reader of the audit log may know.
  nameLearner(call.event, [learner]);
  call.event.details = `Recommendation ${decision}`;
  return null;
}
