import { dateLabel } from '@/app/dates/calendarDates';
import { momentText } from '@/app/dates/clock';
import { titleCaseText } from '../recordRules';

/** A key of the server in words: "tavrel_grade_update" is "Grade Update". */
export function labelFromKey(key: string | null | undefined): string {
  return titleCaseText((key ?? '').replace(/^tavrel_/, ''));
}

export function formatDateTime(moment: string | null | undefined): string {
  if (!moment) return '—';
  // A date alone has no time of day.
  if (/^\d{4}-\d{2}-\d{2}$/.test(moment)) return dateLabel(moment);
  return Number.isNaN(Date.parse(moment)) ? moment : momentText(moment);
}
