import type { Database } from '../core/database.ts';

/** Who has the client open. It changes every half a minute for everyone, so it stays in memory. */
const seen = new WeakMap<Database, Map<string, number>>();

/** `place` tells the whole school from one match that somebody watches. */
export function noteSeen(db: Database, now: Date, user: number, place = 'school'): void {
  const moments = seen.get(db) ?? new Map<string, number>();
  seen.set(db, moments.set(`${place} ${user}`, now.getTime()));
}

const patience = 75_000;

export function whoIsHere(db: Database, now: Date, place = 'school', within = patience): number[] {
  const found: number[] = [];
  for (const [key, moment] of seen.get(db) ?? []) {
    const age = now.getTime() - moment;
    if (age > patience) seen.get(db)?.delete(key);
    else if (age <= within && key.startsWith(`${place} `)) found.push(Number(key.slice(place.length + 1)));
  }
  return found;
}
