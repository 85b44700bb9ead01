import type { Database } from '../core/database.ts';
import { addDays, earliest, latest } from '../core/dates.ts';
import type { Call } from '../core/request.ts';
import {
  endClass,
  isOnlyDated,
  isReturn,
  obstaclesOf,
  passPlanOn,
  planFor,
  refusalOf,
  type StoredClass,
} from './placeClass.ts';
import { cancelClass, planClass } from './planClass.ts';
import { tellOfPlan } from './planNews.ts';
import { always, goesOn } from './successors.ts';
import type { Place } from './timetable.ts';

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

/** Each part takes what falls into its days. Answers the day from which on the class is as before, if there is one. */
export function planParts(call: Call, place: Place, parts: StoredClass[]): string | null {
  let back: string | null = null;
  for (const [at, part] of parts.entries()) {
    const begins = at > 0 ? (part.effective_start ?? '') : '';
    const ends = at < parts.length - 1 ? (part.effective_end ?? always) : always;
    const first = latest(place.effective_start ?? '', begins) || null;
    const last = earliest(place.effective_end ?? always, ends);
    const own = { ...place, effective_start: first, effective_end: last === always ? null : last };
    if ((first ?? '') <= last) back = planClass(call, own, part) ?? back;
    else if (isOnlyDated(place, part)) cancelClass(call, part);
  }
  return back;
}

/**
 * The days of a substitute end later or earlier than planned, or go on for good: the class is again what it was from the day
 * after. False for a class that isn't changed for some days only.
 */
export function moveReturn(call: Call, place: Place, changed: StoredClass): boolean {
  const { db } = call;
  const next = planFor(db, changed.id);
  if (!next || !isReturn(db, next.id)) return false;
  const days = { ...changed, effective_end: place.effective_end, teacher_id: changed.teacher_id ?? 0 };
  const obstacles = obstaclesOf(call, days, changed).filter(({ other }) => other.id !== next.id);
  if (obstacles.length > 0) throw refusalOf(obstacles);
  if (!place.effective_end) {
    tellOfPlan(call, { before: next, since: endClass(call, next.id) });
    db.run('UPDATE schedule_entries SET archived_on = NULL, effective_end = NULL WHERE id = ?', [changed.id]);
    passPlanOn(db, next.id, changed.id);
    return true;
  }
  const since = endClass(call, changed.id, addDays(place.effective_end, 1));
  const moved = { ...next, effective_start: since };
  // Meanwhile its teacher may have been given another class for these days.
  const inItsWay = obstaclesOf(call, { ...moved, teacher_id: next.teacher_id ?? 0 }, next);
  if (inItsWay.length > 0) throw refusalOf(inItsWay);
  db.run('UPDATE schedule_entries SET effective_start = ? WHERE id = ?', [since, next.id]);
  tellOfPlan(call, { before: next, after: moved, since });
  return true;
}
