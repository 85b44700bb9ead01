import type { Database } from '../core/database.ts';
import { gradedTerms, gradingStay } from '../directory/gradedTerms.ts';
import { idList } from '../directory/reach.ts';
import { type SchoolYear, staysOf } from '../directory/stays.ts';

type TermClass = { learner: number; term: number; section: number };

/**
 * The class that grades each term of those learners who have been in several. Another one may have kept a copy of the
 * grade, which isn't corrected.
 */
export function termClassesOfMovers(db: Database, year: SchoolYear, learners: number[]): TermClass[] {
  const movers = db.all<{ id: number }>(
    `SELECT e.learner_id AS id FROM json_each(?) l
     CROSS JOIN enrollments e ON e.learner_id = l.value AND e.school_year_id = ?
     GROUP BY e.learner_id HAVING MIN(e.section_id) < MAX(e.section_id)`,
    [idList(learners), year.school_year_id],
  );
  const ids = movers.map(({ id }) => id);
  const terms = gradedTerms(db, year);
  return [...staysOf(db, year, ids, { forGrades: true })].flatMap(([learner, stays]) =>
    terms.flatMap((days) => {
      const stay = gradingStay(db, stays, days);
      return stay ? [{ learner, term: days.term, section: stay.section_id }] : [];
    }),
  );
}

/** Of learners who have been in several classes, the one that grades the term. */
export function termClassOf(
  db: Database,
  year: SchoolYear,
  learners: number[],
  period: number,
): Map<number, number> {
  const classes = termClassesOfMovers(db, year, learners).filter(({ term }) => term === period);
  return new Map(classes.map(({ learner, section }) => [learner, section]));
}
