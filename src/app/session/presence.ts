import { getSession, getTournamentPresence } from './api';

const interval = 30_000;

/** Lets tournament opponents see that the user is here. Returns the function that ends it. */
export function keepPresence(): () => void {
  function report(): void {
    if (document.visibilityState !== 'visible' || !navigator.onLine) return;
    // When something on the way begins to take the school's mark off, only the session can tell that the school answers.
    getTournamentPresence()
      .catch(getSession)
      .catch(() => undefined);
  }
  report();
  const timer = setInterval(report, interval);
  document.addEventListener('visibilitychange', report);
  return () => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', report);
  };
}
