import { groupedBy } from '@/app/groupedBy';
import { isRetryableError, mayPass } from '@/app/http/retryable';
import { readSnapshot } from '@/app/offline/snapshots';
import { getClassRecord } from '../api';
import type { ClassRecord, TeachingLoad } from '../types';
import { termOf } from './loadFilters';
import { keepRecord, type RecordCopy, type RecordKey, recordNamespace } from './recordCopy';

/** On a weak line, more would only wait for one another. */
const atOnce = 3;

/** One load for each subject of a class: its record tells the grades of all terms, whoever has taught in them. */
export function onePerSubject(loads: readonly TeachingLoad[], term: number): TeachingLoad[] {
  const subjects = groupedBy(
    loads,
    ({ id, section_id, subject_id }) => `${section_id} ${subject_id ?? `of ${id}`}`,
  );
  return [...subjects.values()].map((terms) => terms.find((load) => termOf(load) === term) ?? terms[0]);
}

export type ReleasedRecords = {
  copies: RecordCopy[];
  /** Why some of them are missing or old. */
  failure?: unknown;
};

/**
 * The records that a family may see. `show` is told what is there so far: at first what this device has kept, which
 * also stands in for what can't be reached.
 */
export async function readReleased(
  keys: readonly RecordKey[],
  signal: AbortSignal,
  show: (copies: RecordCopy[]) => void,
): Promise<ReleasedRecords> {
  const found = new Map<RecordKey, RecordCopy>();
  let failure: unknown;
  const tell = () => {
    if (!signal.aborted) show([...found.values()]);
  };

  for (const key of keys) {
    const kept = await readSnapshot<ClassRecord>(recordNamespace, key.actorId, key.identity);
    if (kept) found.set(key, { record: kept.data, cachedAt: kept.cached_at });
  }
  tell();

  const waiting = [...keys];
  async function readInTurn() {
    for (let key = waiting.shift(); key && !signal.aborted; key = waiting.shift()) {
      try {
        const record = await getClassRecord(key.load, key.term, signal);
        found.set(key, { record });
        void keepRecord(key, record);
      } catch (reason) {
        failure ??= reason;
        if (isRetryableError(reason)) waiting.length = 0;
        // The server has judged: it isn't theirs to see any more.
        if (!mayPass(reason)) found.delete(key);
      }
      tell();
    }
  }
  await Promise.all(Array.from({ length: atOnce }, readInTurn));
  if (failure && found.size === 0) throw failure;
  return { copies: [...found.values()], failure };
}
