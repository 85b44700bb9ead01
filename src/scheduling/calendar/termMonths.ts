import { isCalendarDate, monthGrid, monthTitle, shiftMonth } from '@/app/dates/calendarDates';
import { calendarDate, type SchoolTerm } from '../calendarModel';

type CalendarMonth = {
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
  if (!isCalendarDate(start) || !isCalendarDate(end)) return months;
  for (let month = start.slice(0, 7); month <= end.slice(0, 7); month = shiftMonth(month, 1)) {
    const weeks = monthGrid(month).filter((week) => week.some(({ current }) => current));
    const cells = weeks
      .flat()
      .map(({ date, current }) => (current && date >= start && date <= end ? date : null));
    months.push({ month, label: monthTitle(month), cells });
  }
  return months;
}
