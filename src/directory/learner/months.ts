import { clampMonth, isMonth, shiftMonth } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import type { AttendanceOptions } from '@/attendance/api';

const mostMonths = 18;

/** The months (YYYY-MM) from the first to the last one, 18 at most. */
function monthRange(first: string, last: string): string[] {
  const months: string[] = [];
  if (!isMonth(first) || !isMonth(last)) return months;
  for (let month = first; month <= last && months.length < mostMonths; month = shiftMonth(month, 1)) {
    months.push(month);
  }
  return months;
}

/** The months that may be reported, up to the present one. */
export function attendanceMonths(
  window: AttendanceOptions['reporting_window'],
  today = manilaDate(),
): string[] {
  const current = today.slice(0, 7);
  return monthRange(window?.min_month ?? current, clampMonth(window?.max_month ?? current, null, current));
}
