import type { Database } from '../core/database.ts';
import { always } from './classPlan.ts';

/** In SQL: the class stands in the program from today on, if only for a day, or did so until the end of a former term. */
export const isStanding = `COALESCE(effective_end >= (SELECT today()), 1)`;

/**
 * In SQL, of an entry `e`: its class as it is today or, before its next day, as it will begin. A class that stands has one
 * such entry, whatever else is planned for it.
 */
export const isPresent = `${isStanding} AND (e.effective_start IS NULL OR NOT EXISTS (SELECT 1 FROM schedule_entries
  WHERE class_id = e.class_id AND ${isStanding} AND COALESCE(effective_start, '') < e.effective_start))`;

/** In SQL: it meets on the days around today, and not only for a time that is over or yet to come. */
export const isInForce = `COALESCE(effective_start <= (SELECT date(today(), '+1 day')), 1) AND ${isStanding}`;

const writtenOn = "date(updated_at, '+8 hours')";

/**
 * In SQL: the day on which it was entered. When it was written tells, unless it was changed since. Then `added_on` does,
 * though it may be a first day that was over, or yet to come.
 */
const enteredOn = `iif(class_id IN (SELECT class_id FROM class_plans), min(added_on, ${writtenOn}),
  COALESCE(${writtenOn}, added_on))`;

/**
 * In SQL: it was entered a week ago or earlier. A program without any such class is still being entered, and what it leaves
 * out may yet come.
 */
export const isWeekOld = `COALESCE(${enteredOn} <= (SELECT date(today(), '-7 days')), 1)`;

/** In SQL: the class is in the program on a day, which the value or column `date` names. */
export const standsOn = (date: string) =>
  `COALESCE(effective_start <= ${date}, 1) AND COALESCE(effective_end >= ${date}, 1)`;

/** In SQL: it was called off before its first day, and has never been in the program. */
export const isCalledOff = 'COALESCE(effective_end < effective_start, 0)';

/**
 * In SQL: the load `l` is in the class program. It outlives that, and whoever has handed the class over has no part in it.
 */
export const isTaught = `EXISTS (SELECT 1 FROM schedule_entries t WHERE t.section_id = l.section_id
  AND t.subject_id = l.subject_id AND t.teacher_id = l.teacher_id AND ${isStanding})`;

/**
 * In SQL: the entries of the weekly hour to which `:schedule` belongs. A class that was added anew goes on with the former
 * one of its hour, one that was moved there doesn't.
 */
export const entriesOfHour = `WITH RECURSIVE hour (id) AS (
    SELECT :schedule
    UNION SELECT o.id FROM hour JOIN schedule_entries p ON p.id = hour.id
    JOIN schedule_entries o ON o.section_id = p.section_id AND o.subject_id = p.subject_id AND o.term = p.term
      AND (o.class_id = p.class_id
        OR o.day = p.day AND o.time_start < p.time_end AND o.time_end > p.time_start
          AND iif(o.id > p.id, o.id = o.class_id, p.id = p.class_id))
  ) SELECT id FROM hour`;

/**
 * In SQL: the class has ended or gone to a colleague, but its teacher may not have known on a day, which the value or column
 * `date` names. The weekly hour had met once at most since then, and a device may have been without signal.
 */
export const wasLostLately = (date: string) => `effective_end >= date(${date}, '-7 days')`;

/**
 * The class as it meets on a date, or by its last plan. With another hour or teacher it goes on under another id, as does one
 * that was ended and added anew; an open page, a device without signal or a form whose reply was lost knows nothing of that.
 */
export function entryOn(db: Database, id: number, date = always): number {
  const entry = db.get<{ id: number }>(
    `SELECT id, class_id = (SELECT class_id FROM schedule_entries WHERE id = :schedule) AS is_same FROM schedule_entries
     WHERE (is_same OR id IN (${entriesOfHour})) AND ${standsOn(':date')} ORDER BY is_same DESC`,
    { schedule: id, date },
  );
  return entry?.id ?? id;
}
