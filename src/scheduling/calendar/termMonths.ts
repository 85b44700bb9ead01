import { lastDayOfMonth, monthTitle, shiftMonth, weekdayOf } from '@/app/dates/calendarDates';
import { calendarDate, type SchoolTerm } from '../calendarModel';

export const weekdays = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;

export type CalendarMonth = {
  /** YYYY-MM */
  month: string;
  /** June 2026 */
  label: string;
  /** Whole weeks from Sunday on; null stands where the month or the term has no date. */
  cells: (string | null)[];
};

/** The months of a term, each as far as it lies in the term. */
export function termMonthGrids({ start_date, end_date }: SchoolTerm): CalendarMonth[] {
  const start = calendarDate(start_date);
  const end = calendarDate(end_date);
  const months: CalendarMonth[] = [];
  if (!start || !end) return months;
  for (let month = start.slice(0, 7); month <= end.slice(0, 7); month = shiftMonth(month, 1)) {
    const days = Array.from(
      { length: Number(lastDayOfMonth(month).slice(8)) },
      (_, index) => `${month}-${String(index + 1).padStart(2, '0')}`,
    );
    const cells = [
      ...blanks(weekdayOf(`${month}-01`)),
      ...days.map((date) => (date >= start && date <= end ? date : null)),
    ];
    months.push({
      month,
      label: monthTitle(month),
      cells: [...cells, ...blanks((7 - (cells.length % 7)) % 7)],
    });
  }
  return months;
}

const blanks = (count: number) => Array<null>(count).fill(null);

export function isWeekend(date: string): boolean {
  return weekdayOf(date) % 6 === 0;
}
