import { apiClient } from '@/app/http/apiClient';
import type { Draft, SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { CalendarEventDraft, SchoolCalendar } from './calendarModel';

export async function getSchoolCalendar(signal?: AbortSignal): Promise<SchoolCalendar> {
  return unwrapResponseData<SchoolCalendar>(await apiClient.get('/tavrel/calendar', { signal }));
}

export function saveCalendarEvent(draft: Draft<CalendarEventDraft>, options?: SaveOptions) {
  const event = { ...draft, end_date: draft.end_date || null, term: Number(draft.term) || null };
  return event.id
    ? apiClient.put(`/tavrel/calendar/${event.id}`, event, options)
    : apiClient.post('/tavrel/calendar', event, { about: 'the new event', ...options });
}

export const deleteCalendarEvent = (id: number) => apiClient.delete(`/tavrel/calendar/${id}`);
