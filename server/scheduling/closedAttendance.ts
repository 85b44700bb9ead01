/*
 * Finds the class periods that an event takes away, by comparing those counted with the event and
 * those counted when its id is passed along, and then counts the days on which attendance was
 * marked in them. The result is a sentence for the user, or null when the event changes no days or
 * no marks are affected.
 */
import { counted } from '../../src/app/ui/counted.ts';
import { manilaDate } from '../core/clock.ts';
import { earliest } from '../core/dates.ts';
import type { Call } from '../core/request.ts';
import { sectionsOfSchool } from '../directory/reach.ts';
import { type CalendarEvent, changesDays } from './calendar.ts';
import { countedPeriods } from './countedPeriods.ts';
import { yearSpan } from './yearLimits.ts';

type Event = Pick<CalendarEvent, 'event_date' | 'end_date' | 'event_type' | 'class_session'>;

/** For whoever has entered an event in the wrong month: on how many days it takes attendance out of School Form 2. */
export function remarkOnClosed({ db, viewer, now }: Call, id: number, event: Event): string | null {
  if (!changesDays(event)) return null;
  // The first day of classes closes those before it.
  const isStart = event.event_type === 'class_start';
  // Days to come are cut off: an event from the 10th to the 20th, seen on the 12th, is examined up
  // to the 12th. Without an end date it lasts one day.
  const span = {
    start: isStart ? yearSpan(db, viewer.school_year_id).start : event.event_date,
    end: earliest(event.end_date ?? event.event_date, manilaDate(now)),
  };
  const sections = sectionsOfSchool(db, viewer, { ofClosedToo: true });
  // Periods are compared as text, since two separately built lists are never equal as objects.
  const open = new Set(countedPeriods(db, sections, span).map(String));
  const closed = countedPeriods(db, sections, span, id).filter((period) => !open.has(String(period)));
  // Several marked hours on one day count as one day.
  const { days = 0 } =
    db.get<{ days: number }>(
      `SELECT COUNT(DISTINCT value ->> 2) AS days FROM json_each(?) WHERE EXISTS (SELECT 1 FROM attendance_marks
         WHERE schedule_id = value ->> 1 AND date = value ->> 2 AND section_id = value ->> 0 AND status IS NOT NULL)`,
      [JSON.stringify(closed)],
    ) ?? {};
  if (days === 0) return null;
  const isLong = event.event_date < (event.end_date ?? '');
  const which = isStart ? counted(days, 'earlier day') : isLong ? `${days} of these days` : 'this day';
  return `Attendance was taken on ${which}, in hours that have no classes now. School Form 2 leaves it out. If the date or the class schedule is wrong, correct the event.`;
}
