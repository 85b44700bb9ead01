import {
  isCalendarDate,
  isMonth,
  shortMonthLabel as monthLabel,
  shiftMonth,
} from '@/app/dates/calendarDates';
import type { ReportAttendanceMonth, ReportSchoolYear } from '../api';

const monthNumber = (date: string) => Number(date.slice(0, 4)) * 12 + Number(date.slice(5, 7));

function monthsOf(start: string, end: string | null | undefined): number {
  if (!isCalendarDate(end)) return 10;
  return Math.min(12, Math.max(1, monthNumber(end) - monthNumber(start) + 1));
}

/** The columns of the attendance table: the months of the school year. */
export function attendanceMonthColumns(
  { start_date, end_date }: ReportSchoolYear,
  attendance: readonly ReportAttendanceMonth[] = [],
): ReportAttendanceMonth[] {
  const records = new Map(attendance.map((record) => [record.month, record]));
  if (!isCalendarDate(start_date)) return [...records.values()].slice(0, 10);
  return Array.from({ length: monthsOf(start_date, end_date) }, (_, index) => {
    const month = shiftMonth(start_date.slice(0, 7), index);
    return { ...records.get(month), month };
  });
}

/** Jun */
export function shortMonthLabel(month: string): string {
  return isMonth(month) ? monthLabel(`${month}-01`) : '—';
}

type Figure = 'school_days' | 'present' | 'absent';

export const attendanceRows: readonly [label: string, figure: Figure][] = [
  ['No. of Class Days', 'school_days'],
  ['No. of Days Present', 'present'],
  ['No. of Days Absent', 'absent'],
];

export function attendanceTotal(months: readonly ReportAttendanceMonth[], figure: Figure): number {
  return months.reduce((sum, month) => sum + (Number(month[figure]) || 0), 0);
}

/**
 * On how many days of which months the learner is counted neither present nor absent, such as "21 in Jun, 23 in Jul". "Jun 21"
 * would be a date.
 */
export const daysWithoutRecord = (months: readonly ReportAttendanceMonth[]): string =>
  months
    .flatMap((month) => {
      const of = (figure: Figure) => attendanceTotal([month], figure);
      const days = of('school_days') - of('present') - of('absent');
      return days > 0 ? `${days} in ${shortMonthLabel(month.month)}` : [];
    })
    .join(', ');
