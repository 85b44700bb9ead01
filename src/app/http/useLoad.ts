import { useCallback, useEffect, useRef, useState } from 'react';
import { useLastShown, useRestWhile } from './lastShown';
import { isBehindDialog, whenMaybeSaved } from './readAnew';
import { describeRequestError } from './reply';
import { mayPass } from './retryable';
import { untilAnswered } from './untilAnswered';

export type Loaded<T> = {
  data: T | null;
  loading: boolean;
  /** `data` is from the last visit of the page, which rests until the reply is here. */
  outdated: boolean;
  /** Nobody has asked for other `data` than was shown: what one was choosing among it goes on, and its rows stay. */
  isUnasked: boolean;
  /** The text of the last failure; empty while all is well. */
  error: string;
  /** The failure itself, for screens that tell kinds of failure apart. */
  failure: unknown;
  reload: () => Promise<void>;
  /** `reload` after a decision about a row, which asks for no other list. Whoever adds a record looks for it in its place. */
  catchUp: () => Promise<void>;
  /**
   * Puts what a write answered on the screen; a request still under way can't overwrite it. An answer that comes after
   * the inputs have changed is left out.
   */
  setData: (data: T) => void;
  /** Applies the user's own change to what is shown; a request under way goes on. */
  change: (update: (data: T) => T) => void;
};

type Options = {
  /** The screen's own text for a failure that the server doesn't explain. */
  fallback?: string;
  /** False holds the request back until its inputs are known. */
  enabled?: boolean;
  /**
   * For what a page consists of: it opens with what it showed last, at rest until the reply is here. The name tells it
   * from all other data.
   */
  keepAs?: string;
  /**
   * It isn't read anew after a lost answer: for what no press changes, such as photos, and for what opens a dialog or
   * begins a form each time that it comes.
   */
  isLasting?: boolean;
  /** It stands in a dialog that loses nothing when it is read anew: after a lost answer that doesn't wait for its end. */
  inDialog?: boolean;
};

const blank = { outdated: false, isUnasked: false, loading: false, failure: null as unknown };

/** Old data is better than none, also behind a dialog. */
const lacksData = ({ data, failure }: { data: unknown; failure: unknown }) =>
  data === null && failure !== null;

/** Whether the next reading goes on with what is shown; one that was asked for and is cut off by it doesn't. */
const isSettled = ({
  data,
  outdated,
  loading,
  isUnasked,
}: Pick<Loaded<unknown>, 'data' | 'outdated' | 'loading' | 'isUnasked'>) =>
  data !== null && !outdated && (!loading || isUnasked);

/** What the device has kept doesn't tell what the server has done since. */
function isOldCopy(data: unknown): boolean {
  const copy = data as { cachedAt?: string; kept?: unknown } | null | undefined;
  return Boolean(copy?.cachedAt) || copy?.kept === true;
}

/**
 * Loads what a screen shows: on mount, and again when one of `inputs` changes. Only the newest request counts.
 * The data of other inputs is dropped at once; a reload keeps what is shown until the reply is here. After a lost answer
 * it is read anew unasked: `load` is told. What has failed for want of an answer, or is an old copy, is tried again, too,
 * until there is one.
 */
