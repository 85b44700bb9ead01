import { useEffect, useState } from 'react';
import { listen } from '@/app/events';
import type { Loaded } from '@/app/http/useLoad';

/** True a moment after the page has opened: its own requests go first. */
export function useAfterStart(): boolean {
  const [started, setStarted] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setStarted(true), 700);
    return () => clearTimeout(timer);
  }, []);
  return started;
}

/** Loads anew from time to time and whenever something may have changed, as long as the page is in sight. */
export function useKeptCurrent(
  { loading, reload }: Pick<Loaded<unknown>, 'loading' | 'reload'>,
  every: number,
) {
  useEffect(() => {
    const refresh = () => {
      if (!document.hidden) void reload();
    };
    const stopListening = listen('nimbra:attendance:changed', refresh);
    document.addEventListener('visibilitychange', refresh);
    window.addEventListener('online', refresh);
    window.addEventListener('offline', refresh);
    return () => {
      stopListening();
      document.removeEventListener('visibilitychange', refresh);
      window.removeEventListener('online', refresh);
      window.removeEventListener('offline', refresh);
    };
  }, [reload]);

  useEffect(() => {
    // On a slow line a reply may take longer than the interval: the next request must not cut it off.
    if (loading) return;
    const timer = setInterval(() => {
      if (!document.hidden) void reload();
    }, every);
    return () => clearInterval(timer);
  }, [loading, reload, every]);
}
