import { withTimeout } from '@/app/push/withTimeout';

/**
 * Each request goes out in the name and function of its own moment. So both stay as they are until what was pressed is
 * done: often several writes in a row, with a look at the page between them.
 */
let open = 0;
/** Writes that were answered just now. */
let answered = 0;

/** The next request of the same press follows at once. */
const pause = 300;
const patience = 4_000;

/** For each request when it begins. Returns the function that says that it has ended. */
export function noteRequest(writes: boolean): () => void {
  // What is read at other times may go on for ever, as polls do.
  if (!writes && answered === 0) return () => undefined;
  const weight = writes ? 1 : 0;
  open += 1;
  return () => {
    answered += weight;
    setTimeout(() => {
      open -= 1;
      answered -= weight;
    }, pause);
  };
}

/** For the position that a write waits for. The browser's question about it may stay unanswered. */
export function noteSearch<T>(position: Promise<T>): Promise<T> {
  const end = noteRequest(true);
  withTimeout(position, 'It takes longer.', 20_000).then(end, end);
  return position;
}

export const isUnderWay = () => open > 0;

/** Waits for it, but only a few seconds. */
export async function untilDone(): Promise<void> {
  const end = performance.now() + patience;
  while (isUnderWay() && performance.now() < end) await new Promise((resolve) => setTimeout(resolve, 50));
}

export const stillSaving = 'Your last entries are still being saved. Please try again in a moment.';

/** For the sign-in page, when the session ends all the same. */
export const describeUnderWay = () =>
  isUnderWay() ? 'Your last action may be saved only in part, or not at all. Sign in again to check it.' : '';
