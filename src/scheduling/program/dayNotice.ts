import { type CalendarEvent, classSessionLabels, classSessionOf, coversDate } from '../calendarModel';

export type DayNotice = { day: string; title: string; session: string };

type Shown = { day: string; term: number; subsection: string };

/** What closes classes on a day, wholly or for half of it. The latest of the day's events decides. */
export function dayNotice(
  events: readonly CalendarEvent[],
  { day, term, subsection }: Shown,
): DayNotice | null {
  const event = events.findLast(
    (one) =>
      coversDate(one, day) &&
      (!one.term || Number(one.term) === term) &&
      (!one.section_ids?.length || one.section_ids.some((id) => String(id) === subsection)),
  );
  if (!event) return null;
  const session = classSessionOf(event);
  return session === 'full_day' ? null : { day, title: event.title, session: classSessionLabels[session] };
}
