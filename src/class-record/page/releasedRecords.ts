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

type ReleasedKey = RecordKey & { section: number };

const byName = (one: string, other: string) => one.localeCompare(other);

/** Whom the table names first of a class; nobody yet until one of its records is here. */
const firstLearner = (copies: readonly RecordCopy[], section: number): string =>
  copies
    .find(({ record }) => record.load.section_id === section)
    ?.record.students.map(({ name }) => name)
    .sort(byName)[0] ?? '';

/** What stays in its place when the rest comes: the table goes by the learners' names, and grows only at its end. */
export function settledCopies(
  copies: readonly RecordCopy[],
  awaited: readonly Pick<ReleasedKey, 'section'>[],
): RecordCopy[] {
  const [next] = awaited.map(({ section }) => firstLearner(copies, section)).sort(byName);
  return copies.filter(
    ({ record }) => next === undefined || record.students.every(({ name }) => byName(name, next) < 0),
  );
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
  keys: readonly ReleasedKey[],
  signal: AbortSignal,
  show: (copies: RecordCopy[]) => void,
): Promise<ReleasedRecords> {
  const found = new Map<ReleasedKey, RecordCopy>();
  const awaited = new Set(keys);
  let failure: unknown;
  const tell = () => {
    if (!signal.aborted) show(settledCopies([...found.values()], [...awaited]));
  };

  for (const key of keys) {
    const kept = await readSnapshot<ClassRecord>(recordNamespace, key.actorId, key.identity);
    if (!kept) continue;
    found.set(key, { record: kept.data, cachedAt: kept.cached_at });
    awaited.delete(key);
  }
  tell();

  // One of each class tells its learners; then those come first who stand first.
  const classes = [...groupedBy(keys, ({ section }) => section).values()];
  const waiting = [...classes.map(([first]) => first), ...classes.flatMap(([, ...others]) => others)];
  const nextKey = () => {
    const copies = [...found.values()];
    const place = ({ section }: ReleasedKey) => firstLearner(copies, section);
    return waiting.sort((one, other) => byName(place(one), place(other))).shift();
  };
  async function readInTurn() {
    for (let key = nextKey(); key && !signal.aborted; key = nextKey()) {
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
      awaited.delete(key);
      tell();
    }
  }
  await Promise.all(Array.from({ length: atOnce }, readInTurn));
  if (failure && found.size === 0) throw failure;
  return { copies: [...found.values()], failure };
}
