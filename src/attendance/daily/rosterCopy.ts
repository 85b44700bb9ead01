import { manilaDate, manilaTime } from '@/app/dates/clock';
import { isRetryableError } from '@/app/offline/retryable';
import { readSnapshot, saveSnapshot } from '@/app/offline/snapshots';
import { periodKeyOf } from '@/class-record/periodKey';
import { getDailyRoster } from '../api';
import type { DailyRoster } from '../dailyRoster';
import { type MarksPlace, queuedMarks } from './queuedMarks';
import { withMarks } from './rosterMarks';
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

/** Marks belong to the period that the roster shows, whoever chose it. */
export function placeOf({ section, date, term }: RosterKey['asked'], roster: DailyRoster): MarksPlace {
  return { section_id: section, date, term, period: periodKeyOf(roster.selected_schedule) };
}

export function keepRoster({ actorId, identity }: RosterKey, roster: DailyRoster): Promise<boolean> {
  return saveSnapshot('attendance', actorId, identity, roster);
}

/** Reads the roster, with the marks laid over it that the server has yet to receive. */
export async function readRoster(key: RosterKey, signal: AbortSignal): Promise<RosterCopy> {
  const { actorId, identity, asked } = key;
  const withQueued = async (roster: DailyRoster) =>
    withMarks(roster, await queuedMarks(actorId, placeOf(asked, roster), roster.selected_schedule));
  try {
    const roster = await getDailyRoster(rosterQuery(asked), signal);
    void keepRoster(key, roster);
    return { roster: await withQueued(roster) };
  } catch (failure) {
    const kept =
      isRetryableError(failure) && (await readSnapshot<DailyRoster>('attendance', actorId, identity));
    if (!kept) throw failure;
    const now = { date: manilaDate(), time: manilaTime() };
    return { roster: await withQueued(storedRosterFor(kept.data, asked, now)), cachedAt: kept.cached_at };
  }
}
