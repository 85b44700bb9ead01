/** 01:15, and 1:02:05 from an hour on. */
export function formatClock(seconds: number): string {
  // Fractions are dropped and negative times read as zero: 59.9 gives 00:59 and -3 gives 00:00.
  const whole = Math.max(0, Math.floor(seconds));
  const two = (value: number) => String(value).padStart(2, '0');
  const hours = Math.floor(whole / 3600);
  return `${hours ? `${hours}:` : ''}${two(Math.floor((whole % 3600) / 60))}:${two(whole % 60)}`;
}

/**
 * Built once and shared by all calls; undefined selects the default locale of the browser.
 */
const momentFormat = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });

/**
 * Without a time the text is empty, since formatting an invalid date would throw.
 */
export const formatLocalDateTime = (time: string | null | undefined) =>
  time ? momentFormat.format(new Date(time)) : '';

/** A begun second counts as a whole one. */
export const secondsUntil = (time: string | null | undefined, now: Date) =>
  time ? Math.max(0, Math.ceil((Date.parse(time) - now.getTime()) / 1000)) : 0;
