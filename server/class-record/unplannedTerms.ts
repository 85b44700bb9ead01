import type { Database } from '../core/database.ts';
import { isStanding, isWeekOld } from '../scheduling/standing.ts';
import type { OpenLoad } from './reach.ts';

/**
 * The later terms in which the subject is offered, and due though the record has no class of them: they are still to be
 * planned, or wait for a teacher. In a term that has begun, what the section's program leaves out isn't taught, once that
 * program is a week old. A year that is over has no more classes.
 */
export function unplannedTerms(db: Database, { section_id, subject_id, periods }: OpenLoad): number[] {
  const [first = 1] = periods;
  const rows = db.all<{ term: number }>(
    `SELECT t.term FROM sections s JOIN terms t ON t.school_year_id = s.school_year_id JOIN subjects b ON b.id = :subject
     WHERE s.id = :section AND t.term > :first AND t.term IN (SELECT value FROM json_each(b.offered_terms))
       AND (SELECT MAX(end_date) FROM terms WHERE school_year_id = s.school_year_id) >= (SELECT today())
       AND (t.start_date > (SELECT today())
         OR NOT EXISTS (SELECT 1 FROM schedule_entries WHERE section_id = s.id AND term = t.term AND ${isWeekOld})
         OR COALESCE((SELECT MAX(e.subject_id = b.id) FROM schedule_entries e
           WHERE e.section_id = s.id AND e.term = t.term AND ${isStanding}), 1))`,
    { section: section_id, subject: subject_id, first },
  );
  return rows.map(({ term }) => term).filter((term) => !periods.includes(term));
}
