/** Where edits were made (a section, date and period, a class record's term): they are sent there, whatever is open. */
export type Place = Record<string, string | number | null | undefined>;

type Batch<P, E> = { place: P; edits: Map<string, E> };

export type SavingState = 'saved' | 'waiting' | 'saving' | 'failed';

type Options<P, E> = {
  /** Sends the edits of one place. What it throws keeps them waiting. */
  send: (place: P, edits: Map<string, E>) => Promise<void>;
  onChange: (state: SavingState, failure: unknown) => void;
};

/**
 * Edits that the user has made and the server hasn't seen. One batch goes out at a time, oldest place first; an edit
 * that is changed while it is being sent goes out again.
 */
export function createWaitingEdits<P extends Place, E>({ send, onChange }: Options<P, E>) {
  const batches = new Map<string, Batch<P, E>>();
  let running: Promise<boolean> | null = null;

  function batchOf(place: P): Batch<P, E> {
    const key = JSON.stringify(place);
    const batch = batches.get(key) ?? { place, edits: new Map<string, E>() };
    batches.set(key, batch);
    return batch;
  }

  async function sendBatch({ place, edits }: Batch<P, E>): Promise<void> {
    do {
      const sent = new Map(edits);
      await send(place, sent);
      for (const [id, edit] of sent) if (edits.get(id) === edit) edits.delete(id);
    } while (edits.size > 0);
  }

  /** A place that refuses its edits doesn't hold back the others. */
  async function sendAll(): Promise<boolean> {
    let failure: unknown = null;
    onChange('saving', null);
    for (const [key, batch] of batches) {
      try {
        await sendBatch(batch);
      } catch (error) {
        failure ??= error;
      }
      // After a discard, newer edits may already wait under the same key.
      if (batch.edits.size === 0 && batches.get(key) === batch) batches.delete(key);
    }
    onChange(failure ? 'failed' : 'saved', failure);
    return failure === null;
  }

  return {
    put(place: P, id: string, edit: E): void {
      batchOf(place).edits.set(id, edit);
      if (!running) onChange('waiting', null);
    },

    /** What waits for a place, to be laid over its data when that is read anew. */
    of(place: P): ReadonlyMap<string, E> {
      return batches.get(JSON.stringify(place))?.edits ?? new Map<string, E>();
    },

    get size(): number {
      let size = 0;
      for (const { edits } of batches.values()) size += edits.size;
      return size;
    },

    /** Answers true when nothing waits any longer. `place` is sent to even if nothing waits there. */
    flush(place?: P): Promise<boolean> {
      if (place) batchOf(place);
      if (batches.size === 0) return running ?? Promise.resolve(true);
      running ??= sendAll().finally(() => {
        running = null;
      });
      return running;
    },

    discard(): void {
      batches.clear();
      onChange('saved', null);
    },
  };
}
