import { nowIso } from '@/app/dates/clock';

/** Where edits were made (a section, date and period, a class record's term): they are sent there, whatever is open. */
export type Place = Record<string, string | number | null | undefined>;

type Entry<E> = { edit: E; madeAt: string };

type Batch<P, E> = { place: P; entries: Map<string, Entry<E>>; underway: Set<Entry<E>> };

export type SavingState = 'saved' | 'waiting' | 'saving' | 'failed';

/** `times` tells when each edit was made, by the device's clock. What it throws keeps the edits waiting. */
export type SendEdits<P, E> = (
  place: P,
  edits: Map<string, E>,
  times: ReadonlyMap<string, string>,
) => Promise<void>;

type Options<P, E> = {
  send: SendEdits<P, E>;
  onChange: (state: SavingState, failure: unknown) => void;
};

function valuesOf<E, K extends keyof Entry<E>>(entries: Iterable<[string, Entry<E>]>, name: K) {
  return new Map([...entries].map(([id, entry]) => [id, entry[name]]));
}

/**
 * Edits that the user has made and the server hasn't seen. One batch goes out at a time, oldest place first; an edit
 * that is changed while it is being sent goes out again.
 */
export function createWaitingEdits<P extends Place, E>({ send, onChange }: Options<P, E>) {
  const batches = new Map<string, Batch<P, E>>();
  let running: Promise<boolean> | null = null;
  /** What had to go out beside the running batch, since the page may end. */
  const besides: Promise<void>[] = [];

  function batchOf(place: P): Batch<P, E> {
    const key = JSON.stringify(place);
    const batch = batches.get(key) ?? { place, entries: new Map(), underway: new Set() };
    batches.set(key, batch);
    return batch;
  }

  const unsent = ({ entries, underway }: Batch<P, E>) =>
    [...entries].filter(([, entry]) => !underway.has(entry));

  async function sendBatch(batch: Batch<P, E>): Promise<void> {
    const { place, entries, underway } = batch;
    const sent = unsent(batch);
    for (const [, entry] of sent) underway.add(entry);
    try {
      await send(place, valuesOf(sent, 'edit'), valuesOf(sent, 'madeAt'));
      for (const [id, entry] of sent) if (entries.get(id) === entry) entries.delete(id);
    } finally {
      for (const [, entry] of sent) underway.delete(entry);
      const key = JSON.stringify(place);
      // After a discard, newer edits may already wait under the same key.
      if (entries.size === 0 && batches.get(key) === batch) batches.delete(key);
    }
  }

  /** A place that refuses its edits doesn't hold back the others. */
  async function sendAll(): Promise<boolean> {
    const failures = new Map<Batch<P, E>, unknown>();
    // A batch without edits stands there because its place is to be asked.
    const isNext = (batch: Batch<P, E>) =>
      !failures.has(batch) && (batch.entries.size === 0 || unsent(batch).length > 0);
    onChange('saving', null);
    for (;;) {
      const next = [...batches.values()].find(isNext);
      if (next) await sendBatch(next).catch((failure) => failures.set(next, failure));
      else if (besides.length > 0) await Promise.all(besides.splice(0));
      else break;
    }
    const [failure = null] = failures.values();
    onChange(failures.size > 0 ? 'failed' : 'saved', failure);
    return failures.size === 0;
  }

  function flush(place?: P): Promise<boolean> {
    if (place) batchOf(place);
    if (batches.size === 0) return running ?? Promise.resolve(true);
    running ??= sendAll().finally(() => {
      running = null;
    });
    return running;
  }

  return {
    put(place: P, id: string, edit: E): void {
      batchOf(place).entries.set(id, { edit, madeAt: nowIso() });
      if (!running) onChange('waiting', null);
    },

    /** What waits for a place, to be laid over its data when that is read anew. */
    of(place: P): ReadonlyMap<string, E> {
      return valuesOf(batches.get(JSON.stringify(place))?.entries ?? [], 'edit');
    },

    get size(): number {
      let size = 0;
      for (const { entries } of batches.values()) size += entries.size;
      return size;
    },

    /** Answers true when nothing waits any longer. `place` is sent to even if nothing waits there. */
    flush,

    /** For a page that may end at any moment: no edit waits for the answer to an earlier one. */
    flushAtOnce(): void {
      if (!running) return void flush();
      for (const batch of batches.values()) {
        // One that fails is unsent again, and comes up in the present run.
        if (unsent(batch).length > 0) besides.push(sendBatch(batch).catch(() => undefined));
      }
    },

    discard(): void {
      batches.clear();
      onChange('saved', null);
    },
  };
}
