import { dateLabel, isCalendarDate } from './calendarDates';
import { formatClockTime } from './clockText';

/** What a field holds, as a sentence names it: dates and times as people write them, any other text as it is. */
export function savedText(value: unknown): string {
  const text = String(value ?? '');
  if (isCalendarDate(text)) return dateLabel(text);
  return /^\d\d:\d\d(:\d\d)?$/.test(text) ? formatClockTime(text) : text;
}
