/*
 * Works out on which dates of a span each section has class, and has the database object remember
 * the result by span and sections.
 */
import type { Database } from '../core/database.ts';
import { datesBetween } from '../core/dates.ts';
import type { SectionRow } from '../directory/reach.ts';
import { schoolDaysBySection } from '../scheduling/daysBySection.ts';
import type { SchoolDay } from '../scheduling/schoolDays.ts';
import type { Span } from '../scheduling/yearLimits.ts';

type Section = Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>;

/** The class days of many sections of one school year, by section and date. */
export function classDaysOf(
  db: Database,
  sections: Section[],
  { start, end }: Span,
): Map<number, Map<string, SchoolDay>> {
  // The ids go in as given: sections 3 and 5 end the key with `3,5`, the reverse order with `5,3`,
  // which is remembered separately.
  const key = `class days ${start} ${end} ${sections.map(({ id }) => id)}`;
  return db.remembered(key, () => readClassDays(db, sections, { start, end }));
}

function readClassDays(db: Database, sections: Section[], { start, end }: Span) {
  const dayOf = schoolDaysBySection(db, sections, { start, end });
  const dates = datesBetween(start, end);
  return new Map(
    sections.map(({ id }) => {
      // A section without class days still gets an entry, an empty map.
      const days = dates.map((date) => dayOf(id, date).day).filter((day) => day.is_class_day);
      return [id, new Map(days.map((day) => [day.date, day]))];
    }),
  );
}
