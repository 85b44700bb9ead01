import { addDays, isWeekend, weekdayOf } from './calendarDates';

type Span = { event_date: string; end_date?: string | null };

const saturdayBefore = (date: string) => addDays(date, -((weekdayOf(date) + 1) % 7));

/** Whether an event only goes on over the weekend of this date, and neither begins nor ends there. */
export const passesOver = ({ event_date, end_date }: Span, date: string): boolean =>
  isWeekend(date) &&
  ![event_date, end_date || event_date].some(
    (edge) => isWeekend(edge) && saturdayBefore(edge) === saturdayBefore(date),
  );

/** Whether there is such a weekend in the event. */
export const hasWeekendWithin = ({ event_date, end_date }: Span): boolean =>
  Boolean(event_date && end_date) && (end_date ?? '') > addDays(saturdayBefore(event_date), 8);
