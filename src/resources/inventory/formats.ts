import { dateLabel, isCalendarDate, monthTitle } from '@/app/dates/calendarDates';
import { manilaDate, momentText } from '@/app/dates/clock';
import { titleCaseText } from '@/directory/recordRules';
import type { ChartRow } from './records';

type Text = string | null | undefined;

/** A date alone has no time of day; what is no date stays as it is. */
export function formatInventoryDate(value: Text): string {
  if (!value) return '—';
  if (isCalendarDate(value)) return dateLabel(value);
  return Number.isNaN(Date.parse(value)) ? value : momentText(value);
}

/** The day alone, also of a moment. */
export function formatMediumDate(value: Text): string {
  if (!value) return '—';
  if (isCalendarDate(value)) return dateLabel(value);
  const moment = new Date(value);
  return Number.isNaN(moment.getTime()) ? value : dateLabel(manilaDate(moment));
}

/** A class ends on the day on which it began: that day is named once. */
export function formatPeriod(start: Text, end: Text): string {
  const until = formatInventoryDate(end).replace(`${formatMediumDate(start)}, `, '');
  return `${formatInventoryDate(start)} to ${until}`;
}

export const titleCaseOrUnknown = (code: Text): string => titleCaseText(code || 'unknown');

/** Figures by month, as charts name them: October 2026 in place of 2026-10. */
export const namedMonths = (rows: readonly ChartRow[] = []): ChartRow[] =>
  rows.map(({ label, value }) => ({ label: monthTitle(label), value }));
