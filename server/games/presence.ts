import type { Database } from '../core/database.ts';

/**
 * Who has the client open, and who sits or watches where. It changes every second, so it stays in memory; those seen last
 * stand last.
 */
type Presence = { since: number; seen: Map<string, number> };
const presences = new WeakMap<Database, Presence>();

function presenceAt(db: Database, now: Date): Presence {
  const found = presences.get(db) ?? { since: now.getTime(), seen: new Map() };
  presences.set(db, found);
  return found;
}

const longest = 10 * 60_000;

/** `place` tells the whole school from one match that somebody watches. */
export function noteSeen(db: Database, now: Date, user: number, place = 'school'): void {
  const { seen } = presenceAt(db, now);
  const key = `${place} ${user}`;
  seen.delete(key);
  seen.set(key, now.getTime());
  for (const [oldest, moment] of seen) {
    if (now.getTime() - moment <= longest) break;
    seen.delete(oldest);
  }
}

const usual = 75_000;

export function whoIsHere(db: Database, now: Date, place = 'school', within = usual): number[] {
  const found: number[] = [];
  for (const [key, moment] of presenceAt(db, now).seen) {
    if (now.getTime() - moment <= within && key.startsWith(`${place} `))
      found.push(Number(key.slice(place.length + 1)));
  }
  return found;
}

/** A server that has just started doesn't know yet who is there. */
export function isEmpty(db: Database, now: Date, place: string, within: number): boolean {
  return now.getTime() - presenceAt(db, now).since >= within && !whoIsHere(db, now, place, within).length;
}
