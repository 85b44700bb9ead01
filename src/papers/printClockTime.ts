import { onTwelveHourClock } from '@/app/dates/clockText';
import { escapeHtmlText, htmlOrDash } from './escapeHtml';

/** The time as HTML text for printed schedules. */
export function printClockTime(value: string | null | undefined): string {
  const [hour = '', minutes = '00'] = (value ?? '').slice(0, 5).split(':');
  return /^\s*\d+\s*$/.test(hour)
    ? onTwelveHourClock(Number(hour), escapeHtmlText(minutes))
    : htmlOrDash(value);
}
