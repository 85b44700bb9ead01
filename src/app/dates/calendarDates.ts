import { manilaDate } from './clock';

/**
 * Arithmetic on calendar dates (YYYY-MM-DD) and months (YYYY-MM). It reckons in UTC from the text alone, so that no
 * device's time zone can move a date.
 */

function utcDay(date: string): Date {
  return new Date(`${date.slice(0, 10)}T00:00:00Z`);
}

const longDate = new Intl.DateTimeFormat('en-PH', {
  weekday: 'long',
  month: 'long',
  day: 'numeric',
  year: 'numeric',
  timeZone: 'UTC',
});
const shortDate = new Intl.DateTimeFormat('en-PH', {
  weekday: 'short',
  month: 'short',
  day: 'numeric',
  timeZone: 'UTC',
});
const monthAndYear = new Intl.DateTimeFormat('en-PH', { month: 'long', year: 'numeric', timeZone: 'UTC' });

/** Monday, June 1, 2026 */
export function longDateLabel(date: string | null | undefined): string {
  const day = utcDay(date ?? '');
  return Number.isNaN(day.getTime()) ? (date ?? '') : longDate.format(day);
}

/** Mon, Jun 1 */
export function shortDateLabel(date: string): string {
  const day = utcDay(date);
  return Number.isNaN(day.getTime()) ? date : shortDate.format(day);
}

/** June 2026 */
export function monthTitle(month: string): string {
  const day = utcDay(`${month}-01`);
  return Number.isNaN(day.getTime()) ? month : monthAndYear.format(day);
}

export function addDays(date: string, days: number): string {
  const day = utcDay(date);
  day.setUTCDate(day.getUTCDate() + days);
  return day.toISOString().slice(0, 10);
}

/** Sunday is 0. */
export function weekdayOf(date: string): number {
  return utcDay(date).getUTCDay();
}

export function shiftMonth(month: string, months: number): string {
  const day = utcDay(`${month}-01`);
  day.setUTCMonth(day.getUTCMonth() + months);
  return day.toISOString().slice(0, 7);
}

export function lastDayOfMonth(month: string): string {
  return addDays(`${shiftMonth(month, 1)}-01`, -1);
}

export function currentManilaMonth(): string {
  return manilaDate().slice(0, 7);
}

/** The month within the window given; a text that is no month gives the window's start, else its end, else today's. */
export function clampMonth(month: string, min?: string | null, max?: string | null): string {
  if (!/^\d{4}-\d{2}$/.test(month)) return min || max || currentManilaMonth();
  if (min && month < min) return min;
  if (max && month > max) return max;
  return month;
}
