import type { Database } from '../core/database.ts';

/** In place of a last day, where there is none. */
export const always = '9999-12-31';

/**
 * In SQL: the class has not ended, or goes on until a planned change. One whose last lesson is today's has ended, but a
 * substitute has the class through the last day.
 */
export const goesOn = `COALESCE(archived_on > iif(effective_end = date(archived_on, '-1 day'),
  (SELECT today()), (SELECT date(today(), '+1 day'))), 1)`;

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

/**
 * A class that a substitute interrupts is stored in parts, before and after these days, and stands in the program as one.
 * Answers the ids of its parts in the order of their days; that of any other class alone.
 */
export function partsOf(db: Database, id: number): number[] {
  const place = `section_id, subject_id, COALESCE(teacher_id, 0), term, day, time_start, time_end, COALESCE(room, '')`;
  const parts = db.all<{ id: number }>(
    `WITH RECURSIVE chain (id) AS (
       SELECT :id UNION
       SELECT e.id FROM chain JOIN schedule_entries own ON own.id = chain.id
       JOIN schedule_entries e ON e.follows = own.id OR e.id = own.follows
     )
     SELECT id FROM schedule_entries
     WHERE id IN (SELECT id FROM chain) AND ${goesOn}
       AND (${place}) = (SELECT ${place} FROM schedule_entries WHERE id = :id)
     ORDER BY COALESCE(effective_start, ''), id`,
    { id },
  );
  return parts.map((part) => part.id);
}
