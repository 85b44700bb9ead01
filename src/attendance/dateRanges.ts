import { addDays, lastDayOfMonth, weekdayOf } from '@/app/dates/calendarDates';

type DateRange = { start: string; end: string };

/** The week (Monday to Sunday) or the month around a date. */
export function dateRangeOf(date: string, mode: string): DateRange {
  if (mode === 'week') {
    const start = addDays(date, -((weekdayOf(date) + 6) % 7));
    return { start, end: addDays(start, 6) };
  }
  const month = date.slice(0, 7);
  return { start: `${month}-01`, end: lastDayOfMonth(month) };
}

export type MonthCell = { date: string; day: number; current: boolean };

/** The six weeks, Sunday first, in which a month (YYYY-MM) is drawn. */
export function monthGrid42(month: string): MonthCell[] {
  const first = `${month}-01`;
  const start = addDays(first, -weekdayOf(first));
  return Array.from({ length: 42 }, (_, index) => {
    const date = addDays(start, index);
    return { date, day: Number(date.slice(8)), current: date.startsWith(month) };
  });
}
