import { lastDayOfMonth, weekdayOf } from '@/app/dates/calendarDates';
import type { Sf2Date } from '../api';

export const weekdays = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;

export type DayCell = {
  key: string;
  date: string;
  number: number;
  weekday: string;
  /** The report's entry of the date. */
  report: Sf2Date | null;
};
type GridCell = DayCell | { key: string; date?: undefined };

/** A month (YYYY-MM) from Sunday to Saturday: blanks before the first, then every day. */
export function monthGridCells(month: string, dates: readonly Sf2Date[] = []): GridCell[] {
  const byDate = new Map(dates.map((entry) => [entry.date, entry]));
  const blanks = weekdayOf(`${month}-01`);
  const length = Number(lastDayOfMonth(month).slice(8));
  return Array.from({ length: blanks + length }, (_, place) => {
    if (place < blanks) return { key: `blank-${place}` };
    const number = place - blanks + 1;
    const date = `${month}-${String(number).padStart(2, '0')}`;
    const weekday = weekdays[place % 7] ?? '';
    return { key: date, date, number, weekday, report: byDate.get(date) ?? null };
  });
}
