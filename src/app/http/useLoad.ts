import { useCallback, useEffect, useRef, useState } from 'react';
import { listen } from '@/app/events';
import { useLastShown, useRestWhile } from './lastShown';
import { describeRequestError } from './reply';

export type Loaded<T> = {
  data: T | null;
  loading: boolean;
  /** `data` is from the last visit of the page, which rests until the reply is here. */
  outdated: boolean;
  /** The text of the last failure; empty while all is well. */
  error: string;
  /** The failure itself, for screens that tell kinds of failure apart. */
  failure: unknown;
  reload: () => Promise<void>;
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
   * It isn't read anew when a form closes without an answer: for what no form changes, such as photos, and for what opens
   * a dialog or begins a form each time that it comes.
   */
  isLasting?: boolean;
};

/**
 * Loads what a screen shows: on mount, and again when one of `inputs` changes. Only the newest request counts.
 * The data of other inputs is dropped at once; a reload keeps what is shown until the reply is here.
 */
export function useLoad<T>(
  load: (signal: AbortSignal) => Promise<T>,
  inputs: readonly (string | number | boolean | null | undefined)[],
  { fallback, enabled = true, keepAs, isLasting = false }: Options = {},
): Loaded<T> {
  const inputsKey = JSON.stringify([enabled, inputs]);
  const lastShown = useLastShown();
  const openWith = useCallback(
    (key: string, lastKnown: boolean) => {
      const data = ((keepAs && lastKnown && lastShown?.read(keepAs + key)) || null) as T | null;
      return { key, data, outdated: data !== null, loading: true, failure: null as unknown };
    },
    [keepAs, lastShown],
  );
  const [state, setState] = useState(() => ({ ...openWith(inputsKey, enabled), loading: enabled }));
  const latest = useRef({ load, enabled, inputsKey, controller: null as AbortController | null });
  latest.current.load = load;
  latest.current.enabled = enabled;
  latest.current.inputsKey = inputsKey;

  const run = useCallback(
    async (key: string, isUnasked = false) => {
      // Nobody has asked for it: until the reply is here, and after a failure, what is shown stays as it is.
      const stays = (was: { key: string; loading: boolean }) => isUnasked && was.key === key && !was.loading;
      latest.current.controller?.abort();
      const controller = new AbortController();
      latest.current.controller = controller;
      // Once the page can be worked with, nothing on it may come to rest again.
      const rests = (lastShown?.outdated.get() ?? 0) > 0;
      setState((was) => {
        if (stays(was)) return was;
        return was.key === key ? { ...was, loading: true, failure: null } : openWith(key, rests);
      });
      try {
        const data = await latest.current.load(controller.signal);
        if (latest.current.controller !== controller) return;
        setState({ key, data, outdated: false, loading: false, failure: null });
      } catch (failure) {
        if (latest.current.controller !== controller) return;
        setState((was) =>
          stays(was)
            ? was
            : { key, data: was.outdated ? null : was.data, outdated: false, loading: false, failure },
        );
      }
    },
    [openWith, lastShown],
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
    return listen('nimbra:maybe-saved', () => void run(latest.current.inputsKey, true));
  }, [enabled, isLasting, run]);

  const { key: shownKey, data: shown, outdated } = state;
  useEffect(() => {
    if (keepAs && shown !== null && !outdated) lastShown?.keep(keepAs + shownKey, shown);
  }, [keepAs, shownKey, shown, outdated, lastShown]);
  const current = shownKey === inputsKey;
  useRestWhile(current && outdated, lastShown);

  // A slow write may ask for it after the user has moved on: it reads what is shown by then.
  const reload = useCallback(async () => {
    if (latest.current.enabled) await run(latest.current.inputsKey);
  }, [run]);
  const setData = useCallback(
    (data: T) => {
      if (latest.current.inputsKey !== inputsKey) return;
      latest.current.controller?.abort();
      latest.current.controller = null;
      setState({ key: inputsKey, data, outdated: false, loading: false, failure: null });
    },
    [inputsKey],
  );
  const change = useCallback(
    (update: (data: T) => T) =>
      setState((was) =>
        was.key === inputsKey && was.data !== null ? { ...was, data: update(was.data) } : was,
      ),
    [inputsKey],
  );

  return {
    data: current ? state.data : null,
    loading: current ? state.loading : enabled,
    outdated: current && outdated,
    error: current && state.failure ? describeRequestError(state.failure, fallback) : '',
    failure: current ? state.failure : null,
    reload,
    setData,
    change,
  };
}
