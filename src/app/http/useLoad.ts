import { useCallback, useEffect, useRef, useState } from 'react';
import { describeRequestError } from './reply';

export type Loaded<T> = {
  data: T | null;
  loading: boolean;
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
};

/**
 * Loads what a screen shows: on mount, and again when one of `inputs` changes. Only the newest request counts.
 * The data of other inputs is dropped at once; a reload keeps what is shown until the reply is here.
 */
export function useLoad<T>(
  load: (signal: AbortSignal) => Promise<T>,
  inputs: readonly (string | number | boolean | null | undefined)[],
  { fallback, enabled = true }: Options = {},
): Loaded<T> {
  const inputsKey = JSON.stringify([enabled, inputs]);
  const [state, setState] = useState({
    key: inputsKey,
    data: null as T | null,
    loading: enabled,
    failure: null as unknown,
  });
  const latest = useRef({ load, inputsKey, controller: null as AbortController | null });
  latest.current.load = load;
  latest.current.inputsKey = inputsKey;

  const run = useCallback(async (key: string) => {
    latest.current.controller?.abort();
    const controller = new AbortController();
    latest.current.controller = controller;
    setState((was) => ({
      key,
      data: was.key === key ? was.data : null,
      loading: true,
      failure: null,
    }));
    try {
      const data = await latest.current.load(controller.signal);
      if (latest.current.controller === controller) setState({ key, data, loading: false, failure: null });
    } catch (failure) {
      if (latest.current.controller === controller) setState((was) => ({ ...was, loading: false, failure }));
    }
  }, []);

  useEffect(() => {
    if (enabled) void run(inputsKey);
    return () => {
      latest.current.controller?.abort();
      latest.current.controller = null;
    };
  }, [enabled, inputsKey, run]);

  // A slow write may ask for it after the user has moved on: it reads what is shown by then.
  const reload = useCallback(() => run(latest.current.inputsKey), [run]);
  const setData = useCallback(
    (data: T) => {
      if (latest.current.inputsKey !== inputsKey) return;
      latest.current.controller?.abort();
      latest.current.controller = null;
      setState({ key: inputsKey, data, loading: false, failure: null });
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

  const current = state.key === inputsKey;
  return {
    data: current ? state.data : null,
    loading: current ? state.loading : enabled,
    error: current && state.failure ? describeRequestError(state.failure, fallback) : '',
    failure: current ? state.failure : null,
    reload,
    setData,
    change,
  };
}
