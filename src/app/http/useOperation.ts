import { useCallback, useEffect, useId, useRef, useState } from 'react';
import { noteFailure, noteSuccess } from './lostAnswers';
import { describeRequestError, fieldErrors } from './reply';
import { isRefusal } from './retryable';

export type Outcome = {
  text: string;
  failed: boolean;
  /** It is done, but something about it needs a look. */
  warns?: boolean;
  /** What was said of single fields, for the form to show beside them. */
  refused?: Record<string, string>;
};

export type Operation = {
  /** The key of the write that is under way. */
  busy: string | null;
  /** How the last one ended; a write that answers no text leaves none. */
  outcome: Outcome | null;
  /**
   * Runs one write at a time: a second call under its key joins it, one under another key is dropped. True when the
   * write succeeded and its screen is still waiting for it.
   */
  run: (key: string, write: () => Promise<unknown>, fallback?: string) => Promise<boolean>;
  /** The screen has moved on: what ended is forgotten, and what is under way will show nothing. */
  clear: () => void;
};

/** `of` is the key of the write that the outcome is about. */
const idle = { busy: null as string | null, outcome: null as Outcome | null, of: '' };

/**
 * After a refusal the page may be behind: `onRefused` reads it anew. `inTurn`, a call under another key waits for the write
 * under way instead of being dropped: for a list whose rows are decided about one after the other.
 */
export function useOperation(onRefused?: () => unknown, { inTurn = false } = {}): Operation {
  const [state, setState] = useState(idle);
  const id = useId();
  const current = useRef<{ key: string; result: Promise<boolean> } | null>(null);
  const refused = useRef(onRefused);
  refused.current = onRefused;

  const clear = useCallback(() => {
    // A list stays on the screen: how the write under way ends is still to be told.
    if (inTurn) return setState((was) => ({ ...was, outcome: null }));
    current.current = null;
    setState(idle);
  }, [inTurn]);

  useEffect(
    () => () => {
      current.current = null;
    },
    [],
  );

  const begin = useCallback(
    (key: string, write: () => Promise<unknown>, fallback?: string, hasWaited = false): Promise<boolean> => {
      const running = current.current;
      if (running?.key === key) return running.result;
      if (running && inTurn) return running.result.then(() => begin(key, write, fallback, true));
      if (running) return Promise.resolve(false);
      const operation = { key, result: Promise.resolve(false) };
      current.current = operation;
      // Why the one before has failed is still to be read, unless this is the same one once more.
      const kept = (was: typeof idle) => (hasWaited && was.of !== key ? was.outcome : null);
      setState((was) => ({ busy: key, outcome: kept(was), of: was.of }));

      function end(outcome: Outcome | null): boolean {
        if (current.current !== operation) return false;
        current.current = null;
        setState((was) => {
          const before = kept(was);
          const isNews = outcome && (outcome.failed || !before?.failed);
          return { busy: null, ...(isNews ? { outcome, of: key } : { outcome: before, of: was.of }) };
        });
        return !outcome?.failed;
      }
      operation.result = (async () => {
        try {
          const text = await write();
          noteSuccess(id + key);
          return end(text && typeof text === 'string' ? { text, failed: false } : null);
        } catch (failure) {
          noteFailure(id + key, failure);
          if (isRefusal(failure)) void refused.current?.();
          return end({
            text: describeRequestError(failure, fallback),
            failed: true,
            refused: fieldErrors(failure),
          });
        }
      })();
      return operation.result;
    },
    [id, inTurn],
  );
  const run = useCallback<Operation['run']>((key, write, fallback) => begin(key, write, fallback), [begin]);

  return { busy: state.busy, outcome: state.outcome, run, clear };
}
