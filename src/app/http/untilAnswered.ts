import { keepTrying } from './keepTrying';
import { deviceIsOffline } from './retryable';

/** As often as each open page asks the school for something anyway. */
const pause = 30_000;
/** Tells whether the school has answered; null while it must wait, which keeps nothing else waiting. */
type Read = () => Promise<boolean> | null;

/** What the page lacks because the school didn't answer, what was asked for last at the end. */
const unanswered = new Set<Read>();
let isAsking = false;
let stopTrying = () => {};

/** A whole school may be waiting: one thing is asked for at a time, and the others only once that was answered. */
async function ask(): Promise<void> {
  if (isAsking || document.hidden || deviceIsOffline()) return;
  isAsking = true;
  for (const read of unanswered) {
    const reply = read();
    if (!reply) continue;
    const isAnswered = await reply;
    if (!unanswered.delete(read) || isAnswered) continue;
    unanswered.add(read);
    break;
  }
  isAsking = false;
}

/**
 * Calls `read`, which never fails, every so often until it answers that the school has answered. Returns the function that
 * ends it.
 */
export function untilAnswered(read: Read): () => void {
  if (unanswered.size === 0) {
    stopTrying();
    stopTrying = keepTrying(ask, pause);
    document.addEventListener('visibilitychange', ask);
  }
  unanswered.add(read);
  return () => {
    unanswered.delete(read);
    if (unanswered.size > 0) return;
    stopTrying();
    document.removeEventListener('visibilitychange', ask);
  };
}
