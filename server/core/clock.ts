import type { Database } from './database.ts';

const hour = 3_600_000;

/** The server's time. Set to a moment, it goes on from there, so that a school day can run at any hour. */
export type Clock = { now(): Date; set(moment: string | Date | null): void };

export function createClock(start: string | Date | null = null): Clock {
  let offset = 0;
  const clock: Clock = {
    now: () => new Date(Date.now() + offset),
    set(moment) {
      const time = moment === null ? Date.now() : new Date(moment).getTime();
      if (Number.isNaN(time)) throw new Error(`Not a time: ${moment}`);
      offset = time - Date.now();
    },
  };
  clock.set(start);
  return clock;
}

/**
 * When a device says that a change was made, in the form in which times are compared. A time ahead of ours, or one that
 * can't be read, is ours: no write is lost for the clock of its device.
 */
export function madeAt(time: string, now: Date): string {
  const moment = Date.parse(time);
  return moment < now.getTime() ? new Date(moment).toISOString() : now.toISOString();
}

/** Whether a stored record is newer than a change. A time that is yet to come was written while our clock was ahead. */
export const isNewer = (stored: string, change: string, now: Date): boolean =>
  stored > change && stored <= now.toISOString();

/** The same in SQL, with the present moment in `:now`. */
export const isNewerInSql = (stored: string, change: string) =>
  `(${stored} > ${change} AND ${stored} <= :now)`;

/** The date in Manila, which is eight hours ahead all year, as YYYY-MM-DD. */
export function manilaDate(moment: Date): string {
  return inManila(moment).slice(0, 10);
}

/** The time of day in Manila as HH:MM. */
export function manilaTime(moment: Date): string {
  return inManila(moment).slice(11, 16);
}

/** The moment as people there write it, for papers that print its date: `2026-10-06T09:05:00+08:00`. */
export function manilaTimestamp(moment: Date): string {
  return `${inManila(moment).slice(0, 19)}+08:00`;
}

function inManila(moment: Date): string {
  return new Date(moment.getTime() + 8 * hour).toISOString();
}

/** The school's day as SQL knows it, for what has no request at hand. */
export const todayOf = (db: Database): string =>
  db.get<{ date: string }>('SELECT today() AS date')?.date ?? '';
