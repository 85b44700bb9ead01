import { withTimeout } from '@/app/push/withTimeout';

/**
 * What was pressed and isn't done yet: a write, several in a row, or the search for the position that one needs. Each
 * request goes out in the name and function of its own moment, so both stay as they are until then.
 */
const underWay = new Set<Promise<unknown>>();

const patience = 4_000;

/** For whatever does what was pressed, to the last of it. */
export function noteUnderWay<T>(doing: Promise<T>): Promise<T> {
  const end = () => underWay.delete(doing);
  underWay.add(doing);
  doing.then(end, end);
  return doing;
}

export const isUnderWay = () => underWay.size > 0;

/** Waits for it, but only a few seconds. */
export async function untilDone(): Promise<void> {
  await withTimeout(Promise.allSettled(underWay), 'It takes longer.', patience).catch(() => undefined);
}

export const stillSaving = 'Your last entries are still being saved. Please try again in a moment.';

/** For the sign-in page, when the session ends all the same. */
export const describeUnderWay = () =>
  isUnderWay() ? 'Your last action may be saved only in part, or not at all. Sign in again to check it.' : '';
