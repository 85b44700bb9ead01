/*
 * Settles what learners have sent: one measurement at a time, or everything that waits in one go.
 * Both ways of approving run through the same function, which looks for doubts before it writes
 * and hands back the first one instead of throwing, so that one caller can refuse the request and
 * the other can skip the row. Resetting the count of edits and deleting a measurement live here
 * too. Whatever changes the rows calls settleReviews afterwards, with the learner's id.
 */
import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { counted } from '../../src/app/ui/counted.ts';
import type { NoticeTone } from '../../src/home/notifications/records.ts';
import { notify } from '../app/notify.ts';
import { Reply } from '../core/api.ts';
import { recordEvent } from '../core/audit.ts';
import { requireSeen } from '../core/changes.ts';
import { invalid, overtaken } from '../core/errors.ts';
import { oneOf, optional, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { isOfOffice } from '../directory/reach.ts';
import { doubtsAbout } from './heightRule.ts';
import { type MeasurementRow, selectMeasurements } from './measurements.ts';
import {
  nameMeasurement,
  requireKeptMeasurement,
  settleReviews,
  updateMeasurement,
} from './storedMeasurement.ts';

export function reviewMeasurement(call: Call): null {
  const { body, viewer } = call;
  const stored = requireKeptMeasurement(call);
  const { decision, review_notes } = readFields(body, {
    decision: oneOf('approve', 'reject'),
    review_notes: optional(text(1_000)),
  });
  // Two nurses may have the same entry open. The second one stops here, before a decision already
  // made is turned round or the learner is told twice.
  if (stored.review_status !== 'pending') throw overtaken('This measurement has been reviewed already.');
  // The decision holds for the date, height and weight that the nurse had on the screen, so these
  // are checked against the row before anything is written.
  requireSeenValues(call, stored);
  call.event.action = `health_${decision}_record`;
  if (decision === 'reject') {
    const reviewed = { review_notes, reviewed_by: viewer.account.id };
    updateMeasurement(call, stored.id, { ...reviewed, review_status: 'rejected' });
    tellLearner(call, stored, 'The school nurse has a note on your measurement', 'warning');
  } else {
    // Nothing has been written when a problem comes back, so the measurement stays pending and can
    // still be declined.
    const problem = approve(call, stored, review_notes);
    if (problem) throw invalid({ decision: [`${problem} Decline it, or enter the right measurement.`] });
  }
  return null;
}

const requireSeenValues = (call: Call, { measurement_date, height_cm, weight_kg }: MeasurementRow) =>
  requireSeen(call, { measurement_date, height_cm, weight_kg });

/** Approved, a learner's change takes the place of what it changes. Answers what speaks against it. */
function approve(call: Call, stored: MeasurementRow, review_notes: string | null): string | null {
  const { db, viewer } = call;
  const { measurement_date, height_cm, weight_kg, term, revises } = stored;
  const measured = { learner: stored.student_id, measurement_date, height_cm, weight_kg };
  // A change is compared without the measurement it replaces, a first entry without itself.
  // Otherwise correcting 105 cm to 150 cm would be held against the very 105 cm that is to go.
  const [doubt] = doubtsAbout(db, { ...measured, except: revises ?? stored.id });
  if (doubt) return doubt.problem;
  const approved = { review_notes, reviewed_by: viewer.account.id, review_status: 'approved' };
  // The original row keeps its id and its clinical remarks and takes over date, height, weight and
  // term. Its override is cleared, as the new values have just passed without one.
  if (revises) {
    const corrected = { measurement_date, height_cm, weight_kg, term };
    updateMeasurement(call, revises, {
      ...approved,
      ...corrected,
      height_override: 0,
      height_override_reason: null,
    });
    // Goes last, once its values stand in the original. What follows needs just the copy in
    // memory.
    db.run('DELETE FROM health_measurements WHERE id = ?', [stored.id]);
  } else {
    updateMeasurement(call, stored.id, approved);
  }
  tellLearner(call, stored, 'Your measurement was approved', 'success');
  return null;
}

function tellLearner(call: Call, stored: MeasurementRow, title: string, tone: NoticeTone): void {
  const { student_id, measurement_date } = stored;
  settleReviews(call, student_id);
  const body = `Height and weight of ${dateLabel(measurement_date)}.`;
  notify(call, { learner: student_id }, { title, body, path: '/health', tone });
}

/** What learners have sent, for whoever reviews it for the school. The oldest come first: heights build on one another. */
export function measurementsToApprove({ db, viewer }: Call): MeasurementRow[] {
  // Whoever lacks the permission gets an empty list, not a refusal.
  if (!viewer.flags.has('manage_health')) return [];
  // The conditions count on selectMeasurements to name the measurement m and the class place e.
  return db.all<MeasurementRow>(
    `${selectMeasurements} JOIN sections s ON s.id = e.section_id
     WHERE m.school_year_id = ? AND m.review_status = 'pending' AND s.school_id = ? AND e.is_listed AND NOT e.has_left
       AND ${isOfOffice(viewer)}
     ORDER BY m.measurement_date, m.id`,
    [viewer.school_year_id, viewer.school_id],
  );
}

/** A measurement that can't be right stays for the nurse to look at. */
export function approveAll(call: Call): Reply {
  const waiting = measurementsToApprove(call);
  // The filter writes as it goes, in the order of the list: each approval is stored before the
  // next measurement is examined.
  const approved = waiting.filter((stored) => {
    if (approve(call, stored, null)) return false;
    // Each approval is recorded with an event of its own. The copy keeps the action set here from
    // spilling into the event of the whole request.
    const own = { ...call, event: { ...call.event, action: 'health_approve_record' } };
    nameMeasurement(own, stored);
    recordEvent(call.db, own.event, call.origin, call);
    return true;
  }).length;
  const left = waiting.length - approved;
  const doubtful = `${counted(left, 'submission')} can’t be approved together with the others: the height or weight can hardly be right. Review it under Health.`;
  // Of five with two doubtful, three are approved and the message names the two left. The request
  // fails only if something waits and none of it could be approved; an empty list answers with 0.
  if (left && !approved) throw invalid({ records: [doubtful] });
  call.event.details = counted(approved, 'measurement');
  const message = `Approved ${counted(approved, 'pending submission')}. Profile completion has been recalculated.`;
  return new Reply({ approved_count: approved, message: left ? `${message} ${doubtful}` : message });
}

/** The learner may change the measurement three times again; a change that still waits is dropped. */
export function resetEdits(call: Call): null {
  const stored = requireKeptMeasurement(call);
  // The count of edits is kept on the original, so a reset asked for on a pending change goes to
  // the row it revises. The change itself is then deleted below.
  const target = stored.revises ?? stored.id;
  call.event.action = 'health_reset_record_edits';
  updateMeasurement(call, target, { self_edits_used: 0 });
  call.db.run("DELETE FROM health_measurements WHERE revises = ? AND review_status = 'pending'", [target]);
  settleReviews(call, stored.student_id);
  return null;
}

export function deleteMeasurement(call: Call): null {
  const stored = requireKeptMeasurement(call);
  requireSeenValues(call, stored);
  // Changes point to this row through revises, so they go before it, whatever their status.
  call.db.run('DELETE FROM health_measurements WHERE revises = ?', [stored.id]);
  call.db.run('DELETE FROM health_measurements WHERE id = ?', [stored.id]);
  settleReviews(call, stored.student_id);
  return null;
}
