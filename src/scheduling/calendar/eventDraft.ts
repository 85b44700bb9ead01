import { isWeekend } from '@/app/dates/calendarDates';
import { hasWeekendWithin } from '@/app/dates/weekends';
import {
  type CalendarEvent,
  type CalendarEventDraft,
  type ClassSession,
  calendarDate,
  classSessionOf,
} from '../calendarModel';

export function blankCalendarEvent(): CalendarEventDraft {
  return {
    event_date: '',
    end_date: null,
    title: '',
    event_type: 'school_day',
    class_session: 'full_day',
    is_class_day: true,
    notes: '',
    term: null,
    section_ids: [],
  };
}

export function draftOf(event: CalendarEvent): CalendarEventDraft {
  return {
    ...event,
    ...sessionFields(classSessionOf(event)),
    event_date: calendarDate(event.event_date),
    end_date: calendarDate(event.end_date) || null,
    notes: event.notes ?? '',
    term: event.term ?? null,
    section_ids: event.section_ids ?? [],
  };
}

/** The session and the class-day mark always change together. */
export function sessionFields(class_session: ClassSession) {
  return { class_session, is_class_day: class_session !== 'none' };
}

/** An event of one day stays one when it moves. */
export const startFields = (
  event_date: string,
  was: Pick<CalendarEventDraft, 'event_date' | 'end_date'>,
) => ({ event_date, ...(was.end_date === was.event_date && { end_date: event_date }) });

/** The event is entered with classes, and its type brings none to a weekend. */
export const leavesWeekendClosed = ({
  event_type,
  event_date,
  end_date,
  is_class_day,
}: Pick<CalendarEventDraft, 'event_type' | 'event_date' | 'end_date' | 'is_class_day'>) =>
  is_class_day && event_type !== 'school_day' && [event_date, end_date ?? ''].some(isWeekend);

/** Whoever enters school days over a weekend may take it for opened. */
export const passesOverWeekend = (
  draft: Pick<CalendarEventDraft, 'event_type' | 'event_date' | 'end_date' | 'is_class_day'>,
) => draft.is_class_day && draft.event_type === 'school_day' && hasWeekendWithin(draft);

const titleOfDayOff = /\b(holidays?|suspen(ded|sion)|no class(es)?|walang (pasok|klase))\b/i;

/** The title promises a day off, and the schedule has classes. There are holiday parties: only the user knows. */
export const isHeldAllTheSame = ({
  title,
  event_type,
  event_date,
  end_date,
  class_session,
}: Pick<CalendarEventDraft, 'title' | 'event_type' | 'event_date' | 'end_date' | 'class_session'>) =>
  titleOfDayOff.test(title) &&
  class_session === 'full_day' &&
  !['no_class', 'suspension'].includes(event_type) &&
  (event_type === 'school_day' || ![event_date, end_date || event_date].every(isWeekend));

const isDayOff = (type: string) => /holiday|no_class|suspension/.test(type);

/** A type that is a day off brings "No classes" along, and takes it away again. The user has the last word. */
export function typeFields(
  event_type: string,
  was: Pick<CalendarEventDraft, 'event_type' | 'class_session'>,
) {
  if (isDayOff(event_type)) return { event_type, ...sessionFields('none') };
  const broughtAlong = isDayOff(was.event_type) && was.class_session === 'none';
  return { event_type, ...(broughtAlong && sessionFields('full_day')) };
}
