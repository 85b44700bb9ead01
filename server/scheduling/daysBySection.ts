/*
 * Prepares the class programs and the calendar of a span, then returns a function that gives the
 * school day and the weekday's program for a section and a date. The outer call reads the terms,
 * events and schedule rows and sorts them by section. The inner one takes no database: it puts a
 * date together when first asked and keeps the answer. Dates outside the span may lack their
 * terms' classes and their events.
 */
import type { Database } from '../core/database.ts';
import { weekday } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import { manyRows } from '../core/manyRows.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { calendarsOf, eventsOf, type SectionCalendar } from './calendar.ts';
import { type ProgramEntry, type SchoolDay, schoolDay, weekdayNames } from './schoolDays.ts';
import type { Span } from './yearLimits.ts';

type Section = Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>;

/** The program is that of the weekday. */
type SectionDay = { day: SchoolDay; program: ProgramEntry[] };

/**
 * Answers any date of a span for many sections of one school year, from one reading of the class programs and the
 * calendar. The periods name neither subject nor teacher.
 */
export function schoolDaysBySection(
  db: Database,
  sections: Section[],
  { start, end }: Span,
  withoutEvent?: number,
): (sectionId: number, date: string) => SectionDay {
  // Terms and events are looked up by the first section on behalf of all of them. Without sections
  // there are none of either.
  const [first] = sections;
  const terms = first ? termsOf(db, first.school_year_id) : [];
  // Both ends count: a term whose last day is the first day of the span is still in.
  const touched = terms.filter((term) => term.start_date <= end && term.end_date >= start);
  const events = (first ? eventsOf(db, first) : []).filter(
    // Before the first day of classes there are none.
    ({ id, event_type, event_date, end_date }) =>
      id !== withoutEvent &&
      (event_type === 'class_start' || (event_date <= end && (end_date ?? event_date) >= start)),
  );
  // The effective dates are read but not applied here, so a program can hold rows that aren't in
  // force on the date asked for, or that belong to another term of the span.
  const rows = manyRows<ProgramEntry & { section_id: number }>(
    db,
    [
      ...(['id', 'section_id', 'term', 'day', 'time_start', 'time_end'] as const),
      ...(['effective_start', 'effective_end', 'added_on'] as const),
      ...(['subject_name', 'teacher_id', 'teacher', 'room'] as const),
    ],
    `SELECT *, '' AS subject_name, NULL AS teacher FROM schedule_entries
     WHERE is_async = 0 AND section_id IN (SELECT value FROM json_each(:sections))
       AND term IN (SELECT value FROM json_each(:terms)) ORDER BY time_start, id`,
    {
      sections: idList(sections.map(({ id }) => id)),
      terms: idList(touched.map(({ term }) => term)),
    },
  );
  const programs = groupedBy(rows, ({ section_id, day }) => `${section_id} ${day}`);
  const calendarOf = calendarsOf(db, terms, events);
  const calendars = new Map<number, SectionCalendar>(sections.map(({ id }) => [id, calendarOf(id)]));
  // Whoever asks for the same section and date again gets the same day object, so callers must not
  // change it.
  const known = new Map<string, SectionDay>();
  const periods = new Map<string, SchoolDay['periods']>();
  return (sectionId, date) => {
    const key = `${sectionId} ${date}`;
    const found = known.get(key);
    if (found) return found;
    // weekday counts from 1 and the list of names from 0. A weekday without classes gives an empty
    // program.
    const program = programs.get(`${sectionId} ${weekdayNames[weekday(date) - 1]}`) ?? [];
    const day = schoolDay(date, calendars.get(sectionId) ?? { terms, events: [] }, program, periods);
    known.set(key, { day, program });
    return { day, program };
  };
}
