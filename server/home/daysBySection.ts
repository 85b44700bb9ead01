/*
 * Reads terms, events and class programs once, sorts them by section and weekday in memory, and
 * returns a function that builds a school day when asked. Each day is built by schoolDay from the
 * date, the calendar of the section and the program, then kept for the next call.
 */
import type { Database } from '../core/database.ts';
import { weekday } from '../core/dates.ts';
import { manyRows } from '../core/manyRows.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { eventsOf, type SectionCalendar } from '../scheduling/calendar.ts';
import { type ProgramEntry, type SchoolDay, schoolDay, weekdayNames } from '../scheduling/schoolDays.ts';

/** The program is that of the weekday. */
type SectionDay = { day: SchoolDay; program: ProgramEntry[] };

/** Answers the periods of any section and date from the start on, with one reading of the class programs and the calendar. */
export function schoolDaysBySection(
  db: Database,
  sections: SectionRow[],
  start: string,
): (sectionId: number, date: string) => SectionDay {
  // The first section stands for all in terms and events, so the sections must share a school
  // year.
  const [first] = sections;
  const terms = first ? termsOf(db, first.school_year_id) : [];
  // Terms that ended before the start are left out, a term ending on that very day is not.
  const current = terms.filter(({ end_date }) => end_date >= start).map(({ term }) => term);
  const events = first ? eventsOf(db, first) : [];
  const programs = new Map<string, ProgramEntry[]>();
  const rows = manyRows<ProgramEntry & { section_id: number }>(
    db,
    [
      ...(['id', 'section_id', 'term', 'day', 'time_start', 'time_end'] as const),
      ...(['effective_start', 'effective_end', 'archived_on'] as const),
      ...(['subject_name', 'teacher_id', 'teacher', 'room'] as const),
    ],
    `SELECT *, '' AS subject_name, NULL AS teacher FROM schedule_entries
     WHERE is_async = 0 AND section_id IN (SELECT value FROM json_each(:sections))
       AND term IN (SELECT value FROM json_each(:terms)) ORDER BY time_start, id`,
    { sections: idList(sections.map(({ id }) => id)), terms: idList(current) },
  );
  // Entries keep the order of the query, by starting time and then id.
  for (const entry of rows) {
    const key = `${entry.section_id} ${entry.day}`;
    const program = programs.get(key);
    if (program) program.push(entry);
    else programs.set(key, [entry]);
  }
  // An event without sections applies to all of them.
  const calendars = new Map<number, SectionCalendar>(
    sections.map(({ id }) => [
      id,
      {
        terms,
        events: events.filter(({ section_ids }) => section_ids.length === 0 || section_ids.includes(id)),
      },
    ]),
  );
  // Repeated calls share the same day and program, so callers must not change them.
  const known = new Map<string, SectionDay>();
  return (sectionId, date) => {
    const key = `${sectionId} ${date}`;
    const found = known.get(key);
    if (found) return found;
    // The weekday counts from 1, the list of names from 0.
    const program = programs.get(`${sectionId} ${weekdayNames[weekday(date) - 1]}`) ?? [];
    const day = schoolDay(date, calendars.get(sectionId) ?? { terms, events: [] }, program);
    known.set(key, { day, program });
    return { day, program };
  };
}
