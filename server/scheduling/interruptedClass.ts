import type { Database } from '../core/database.ts';
import { addDays, earliest, latest } from '../core/dates.ts';
import type { Call } from '../core/request.ts';
import {
  endClass,
  isOnlyDated,
  isReturn,
  lastDay,
  type Obstacle,
  obstaclesOf,
  passPlanOn,
  planFor,
  refusalOf,
  type StoredClass,
} from './placeClass.ts';
import { cancelClass, planClass } from './planClass.ts';
import { tellOfPlan } from './planNews.ts';
import { always } from './successors.ts';
import type { Place } from './timetable.ts';

/** Each part takes what falls into its days. */
export function planParts(call: Call, place: Place, parts: StoredClass[]): void {
  for (const [at, part] of parts.entries()) {
    const begins = at > 0 ? (part.effective_start ?? '') : '';
    const ends = at < parts.length - 1 ? (part.effective_end ?? always) : always;
    const first = latest(place.effective_start ?? '', begins) || null;
    const last = earliest(place.effective_end ?? always, ends);
    const own = { ...place, effective_start: first, effective_end: last === always ? null : last };
    if (isOnlyDated(place, part)) {
      const endsBefore = place.effective_end && place.effective_end < (parts[at + 1]?.effective_start ?? '');
      if (endsBefore) standAlone(call.db, planFor(call.db, part.id));
      if (at > 0 && first !== part.effective_start) standAlone(call.db, part);
    }
    if ((first ?? '') <= last) planClass(call, own, part);
    else if (isOnlyDated(place, part)) cancelClass(call, part);
  }
}

/** A class that ends before the days of a substitute, or begins after them, leaves these as they are. */
function standAlone(db: Database, next: Pick<StoredClass, 'id'> | undefined): void {
  if (!next) return;
  db.run(
    `UPDATE schedule_entries SET effective_end = date(archived_on, '-1 day'), archived_on = NULL
     WHERE (id, archived_on) = (SELECT follows, effective_start FROM schedule_entries WHERE id = ?)`,
    [next.id],
  );
  db.run('UPDATE schedule_entries SET follows = NULL WHERE id = ?', [next.id]);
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
  // Meanwhile its teacher may have been given another class for these days.
  const inItsWay = bringBack(call, next, since);
  if (inItsWay.length > 0) throw refusalOf(inItsWay);
  tellOfPlan(call, { before: next, after: { ...next, effective_start: since }, since });
  tellOfPlan(call, { before: changed, after: changed, since: changed.effective_start, back: since });
  return true;
}

/** When a substitute is taken out of the program, the class is what it was from then on, or from the first day planned. */
export function returnFrom(call: Call, substitute: StoredClass, since: string): StoredClass | undefined {
  const next = planFor(call.db, substitute.id);
  if (!next || !isReturn(call.db, next.id)) return undefined;
  const first = latest(since, substitute.effective_start ?? '');
  return bringBack(call, next, first).length > 0 ? undefined : next;
}

function bringBack(call: Call, next: StoredClass, since: string): Obstacle[] {
  const effective_end = lastDay(planFor(call.db, next.id), next);
  const moved = { ...next, effective_start: since, effective_end, teacher_id: next.teacher_id ?? 0 };
  const inItsWay = obstaclesOf(call, moved, next);
  if (inItsWay.length === 0) {
    call.db.run('UPDATE schedule_entries SET effective_start = ? WHERE id = ?', [since, next.id]);
  }
  return inItsWay;
}
