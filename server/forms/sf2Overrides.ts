/*
 * Keeps the official reason that stands in for the attendance part of a learner's monthly remark
 * on School Form 2. The PUT route ends in saveRemark, which checks section, month, signing right
 * and enrolment before it looks at the reason itself; the report reads the same rows back through
 * overridesOf. A reason is withdrawn by saving a null reason_code, and overridesOf skips such
 * rows, so a withdrawn remark and one that was never set look alike to its callers.
 */
import { monthTitle } from '../../src/app/dates/calendarDates.ts';
import { recorderOf } from '../attendance/recorders.ts';
import type { Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { anyOf, encoders, managers } from '../core/callers.ts';
import { upToDateBody } from '../core/changes.ts';
import { forbidden, invalid } from '../core/errors.ts';
import { id, oneOf, optional, readFields, text } from '../core/fields.ts';
import { storeNewest } from '../core/idempotency.ts';
import type { Call } from '../core/request.ts';
import { requireSection, type SectionRow } from '../directory/reach.ts';
import { rosterOf } from '../directory/roster.ts';
import { daysOfMonth, month, requireMonthInYear, yearSpan } from '../scheduling/yearLimits.ts';
import { absenceReasons } from './absenceReasons.ts';
import type { Override } from './sf2Remarks.ts';

export const sf2RemarkRoutes: Routes = {
  'PUT /tavrel/attendance/sf2/remark': anyOf(encoders, managers)(saveRemark),
};

export function overridesOf({ db }: Call, section: SectionRow, month: string): Map<number, Override> {
  const rows = db.all<Override & { learner_id: number }>(
    `SELECT learner_id, reason_code, reason_note FROM sf2_remarks
     WHERE section_id = ? AND month = ? AND reason_code IS NOT NULL`,
    [section.id, month],
  );
  // The learner's id becomes the key and is left out of the value, so that an entry can go into
  // the report as remark_override just as it is.
  return new Map(rows.map(({ learner_id, ...override }) => [learner_id, override]));
}

/** The class adviser signs the report and answers for its remarks. */
export function managesRemarks({ db, viewer }: Call, section: SectionRow): boolean {
  // Somebody who teaches one subject in the class is recorded as 'teacher' and gets false here,
  // and so does a viewer for whom recorderOf finds nothing.
  return ['adviser', 'manager'].includes(recorderOf(db, viewer, section)?.as ?? '');
}

function saveRemark(call: Call) {
  const { db, viewer } = call;
  const { section_id, student_id, ...asked } = readFields(call.body, {
    section_id: id,
    student_id: id,
    month,
  });
  const section = requireSection(db, viewer, section_id);
  requireMonthInYear(yearSpan(db, section.school_year_id), asked.month);
  if (!managesRemarks(call, section))
    throw forbidden('Only the class adviser may set the remarks of School Form 2.');
  if (!rosterOf(db, section.id, daysOfMonth(asked.month)).some((learner) => learner.id === student_id)) {
    throw invalid({ student_id: ['The learner is not enrolled in this section.'] });
  }
  // With no remark stored yet, the caller's former values are compared with an empty object.
  const stored = overridesOf(call, section, asked.month).get(student_id) ?? {};
  const { reason_code, reason_note } = readFields(upToDateBody(call, stored), {
    reason_code: optional(oneOf(...Object.keys(absenceReasons))),
    reason_note: optional(text(500)),
  });
  if (reason_code === 'f' && !reason_note) throw invalid({ reason_note: ['Specify the reason.'] });
  const key = { section_id, learner_id: student_id, month: asked.month };
  // sf2Remark prints "f." before whatever note it finds, so a note may be stored with that code
  // alone: b.1 sent with a note is saved with reason_note null.
  const values = {
    reason_code,
    reason_note: reason_code === 'f' ? reason_note : null,
    recorded_by: viewer.account.id,
  };
  storeNewest(call, 'sf2_remarks', key, values, call.recordedAt);
  nameLearner(call.event, [student_id]);
  call.event.details = `Remark on School Form 2, ${monthTitle(asked.month)}`;
  return null;
}
