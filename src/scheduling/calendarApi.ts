import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { CalendarEventDraft, SchoolCalendar } from './calendarModel';

export async function getSchoolCalendar(signal?: AbortSignal): Promise<SchoolCalendar> {
  return unwrapResponseData<SchoolCalendar>(await apiClient.get('/tavrel/calendar', { signal }));
}

export const saveCalendarEvent = (event: CalendarEventDraft) =>
  event.id
    ? apiClient.put(`/tavrel/calendar/${event.id}`, event)
    : apiClient.post('/tavrel/calendar', event, { about: 'the new event' });

export const deleteCalendarEvent = (id: number) => apiClient.delete(`/tavrel/calendar/${id}`);
