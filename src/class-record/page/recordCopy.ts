import { loadOrCopy } from '@/app/offline/loadOrCopy';
import { saveSnapshot } from '@/app/offline/snapshots';
import { getClassRecord, sendScores } from '../api';
import { newestScores, type ScoreEntry, withScores } from '../scores';
import type { ClassRecord } from '../types';
import { dropQueuedScores, queuedScores, type ScoresOwner } from './queuedScores';

/** Whose copy of which record. */
export type RecordKey = ScoresOwner & { identity: string };

/** `cachedAt` says when the device kept this copy; one that comes from the server lacks it. */
export type RecordCopy = { record: ClassRecord; cachedAt?: string };

const namespace = 'class-record';

export function keepRecord({ actorId, identity }: RecordKey, record: ClassRecord): Promise<boolean> {
  return saveSnapshot(namespace, actorId, identity, record);
}

/** Reads the record, with the scores laid over it that the server has yet to receive. */
export async function readRecord(key: RecordKey, signal: AbortSignal): Promise<RecordCopy> {
  const { actorId, identity, load, term } = key;
  const withQueued = async (record: ClassRecord) => withScores(record, (await queuedScores(key)).scores);
  const { data, cachedAt } = await loadOrCopy(namespace, actorId, identity, async () =>
    withQueued(await getClassRecord(load, term, signal)),
  );
  return { record: cachedAt ? await withQueued(data) : data, cachedAt };
}

type SavedScores = {
  queued: boolean;
  /** The record with its new grades; absent when the server has yet to answer. */
  record?: ClassRecord;
  message?: string;
};

/**
 * Sends the scores that were typed, and no others: what this page shows of the rest may be older than what another
 * tab or device has saved. Those that still wait from earlier saves go along, so that one write waits for a record.
 * `anyQueued` spares a page that is being closed the look into the store, for which it no longer has the time.
 */
export async function saveScores(
  key: RecordKey,
  subject: string | undefined,
  typed: Iterable<ScoreEntry>,
  anyQueued: boolean,
): Promise<SavedScores> {
  const { actorId, load, term } = key;
  const earlier = anyQueued ? await queuedScores(key) : { ids: [], scores: [] };
  const scores = newestScores([...earlier.scores, ...typed]);
  const { queued, response } = await sendScores({ actorId, load, period: term }, subject, scores);
  await dropQueuedScores(actorId, earlier);
  const answer = response?.data.data;
  const record = answer?.students ? (answer as ClassRecord) : undefined;
  return { queued, record, message: response?.data.message };
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** The new record, in which what has not changed is still the same object: it need not be drawn again. */
export function keepUnchanged(before: ClassRecord, after: ClassRecord): ClassRecord {
  const known = new Map(before.students.map((learner) => [learner.id, learner]));
  const students = after.students.map((learner) => {
    const same = known.get(learner.id);
    return isSame(same, learner) && same ? same : learner;
  });
  const items = isSame(before.items, after.items) ? before.items : after.items;
  const weights = isSame(before.weights, after.weights) ? before.weights : after.weights;
  const periods = isSame(before.periods, after.periods) ? before.periods : after.periods;
  return { ...after, students, items, weights, periods };
}
