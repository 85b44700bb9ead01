import { announce, listen } from '@/app/events';
import { keepTrying } from './keepTrying';
import { deviceIsOffline } from './retryable';

/**
 * Reads what pages show once more when it may be out of date, unasked: never behind a dialog, since what is typed or
 * chosen there could go with what lies behind.
 */

/** Why it is to be read, until that has begun. */
const reasons = new Set<string>();
let dialogs = 0;

export const isBehindDialog = () => dialogs > 0;

export function readPagesAnew(reason: string): void {
  reasons.add(reason);
  readWhenFree();
  announce('nimbra:answer-lost');
}

export function needntReadFor(reason: string): void {
  reasons.delete(reason);
}

function readWhenFree(): void {
  // What goes with a closing dialog needn't be read, and another one may follow at once.
  setTimeout(() => {
    if (dialogs > 0 || reasons.size === 0) return;
    reasons.clear();
    announce('nimbra:maybe-saved');
  });
}

/** Returns what to call when the dialog has closed. */
export function holdPages(): () => void {
  dialogs += 1;
  return () => {
    dialogs -= 1;
    readWhenFree();
  };
}

/**
 * Calls `read` when what is shown may be out of date, and then every so often until it answers that it shows what the
 * server has now; out of sight, the page waits. Returns what ends it. What is `inDialog` itself doesn't wait for its end.
 */
export function whenMaybeSaved(read: () => Promise<boolean>, inDialog = false): () => void {
  const isHeld = () => dialogs > 0 && !inDialog;
  let calls = 0;
  let isReading = false;
  let hasEnded = false;
  let endTries = () => {};

  async function attempt() {
    if (hasEnded || isReading || document.hidden || deviceIsOffline()) return;
    if (isHeld()) {
      reasons.add('put off');
      return;
    }
    isReading = true;
    const call = calls;
    const isRead = await read();
    isReading = false;
    if (call !== calls || (!isRead && isHeld())) void attempt();
    else if (isRead) endTries();
  }

  function beginTries() {
    const stop = keepTrying(attempt, 10_000);
    document.addEventListener('visibilitychange', attempt);
    endTries = () => {
      stop();
      document.removeEventListener('visibilitychange', attempt);
    };
  }

  const endHearing = listen(inDialog ? 'nimbra:answer-lost' : 'nimbra:maybe-saved', () => {
    calls += 1;
    endTries();
    beginTries();
    void attempt();
  });
  return () => {
    hasEnded = true;
    endHearing();
    endTries();
  };
}
