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
