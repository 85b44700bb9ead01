import { forbidden, invalid, overtaken } from '../core/errors.ts';
import { oneOf, optional, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { notify } from '../resources/notify.ts';
import { heightProblem } from './heightRule.ts';
import { requireMeasurement, updateMeasurement } from './storedMeasurement.ts';

/** Approved, a learner's change takes the place of what it changes. */
export function reviewMeasurement(call: Call): null {
  const { db, body, viewer } = call;
  const { stored } = requireMeasurement(call);
  const { decision, review_notes } = readFields(body, {
    decision: oneOf('approve', 'reject'),
    review_notes: optional(text(1_000)),
  });
  if (stored.review_status !== 'pending') throw overtaken('This measurement has been reviewed already.');
  const reviewed = { review_notes, reviewed_by: viewer.account.id };
  call.event.action = `${decision}_health_record`;
  if (decision === 'reject') {
    updateMeasurement(call, stored.id, { ...reviewed, review_status: 'rejected' });
  } else {
    const { measurement_date, height_cm, weight_kg, term, revises } = stored;
    const height = { learner: stored.student_id, measurement_date, height_cm, except: revises ?? stored.id };
    const problem = heightProblem(db, height);
    if (problem) throw invalid({ decision: [`${problem} Decline it, or enter the right measurement.`] });
    const approved = { ...reviewed, review_status: 'approved' };
    if (revises) {
      const corrected = { measurement_date, height_cm, weight_kg, term };
      updateMeasurement(call, revises, {
        ...approved,
        ...corrected,
        height_override: 0,
        height_override_reason: null,
      });
      db.run('DELETE FROM health_measurements WHERE id = ?', [stored.id]);
    } else {
      updateMeasurement(call, stored.id, approved);
    }
  }
  const title =
    decision === 'approve'
      ? 'Your measurement was approved'
      : 'The school nurse has a note on your measurement';
  notify(call, { learner: stored.student_id }, { title, body: '', path: '/health' });
  return null;
}

/** The learner may change the measurement three times again; a change that still waits is dropped. */
export function resetEdits(call: Call): null {
  const { stored } = requireMeasurement(call);
  const target = stored.revises ?? stored.id;
  call.event.action = 'reset_health_record_edits';
  updateMeasurement(call, target, { self_edits_used: 0 });
  call.db.run("DELETE FROM health_measurements WHERE revises = ? AND review_status = 'pending'", [target]);
  return null;
}

export function deleteMeasurement(call: Call): null {
  const { stored, isKept } = requireMeasurement(call);
  if (!isKept) throw forbidden();
  call.db.run('DELETE FROM health_measurements WHERE revises = ?', [stored.id]);
  call.db.run('DELETE FROM health_measurements WHERE id = ?', [stored.id]);
  return null;
}
