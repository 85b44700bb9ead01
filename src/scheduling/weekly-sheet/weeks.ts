import { addDays, isCalendarDate, isMonth, lastDayOfMonth, weekdayOf } from '@/app/dates/calendarDates';
import { calendarDate, type SchoolTerm } from '../calendarModel';

/** The part of a school term that lies in one month. */
export type TermSegment = { term: number; start: string; end: string };

export function termSpansInMonth(terms: readonly SchoolTerm[], month: string): TermSegment[] {
  if (!isMonth(month)) return [];
  const [first, last] = [`${month}-01`, lastDayOfMonth(month)];
  return terms.flatMap(({ term, start_date, end_date }) => {
    const [from, to] = [calendarDate(start_date), calendarDate(end_date)];
    if (!isCalendarDate(from) || !isCalendarDate(to)) return [];
    // Dates sort as texts.
    const [start = '', end = ''] = [[from, first].sort()[1], [to, last].sort()[0]];
    const segment = { term: Number(term), start, end };
    return segment.start <= segment.end ? [segment] : [];
  });
}

/** The weeks from Monday to Friday that cover the dates; a day outside of them is an empty text. */
export function weekdayWeeks(start: string, end: string): string[][] {
  const weeks: string[][] = [];
  const monday = addDays(start, -((weekdayOf(start) + 6) % 7));
  for (let first = monday; first <= end; first = addDays(first, 7)) {
    const week = [0, 1, 2, 3, 4].map((day) => {
      const date = addDays(first, day);
      return date >= start && date <= end ? date : '';
    });
    if (week.some(Boolean)) weeks.push(week);
  }
  return weeks;
}

/** Aug 3 */
export function formatShortDay(date: string): string {
  if (!date) return '—';
  return new Date(`${date}T00:00`).toLocaleDateString('en-PH', { month: 'short', day: 'numeric' });
}

export function weeklySheetFileName(section: string | null | undefined, month: string, term: number): string {
  return `SF2-weekly-blank-${section || 'section'}-${month}-term-${term}.pdf`
    .replace(/\s+/g, '-')
    .replace(/[^A-Za-z0-9._-]/g, '');
}
