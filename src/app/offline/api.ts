import { apiClient, cachedGet, type RequestScope } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { DayEvent, TermDates } from './classDays';

/** What the daily download reads. It keeps the replies as they are for the screens that know them. */

type AttendanceSections = { sections?: { id: number }[]; terms?: TermDates[] };
export type TeachingLoad = { id: number; period?: number | null };

export async function getAttendanceOptions(scope: RequestScope): Promise<AttendanceSections> {
  return unwrapResponseData<AttendanceSections>(await cachedGet('/tavrel/attendance/options', { scope }));
}

export async function getTeachingLoads(scope: RequestScope): Promise<TeachingLoad[]> {
  const { data } = unwrapResponseData<{ data?: unknown }>(await cachedGet('/tavrel/loads', { scope }));
  return Array.isArray(data) ? data : [];
}

export async function getCalendarEvents(scope: RequestScope): Promise<DayEvent[]> {
  const { events } = unwrapResponseData<{ events?: DayEvent[] }>(
    await cachedGet('/tavrel/calendar', { scope }),
  );
  return events ?? [];
}

export async function getDailyRoster(
  scope: RequestScope,
  section_id: number,
  date: string,
): Promise<unknown> {
  const params = { section_id, date };
  return unwrapResponseData(await apiClient.get('/tavrel/attendance/daily', { scope, params }));
}

export async function getMonthReport(
  scope: RequestScope,
  section_id: number,
  month: string,
): Promise<unknown> {
  const params = { section_id, month, cumulative: 0 };
  return unwrapResponseData(await apiClient.get('/tavrel/attendance/sf2', { scope, params }));
}

export async function getClassRecord(scope: RequestScope, loadId: number, period: number): Promise<unknown> {
  const params = { period };
  return unwrapResponseData(await apiClient.get(`/tavrel/class-records/${loadId}`, { scope, params }));
}

export async function getOwnPhoto(): Promise<Uint8Array> {
  const reply = await apiClient.get<ArrayBuffer>('/tavrel/profile/photo', { responseType: 'arraybuffer' });
  return new Uint8Array(reply.data);
}
