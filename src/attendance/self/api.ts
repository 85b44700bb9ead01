import { apiClient, cachedGet } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { LocationFix } from '../deviceLocation';
import type { AttendanceMark } from '../marks';

export type SelfAttendancePeriod = {
  class_schedule_id: number;
  attendance_date?: string | null;
  subject: string;
  teacher?: string | null;
  room?: string | null;
  time_start: string;
  time_end: string;
  /** The moments between which the check-in is open. */
  prompt_opens_at?: string | null;
  prompt_closes_at?: string | null;
};

export type SelfAttendanceStatus = {
  date: string;
  /** `period` can be checked in for now. */
  eligible: boolean;
  /** Why not: `no_class_day`, `already_recorded`. */
  reason?: string | null;
  period?: SelfAttendancePeriod | null;
  /** The periods of the day that have no mark yet. */
  periods?: SelfAttendancePeriod[] | null;
  /** The periods to remind of, also of the days to come. */
  notification_periods?: SelfAttendancePeriod[] | null;
  /** What the learner has sent for the period and nobody has decided yet. */
  request?: { status?: string | null } | null;
  already_recorded?: boolean;
  /** A beadle may check in for any period of the day. */
  beadle_anytime?: boolean;
  geofence?: { radius_meters?: number | null } | null;
  school_day?: { event_title?: string | null } | null;
};

/** The prompt of every page and the card of the attendance page ask at the same moments: one reply serves both. */
export async function getSelfAttendance(
  params: { class_schedule_id?: number } = {},
): Promise<SelfAttendanceStatus> {
  return unwrapResponseData(await cachedGet('/tavrel/attendance/self/current', { params }, 3_000));
}

/** The prompt sends it through the offline queue, which takes the address. */
export const selfAttendancePath = '/tavrel/attendance/self/requests';

export type SelfAttendanceRequest = { class_schedule_id: number; location: LocationFix };

/** `data.status` is the mark that was recorded. */
export type SelfAttendanceReply = { message?: string | null; data?: { status?: AttendanceMark | null } };

export const postSelfAttendance = (request: SelfAttendanceRequest) =>
  apiClient.post<SelfAttendanceReply>(selfAttendancePath, request);

// Check-ins that wait for a reviewer

export type AttendanceApproval = {
  id: number;
  student: { name: string };
  section: { name: string };
  period: { subject: string; time_start: string; time_end: string };
  requested_status: string;
  /** `offline` when the check-in waited on the learner's device. */
  submission_source?: string | null;
  requested_at: string;
};

export async function getAttendanceApprovals(signal?: AbortSignal): Promise<AttendanceApproval[]> {
  const reply = await apiClient.get('/tavrel/attendance/requests', { signal });
  return unwrapResponseData<{ requests?: AttendanceApproval[] }>(reply).requests ?? [];
}

export type ReviewDecision = 'approve' | 'reject';

/** `written` is false where the period was marked after the check-in: that mark stays. */
export type ReviewReply = { message?: string | null; data?: { unread_count?: number; written?: boolean } };

export const reviewAttendanceRequest = (id: number, decision: ReviewDecision) =>
  apiClient.post<ReviewReply>(`/tavrel/attendance/requests/${id}/review`, { decision });