export function useLoad<T>(
  load: (signal: AbortSignal, isUnasked: boolean) => Promise<T>,
  inputs: readonly (string | number | boolean | null | undefined)[],
  { fallback, enabled = true, keepAs, isLasting = false, inDialog = false }: Options = {},
): Loaded<T> {
  const inputsKey = JSON.stringify([enabled, inputs]);
  const lastShown = useLastShown();
  const openWith = useCallback(
    (key: string, lastKnown: boolean) => {
      const data = ((keepAs && lastKnown && lastShown?.read(keepAs + key)) || null) as T | null;
      return { ...blank, key, data, outdated: data !== null, loading: true };
    },
    [keepAs, lastShown],
  );
  const [state, setState] = useState(() => ({ ...openWith(inputsKey, enabled), loading: enabled }));
  const latest = useRef({ load, enabled, inputsKey, controller: null as AbortController | null });
  latest.current.load = load;
  latest.current.enabled = enabled;
  latest.current.inputsKey = inputsKey;

  /** Answers whether it has brought what the server has now. */
  const run = useCallback(
    async (key: string, isUnasked = false, goesOn = isUnasked): Promise<boolean> => {
      // Nobody has asked for it: until the reply is here, and after a failure, what is shown stays as it is.
      const stays = (was: { key: string; loading: boolean }) => isUnasked && was.key === key && !was.loading;
      latest.current.controller?.abort();
      const controller = new AbortController();
      latest.current.controller = controller;
      // What was shown last takes no input until the reply is here. So other data opens with it only while the page waits
      // anyway, and never under somebody who is at work on it.
      const rests = (lastShown?.outdated.get() ?? 0) > 0;
      setState((was) => {
        if (stays(was)) return was;
        if (was.key !== key) return openWith(key, rests);
        return { ...was, loading: true, failure: null, isUnasked: goesOn && isSettled(was) };
      });
      try {
        const data = await latest.current.load(controller.signal, isUnasked);
        if (latest.current.controller !== controller) return false;
        latest.current.controller = null;
        const isLate = isUnasked && (isOldCopy(data) || (isBehindDialog() && !inDialog));
        setState((was) =>
          isLate && stays(was) && !lacksData(was)
            ? was
            : { ...blank, key, data, isUnasked: goesOn && isSettled(was) },
        );
        return !isLate;
      } catch (failure) {
        if (latest.current.controller !== controller) return false;
        latest.current.controller = null;
        const isAnswer = !mayPass(failure);
        setState((was) =>
          stays(was) && !(was.failure && isAnswer)
            ? was
            : { ...blank, key, data: was.outdated ? null : was.data, isUnasked: was.isUnasked, failure },
        );
        return isAnswer;
      }
    },
    [openWith, lastShown, inDialog],
  );

  useEffect(() => {
    if (enabled) void run(inputsKey);
    return () => {
      latest.current.controller?.abort();
      latest.current.controller = null;
    };
  }, [enabled, inputsKey, run]);

  useEffect(() => {
    if (!enabled || isLasting) return;
    return whenMaybeSaved(() => run(inputsKey, true), inDialog);
  }, [enabled, isLasting, inDialog, inputsKey, run]);

  const { key: shownKey, data: shown, outdated, failure } = state;
  const isEmpty = shown === null;
  const isCopy = isOldCopy(shown);
  useEffect(() => {
    const isUnanswered = failure ? mayPass(failure) : isCopy;
    if (!enabled || !isUnanswered || (isLasting && !isEmpty)) return;
    const mayInterrupt = isLasting || !isEmpty;
    return untilAnswered(() => {
      const isHeld = mayInterrupt && !inDialog && isBehindDialog();
      return isHeld || latest.current.controller ? null : run(inputsKey, true);
    });
  }, [enabled, failure, isCopy, isEmpty, isLasting, inDialog, inputsKey, run]);

  useEffect(() => {
    if (keepAs && shown !== null && !outdated) lastShown?.keep(keepAs + shownKey, shown);
  }, [keepAs, shownKey, shown, outdated, lastShown]);
  const current = shownKey === inputsKey;
  useRestWhile(current && outdated, lastShown);

  // A slow write may ask for it after the user has moved on: it reads what is shown by then.
  const reload = useCallback(async () => {
    if (latest.current.enabled) await run(latest.current.inputsKey);
  }, [run]);
  const catchUp = useCallback(async () => {
    if (latest.current.enabled) await run(latest.current.inputsKey, false, true);
  }, [run]);
  const setData = useCallback(
    (data: T) => {
      if (latest.current.inputsKey !== inputsKey) return;
      latest.current.controller?.abort();
      latest.current.controller = null;
      setState({ ...blank, key: inputsKey, data });
    },
    [inputsKey],
  );
  const change = useCallback(
    (update: (data: T) => T) =>
      setState((was) =>
        was.key === inputsKey && was.data !== null
          ? { ...was, data: update(was.data), isUnasked: isSettled(was) }
          : was,
      ),
    [inputsKey],
  );

  return {
    data: current ? state.data : null,
    loading: current ? state.loading : enabled,
    outdated: current && outdated,
    isUnasked: current && state.isUnasked,
    error: current && state.failure ? describeRequestError(state.failure, fallback) : '',
    failure: current ? state.failure : null,
    reload,
    catchUp,
    setData,
    change,
  };
}
