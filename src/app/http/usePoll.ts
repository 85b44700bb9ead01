import { useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { now } from '@/app/dates/clock';
import { type AppEvents, listen } from '@/app/events';
import { deviceIsOffline } from './retryable';
import type { Loaded } from './useLoad';

type Options = {
  /** The pause between two requests, in milliseconds. */
  every: number;
  /** What else makes the data out of date. */
  events?: readonly (keyof AppEvents)[];
  /** The screen has something to load without connection too. */
  alsoOffline?: boolean;
  /** What it keeps current is in sight while the page isn't. */
  alsoHidden?: boolean;
  /** For a long reply: when the page or the connection comes back, only what is older than the pause is read anew. */
  patient?: boolean;
};

/**
 * Keeps loaded data current: from time to time, at the events named, and when the page or the connection comes back.
 * It never cuts off a request that is under way; what changes meanwhile is asked for after it.
 */
export function usePoll(
  { loading, reload, failure }: Pick<Loaded<unknown>, 'loading' | 'reload'> & { failure?: unknown },
  { every, events = [], alsoOffline = false, alsoHidden = false, patient = false }: Options,
): void {
  const state = useRef({ loading, asking: false, outdated: false, readAt: 0 });

  const ask = useCallback(async () => {
    const own = state.current;
    if ((document.hidden && !alsoHidden) || (deviceIsOffline() && !alsoOffline)) return;
    own.outdated = own.loading || own.asking;
    if (own.outdated) return;
    own.asking = true;
    await reload();
    own.asking = false;
    if (own.outdated) void ask();
  }, [reload, alsoOffline, alsoHidden]);

  // Together with what is drawn: a busy device may hear that the page is back before other effects.
  useLayoutEffect(() => {
    state.current.loading = loading;
    if (loading) return;
    if (!failure) state.current.readAt = now().getTime();
    if (state.current.outdated && !state.current.asking) void ask();
    const timer = setInterval(() => {
      if (!state.current.asking) void ask();
    }, every);
    return () => clearInterval(timer);
  }, [loading, failure, ask, every]);

  const names = events.join();
  useEffect(() => {
    const onChange = () => void ask();
    const onReturn = () => {
      if (!patient || now().getTime() - state.current.readAt >= every) void ask();
    };
    const stops = names ? names.split(',').map((name) => listen(name as keyof AppEvents, onChange)) : [];
    document.addEventListener('visibilitychange', onReturn);
    window.addEventListener('online', onReturn);
    window.addEventListener('offline', onChange);
    return () => {
      for (const stop of stops) stop();
      document.removeEventListener('visibilitychange', onReturn);
      window.removeEventListener('online', onReturn);
      window.removeEventListener('offline', onChange);
      state.current.outdated = false;
    };
  }, [names, ask, patient, every]);
}
