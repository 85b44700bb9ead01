import { stampAfter } from '@/app/dates/clock';

let last = '';

/** The present moment for an edit, later than that of the one before it, whatever becomes of the clock. */
export function nextStamp(): string {
  last = stampAfter(last);
  return last;
}
