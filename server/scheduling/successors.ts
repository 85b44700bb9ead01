import type { Database } from '../core/database.ts';

/** In place of a last day, where there is none. */
export const always = '9999-12-31';

/** In SQL: the class has not ended, or goes on until a planned change. One whose last lesson is today's has ended. */
export const goesOn = `COALESCE(archived_on > (SELECT date(today(), '+1 day')), 1)`;

/** In SQL, of a class that goes on: it meets in these days, and not only for a time that is over or yet to come. */
export const isInForce = `COALESCE(effective_start <= (SELECT date(today(), '+1 day')), 1)
  AND COALESCE(effective_end >= (SELECT today()), 1)`;

/**
 * The class as it meets on a date, or by its last plan. With another hour or teacher it goes on under another id, of which
 * an open page, a device without signal or a form whose reply was lost knows nothing.
 */
export function entryOn(db: Database, id: number, date = always): number {
  const successors = `WITH RECURSIVE known (id) AS (
      SELECT :id UNION SELECT e.id FROM known JOIN schedule_entries e ON e.follows = known.id
    )
    SELECT e.id FROM known JOIN schedule_entries e ON e.id = known.id
    WHERE COALESCE(e.archived_on > :date, 1) AND COALESCE(e.effective_start <= :date, 1) ORDER BY e.id LIMIT 1`;
  return db.get<{ id: number }>(successors, { id, date })?.id ?? id;
}
