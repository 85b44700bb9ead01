/*
 * Keeps a count of failed camera checks in session storage and turns it into a pause. The count is
 * read from storage at each call, so separate callers for the same person and mode agree.
 */
import { now } from '@/app/dates/clock';
import { pageStorage, readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';

const mostAttempts = 3;

export const pausedText =
  'Camera verification is paused after three failed attempts. Ask an authorized teacher or adviser to use the supervised attendance fallback.';

/** Counts what has failed before the open camera, for one person and day in this tab. */
export function attemptsOf(actorId: number, testMode: boolean) {
  const session = pageStorage('session');
  // Built at each call, so a page left open moves to a new count when the UTC date changes. Person
  // 7 in test mode gets "nimbra:attendance:camera-test:7:2026-10-06".
  const key = () =>
    `nimbra:attendance:${testMode ? 'camera-test' : 'camera-attempts'}:${actorId || 'user'}:${now().toISOString().slice(0, 10)}`;
  // A missing or unreadable entry counts as zero.
  const failed = () => Number(readStorageSafely(session, key())) || 0;
  return {
    arePaused: () => failed() >= mostAttempts,
    clear: () => removeStorageSafely(session, key()),
    /** Counts one more, and tells what is left. */
    fail(): string {
      const count = failed() + 1;
      writeStorageSafely(session, key(), String(count));
      const left = mostAttempts - count;
      if (left <= 0) {
        return 'Camera verification is now paused; ask an authorized teacher or adviser for the supervised fallback.';
      }
      return `${left} camera ${left === 1 ? 'attempt' : 'attempts'} remain in this session.`;
    },
  };
}
