import type { Routes } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { invalid, notFound, RequestError } from '../core/errors.ts';
import { date, id, ids, listOf, oneOf, optional, readFields, text } from '../core/fields.ts';
import { storeNewest } from '../core/idempotency.ts';
import { type Call, pathId } from '../core/request.ts';
import { requireSection, type SectionRow } from '../directory/reach.ts';
import { rosterOf } from '../directory/roster.ts';
import { sessionAt } from '../scheduling/calendar.ts';
import { type SchoolDay, schoolDays } from '../scheduling/schoolDays.ts';
import { requireLocation } from './boundary.ts';
import { askedPeriod } from './dailyRoster.ts';
import { momentFor, recorderOf, verifiedPeriods } from './recorders.ts';
import { patternRefusal, type Recorder, refusal } from './recording.ts';
import { attendsOn, type Mark, type MarkStatus } from './sectionAttendance.ts';

export const savingRoutes: Routes = {
  'PUT /tavrel/attendance/daily': saveMarks,
  'PUT /tavrel/attendance/day-pattern': saveDayPattern,
  'DELETE /tavrel/attendance/records/:id': clearMark,
};

function saveMarks(call: Call) {
  const saved = readFields(call.body, {
    section_id: id,
    date,
    records: listOf({
      student_id: id,
      status: optional(oneOf<MarkStatus>('present', 'absent', 'late', 'cutting_class')),
      remarks: optional(text(500)),
      time_in: optional(text(5)),
    }),
  });
  const section = requireSection(call.db, call.viewer, saved.section_id);
  const schedule_id = askedPeriod(call.body);
  const day = dayOf(call.db, section, saved.date);
  requireRecorder(call, section, day, schedule_id);

  const learners = saved.records.map(({ student_id }) => student_id);
  const attending = attendingLearners(call.db, section, saved.date, learners);
  const stored = saved.records.filter(
    ({ student_id, ...mark }) =>
      attending.has(student_id) &&
      storeMark(call, { section, learner_id: student_id, date: saved.date, schedule_id }, mark),
  ).length;
  call.event.details = `${section.section_name}, ${saved.date}: ${stored} marks`;
  return { stored };
}

const patterns = {
  morning: { morning: 'present', afternoon: 'absent' },
  afternoon: { morning: 'absent', afternoon: 'present' },
  day: { morning: 'present', afternoon: 'present' },
  absent: { morning: 'absent', afternoon: 'absent' },
} as const;

/** Marks all periods of a day that the calendar leaves open. */
function saveDayPattern(call: Call) {
  const { db, viewer, body } = call;
  const saved = readFields(body, {
    section_id: id,
    date,
    pattern: oneOf<keyof typeof patterns>('morning', 'afternoon', 'day', 'absent'),
    student_ids: ids,
  });
  const section = requireSection(db, viewer, saved.section_id);
  const day = dayOf(db, section, saved.date);
  const periods = day.periods.filter(({ closed }) => !closed);
  const recorder = recorderOf(db, viewer, section);
  refuseFor(recorder, patternRefusal(recorder, day, momentFor(call, recorder)));
  if (recorder?.as === 'beadle') {
    requireBeadleAtSchool(
      call,
      day,
      periods.map((period) => period.id),
    );
  }
  for (const learner_id of attendingLearners(db, section, saved.date, saved.student_ids)) {
    for (const period of periods) {
      const status = patterns[saved.pattern][sessionAt(period.time_start)];
      const time_in = status === 'present' ? period.time_start : null;
      const place = { section, learner_id, date: saved.date, schedule_id: period.id };
      storeMark(call, place, { status, time_in, remarks: null });
    }
  }
  call.event.details = `${section.section_name}, ${saved.date}: ${saved.pattern} for ${saved.student_ids.length} learners`;
  return { scheduled_periods: periods.length };
}

function clearMark(call: Call) {
  const { db, viewer } = call;
  const mark = db.get<Mark & { section_id: number }>(
    'SELECT * FROM attendance_marks WHERE id = ? AND status IS NOT NULL',
    [pathId(call)],
  );
  if (!mark) throw notFound('This attendance record was not found.');
  const section = requireSection(db, viewer, mark.section_id);
  requireRecorder(call, section, dayOf(db, section, mark.date), mark.schedule_id);
  const { learner_id, date: day, schedule_id } = mark;
  storeMark(
    call,
    { section, learner_id, date: day, schedule_id },
    { status: null, time_in: null, remarks: null },
  );
  return null;
}

type Place = { section: SectionRow; learner_id: number; date: string; schedule_id: number };
type NewMark = Pick<Mark, 'time_in' | 'remarks'> & { status: MarkStatus | null; approved_by?: number };

/** Writes one mark unless a later one is known; answers whether it was written. */
export function storeMark(
  { db, viewer, recordedAt }: Call,
  { section, ...key }: Place,
  { status, time_in, remarks, approved_by }: NewMark,
  recordedBy = viewer.account.id,
): boolean {
  const values = {
    section_id: section.id,
    status,
    time_in: status === 'present' || status === 'late' ? time_in : null,
    remarks: status === null || status === 'present' ? null : remarks,
    recorded_by: recordedBy,
    approved_by: approved_by ?? null,
  };
  return storeNewest(db, 'attendance_marks', key, values, recordedAt);
}

function dayOf(db: Database, section: SectionRow, on: string): SchoolDay {
  const [day] = schoolDays(db, section, on, on);
  if (!day) throw notFound();
  return day;
}

function requireRecorder(call: Call, section: SectionRow, day: SchoolDay, scheduleId: number): void {
  const recorder = recorderOf(call.db, call.viewer, section);
  const period = day.periods.find((entry) => entry.id === scheduleId) ?? null;
  if (recorder && scheduleId && !period) {
    throw invalid({ class_schedule_id: ['This subject period is not scheduled on that day.'] });
  }
  refuseFor(recorder, refusal(recorder, day, period, momentFor(call, recorder)));
  if (recorder?.as === 'beadle') requireBeadleAtSchool(call, day, [scheduleId]);
}

function refuseFor(recorder: Recorder | null, reason: string | null): void {
  if (reason) throw new RequestError(recorder ? 422 : 403, reason);
}

/** A beadle marks the class only from school, and only in periods that the own check-in has confirmed. */
function requireBeadleAtSchool(call: Call, day: SchoolDay, scheduleIds: number[]): void {
  const verified = verifiedPeriods(call, day.date);
  if (!scheduleIds.every((period) => verified.has(period))) {
    throw invalid({ class_schedule_id: ['Verify your own attendance in this period first.'] });
  }
  requireLocation(call);
}

/**
 * Those of the learners who belong to the class on the day. Someone who has left it since is passed over, so that the
 * rest of a queued roster counts; a learner who never was in it is refused.
 */
function attendingLearners(db: Database, section: SectionRow, on: string, learnerIds: number[]): Set<number> {
  const enrolled = db.all<{ learner_id: number }>('SELECT learner_id FROM enrollments WHERE section_id = ?', [
    section.id,
  ]);
  const known = new Set(enrolled.map(({ learner_id }) => learner_id));
  if (!learnerIds.every((learner) => known.has(learner))) {
    throw invalid({ records: ['A learner is not enrolled in this section.'] });
  }
  const attending = rosterOf(db, section.id).filter((learner) => attendsOn(learner, on));
  return new Set(attending.map((learner) => learner.id).filter((learner) => learnerIds.includes(learner)));
}
