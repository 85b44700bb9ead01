/** The school calendar as the server sends it, and what its events say of a day. */
import { passesOver } from '@/app/dates/weekends';

export type ClassSession = 'full_day' | 'morning' | 'afternoon' | 'none';

export const classSessionLabels: Record<ClassSession, string> = {
  full_day: 'Whole day classes',
  morning: 'Morning classes only',
  afternoon: 'Afternoon classes only',
  none: 'No classes',
};

export const termChoices = [1, 2, 3].map((term) => ({ value: String(term), label: `Term ${term}` }));

/** The kinds that the editor offers. Stored events may be of others, as "suspension". */
export const calendarEventTypes = [
  'school_day',
  'holiday',
  'no_class',
  'class_start',
  'term_start',
  'term_end',
  'activity',
] as const;

export type CalendarEvent = {
  id: number;
  /** Dates may come with a time part: read them with `calendarDate`. */
  event_date: string;
  /** The last day, included; without one the event is over on its first. */
  end_date?: string | null;
  title: string;
  event_type: string;
  is_class_day?: boolean | number | null;
  class_session?: ClassSession | '' | null;
  notes?: string | null;
  /** Without a term the event applies by its dates alone. */
  term?: number | null;
  /** Empty for the whole school. */
  section_ids?: number[] | null;
  /** The same sections, as the server names them. */
  sections?: { id: number; grade_level: number; name: string }[] | null;
  read_only?: boolean | null;
  /** Days of weekends that the event passes over, on which attendance was taken. */
  weekends_met?: string[] | null;
};

/** An event in the editor, which is also what is sent: a stored one with all that it carried. */
export type CalendarEventDraft = Partial<CalendarEvent> & {
  event_date: string;
  end_date: string | null;
  title: string;
  event_type: string;
  class_session: ClassSession;
  is_class_day: boolean;
  notes: string;
  term: number | null;
  section_ids: number[];
};

export type SchoolTerm = {
  term: number;
  start_date?: string | null;
  end_date?: string | null;
  events?: CalendarEvent[] | null;
};

export type CalendarSection = {
  id: number;
  grade_level: number;
  section_name: string;
  grade_name?: string | null;
};

export type SchoolCalendar = {
  events: CalendarEvent[];
  terms: SchoolTerm[];
  sections: CalendarSection[];
  /** Counts by name: `events`, `class_days`, and others that count events without classes. */
  summary: Record<string, number>;
  can_manage: boolean;
  can_download_weekly_sheet: boolean;
};

export type DayKind =
  'class-day' | 'half-day' | 'holiday' | 'event' | 'activity' | 'boundary' | 'no-class' | 'weekend';

/** The date (YYYY-MM-DD) in a date text of the server. */
export function calendarDate(value: string | null | undefined): string {
  return (value ?? '').slice(0, 10);
}

export function coversDate(
  { event_date, end_date }: Pick<CalendarEvent, 'event_date' | 'end_date'>,
  date: string,
): boolean {
  return calendarDate(event_date) <= date && calendarDate(end_date || event_date) >= date;
}

/** What the calendar shows on a date. A school day that goes on over a weekend isn't one there. */
export const eventsOn = (events: readonly CalendarEvent[] | null | undefined, date: string) =>
  (events ?? []).filter(
    (event) =>
      coversDate(event, date) &&
      (event.event_type !== 'school_day' ||
        classSessionOf(event) === 'none' ||
        !passesOver(event, date) ||
        event.weekends_met?.includes(date)),
  );

type SessionFields = Pick<CalendarEvent, 'class_session' | 'is_class_day'>;

export function classSessionOf({ class_session, is_class_day }: SessionFields): ClassSession {
  return class_session || (is_class_day ? 'full_day' : 'none');
}

export function classSessionLabel(event: SessionFields): string {
  return classSessionLabels[classSessionOf(event)] ?? classSessionLabels.full_day;
}

/** What a day is, told by the events that cover it. The first rule that holds decides. */
export function calendarDayKind(events: readonly CalendarEvent[], isWeekend: boolean): DayKind {
  const some = (holds: (event: CalendarEvent, session: ClassSession) => boolean) =>
    events.some((event) => holds(event, classSessionOf(event)));

  if (some(isHoliday)) return 'holiday';
  if (some(({ event_type }, session) => session === 'none' || /^(suspension|no_class)$/.test(event_type))) {
    return 'no-class';
  }
  if (some((_, session) => session === 'morning' || session === 'afternoon')) return 'half-day';
  if (some(({ event_type }) => event_type === 'term_start' || event_type === 'term_end')) return 'boundary';
  if (some(({ event_type }) => event_type === 'activity')) return 'activity';
  if (some(({ event_type, is_class_day }) => event_type !== 'school_day' || !is_class_day)) return 'event';
  return isWeekend && events.length === 0 ? 'weekend' : 'class-day';
}

function isHoliday({ event_type, title }: CalendarEvent): boolean {
  return event_type.includes('holiday') || title.toLowerCase().includes('holiday');
}
