import { isMonth, monthTitle } from '@/app/dates/calendarDates';

/** June for 2026-06; a text that is no month stays as it is. */
export function sf2MonthName(month: string | null | undefined): string {
  const text = month ?? '';
  return isMonth(text) ? monthTitle(text).replace(/ \d{4}$/, '') : text;
}
