import { dateLabel } from '../src/app/dates/calendarDates.ts';
import { newestEventAt } from './core/audit.ts';
import { manilaDate } from './core/clock.ts';
import { readAsItIs } from './core/database.ts';

/** Why the school can't open on the day that the clock shows; null when it can. */
export function wrongClockText(today: string, newest: string | null): string | null {
  if (!newest || today >= newest) return null;
  return `This computer's clock shows ${dateLabel(today)}, but the newest record is of ${dateLabel(newest)}. The school opens as soon as the clock is right. If it is right, start once with SCHOOL_NOW=now.`;
}

/**
 * Waits until the clock shows no day that is over by the records at the path: an old computer starts with one after a
 * power cut. `onWrong` gets each text that says so.
 */
export async function rightClock(path: string, onWrong: (text: string) => void): Promise<void> {
  const newest = readAsItIs(path, newestEventAt);
  const newestDay = newest ? manilaDate(new Date(newest)) : null;
  let told: string | null = null;
  for (;;) {
    const text = wrongClockText(manilaDate(new Date()), newestDay);
    if (!text) return;
    if (text !== told) onWrong(text);
    told = text;
    await new Promise((resolve) => setTimeout(resolve, 1_000));
  }
}
