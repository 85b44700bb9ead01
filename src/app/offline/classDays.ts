import { addDays, weekdayOf } from '@/app/dates/calendarDates';
import { type TermDates, termAt } from '@/app/dates/terms';
import { passesOver } from '@/app/dates/weekends';

/** An event as the server gives it. Its dates may come with a time part. */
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

/** The days after `today` on which the school has classes. The first ones of a term may follow a long break. */
export function nextClassDays(
  today: string,
  count: number,
  terms: TermDates[],
  events: DayEvent[],
): string[] {
  const ofSchool = events.filter(({ section_ids }) => !section_ids?.length);
  const firstDay = ofSchool.findLast(({ event_type }) => event_type === 'class_start')?.event_date ?? '';
  const days: string[] = [];
  for (let ahead = 1; ahead <= mostDaysAhead && days.length < count; ahead++) {
    const date = addDays(today, ahead);
    if (!termAt(terms, date) || date < firstDay.slice(0, 10)) continue;
    const covering = ofSchool.filter(({ event_date, end_date }) => covers(event_date, end_date, date));
    const isWeekday = weekdayOf(date) % 6 !== 0;
    // A make-up class on a weekend is entered as a school day.
    const meets =
      isWeekday || covering.some((event) => event.event_type === 'school_day' && !passesOver(event, date));
    if (meets && covering.every(hasClasses)) days.push(date);
  }
  return days;
}
