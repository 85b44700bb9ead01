/*
 * Turns a month of attendance into the cells of a calendar and counts them. Each date gets exactly
 * one status, which then supplies its name, its letter and its place in the totals. The functions
 * keep no state, and the counts are made from the finished cells.
 */
import { lastDayOfMonth, weekdayOf } from '@/app/dates/calendarDates';
import { type CalendarDayStatus, calendarStatusLabel, calendarStatusLetter } from '@/forms/dayStatusTexts';
import type { EvidenceMonth, EvidenceSelection } from '../records';

/** A calendar of evidence also has days that weren't asked for. */
export type EvidenceDayStatus = CalendarDayStatus | 'outside';
export type EvidenceDay = { date: string; number: number; status: EvidenceDayStatus; event: string };

type Learner = EvidenceMonth['students'][number];

export function evidenceStatusName(status: EvidenceDayStatus): string {
  return status === 'outside' ? 'Outside selection' : calendarStatusLabel(status);
}

export function evidenceStatusLetter(status: EvidenceDayStatus): string {
  // Answered here so that a missed morning and a missed afternoon can be told apart.
  if (status === 'half_day_absent_morning') return '½ AM';
  if (status === 'half_day_absent_afternoon') return '½ PM';
  return status === 'outside' ? '' : calendarStatusLetter(status);
}

function statusOn(
  date: string,
  listed: EvidenceMonth['dates'][number] | undefined,
  learner: Learner,
  { start_date, end_date }: Pick<EvidenceSelection, 'start_date' | 'end_date'>,
): EvidenceDayStatus {
  // Dates written as YYYY-MM-DD sort as text in calendar order, so no parsing is needed. Both ends
  // belong to the selection. The first rule that fits wins, so the order of these lines matters.
  if (date < start_date || date > end_date) return 'outside';
  // A date inside the selection that the month doesn't list is shown as a weekend, whatever its
  // weekday.
  if (!listed) return 'weekend';
  if (!listed.is_class_day) return 'holiday';
  if (learner.excluded_dates.includes(date)) return 'excluded';
  // Comes before the marks, so an incomplete day hides any mark it has.
  if (learner.incomplete_days.includes(date)) return 'incomplete';
  // Only exceptions are stored: a class day without a mark means present.
  return learner.days[date] ?? 'present';
}

/** A learner's month from Sunday to Saturday: null for the places before the first, then every day. */
export function anecdotalMonthGrid(
  { month, dates }: Pick<EvidenceMonth, 'month' | 'dates'>,
  learner: Learner,
  selection: Pick<EvidenceSelection, 'start_date' | 'end_date'>,
): (EvidenceDay | null)[] {
  const listed = new Map(dates.map((entry) => [entry.date, entry]));
  // The weekday counts from Sunday as 0, so a month that begins on a Wednesday gets three blanks.
  const blanks = Array.from({ length: weekdayOf(`${month}-01`) }, () => null);
  // slice(8) leaves the day of the last date: '2026-07-31' gives 31 cells.
  const days = Array.from({ length: Number(lastDayOfMonth(month).slice(8)) }, (_, index) => {
    // The day needs its leading zero to match the listed dates and to compare correctly as text.
    const date = `${month}-${String(index + 1).padStart(2, '0')}`;
    const entry = listed.get(date);
    const status = statusOn(date, entry, learner, selection);
    return { date, number: index + 1, status, event: entry?.event_title ?? '' };
  });
  return [...blanks, ...days];
}

/**
 * 'incomplete' isn't here, so such a day does count as selected.
 */
const notCounted: readonly EvidenceDayStatus[] = ['outside', 'weekend', 'holiday', 'excluded'];

export function countEvidenceDays(cells: readonly (EvidenceDay | null)[]) {
  // Blanks and uncounted days drop out together. Half days are counted as days, so a morning and
  // an afternoon make two.
  const days = cells.flatMap((cell) => (cell && !notCounted.includes(cell.status) ? [cell.status] : []));
  const count = (isCounted: (status: EvidenceDayStatus) => boolean) => days.filter(isCounted).length;
  return {
    selected: days.length,
    absent: count((status) => status === 'absent'),
    late: count((status) => status === 'late'),
    halfDays: count((status) => status.startsWith('half_day')),
  };
}
