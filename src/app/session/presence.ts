import { getTournamentPresence } from './api';

const interval = 30_000;

/** Lets tournament opponents see that the user is here. Returns the function that ends it. */
export function keepPresence(): () => void {
  function report(): void {
    if (document.visibilityState !== 'visible' || !navigator.onLine) return;
    getTournamentPresence().catch(() => undefined);
  }
  report();
  const timer = setInterval(report, interval);
  document.addEventListener('visibilitychange', report);
  return () => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', report);
  };
}
