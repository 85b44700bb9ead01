import { addDays, weekdayOf } from '@/app/dates/calendarDates';

/** A term and an event as the server gives them. Their dates may come with a time part. */
export type TermDates = { start?: string | null; end?: string | null };
export type DayEvent = {
  event_date: string;
  end_date?: string | null;
  event_type?: string;
  class_session?: string | null;
  is_class_day?: boolean | number | null;
  section_ids?: number[] | null;
};

const covers = (start: string | null | undefined, end: string | null | undefined, date: string) =>
  Boolean(start) && (start ?? '').slice(0, 10) <= date && (end || start || '').slice(0, 10) >= date;

const hasClasses = ({ class_session, is_class_day }: DayEvent) =>
  class_session ? class_session !== 'none' : Boolean(is_class_day);

const mostDaysAhead = 366;

/** The days after `today`, within its term, on which the school has classes. */
export function nextClassDays(
  today: string,
  count: number,
  terms: TermDates[],
  events: DayEvent[],
): string[] {
  const term = terms.find(({ start, end }) => covers(start, end, today));
  const ofSchool = events.filter(({ section_ids }) => !section_ids?.length);
  const days: string[] = [];
  for (let ahead = 1; ahead <= mostDaysAhead && days.length < count && term; ahead++) {
    const date = addDays(today, ahead);
    if (!covers(term.start, term.end, date)) break;
    const covering = ofSchool.filter(({ event_date, end_date }) => covers(event_date, end_date, date));
    const isWeekday = weekdayOf(date) % 6 !== 0;
    // A make-up class on a weekend is entered as a school day.
    const meets = isWeekday || covering.some(({ event_type }) => event_type === 'school_day');
    if (meets && covering.every(hasClasses)) days.push(date);
  }
  return days;
}
