import type { Database } from '../core/database.ts';

/**
 * Who has the client open, and who sits or watches where. It changes every second, so it stays in memory; those seen last
 * stand last.
 */
type Presence = { since: number; seen: Map<string, number>; left: Map<string, number> };
const presences = new WeakMap<Database, Presence>();

function presenceAt(db: Database, now: Date): Presence {
  const found = presences.get(db) ?? { since: now.getTime(), seen: new Map(), left: new Map() };
  presences.set(db, found);
  return found;
}

const longest = 10 * 60_000;
/** What a page has asked just before it was left may arrive after the word of that. */
const onItsWay = 3_000;

/** `place` tells the whole school from one match that somebody watches. */
export function noteSeen(db: Database, now: Date, user: number, place = 'school'): void {
  const { seen, left } = presenceAt(db, now);
  const key = `${place} ${user}`;
  if (now.getTime() - (left.get(key) ?? 0) > onItsWay) left.delete(key);
  seen.delete(key);
  seen.set(key, now.getTime());
  for (const [oldest, moment] of seen) {
    if (now.getTime() - moment <= longest) break;
    seen.delete(oldest);
    left.delete(oldest);
  }
}

/** A page also says so when it reloads or a phone puts it away: until it asks again, its user is elsewhere. */
export function noteLeft(db: Database, now: Date, user: number, place: string): void {
  const { seen, left } = presenceAt(db, now);
  const key = `${place} ${user}`;
  if (seen.has(key)) left.set(key, now.getTime());
}

const usual = 75_000;

export function whoIsHere(db: Database, now: Date, place = 'school', within = usual): number[] {
  const { left } = presenceAt(db, now);
  return seenAt(db, now, place, within)
    .filter((key) => !left.has(key))
    .map((key) => Number(key.slice(place.length + 1)));
}

const seenAt = (db: Database, now: Date, place: string, within: number): string[] =>
  [...presenceAt(db, now).seen].flatMap(([key, moment]) =>
    now.getTime() - moment <= within && key.startsWith(`${place} `) ? [key] : [],
  );

/** Nobody has been there for so long, left or not. A server that has just started doesn't know yet who is there. */
export function isEmpty(db: Database, now: Date, place: string, within: number): boolean {
  return now.getTime() - presenceAt(db, now).since >= within && !seenAt(db, now, place, within).length;
}
