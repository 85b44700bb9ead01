import { apiClient } from '@/app/http/apiClient';
import type { Draft, SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { CalendarEventDraft, SchoolCalendar } from './calendarModel';

export async function getSchoolCalendar(signal?: AbortSignal): Promise<SchoolCalendar> {
  return unwrapResponseData<SchoolCalendar>(await apiClient.get('/tavrel/calendar', { signal }));
}

export type ChangedCalendar = {
  /** How many accounts get a notice of classes that are called off in the next days, or held after all. */
  told?: number;
  /** What the user should know of what the event closes. */
  remark?: string | null;
} | null;

export async function saveCalendarEvent(
  draft: Draft<CalendarEventDraft>,
  options?: SaveOptions,
): Promise<ChangedCalendar> {
  const event = { ...draft, end_date: draft.end_date || null, term: Number(draft.term) || null };
  const reply = event.id
    ? await apiClient.put(`/tavrel/calendar/${event.id}`, event, options)
    : await apiClient.post('/tavrel/calendar', event, { about: 'the new event', ...options });
  return unwrapResponseData<ChangedCalendar>(reply);
}

export const deleteCalendarEvent = async (id: number) =>
  unwrapResponseData<ChangedCalendar>(await apiClient.delete(`/tavrel/calendar/${id}`));
