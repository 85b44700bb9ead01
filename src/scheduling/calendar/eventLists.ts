/*
 * Narrows lists of calendar events by text, type or count name, and gathers the types that occur
 * in them.
 */
import { finderOf } from '@/app/textSearch';
import { type CalendarEvent, calendarDate } from '../calendarModel';

type EventFilter = { search: string; type: string };

export function filterEvents(events: readonly CalendarEvent[], { search, type }: EventFilter) {
  const matches = finderOf(search);
  // An empty type lets events of every type through.
  return events.filter(
    ({ event_type, title, notes, event_date }) =>
      (!type || event_type === type) && matches(title, notes, calendarDate(event_date)),
  );
}

export function eventTypesIn(events: readonly CalendarEvent[]): string[] {
  // The sort works on the new array, so the caller's events keep their order.
  return [...new Set(events.map(({ event_type }) => event_type))].sort();
}

/** The events behind a count of the calendar's summary. */
export function countedEvents(events: readonly CalendarEvent[], name: string) {
  // This is the caller's own array, not a copy.
  if (name === 'events') return events;
  // Every name but 'class_days' selects the events without classes.
  return events.filter(({ is_class_day }) => Boolean(is_class_day) === (name === 'class_days'));
}
