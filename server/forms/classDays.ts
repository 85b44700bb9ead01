import type { Database } from '../core/database.ts';
import { addDays, weekday } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { eventsOf } from '../scheduling/calendar.ts';
import { type ProgramEntry, type SchoolDay, schoolDay, weekdayNames } from '../scheduling/schoolDays.ts';
import type { Span } from '../scheduling/yearLimits.ts';

type Section = Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>;

/** The class days of many sections of one school year, by section and date, from one reading of the class programs. */
export function classDaysOf(
  db: Database,
  sections: Section[],
  { start, end }: Span,
): Map<number, Map<string, SchoolDay>> {
  const [first] = sections;
  if (!first) return new Map();
  const terms = termsOf(db, first.school_year_id);
  const events = eventsOf(db, first).filter(
    ({ event_type, event_date, end_date }) =>
      event_type === 'class_start' || (event_date <= end && (end_date ?? event_date) >= start),
  );
  const program = db.all<ProgramEntry & { section_id: number }>(
    `SELECT id, section_id, '' AS subject_name, teacher_id, NULL AS teacher, NULL AS room, term, day, time_start, time_end,
       effective_start, effective_end, archived_on
     FROM schedule_entries
     WHERE is_async = 0 AND section_id IN (SELECT value FROM json_each(:sections))
       AND term IN (SELECT value FROM json_each(:terms))`,
    {
      sections: idList(sections.map(({ id }) => id)),
      terms: idList(
        terms.filter((term) => term.start_date <= end && term.end_date >= start).map(({ term }) => term),
      ),
    },
  );
  const programs = groupedBy(program, ({ section_id, day }) => section_id + day);
  const dates: string[] = [];
  for (let date = start; date <= end; date = addDays(date, 1)) dates.push(date);
  return new Map(
    sections.map(({ id }) => {
      const calendar = {
        terms,
        events: events.filter(({ section_ids }) => !section_ids.length || section_ids.includes(id)),
      };
      const days = dates
        .map((date) =>
          schoolDay(date, calendar, programs.get(id + (weekdayNames[weekday(date) - 1] ?? '')) ?? []),
        )
        .filter((day) => day.is_class_day);
      return [id, new Map(days.map((day) => [day.date, day]))];
    }),
  );
}
