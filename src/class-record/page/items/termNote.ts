/*
 * Compares a day with the bounds of the record's term and words a note when they call for one.
 */
import { addDays, monthDayLabel } from '@/app/dates/calendarDates';
import { datesOfTerm, type SchoolCalendarDates } from '../../classMeetings';
import type { ClassRecord } from '../../types';

/** Around the change of a term, whoever adds something may mean the other one. */
export function termNote(
  { period: { number, label } }: Pick<ClassRecord, 'period'>,
  calendar: SchoolCalendarDates | null,
  today: string,
): string | null {
  const dates = datesOfTerm(calendar, number);
  if (!dates) return null;
  // Dates in the YYYY-MM-DD form sort as text, so plain comparison works; the last day itself
  // still belongs to the term.
  if (dates.end < today) return `This goes into ${label}, which ended on ${monthDayLabel(dates.end)}`;
  const isNew = number > 1 && dates.start <= today && today < addDays(dates.start, 14);
  return isNew ? `This goes into ${label}, which began on ${monthDayLabel(dates.start)}` : null;
}
