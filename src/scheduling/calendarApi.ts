import { apiClient } from '@/app/http/apiClient';
import type { Draft, SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { CalendarEventDraft, SchoolCalendar } from './calendarModel';

export async function getSchoolCalendar(signal?: AbortSignal): Promise<SchoolCalendar> {
  return unwrapResponseData<SchoolCalendar>(await apiClient.get('/tavrel/calendar', { signal }));
}

/** Answers what its user should know of what the event closes. */
export async function saveCalendarEvent(
  draft: Draft<CalendarEventDraft>,
  options?: SaveOptions,
): Promise<string | null> {
  const event = { ...draft, end_date: draft.end_date || null, term: Number(draft.term) || null };
  const reply = event.id
    ? await apiClient.put(`/tavrel/calendar/${event.id}`, event, options)
    : await apiClient.post('/tavrel/calendar', event, { about: 'the new event', ...options });
  return unwrapResponseData<{ remark?: string | null } | null>(reply)?.remark ?? null;
}

export const deleteCalendarEvent = (id: number) => apiClient.delete(`/tavrel/calendar/${id}`);
