import type { Database } from '../core/database.ts';
import { always } from './classPlan.ts';

/** In SQL: the class stands in the program from today on, if only for a day, or did so until the end of a former term. */
export const isStanding = `COALESCE(effective_end >= (SELECT today()), 1)`;

/** In SQL: it meets on the days around today, and not only for a time that is over or yet to come. */
export const isInForce = `COALESCE(effective_start <= (SELECT date(today(), '+1 day')), 1) AND ${isStanding}`;

/** In SQL: the class is in the program on a day, which the value or column `date` names. */
export const standsOn = (date: string) =>
  `COALESCE(effective_start <= ${date}, 1) AND COALESCE(effective_end >= ${date}, 1)`;

/**
 * The class as it meets on a date, or by its last plan. With another hour or teacher it goes on under another id, of which
 * an open page, a device without signal or a form whose reply was lost knows nothing.
 */
export function entryOn(db: Database, id: number, date = always): number {
  const entry = db.get<{ id: number }>(
    `SELECT id FROM schedule_entries
     WHERE class_id = (SELECT class_id FROM schedule_entries WHERE id = :id) AND ${standsOn(':date')}`,
    { id, date },
  );
  return entry?.id ?? id;
}
