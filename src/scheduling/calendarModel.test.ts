/*
 * Pins how an event's session, the kind of a day and the dates an event covers are derived.
 * Several rows for the day's kind let two rules hold at once, so they also fix the order of the
 * rules.
 */
import { expect, test } from 'vitest';
import {
  type CalendarEvent,
  calendarDayKind,
  classSessionLabel,
  classSessionOf,
  coversDate,
} from './calendarModel';

/**
 * The defaults hold neither a session nor a class-day mark, so an event made from {} has no
 * classes.
 */
function event(given: Partial<CalendarEvent>): CalendarEvent {
  return { id: 1, event_date: '2026-08-03', title: 'Event', event_type: 'school_day', ...given };
}

// A session that is set wins over the mark: 'morning' stays although is_class_day is false. An
// empty or null one falls back to the mark, where 1 counts as true.
test.each<[Partial<CalendarEvent>, string, string]>([
  [{ class_session: 'morning', is_class_day: false }, 'morning', 'Morning classes only'],
  [{ class_session: '', is_class_day: 1 }, 'full_day', 'Whole day classes'],
  [{ class_session: null, is_class_day: false }, 'none', 'No classes'],
  [{}, 'none', 'No classes'],
])('the session of %j is %s', (given, session, label) => {
  expect(classSessionOf(event(given))).toBe(session);
  expect(classSessionLabel(event(given))).toBe(label);
});

/**
 * Both fields are needed, since the rule for 'event' reads is_class_day itself: with the session
 * alone, a plain school day would come out as 'event'.
 */
const whole = { class_session: 'full_day', is_class_day: true } as const;
const half = { class_session: 'morning', is_class_day: true } as const;
const closed = { class_session: 'none', is_class_day: false } as const;

// The half-day stands first in one row and last in another, so the rules must decide and not the
// order of the events. On a Saturday only an empty list gives 'weekend'.
test.each<[string, Partial<CalendarEvent>[], boolean, string]>([
  ['a holiday before a half-day', [half, { event_type: 'regional_holiday', ...closed }], false, 'holiday'],
  [
    'an activity named after a holiday',
    [{ event_type: 'activity', title: 'HOLIDAY fair', ...whole }],
    false,
    'holiday',
  ],
  ['an activity without classes or a session', [{ event_type: 'activity' }], false, 'no-class'],
  ['a suspension that kept its session', [{ event_type: 'suspension', ...whole }], false, 'no-class'],
  ['a half-day before a term boundary', [{ event_type: 'term_end', ...whole }, half], false, 'half-day'],
  ['a term start without classes', [{ event_type: 'term_start', ...closed }], false, 'no-class'],
  ['a term start with classes', [{ event_type: 'term_start', ...whole }], false, 'boundary'],
  ['an activity', [{ event_type: 'activity', ...whole }, whole], false, 'activity'],
  ['a make-up class on a Saturday', [whole], true, 'class-day'],
  ['a class start on a Saturday', [{ event_type: 'class_start', ...whole }], true, 'event'],
  ['a Saturday', [], true, 'weekend'],
  ['a weekday', [], false, 'class-day'],
])('%s makes the day a %4$s', (_, events, isWeekend, kind) => {
  expect(calendarDayKind(events.map(event), isWeekend)).toBe(kind);
});

// The time part is cut off, not converted: 16:00Z on the 3rd stays the 3rd in every time zone.
test.each([
  ['2026-08-03T16:00:00Z', '2026-08-05T16:00:00Z', ['2026-08-03', '2026-08-04', '2026-08-05']],
  ['2026-08-03', null, ['2026-08-03']],
  ['2026-08-03T00:00:00', '', ['2026-08-03']],
])('an event from %s to %j covers %j', (event_date, end_date, covered) => {
  // The 2nd and the 6th lie outside each range and show one that is a day too wide.
  const week = ['02', '03', '04', '05', '06'].map((day) => `2026-08-${day}`);
  expect(week.filter((date) => coversDate({ event_date, end_date }, date))).toEqual(covered);
});
