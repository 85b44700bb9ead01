import { manilaDate } from './clock';

/**
 * Arithmetic on calendar dates (YYYY-MM-DD) and months (YYYY-MM). It reckons in UTC from the text alone, so that no
 * device's time zone can move a date.
 */

function utcDay(date: string): Date {
  return new Date(`${date.slice(0, 10)}T00:00:00Z`);
}

/** The day on which a moment of the server lies here, or that of a date with a time part. */
export function dayOf(text: string): string {
  const isMoment = /T.*(Z|[+-]\d\d:\d\d)$/.test(text) && !Number.isNaN(Date.parse(text));
  return isMoment ? manilaDate(new Date(text)) : text.slice(0, 10);
}

/** A text that is no date stays as it is. */
function written(options: Intl.DateTimeFormatOptions): (date: string | null | undefined) => string {
  const format = new Intl.DateTimeFormat('en-PH', { ...options, timeZone: 'UTC' });
  return (date) => {
    const day = utcDay(dayOf(date ?? ''));
    return Number.isNaN(day.getTime()) ? (date ?? '') : format.format(day);
  };
}

/** Monday, June 1, 2026 */
export const longDateLabel = written({ weekday: 'long', month: 'long', day: 'numeric', year: 'numeric' });

/** June 1, 2026 */
export const fullDateLabel = written({ month: 'long', day: 'numeric', year: 'numeric' });

/** Jun 1, 2026 */
export const dateLabel = written({ month: 'short', day: 'numeric', year: 'numeric' });

/** Mon, Jun 1 */
export const shortDateLabel = written({ weekday: 'short', month: 'short', day: 'numeric' });

/** June 1 */
export const longMonthDayLabel = written({ month: 'long', day: 'numeric' });

/** Jun 1 */
export const monthDayLabel = written({ month: 'short', day: 'numeric' });

/** Jun */
export const shortMonthLabel = written({ month: 'short' });

/** Monday */
export const weekdayName = written({ weekday: 'long' });

const monthAndYear = written({ month: 'long', year: 'numeric' });

/** June 2026 */
export function monthTitle(month: string): string {
  const first = `${month}-01`;
  const title = monthAndYear(first);
  return title === first ? month : title;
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

export const weekdays = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;

export function isWeekend(date: string): boolean {
  return weekdayOf(date) % 6 === 0;
}

/** Nobody here was born before, and no plan reaches beyond; dates sort as texts up to the year 9999 only. */
const firstDate = '1900-01-01';
export const lastDate = '2100-12-31';

/** True for a day that the calendar has, written YYYY-MM-DD. */
export function isCalendarDate(text: string | null | undefined): text is string {
  if (!text || !/^\d{4}-\d{2}-\d{2}$/.test(text) || text < firstDate || text > lastDate) return false;
  return !Number.isNaN(Date.parse(`${text}T00:00:00Z`)) && addDays(text, 0) === text;
}

export function isMonth(text: string): boolean {
  return /^\d{4}-\d{2}$/.test(text) && isCalendarDate(`${text}-01`);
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

/** `current` tells the days of the month from those of its neighbours. */
export type MonthDay = { date: string; day: number; current: boolean };

/** The six weeks, Sunday first, in which a month (YYYY-MM) is drawn. */
export function monthGrid(month: string): MonthDay[][] {
  const first = `${month}-01`;
  const start = addDays(first, -weekdayOf(first));
  return Array.from({ length: 6 }, (_, week) =>
    Array.from({ length: 7 }, (_, place) => {
      const date = addDays(start, week * 7 + place);
      return { date, day: Number(date.slice(8)), current: date.startsWith(month) };
    }),
  );
}
