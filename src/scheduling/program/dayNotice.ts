import { type CalendarEvent, classSessionLabels, classSessionOf, coversDate } from '../calendarModel';

export type DayNotice = { day: string; title: string; session: string };

type Shown = { day: string; term: number; subsection: string };

/** What closes classes on a day, wholly or for half of it, as it does for attendance: whatever else the day has. */
export function dayNotice(
  events: readonly CalendarEvent[],
  { day, term, subsection }: Shown,
): DayNotice | null {
  const closing = events
    .filter(
      (one) =>
        coversDate(one, day) &&
        (!one.term || Number(one.term) === term) &&
        (!one.section_ids?.length || one.section_ids.some((id) => String(id) === subsection)),
    )
    .map((one) => ({ title: one.title, session: classSessionOf(one) }))
    .filter(({ session }) => session !== 'full_day');
  const event = closing.find(({ session }) => session === 'none') ?? closing.at(-1);
  if (!event) return null;
  // One closes the morning and another the afternoon.
  const isClosed = new Set(closing.map(({ session }) => session)).size > 1;
  return { day, title: event.title, session: classSessionLabels[isClosed ? 'none' : event.session] };
}
