/*
 * Takes in heights and weights, from staff and from learners. What staff enter is approved at once
 * and may override a doubt with a reason; what learners enter waits as pending, and any doubt
 * refuses it. A learner's change of an approved measurement becomes a row of its own that points
 * to the original, so the approved values count until a nurse decides. Both ways check the date
 * against the school year, derive the term from it and write through the same insert and update.
 */
import { heightLimits } from '../../src/health/bodyMass.ts';
import type { BmiPreview } from '../../src/health/records.ts';
import { accountStanding } from '../app/accounts.ts';
import { notify } from '../app/notify.ts';
import { Reply } from '../core/api.ts';
import { changesOf } from '../core/changes.ts';
import type { SqlValue } from '../core/database.ts';
import { forbidden, invalid, notFound, overtaken } from '../core/errors.ts';
import { date, flag, id, number, optional, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import type { Account } from '../core/viewer.ts';
import { isWithinScope } from '../directory/reach.ts';
import { termOn, termsOf } from '../directory/schoolYear.ts';
import { placeOf } from '../directory/stays.ts';
import { keepsHealthOf, permissionsOf, requireDayOfYear, requireHealthOf } from './access.ts';
import { assess } from './assessment.ts';
import { type Doubt, doubtsAbout, type Measured, weightDoubts } from './heightRule.ts';
import { forList, type MeasurementRow } from './measurements.ts';
import {
  insertMeasurement,
  nameMeasurement,
  requireMeasurement,
  reviewPath,
  settleReviews,
  storedMeasurement,
  updateMeasurement,
} from './storedMeasurement.ts';

/**
 * Learners and staff both send these three. The clinical fields below are read from staff alone.
 */
const measured = {
  measurement_date: date,
  height_cm: number(heightLimits.min, heightLimits.max),
  weight_kg: number(10, 300),
};
const clinical = {
  height_remark: optional(text()),
  weight_remark: optional(text()),
  blood_pressure: optional(text(20)),
  vision_left: optional(text(50)),
  vision_right: optional(text(50)),
  remarks: optional(text(2_000)),
};
/**
 * Taken from the field tables, so a field added there also takes part in the test for a mere
 * remark or in the copy made for a learner's change.
 */
const measuredNames = Object.keys(measured) as (keyof typeof measured)[];
const clinicalNames = Object.keys(clinical) as (keyof typeof clinical)[];

export function bmiPreview(call: Call): BmiPreview {
  const asked = readFields(call.query, { student_id: id, ...measured });
  const learner = requireHealthOf(call, asked.student_id);
  const person = call.db.get<{ sex: string; birthdate: string }>(
    'SELECT sex, birthdate FROM learners WHERE id = ?',
    [learner.id],
  );
  if (!person) throw notFound();
  const { measurement_date } = asked;
  const term = termOn(termsOf(call.db, call.viewer.school_year_id), measurement_date);
  return { measurement_date, term, ...assess({ ...person, ...asked }) };
}

export function addMeasurement(call: Call) {
  const { student_id } = readFields(call.body, { student_id: id });
  // Whoever keeps this learner's health leaves here. Everything below treats the caller as the
  // learner.
  if (keepsHealthOf(call, requireHealthOf(call, student_id))) return saveByStaff(call, student_id, null);
  const values = readOwn(call, call.body, student_id, null);
  const month = values.measurement_date.slice(0, 7);
  // One first entry per month may wait: with one pending for 2024-07-03, another for 2024-07-20 is
  // refused, as both begin with 2024-07. Pending changes of other measurements have revises set
  // and don't count.
  const waits = call.db.get(
    `SELECT 1 FROM health_measurements WHERE learner_id = ? AND review_status = 'pending' AND revises IS NULL
     AND substr(measurement_date, 1, 7) = ?`,
    [student_id, month],
  );
  if (waits) throw overtaken('Your measurement of this month already waits for review.');
  return submitted(call, insertMeasurement(call, student_id, { ...values, review_status: 'pending' }));
}

export function changeMeasurement(call: Call) {
  const { stored, ofYear, isKept } = requireMeasurement(call);
  if (isKept) return saveByStaff(ofYear, stored.student_id, stored);
  // Finds the row itself if it is still pending, or a pending change that points to it. Two
  // changes of one measurement can't wait side by side this way.
  const isWaiting = call.db.get(
    "SELECT 1 FROM health_measurements WHERE (id = :id OR revises = :id) AND review_status = 'pending'",
    { id: stored.id },
  );
  if (isWaiting) throw overtaken('Your last change of this measurement still waits for review.');
  if (stored.self_edits_remaining < 1) {
    throw forbidden('You have used all updates of this measurement. Ask the school nurse to change it.');
  }
  // The changes are laid over the stored row, so fields that weren't sent keep their values and
  // the whole is checked again. The row is left out of the comparison, or it would be compared
  // with its own old values.
  const values = readOwn(ofYear, { ...stored, ...changesOf(call, stored) }, stored.student_id, stored.id);
  // Comes after the checks, so refused values don't use up an edit. The count goes up on the row
  // being changed, not on the new pending one.
  call.db.run('UPDATE health_measurements SET self_edits_used = self_edits_used + 1 WHERE id = ?', [
    stored.id,
  ]);
  const pending = { ...values, review_status: 'pending', review_notes: null };
  // A declined row holds nothing that counts, so it is used again and goes back to pending.
  if (stored.review_status === 'rejected')
    return submitted(ofYear, updateMeasurement(call, stored.id, pending));
  // The new row carries the clinical remarks along for display and review. On approval just date,
  // height, weight and term move to the original.
  const observed = Object.fromEntries(clinicalNames.map((name) => [name, stored[name]]));
  return submitted(
    ofYear,
    insertMeasurement(ofYear, stored.student_id, { ...observed, ...pending, revises: stored.id }),
  );
}

/** What learners may say of themselves. */
function readOwn(call: Call, body: Record<string, unknown>, learner: number, except: number | null) {
  if (!permissionsOf(call).can_self_measure) throw forbidden();
  const values = { ...readFields(body, measured) };
  // Learners have no override: a single doubt ends the request, and the way out is the nurse.
  const doubts = doubtsAbout(call.db, { ...values, learner, except });
  if (doubts.length > 0) throw refusalOf(doubts, 'If it is right, tell the school nurse.');
  return { ...values, term: termFor(call, values.measurement_date) };
}

/** Counts at once. Other values settle what the learner had sent for this measurement. */
function saveByStaff(call: Call, learner: number, stored: MeasurementRow | null) {
  const { db, viewer } = call;
  const body = stored ? { ...stored, ...changesOf(call, forList(stored)) } : call.body;
  const values = readFields(body, { ...measured, ...clinical });
  // If staff edit a learner's change, the values go to the original it revises. For a new
  // measurement this is null, which leads to an insert below.
  const target = stored?.revises ?? stored?.id ?? null;
  const override = overrideFor(call, { ...values, learner, except: target }, stored);
  const term = termFor(call, values.measurement_date);
  // What was said about the learner's own values doesn't fit those of the school.
  const review_notes = stored?.review_status === 'approved' ? stored.review_notes : null;
  const review = { review_notes, review_status: 'approved', reviewed_by: viewer.account.id };
  const columns = { ...values, ...override, ...review, term };
  // A remark alone leaves what the learner has corrected to be reviewed.
  const isRemark = stored?.revises === null && measuredNames.every((name) => stored[name] === values[name]);
  // When stored is itself a pending change, it is deleted here and its original updated next. For
  // a new measurement target is null, and in SQL nothing equals NULL, so no row goes.
  if (!isRemark) {
    db.run("DELETE FROM health_measurements WHERE revises = ? AND review_status = 'pending'", [target]);
  }
  const id = target ? updateMeasurement(call, target, columns) : insertMeasurement(call, learner, columns);
  settleReviews(call, learner);
  // Read again after the write, so the answer and the event show the row as it now stands.
  const saved = storedMeasurement(call, id);
  nameMeasurement(call, saved);
  return forList(saved);
}

/**
 * Keyed by field, so the form can show each problem where it belongs. Of two doubts about one
 * field the later one remains.
 */
const refusalOf = (doubts: Doubt[], wayOut: string) =>
  invalid(Object.fromEntries(doubts.map(({ field, problem }) => [field, [`${problem} ${wayOut}`]])));

/** What was approved before isn't doubted again. */
function overrideFor(
  call: Call,
  measured: Measured,
  stored: MeasurementRow | null,
): Record<string, SqlValue> {
  const isKnown = (...fields: ('measurement_date' | 'height_cm' | 'weight_kg')[]) =>
    stored?.review_status === 'approved' && fields.every((field) => stored[field] === measured[field]);
  // Say 150 cm and 45 kg were approved. If only the weight becomes 48, just the weight is examined
  // and an override of the height stays. If the height or the date changes, everything is examined
  // anew.
  const hasKnownHeight = isKnown('measurement_date', 'height_cm');
  if (hasKnownHeight && isKnown('weight_kg')) return {};
  const doubts = hasKnownHeight ? weightDoubts(call.db, measured) : doubtsAbout(call.db, measured);
  // An empty object leaves the stored override columns alone. The zero and null wipe an override
  // that belonged to the former height or date.
  if (doubts.length === 0) return hasKnownHeight ? {} : { height_override: 0, height_override_reason: null };
  const { height_override } = readFields(call.body, { height_override: optional(flag, false) });
  if (!height_override) throw refusalOf(doubts, 'If it is right, override it with a reason.');
  // Read only once the override is set, because the reason is required here and would otherwise be
  // demanded of everyone who meets a doubt.
  const { height_override_reason } = readFields(call.body, { height_override_reason: text(1_000) });
  if (height_override_reason.length < 10) {
    throw invalid({ height_override_reason: ['Give a reason of at least 10 characters.'] });
  }
  return { height_override: 1, height_override_reason };
}

function termFor(call: Call, day: string): number {
  // Goes first, so a term is looked up only for a day of the school year.
  requireDayOfYear(call, 'measurement_date', day);
  return termOn(termsOf(call.db, call.viewer.school_year_id), day);
}

function submitted(call: Call, id: number): Reply {
  const stored = storedMeasurement(call, id);
  nameMeasurement(call, stored);
  const { db, viewer } = call;
  // A nurse may have it as the main role or among the roles kept as a JSON array; the query looks
  // in both. Which classes each one covers is settled in code afterwards.
  const nurses = db.all<Account>(
    `SELECT * FROM users WHERE (role = 'nurse' OR 'nurse' IN (SELECT value FROM json_each(roles)))
       AND school_id = ? AND is_active = 1`,
    [viewer.school_id],
  );
  const section = placeOf(db, stored.student_id, viewer.school_year_id)?.section_id ?? null;
  const users = nurses
    .filter((nurse) => isWithinScope(db, accountStanding(nurse, null), section))
    .map((nurse) => nurse.id);
  notify(
    call,
    { users },
    {
      title: 'A measurement waits for review',
      body: 'A learner has sent height and weight.',
      path: reviewPath(stored.student_id, id),
      tone: 'warning',
    },
  );
  // Status 202 tells that the values were accepted but don't count yet.
  return new Reply(
    { data: forList(stored), message: 'Sent. It counts once the school nurse has approved it.' },
    202,
  );
}
