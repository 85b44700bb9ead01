import { lastDayOfMonth, monthGrid, weekdays } from '@/app/dates/calendarDates';
import type { Sf2Date } from '../api';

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
  const end = lastDayOfMonth(month);
  return monthGrid(month)
    .flat()
    .filter(({ date }) => date <= end)
    .map(({ date, day, current }, place) =>
      current
        ? {
            key: date,
            date,
            number: day,
            weekday: weekdays[place % 7] ?? '',
            report: byDate.get(date) ?? null,
          }
        : { key: `blank-${place}` },
    );
}
