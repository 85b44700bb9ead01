import { listOfflineOperations, removeOfflineOperation } from '@/app/offline/operations';
import { isRetryableError } from '@/app/offline/retryable';
import { readSnapshot, saveSnapshot } from '@/app/offline/snapshots';
import { getClassRecord, type ScoresWrite, scoresEndpoint, sendScores } from '../api';
import { type ScoreEntry, scoreEntriesOf, withScores } from '../scores';
import type { ClassRecord } from '../types';

/** A class record as the page holds it. */
export type RecordCopy = {
  record: ClassRecord;
  /** Score writes that wait on this device and whose scores the record shows. A later save replaces them. */
  queuedWrites: string[];
  /** When the device kept this copy; absent for one that comes from the server. */
  cachedAt?: string;
};

/** Whose copy of which record. */
export type RecordKey = { actorId: number; identity: string; load: number; term: number };

const namespace = 'class-record';

function keepOnDevice({ actorId, identity }: RecordKey, record: ClassRecord): Promise<boolean> {
  return saveSnapshot(namespace, actorId, identity, record);
}

/** Reads the record, with the scores laid over it that the server has yet to receive. */
export async function readRecord(key: RecordKey, signal: AbortSignal): Promise<RecordCopy> {
  const { actorId, identity, load, term } = key;
  try {
    const copy = await withQueuedScores(key, await getClassRecord(load, term, signal));
    void keepOnDevice(key, copy.record);
    return copy;
  } catch (failure) {
    const kept = isRetryableError(failure) && (await readSnapshot<ClassRecord>(namespace, actorId, identity));
    if (!kept) throw failure;
    return { ...(await withQueuedScores(key, kept.data)), cachedAt: kept.cached_at };
  }
}

async function withQueuedScores(
  { actorId, load, term }: RecordKey,
  record: ClassRecord,
): Promise<RecordCopy> {
  const waiting = await listOfflineOperations(actorId).catch(() => []);
  const writes = waiting.filter(
    ({ endpoint, status, payload }) =>
      endpoint === scoresEndpoint(load) && status === 'pending' && (payload as ScoresWrite).period === term,
  );
  const scores = writes.flatMap(({ payload }) => (payload as ScoresWrite).scores);
  return { record: withScores(record, scores), queuedWrites: writes.map(({ id }) => id) };
}

export type SavedScores = { copy: RecordCopy; queued: boolean; message?: string };

/**
 * Sends the whole map of the record with these scores in it. The record that the server answers takes its place;
 * without connection the copy on the device holds what waits to be sent.
 */
export async function saveScores(
  key: RecordKey,
  before: RecordCopy,
  scores: Iterable<ScoreEntry>,
): Promise<SavedScores> {
  const { actorId, load, term } = key;
  const typed = withScores(before.record, scores);
  const { queued, operation, response } = await sendScores(
    { actorId, load, period: term },
    typed.load.subject?.name,
    scoreEntriesOf(typed),
  );
  // This save has carried the scores of the earlier ones along; sent later, those would bring back old values.
  for (const id of before.queuedWrites) await removeOfflineOperation(actorId, id);
  const answer = response?.data.data;
  const record = answer?.students ? (answer as ClassRecord) : typed;
  void keepOnDevice(key, record);
  return {
    copy: { record, queuedWrites: queued ? [operation.id] : [] },
    queued,
    message: response?.data.message,
  };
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
