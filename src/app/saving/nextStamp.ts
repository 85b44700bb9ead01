import { now, stampAfter } from '@/app/dates/clock';

let last = '';

/** More than a slow reply can move the time: the device had taken another one for the school's. */
const corrected = 60_000;

/** The present moment for an edit: later than that of the one before it, and in any case than those that it replaces. */
export function nextStamp(replaced: readonly string[] = []): string {
  const before = Date.parse(last) - now().getTime() > corrected ? '' : last;
  last = stampAfter([before, ...replaced].sort().at(-1));
  return last;
}
