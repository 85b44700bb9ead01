import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import type { SectionRow } from '../directory/reach.ts';
import { schoolDaysBySection } from '../scheduling/daysBySection.ts';
import type { SchoolDay } from '../scheduling/schoolDays.ts';
import type { Span } from '../scheduling/yearLimits.ts';

/** The class days of many sections of one school year, by section and date. */
export function classDaysOf(
  db: Database,
  sections: Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>[],
  { start, end }: Span,
): Map<number, Map<string, SchoolDay>> {
  const dayOf = schoolDaysBySection(db, sections, { start, end });
  const dates: string[] = [];
  for (let date = start; date <= end; date = addDays(date, 1)) dates.push(date);
  return new Map(
    sections.map(({ id }) => {
      const days = dates.map((date) => dayOf(id, date).day).filter((day) => day.is_class_day);
      return [id, new Map(days.map((day) => [day.date, day]))];
    }),
  );
}
