/*
 * Holds the wording and the calendar arithmetic of the provenance views. No clock is read here;
 * the present month is handed in. Months are cut, compared and sorted as YYYY-MM text.
 */
import { monthGrid, monthTitle } from '@/app/dates/calendarDates';
import { directoryPersonName } from '@/app/personNames';
import type { DayEvidence, LearnerEvidence, SectionEvidence } from './api';

const dayStatuses: Record<string, { letter: string; name: string }> = {
  present: { letter: 'P', name: 'Present' },
  absent: { letter: 'X', name: 'Absent' },
  late: { letter: 'L', name: 'Late' },
  cutting_class: { letter: 'C', name: 'Cutting class' },
  half_day: { letter: '', name: 'Half-day absence' },
};

/**
 * A half day and an unknown status both give an empty letter; just their names differ.
 */
export const attendanceStatusLetter = (status: string) => dayStatuses[status]?.letter ?? '';
export const attendanceStatusName = (status: string) => dayStatuses[status]?.name ?? 'No record';

/**
 * A rate of 0 is a real result and reads 0.0%, unlike null or undefined.
 */
export const formatAttendanceRate = (rate: number | null | undefined) =>
  rate === null || rate === undefined ? 'No records' : `${rate.toFixed(1)}%`;

export const provenanceRowLabel = (item: SectionEvidence | LearnerEvidence): string =>
  ('section_name' in item ? item.section_name : directoryPersonName(item)) || 'Attendance record';

/** Those with records, the newest first, and before them the one that is shown. */
export function calendarMonths(days: readonly DayEvidence[], asked: string, present: string) {
  // The set removes repeated months. In the form YYYY-MM the order of the text is the order of
  // time.
  const recorded = [...new Set(days.map(({ attendance_date }) => attendance_date.slice(0, 7)))]
    .sort()
    .reverse();
  const shown = asked || recorded[0] || present;
  // A shown month without records is put in front, as the field would otherwise hold a value that
  // is not among its choices.
  const listed = recorded.includes(shown) ? recorded : [shown, ...recorded];
  return { shown, choices: listed.map((month) => ({ value: month, label: monthTitle(month) })) };
}

type CalendarDay = { date: string; status: string };

/** Whole weeks from Sunday on; null stands where the month has no date. */
export function calendarOf(month: string, days: readonly DayEvidence[]): (CalendarDay | null)[] {
  // Should a date come twice, the later entry wins.
  const known = new Map(
    days.map(({ attendance_date, calendar_status }) => [attendance_date, calendar_status]),
  );
  // Weeks wholly outside the month are dropped before flattening. Dates of neighbouring months
  // become null, while a date of the month without a record keeps its place with an empty status.
  return monthGrid(month)
    .filter((week) => week.some(({ current }) => current))
    .flat()
    .map(({ date, current }) => (current ? { date, status: known.get(date) ?? '' } : null));
}
