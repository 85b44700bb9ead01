import { apiClient, type RequestScope } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { PeriodParams } from '@/class-record/periodKey';
import type { LocationFix } from './deviceLocation';
import type { AttendanceMark, DayPattern } from './marks';
import type { RecorderInfo } from './recorderRoleIcon';

/** A request may name the school and year it is for; otherwise it is for those that are selected. */
type Call = { scope?: RequestScope; signal?: AbortSignal };

const scopeFields = ({ school_id, school_year_id }: RequestScope = {}) => ({ school_id, school_year_id });

// Sections, terms and months of the user

export type AttendanceOptions = {
  sections: { id: number; grade_level?: number | null; base_name?: string | null; name: string }[];
  terms: { id: number; label?: string | null; start?: string | null; end?: string | null }[];
  current_term?: number | null;
  /** The months (YYYY-MM) that may be reported. */
  reporting_window?: { min_month?: string | null; max_month?: string | null } | null;
  viewer_mode?: string | null;
  /** The section of a learner who looks at their own record. */
  self_section_id?: number | null;
  sf2_scope?: { mode?: string | null; label?: string | null; description?: string | null } | null;
};

export async function getAttendanceOptions({ scope, signal }: Call = {}): Promise<AttendanceOptions> {
  return unwrapResponseData(await apiClient.get('/tavrel/attendance/options', { scope, signal }));
}

// Marks of one period

/** One learner's mark; `status` null clears it. */
export type MarkRecord = {
  student_id: number;
  status: AttendanceMark | null;
  remarks: string | null;
  time_in: string | null;
};

/** Marks of one period, or of none for an unscheduled daily record. */
export type DailyAttendanceSave = PeriodParams & {
  section_id: number;
  date: string;
  term: number;
  records: MarkRecord[];
  location?: LocationFix;
};

export const putDailyAttendance = (save: DailyAttendanceSave, { scope }: Call = {}) =>
  apiClient.put('/tavrel/attendance/daily', { ...scopeFields(scope), ...save }, { scope });

export const deleteAttendanceRecord = (id: number, { scope }: Call = {}) =>
  apiClient.delete(`/tavrel/attendance/records/${id}`, { scope });

// Every period of a day at once

export type DayPatternSave = {
  section_id: number;
  date: string;
  term?: number;
  pattern: DayPattern;
  student_ids: number[];
  location?: LocationFix;
};

export const putDayPattern = (save: DayPatternSave, { scope }: Call = {}) =>
  apiClient.put('/tavrel/attendance/day-pattern', { ...scopeFields(scope), ...save }, { scope });

// One learner's records

/** A scheduled period of a learner's day, marked or not. */
export type LearnerPeriod = {
  /** The stored record; none while the period has no mark. */
  id?: number | null;
  /** None for a mark of the whole day, taken when nothing was scheduled. */
  schedule_id: number | null;
  attendance_schedule_id?: number | null;
  term: number;
  subject_name: string;
  time_start?: string | null;
  time_end?: string | null;
  status: AttendanceMark | null;
  remarks?: string | null;
  time_in?: string | null;
  can_edit?: boolean;
  /** The school calendar closes this period on a half-day: it doesn't count. */
  calendar_closed?: boolean;
  /** The record belongs to an older schedule. */
  stale_schedule?: boolean;
};

export type AttendanceHistory = {
  section?: { id: number } | null;
  selected_date_periods?: LearnerPeriod[];
};

export async function getAttendanceHistory(
  studentId: number,
  params: { month: string; date?: string; section_id?: number },
  { scope, signal }: Call = {},
): Promise<AttendanceHistory> {
  const path = `/tavrel/attendance/students/${studentId}/history`;
  return unwrapResponseData(await apiClient.get(path, { params, scope, signal }));
}

// Marks of a section over a range of dates

export type RangePeriod = {
  id: number;
  status: AttendanceMark | null;
  subject_name?: string | null;
  time_start?: string | null;
  time_end?: string | null;
  recorded_by?: RecorderInfo | null;
};

export type RangeRecord = { date: string; status: AttendanceMark | null; periods?: RangePeriod[] };

export type RangeLearner = {
  id: number;
  name: string;
  lrn?: string | null;
  profile_photo_ready?: boolean | null;
  summary?: Partial<Record<AttendanceMark, number>> | null;
  excluded_dates?: string[];
  records: RangeRecord[];
};

export type AttendanceRange = {
  start: string;
  end: string;
  dates: string[];
  date_scope?: Record<string, { is_class_day?: boolean; event_title?: string | null }>;
  section?: { section_name?: string | null } | null;
  students: RangeLearner[];
};
