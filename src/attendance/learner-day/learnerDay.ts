/*
 * Turns one learner's day into requests: the query that loads it, the change that a chosen mark
 * makes to a period, and the save that carries the mark of one period. A change is partial; the
 * caller merges it over its period before periodSave builds the request from the result.
 */
import type { RequestScope } from '@/app/http/apiClient';
import type { AttendanceHistory, DailyAttendanceSave, HistoryQuery, LearnerPeriod, MarkRecord } from '../api';
import type { FormerMarks } from '../daily/formerMarks';
import { takesRemarks } from '../daily/rosterMarks';
import { findAttendanceHistory } from '../learnerHistory';
import type { AttendanceMark } from '../marks';
import { defaultTimeIn, periodTimeWindows } from '../timeWindows';

/** What the user changes of a period. */
export type PeriodChange = Partial<Pick<LearnerPeriod, 'status' | 'remarks' | 'time_in'>>;

export type LearnerDay = {
  studentId: number;
  sectionId: number;
  /** YYYY-MM-DD */
  date: string;
  scope: RequestScope;
};

export function loadLearnerDay(
  { studentId, sectionId, date, scope }: LearnerDay,
  signal?: AbortSignal,
  only: Pick<HistoryQuery, 'sf2_scope' | 'detail_only'> = {},
): Promise<AttendanceHistory> {
  // The month is cut from the date: 2026-10-05 asks for 2026-10.
  const params = { month: date.slice(0, 7), date, section_id: sectionId, ...only };
  return findAttendanceHistory(studentId, params, { scope, signal });
}

/** What choosing a mark makes of a period. */
export function withMark(period: LearnerPeriod, mark: AttendanceMark, former: FormerMarks): PeriodChange {
  // A period that takes remarks keeps those it has; otherwise the reason kept for the chosen mark
  // returns, or an empty text.
  const remarks = takesRemarks(period) ? period.remarks : (former.reasons[mark] ?? '');
  return {
    status: mark,
    ...(period.remarks !== undefined && { remarks: mark === 'present' ? '' : remarks }),
    time_in: former.times[mark] || defaultTimeIn(period, mark, periodTimeWindows(period.time_start)),
  };
}

export function periodSave(
  { studentId, sectionId, date }: LearnerDay,
  period: LearnerPeriod,
  { amends }: Pick<MarkRecord, 'amends'> = {},
): DailyAttendanceSave {
  const { status, remarks, time_in } = period;
  // Remarks beside "present" and empty ones are sent as null. A record that amends leaves out
  // time_in, so that saving a reason sends no time.
  return {
    section_id: sectionId,
    date,
    term: period.term,
    attendance_schedule_id: period.attendance_schedule_id || period.schedule_id || undefined,
    records: [
      {
        student_id: studentId,
        status,
        ...(remarks !== undefined && { remarks: (status !== 'present' && remarks) || null }),
        ...(amends ? { amends } : { time_in: time_in || null }),
      },
    ],
  };
}
