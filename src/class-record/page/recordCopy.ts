import { loadOrCopy } from '@/app/offline/loadOrCopy';
import { saveSnapshot } from '@/app/offline/snapshots';
import { readOutboxInTime } from '@/app/saving/outbox';
import { waitingEntries } from '@/app/saving/placeEdits';
import { getClassRecord, scoresTarget } from '../api';
import { type ScoreEntry, withScores } from '../scores';
import type { ClassRecord } from '../types';

/** Whose copy of which record. */
export type RecordKey = { actorId: number; identity: string; load: number; term: number };

/** `cachedAt` says when the device kept this copy; one that comes from the server lacks it. */
export type RecordCopy = { record: ClassRecord; cachedAt?: string };

/** `record` also holds what the server has yet to receive; the sums and grades belong to the scores in `saved`. */
export type OpenedRecord = RecordCopy & { saved: ClassRecord };

export const recordNamespace = 'class-record';

export function keepRecord({ actorId, identity }: RecordKey, record: ClassRecord): Promise<boolean> {
  return saveSnapshot(recordNamespace, actorId, identity, record);
}

/** The record with the scores in it that the server has yet to receive. */
export function withWaiting({ actorId, load, term }: RecordKey, record: ClassRecord): ClassRecord {
  return withScores(record, waitingEntries<ScoreEntry>(actorId, scoresTarget(load, term)));
}

export async function readRecord(key: RecordKey, signal: AbortSignal): Promise<OpenedRecord> {
  const { actorId, identity, load, term } = key;
  const [{ data, cachedAt }] = await Promise.all([
    loadOrCopy(recordNamespace, actorId, identity, () => getClassRecord(load, term, signal)),
    readOutboxInTime(),
  ]);
  return { record: withWaiting(key, data), saved: data, cachedAt };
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
