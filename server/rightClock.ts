import { dateLabel } from '../src/app/dates/calendarDates.ts';
import { formatClockTime } from '../src/app/dates/clockText.ts';
import { newestEventAt } from './core/audit.ts';
import { manilaDate, manilaTime } from './core/clock.ts';
import { readAsItIs } from './core/database.ts';

const hour = 3_600_000;

/**
 * Why the school can't open at the time that the clock shows; null when it can. In the morning, a clock that lags behind by
 * a day shows a time before yesterday's last records. One that was a little ahead then is no reason to close today.
 */
export function wrongClockText(now: Date, newest: Date | null): string | null {
  if (!newest) return null;
  const [today, newestDay] = [manilaDate(now), manilaDate(newest)];
  const isSameDay = today === newestDay;
  if (isSameDay ? now.getTime() + hour >= newest.getTime() : today > newestDay) return null;
  const record = isSameDay ? `${formatClockTime(manilaTime(newest))} that day` : dateLabel(newestDay);
  return `This computer's clock shows ${dateLabel(today)}, but the newest record is of ${record}. The school opens as soon as the clock is right. If it is right, start with SCHOOL_NOW=now and sign in once.`;
}

/**
 * Waits until the clock shows no time that is over by the records at the path: an old computer starts with one after a
 * power cut. `onWrong` gets each text that says so.
 */
export async function rightClock(path: string, onWrong: (text: string) => void): Promise<void> {
  const writtenAt = readAsItIs(path, newestEventAt);
  const newest = writtenAt ? new Date(writtenAt) : null;
  let told: string | null = null;
  for (;;) {
    const text = wrongClockText(new Date(), newest);
    if (!text) return;
    if (text !== told) onWrong(text);
    told = text;
    await new Promise((resolve) => setTimeout(resolve, 1_000));
  }
}
