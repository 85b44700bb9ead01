import { type CalendarEvent, calendarDate, classSessionLabel } from '../calendarModel';

/** The last day of an event that has more than one. */
export function lastDateOf({ event_date, end_date }: CalendarEvent): string | null {
  const end = calendarDate(end_date);
  return end && end !== calendarDate(event_date) ? end : null;
}

/** What a date of the calendar says of itself, one line an event. */
export function dayLines(events: readonly CalendarEvent[], isWeekend: boolean): string[] {
  if (events.length === 0) return [isWeekend ? 'Weekend' : 'Regular whole-day classes'];
  return events.map((event) => `${event.title} · ${classSessionLabel(event)}`);
}

/**
 * Lets a word that is too long for a day's cell break between its syllables, before a consonant and its vowel. Browsers
 * without a dictionary would break it anywhere.
 */
export function breakable(title: string): string {
  return title.replace(/\p{L}{8,}/gu, (word) =>
    word.replace(/(?=([cgpst]h|[^aeiou])[aeiouy]\p{L})/giu, (_, consonant: string, at: number) => {
      const before = word.slice(0, at);
      const isWithinConsonant = /^h/i.test(consonant) && /[cgpst]$/i.test(before);
      return at > 1 && /[aeiouy]/i.test(before) && !isWithinConsonant ? '\u00ad' : '';
    }),
  );
}

export function spaced(name: string): string {
  return name.replaceAll('_', ' ');
}
