import { dateLabel, isWeekend } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import type { Sf2Date, Sf2Learner } from '../api';
import type { CalendarDayStatus } from '../dayStatusTexts';
import type { DayCell } from './monthGrid';

const gridLetters: Partial<Record<string, string>> = { absent: 'X', late: 'L', cutting_class: 'C' };

type Status = CalendarDayStatus | null | undefined;

/** The printed grid leaves present days empty and shades half-days. */
export function sf2GridLetter(status: Status): string {
  return gridLetters[status ?? ''] ?? '';
}

export function halfDayLabel(day: Pick<Sf2Date, 'class_session'> | null | undefined): 'AM' | 'PM' | '' {
  if (day?.class_session === 'morning') return 'AM';
  return day?.class_session === 'afternoon' ? 'PM' : '';
}

/** Why the school is closed on a listed date; empty on class days. */
export function noClassText(day: Sf2Date | null): string {
  return day && !day.is_class_day ? day.event_title || 'Official no-class day' : '';
}

type Days = Pick<Sf2Learner, 'days' | 'incomplete_days' | 'excluded_dates'>;

export function isIncompleteDay(learner: Days, date: string): boolean {
  return learner.incomplete_days?.includes(date) ?? false;
}

export function isExcludedDate(learner: Days, date: string): boolean {
  return learner.excluded_dates?.includes(date) ?? false;
}

/** Whether marks are still to come in, today or ahead: a blank cell says nothing about such a day. */
export function isOpenDate(learner: Days, date: string): boolean {
  return isIncompleteDay(learner, date) || (date >= manilaDate() && !learner.days?.[date]);
}

/** A report lists the weekdays of its month, or of the part of it that lies in one term. */
export function learnerCalendarDayStatus(
  learner: Days,
  { date, report: day }: Pick<DayCell, 'date' | 'report'>,
): CalendarDayStatus {
  if (!day) return isWeekend(date) ? 'weekend' : 'outside_term';
  if (!day.is_class_day) return 'holiday';
  if (day.date > manilaDate()) return 'upcoming';
  if (isExcludedDate(learner, day.date)) return 'excluded';
  if (isIncompleteDay(learner, day.date)) return 'incomplete';
  return learner.days?.[day.date] ?? 'present';
}

/** What a cell of the printed grid says when it is pointed at. */
export function gridDayText(
  learner: Days & Pick<Sf2Learner, 'attendance_scope_start'>,
  { date, event_title }: Pick<Sf2Date, 'date' | 'event_title'>,
): string {
  if (isExcludedDate(learner, date)) {
    const start = learner.attendance_scope_start ?? '';
    return event_title || (date < start ? `Attendance starts ${dateLabel(start)}` : 'no longer enrolled');
  }
  if (isIncompleteDay(learner, date)) return 'incomplete period records';
  const status = learner.days?.[date] ?? (date > manilaDate() ? 'upcoming' : 'present');
  return status.replaceAll('_', ' ');
}

function absenceWeight(status: Status): number {
  if (status === 'absent') return 1;
  return status === 'half_day_absent_morning' || status === 'half_day_absent_afternoon' ? 0.5 : 0;
}

export function dayAbsenceTotal(learners: readonly Days[], date: string): number {
  return learners.reduce((total, learner) => total + absenceWeight(learner.days?.[date]), 0);
}

export function monthTotals(learners: readonly Pick<Sf2Learner, 'absent' | 'present' | 'late'>[]) {
  const totals = { absent: 0, present: 0 };
  for (const { absent = 0, present = 0, late = 0 } of learners) {
    totals.absent += absent;
    totals.present += present + late;
  }
  return totals;
}

/**
 * Three absences are what the school head asks about. The reason that was given for them can also be taken back when the
 * absences have been corrected.
 */
export function takesRemark({ absent = 0, remark_override }: Pick<Sf2Learner, 'absent' | 'remark_override'>) {
  return absent >= 3 || Boolean(remark_override);
}
