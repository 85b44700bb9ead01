import { type CalendarEvent, calendarDate, classSessionLabel } from '../calendarModel';

/** The last day of an event that has more than one. */
export function lastDateOf({ event_date, end_date }: CalendarEvent): string | null {
  const end = calendarDate(end_date);
  return end && end !== calendarDate(event_date) ? end : null;
}

/** What a date of the calendar says of itself, one line an event. */
export function dayLines(events: readonly CalendarEvent[], isWeekend: boolean): string[] {
  if (events.length === 0) return [isWeekend ? 'Weekend' : 'Regular whole-day classes'];
  return events.map((event) => `${event.title} · ${classSessionLabel(event)}`);
}

/** Lets a long word break before its ending, where browsers without a dictionary would break anywhere. */
export function breakable(title: string): string {
  return title.replace(/(\w{5,})(ance|ence|ment|sion|ship|tion)/g, '$1\u00ad$2');
}

export function spaced(name: string): string {
  return name.replaceAll('_', ' ');
}
