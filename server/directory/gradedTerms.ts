import type { Database } from '../core/database.ts';
import { datesBetween, weekday } from '../core/dates.ts';
import { calendarDay, eventsOf } from '../scheduling/calendar.ts';
import { type Term, termsOf } from './schoolYear.ts';
import type { SchoolYear } from './stays.ts';

/**
 * The terms of a school as grades go by them: each ends with its last class day. Whoever changes classes in the days after
 * it has spent the term in the former one.
 */
export function gradedTerms(db: Database, { school_id, school_year_id }: SchoolYear): Term[] {
  return db.remembered(`graded terms ${school_id} ${school_year_id}`, () => {
    const terms = termsOf(db, school_year_id);
    const events = eventsOf(db, { school_id, school_year_id }).filter(
      ({ section_ids }) => section_ids.length === 0,
    );
    const isClassDay = (date: string) =>
      weekday(date) <= 5 && calendarDay(date, { terms, events }).class_session !== 'none';
    return terms.map((term) => ({
      ...term,
      end_date: datesBetween(term.start_date, term.end_date).findLast(isClassDay) ?? term.end_date,
    }));
  });
}
