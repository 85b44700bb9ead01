import { passesOver } from '../../src/app/dates/weekends.ts';
import type { ClassSession } from '../../src/scheduling/calendarModel.ts';
import type { Database } from '../core/database.ts';
import { datesBetween, weekday } from '../core/dates.ts';
import { type Term, termsOf } from '../directory/schoolYear.ts';

export type { ClassSession };

export type CalendarEvent = {
  id: number;
  event_date: string;
  end_date: string | null;
  title: string;
  event_type: string;
  class_session: ClassSession;
  notes: string;
  term: number | null;
  /** Empty for the whole school. */
  section_ids: number[];
  read_only: boolean;
};

type SchoolYearScope = { school_id: number; school_year_id: number };

/**
 * In the order of their dates; of those on one date the last is the one that closes classes, by which clients go. One that
 * reaches beyond its term goes by its dates alone: a break that begins in a term doesn't end with it.
 */
export function eventsOf(db: Database, { school_id, school_year_id }: SchoolYearScope): CalendarEvent[] {
  return db
    .all<Omit<CalendarEvent, 'section_ids'> & { section_ids: string }>(
      `SELECT c.id, event_date, c.end_date, title, event_type, class_session, notes, t.term, section_ids, read_only
       FROM calendar_events c LEFT JOIN terms t ON t.school_year_id = c.school_year_id AND t.term = c.term
         AND event_date >= t.start_date AND COALESCE(c.end_date, event_date) <= t.end_date
       WHERE school_id = ? AND c.school_year_id = ?
       ORDER BY event_date, class_session = 'none', class_session <> 'full_day', c.id`,
      [school_id, school_year_id],
    )
    .map((event) => ({
      ...event,
      section_ids: JSON.parse(event.section_ids) as number[],
      read_only: Boolean(event.read_only),
    }));
}

/** The terms and the events that concern one section. */
export type SectionCalendar = {
  terms: Term[];
  events: CalendarEvent[];
  /** Days of weekends that an event passes over, on which the section has taken attendance. */
  met?: string[];
};

export const calendarOf = (db: Database, section: SchoolYearScope & { id: number }): SectionCalendar =>
  calendarsOf(db, termsOf(db, section.school_year_id), eventsOf(db, section))(section.id);

/** The calendar of each section, from one reading. */
export function calendarsOf(
  db: Database,
  terms: Term[],
  events: CalendarEvent[],
): (section: number) => SectionCalendar {
  const passed = [...new Set(events.flatMap(weekendsPassed))];
  const classes = passed.map((date) => ({ date, sections: sectionsThatMet(db, date) }));
  return (section) => ({
    terms,
    events: events.filter((event) => concerns(event, section)),
    met: classes.filter(({ sections }) => sections.includes(section)).map(({ date }) => date),
  });
}

export const concerns = ({ section_ids }: Pick<CalendarEvent, 'section_ids'>, section: number): boolean =>
  section_ids.length === 0 || section_ids.includes(section);

/** The days that the event would open, did it not pass over their weekend. */
export const weekendsPassed = (event: CalendarEvent): string[] =>
  makesSchoolDay(event)
    ? datesBetween(event.event_date, event.end_date ?? event.event_date).filter((date) =>
        passesOver(event, date),
      )
    : [];

/** Without classes in the program, one mark stands for the day. */
export const sectionsThatMet = (db: Database, date: string): number[] =>
  db.remembered(`sections that met on ${date}`, () =>
    db
      .all<{ section_id: number }>(
        'SELECT DISTINCT section_id FROM attendance_marks WHERE date = :date AND schedule_id = 0 AND status IS NOT NULL',
        { date },
      )
      .map(({ section_id }) => section_id),
  );

export type CalendarDay = {
  date: string;
  /** None outside the school year. */
  term: number | null;
  class_session: ClassSession;
  /** It would have classes, did no event call them off. */
  is_planned: boolean;
  /** What explains the day: an event, or the end of the year. */
  event_title: string | null;
};

export function termAt(terms: Term[], date: string): number | null {
  return terms.find(({ start_date, end_date }) => start_date <= date && end_date >= date)?.term ?? null;
}

/** Whether and when a section has classes on a date. On a weekend it has them when its program or an event says so. */
export function calendarDay(
  date: string,
  { terms, events, met = [] }: SectionCalendar,
  inProgram = weekday(date) <= 5,
): CalendarDay {
  const term = termAt(terms, date);
  const covering = events.filter((event) => covers(event, date) && (!event.term || event.term === term));
  const isOpened = covering.some(
    (event) => makesSchoolDay(event) && (met.includes(date) || !passesOver(event, date)),
  );
  const is_planned = term !== null && (inProgram || isOpened);
  const firstDay = classStart(events);
  if (firstDay && date < firstDay.event_date) {
    return { date, term, class_session: 'none', is_planned, event_title: firstDay.title };
  }
  const sessions = covering.map(({ class_session }) => class_session);
  const isOpen = (session: ClassSession) =>
    sessions.every((found) => found === 'full_day' || found === session);
  const class_session = !is_planned ? 'none' : openSessions(isOpen('morning'), isOpen('afternoon'));
  // Of several events the one that closes the most explains the day.
  const reason =
    covering.find((event) => event.class_session === 'none') ??
    covering.find((event) => event.class_session !== 'full_day') ??
    covering[0];
  const isAfterYear = date > (terms.at(-1)?.end_date ?? date);
  const event_title = reason?.title ?? (isAfterYear ? 'End of the school year' : null);
  return { date, term, class_session, is_planned, event_title };
}

export function covers(
  { event_date, end_date }: Pick<CalendarEvent, 'event_date' | 'end_date'>,
  date: string,
) {
  return event_date <= date && (end_date ?? event_date) >= date;
}

/** Noon divides the day. */
export function sessionAt(time: string): 'morning' | 'afternoon' {
  return time < '12:00' ? 'morning' : 'afternoon';
}

function openSessions(morning: boolean, afternoon: boolean): ClassSession {
  if (morning) return afternoon ? 'full_day' : 'morning';
  return afternoon ? 'afternoon' : 'none';
}

/** Most events only stand in the calendar, and leave the classes of their days as they are. */
export const changesDays = ({
  event_type,
  class_session,
}: Pick<CalendarEvent, 'event_type' | 'class_session'>): boolean =>
  class_session !== 'full_day' || ['school_day', 'class_start'].includes(event_type);

/** A make-up class on a weekend is entered as a school day. */
function makesSchoolDay({ event_type, class_session }: CalendarEvent): boolean {
  return event_type === 'school_day' && class_session !== 'none';
}

/** The first day that counts: what is entered for the section itself goes before the school's. */
function classStart(events: CalendarEvent[]): CalendarEvent | undefined {
  const starts = events.filter(({ event_type }) => event_type === 'class_start');
  const own = starts.filter(({ section_ids }) => section_ids.length > 0);
  return (own.length > 0 ? own : starts).at(-1);
}
