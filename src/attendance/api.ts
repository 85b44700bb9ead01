import { apiClient, cachedGet, type RequestScope } from '@/app/http/apiClient';
import { formerValues } from '@/app/http/formerValues';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import { submitOrQueue } from '@/app/offline/submitOrQueue';
import type { Target } from '@/app/saving/edits';
import { nextStamp } from '@/app/saving/nextStamp';
import { wordsOfAct, wordsOfEdits } from '@/app/saving/words';
import type { LearnerIdentity } from '@/papers/learnerOrder';
import type { DailyRoster } from './dailyRoster';
import type { LocationFix } from './deviceLocation';
import type { AttendanceMark, DayPattern, MarkCounts } from './marks';
import { type PeriodKey, type PeriodParams, periodKeyParams } from './periodKey';
import type { RecorderInfo } from './recorderRoleIcon';

/** The paths of the writes that may wait on the device, where they are found again by these. */
export const dailyPath = '/tavrel/attendance/daily';
export const dayPatternPath = '/tavrel/attendance/day-pattern';

/** A request may name the school and year it is for; otherwise it is for those that are selected. */
type Call = { scope?: RequestScope; signal?: AbortSignal };

const scopeFields = ({ school_id, school_year_id }: RequestScope = {}) => ({ school_id, school_year_id });

// Sections, terms and months of the user

