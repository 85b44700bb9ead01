import type { TermDates } from '@/app/dates/terms';
import { apiClient, cachedGet, type RequestScope } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { DayEvent } from './classDays';

/** What the daily download reads. It keeps the replies as they are for the screens that know them. */

export type TeachingLoad = {
  id: number;
  period?: number | null;
  section_id?: number;
  teacher_id?: number | null;
};

/** `opens_first` names the class record that opens when nobody has chosen one. */
export type TeachingLoads = {
  data?: TeachingLoad[];
  opens_first?: { load: number; period: number } | null;
};

export const periodIds = ['attendance_schedule_id', 'class_schedule_id', 'jhs_program_row_id'] as const;
/** A write names its period by one of them, or none. */
export type PeriodIds = { [Name in (typeof periodIds)[number]]?: number };
export type Period = PeriodIds & { time_start?: string | null; closed?: boolean; can_record?: boolean };

const readShared = async <T>(scope: RequestScope, path: string) =>
  unwrapResponseData<T>(await cachedGet(path, { scope }));

export const getAttendanceOptions = (scope: RequestScope) =>
  readShared<{
    sections?: { id: number; is_active?: number; adviser_id?: number | null }[];
    terms?: TermDates[];
  }>(scope, '/tavrel/attendance/options');

export const getTeachingLoads = (scope: RequestScope) => readShared<TeachingLoads>(scope, '/tavrel/loads');

export const getCalendarEvents = (scope: RequestScope) =>
  readShared<{ events?: DayEvent[] }>(scope, '/tavrel/calendar');

/** What a page waits for goes first. */
const readLater = async (scope: RequestScope, path: string, params: Record<string, string | number>) =>
  unwrapResponseData(await apiClient.get(path, { scope, params, headers: { 'X-Nimbra-Later': '1' } }));

export const getDailyRoster = (scope: RequestScope, section_id: number, date: string) =>
  readLater(scope, '/tavrel/attendance/daily', { section_id, date });

/** The periods of a day, and which of them was asked for by one of its ids. */
export const getPeriods = async (
  scope: RequestScope | undefined,
  section_id: number,
  date: string,
  period: PeriodIds,
): Promise<{ schedules?: Period[]; selected_schedule?: Period | null }> => {
  const params = { section_id, date, ...period };
  return unwrapResponseData(await apiClient.get('/tavrel/attendance/daily', { scope, params }));
};

export const getMonthReport = (scope: RequestScope, section_id: number, month: string) =>
  readLater(scope, '/tavrel/attendance/sf2', { section_id, month, cumulative: 0 });

export const getClassRecord = (scope: RequestScope, load: number, period: number) =>
  readLater(scope, `/tavrel/class-records/${load}`, { period });

export const getOwnPhoto = () =>
  apiClient
    .get<ArrayBuffer>('/tavrel/profile/photo', { responseType: 'arraybuffer' })
    .then(({ data }) => new Uint8Array(data));
