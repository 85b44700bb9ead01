import { manilaDate, manilaTime } from '@/app/dates/clock';
import { loadOrCopy } from '@/app/offline/loadOrCopy';
import { saveSnapshot } from '@/app/offline/snapshots';
import { readOutboxInTime } from '@/app/saving/outbox';
import { getDailyRoster, type MarksPlace } from '../api';
import type { DailyRoster } from '../dailyRoster';
import { periodKeyOf } from '../periodKey';
import { rosterQuery, type Selection } from './selection';
import { storedRosterFor } from './storedRoster';

/** A roster as the page holds it. */
export type RosterCopy = {
  roster: DailyRoster;
  /** When the device kept it; absent for one that comes from the server. */
  cachedAt?: string;
};

/** Whose copy of which section's day (`identity`), and what is asked of it. */
export type RosterKey = { actorId: number; identity: string; asked: Omit<Selection, 'view'> };

/** Marks belong to the period that the roster shows, whoever chose it, and to its term, whatever the address says. */
export function placeOf({ section, date, term }: RosterKey['asked'], roster: DailyRoster): MarksPlace {
  const period = roster.selected_schedule;
  return {
    section_id: section,
    date,
    term: period?.term ?? roster.term ?? term,
    period: periodKeyOf(period),
  };
}

const namespace = 'attendance';

export function keepRoster({ actorId, identity }: RosterKey, roster: DailyRoster): Promise<boolean> {
  return saveSnapshot(namespace, actorId, identity, roster);
}

/** The server's roster, or the copy that the device has kept. What waits on the device is known by then, too. */
export async function readRoster(key: RosterKey, signal: AbortSignal): Promise<RosterCopy> {
  const { actorId, identity, asked } = key;
  const [{ data, cachedAt }] = await Promise.all([
    loadOrCopy(namespace, actorId, identity, () => getDailyRoster(rosterQuery(asked), signal)),
    readOutboxInTime(),
  ]);
  const now = { date: manilaDate(), time: manilaTime() };
  return { roster: cachedAt ? storedRosterFor(data, asked, now) : data, cachedAt };
}

/** The server's roster, or a failure. */
export async function readLatestRoster(key: RosterKey): Promise<DailyRoster> {
  const roster = await getDailyRoster(rosterQuery(key.asked));
  void keepRoster(key, roster);
  return roster;
}