export type AttendanceOptions = {
  /** The first is the one to open with: the user's class of this moment, if there is one. */
  sections: {
    id: number;
    grade_level?: number | null;
    base_name?: string | null;
    name: string;
    /** 0 once the section is closed: its records can be read, and nothing is added. */
    is_active?: number;
  }[];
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

/** The same, from the reply that others have just asked for. After the bell it begins with another class. */
export async function getSharedAttendanceOptions(): Promise<AttendanceOptions> {
  return unwrapResponseData(await cachedGet('/tavrel/attendance/options'));
}

// Marks of one period

/** Without a period the server chooses one. */
export type RosterQuery = PeriodParams & { section_id: number; date: string; term: number };

export async function getDailyRoster(params: RosterQuery, signal?: AbortSignal): Promise<DailyRoster> {
  return unwrapResponseData(await apiClient.get(dailyPath, { params, signal }));
}

/** One learner's mark; `status` null clears it. */
export type MarkRecord = {
  student_id: number;
  status: AttendanceMark | null;
  /** Left out by those who may not read it: what is kept stays. */
  remarks?: string | null;
  /** Only what `amends` a mark may leave it out: then the time stays, as remarks do. */
  time_in?: string | null;
  /**
   * With a mark given to many at once: until when its page knows the learner's mark (`read_at` of the roster, `saved_at`
   * of the last save). What was marked elsewhere after that stays, and the answer names those learners in `kept`.
   */
  unless_marked_since?: string;
  /** Says more of a mark that stands already: it counts only while that mark stands, and replaces nothing newer. */
  amends?: boolean;
  /** When the mark was made, by the school's clock: the newest counts, however late it arrives. */
  recorded_at?: string;
};

/** Marks of one period, or of none for an unscheduled daily record. */
export type DailyAttendanceSave = PeriodParams & {
  section_id: number;
  date: string;
  term: number;
  records: MarkRecord[];
  location?: LocationFix;
};

/** How many marks were taken, and what stands in place of those that were not. */
export type DailyAttendanceReply = {
  stored: number;
  /** By the server's clock. */
  saved_at: string;
  /** These learners were marked elsewhere since, or the sender may not change their marks. */
  kept: KeptMark[];
  /** How many others are not in the class on that day, such as who has moved meanwhile: they get no mark there. */
  passed_over: number;
};

export type KeptMark = MarkRecord & { recorded_by: RecorderInfo | null; approved_by: RecorderInfo | null };

/** Where marks belong: one period of one date and term, or the day itself when nothing is scheduled. */
export type MarksPlace = { section_id: number; date: string; term: number; period: PeriodKey };

const markCell = ['student_id'];

/** How marks reach their period. */
export const marksTarget = ({ period, ...day }: MarksPlace, section?: string): Target => ({
  endpoint: dailyPath,
  body: { ...day, ...periodKeyParams(period) },
  list: 'records',
  cell: markCell,
  description: `Attendance · ${section ?? 'class'} · ${day.date}`,
});

/** Sends the marks, or keeps them on the device until the connection is back. */
export function submitDailyAttendance(
  actorId: number,
  save: DailyAttendanceSave,
  description: string,
  inWords: (record: MarkRecord) => string,
) {
  const records = save.records.map((record) => ({ recorded_at: nextStamp(), ...record }));
  return submitOrQueue<{ data?: DailyAttendanceReply }>({
    actorId,
    method: 'put',
    endpoint: dailyPath,
    payload: { ...save, records },
    description,
    words: wordsOfEdits({ cell: markCell }, records, inWords),
  });
}

export const putDailyAttendance = (save: DailyAttendanceSave, { scope }: Call = {}) =>
  apiClient.put<{ data: DailyAttendanceReply }>(dailyPath, { ...scopeFields(scope), ...save }, { scope });

/** Clears the mark that the user has seen, and not one that a colleague has made in its place. */
export const deleteAttendanceRecord = (
  { id, status }: Pick<LearnerPeriod, 'id' | 'status'>,
  { scope }: Call = {},
) => apiClient.delete(`/tavrel/attendance/records/${id}`, { scope, headers: formerValues({ status }) });

// Every period of a day at once

export type DayPatternSave = {
  section_id: number;
  date: string;
  term?: number;
  pattern: DayPattern;
  student_ids: number[];
  location?: LocationFix;
  /** When it was chosen: a mark made after it outlasts it, even if it arrives first. */
  recorded_at?: string;
};

/** `scheduled_periods` tells how many periods were set. */
export type DayPatternReply = { scheduled_periods?: number | null };

/** `learners` says for whom, where the description doesn't. */
export const submitDayPattern = (
  actorId: number,
  save: DayPatternSave,
  description: string,
  learners?: string,
) =>
  submitOrQueue({
    actorId,
    method: 'put',
    endpoint: dayPatternPath,
    payload: { recorded_at: nextStamp(), ...save },
    description,
    words: learners ? wordsOfAct(learners) : undefined,
  });

export const putDayPattern = (save: DayPatternSave, { scope }: Call = {}) =>
  apiClient.put(dayPatternPath, { ...scopeFields(scope), ...save }, { scope });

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

/** A learner's marks of one month (YYYY-MM). */
type MonthlySummary = Record<AttendanceMark, number> & {
  month: string;
  days: number;
  periods: number;
  /** How many percent of the periods were attended. */
  rate: number;
};

export type HistoryRecord = LearnerPeriod & {
  date: string;
  /** The class in which the learner was on that day. */
  section_id?: number;
};

export type AttendanceHistory = {
  /** False for those who get the marks without the reasons of absence; they may still send one with a mark. */
  can_see_reasons?: boolean;
  /** "subject_teacher" for those who may correct their own periods only. */
  sf2_scope?: { mode?: string | null } | null;
  student?: { name?: string | null } | null;
  section?: { id: number } | null;
  /** Named figures, in the order in which they are shown. */
  summary?: Record<string, number | string | null>;
  chart?: { label: string; total: number }[];
  /** The marks of the month. */
  records?: HistoryRecord[];
  selected_date_periods?: LearnerPeriod[];
  monthly_summary?: MonthlySummary[];
};

export type HistoryQuery = {
  month: string;
  date?: string;
  term?: number;
  section_id?: number;
  /** Asks for the day as School Form 2 counts it. */
  sf2_scope?: 1;
  /** Leaves out everything but the periods of `date`. */
  detail_only?: 1;
};

export async function getAttendanceHistory(
  studentId: number,
  params: HistoryQuery,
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

/** The marks of single periods, and how many periods are over without one. */
export type PeriodCounts = MarkCounts & { unmarked: number };

export type RangeRecord = {
  date: string;
  status: AttendanceMark | null;
  periods?: RangePeriod[];
  /** How many periods of the day have no mark. */
  unmarked?: number;
};

export type RangeLearner = LearnerIdentity & {
  id: number;
  name: string;
  lrn?: string | null;
  profile_photo_ready?: boolean | null;
  summary?: Partial<PeriodCounts> | null;
  excluded_dates?: string[];
  records: RangeRecord[];
};

export type AttendanceRange = {
  start: string;
  end: string;
  dates: string[];
  date_scope?: Record<string, { is_class_day?: boolean; event_title?: string | null; marks?: PeriodCounts }>;
  section?: { section_name?: string | null } | null;
  students: RangeLearner[];
};

export async function getAttendanceRange(
  params: { section_id: number; start: string; end: string },
  signal?: AbortSignal,
): Promise<AttendanceRange> {
  return unwrapResponseData(await apiClient.get('/tavrel/attendance/range', { params, signal }));
}

// The school's boundary

export type GeofencePolicy = {
  enabled: boolean;
  camera_test_mode?: boolean;
  latitude: number;
  longitude: number;
  radius_meters: number;
  max_accuracy_meters: number;
};

/** A school that has never set its boundary has no values yet. */
export async function getGeofence(): Promise<Partial<GeofencePolicy>> {
  return unwrapResponseData(await apiClient.get('/tavrel/attendance/geofence'));
}

export async function putGeofence(
  policy: GeofencePolicy,
  options?: SaveOptions,
): Promise<Partial<GeofencePolicy>> {
  return unwrapResponseData(await apiClient.put('/tavrel/attendance/geofence', policy, options));
}
