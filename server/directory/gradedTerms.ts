import type { Database } from '../core/database.ts';
import { datesBetween, weekday } from '../core/dates.ts';
import type { Call } from '../core/request.ts';
import { calendarDay, eventsOf } from '../scheduling/calendar.ts';
import { type Term, termsOf } from './schoolYear.ts';
import { type SchoolYear, type Stay, stayAtEnd } from './stays.ts';

export type GradedTerm = Term & { first_class_day: string; last_class_day: string };

/** The terms of a school, for grades: whoever changes classes after the last class day has spent the term in the former one. */
export function gradedTerms(db: Database, { school_id, school_year_id }: SchoolYear): GradedTerm[] {
  return db.remembered(`graded terms ${school_id} ${school_year_id}`, () => {
    const terms = termsOf(db, school_year_id);
    const events = eventsOf(db, { school_id, school_year_id }).filter(
      ({ section_ids }) => section_ids.length === 0,
    );
    const isClassDay = (date: string) =>
      weekday(date) <= 5 && calendarDay(date, { terms, events }).class_session !== 'none';
    return terms.map((term) => {
      const days = datesBetween(term.start_date, term.end_date);
      return {
        ...term,
        first_class_day: days.find(isClassDay) ?? term.start_date,
        last_class_day: days.findLast(isClassDay) ?? term.end_date,
      };
    });
  });
}

export function gradedTermOf({ db, viewer }: Pick<Call, 'db' | 'viewer'>, term: number): GradedTerm {
  const found = gradedTerms(db, viewer).find((one) => one.term === term);
  if (!found) throw new Error(`No term ${term}.`);
  return found;
}

/**
 * Of a learner's stays for grades, the one whose class grades the term. A class to which they came after the last class day
 * keeps what it has released already: the calendar may have closed the day of the move since.
 */
export function gradingStay(db: Database, stays: Stay[], term: GradedTerm): Stay | undefined {
  const onLastDay = stayAtEnd(stays, { ...term, end_date: term.last_class_day });
  const next = stayAtEnd(stays, term);
  const keeps = onLastDay && next && next !== onLastDay && hasReleased(db, next, onLastDay, term);
  return keeps ? next : onLastDay;
}

/** What the former class doesn't teach in the term says nothing: nobody but the next one can grade that. */
function hasReleased(db: Database, next: Stay, former: Stay, { term }: Term): boolean {
  const found = db.get(
    `SELECT 1 FROM class_records l
     JOIN (SELECT load_id, period, grades FROM finalized_terms
       UNION ALL SELECT load_id, period, grades FROM withdrawn_grades) r
       ON r.load_id = l.id AND r.period = :term
     WHERE l.section_id = :next AND r.grades ->> ('$.' || :learner) IS NOT NULL
       AND l.subject_id IN (SELECT subject_id FROM schedule_entries WHERE section_id = :former AND term = :term)`,
    { term, next: next.section_id, former: former.section_id, learner: next.learner_id },
  );
  return found !== undefined;
}
