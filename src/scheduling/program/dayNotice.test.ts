/*
 * Checks which calendar events close classes on a given day, and what the notice then says. Each
 * case varies a few base events and asks for the same term and section.
 */
import { expect, test } from 'vitest';
import type { CalendarEvent } from '../calendarModel';
import { dayNotice } from './dayNotice';

/**
 * The time part must be ignored: 16:00 UTC is already the next day in Manila, yet the event has to
 * count from the 20th.
 */
const halfDay: CalendarEvent = {
  id: 1,
  event_date: '2026-08-20T16:00:00Z',
  end_date: '2026-08-21T16:00:00Z',
  title: 'Teachers’ training',
  event_type: 'activity',
  class_session: 'morning',
};
const otherClass: CalendarEvent = {
  ...halfDay,
  title: 'Field trip',
  class_session: 'none',
  section_ids: [9],
};

/**
 * It keeps the end date of the 21st, so the 20th lies inside it rather than at its start.
 */
const weekOff: CalendarEvent = { ...halfDay, event_date: '2026-08-17', class_session: 'none' };

test.each<[string, CalendarEvent[], string, string | undefined]>([
  ['on its first day, whatever the time part', [halfDay], '2026-08-20', 'Morning classes only'],
  ['on its last day', [halfDay], '2026-08-21', 'Morning classes only'],
  ['not after it', [halfDay], '2026-08-22', undefined],
  ['not for another term', [{ ...halfDay, term: 1 }], '2026-08-20', undefined],
  ['not for other sections', [halfDay, otherClass], '2026-08-20', 'Morning classes only'],
  ['for its own section', [halfDay, { ...otherClass, section_ids: [7] }], '2026-08-20', 'No classes'],
  ['not on a whole class day', [{ ...halfDay, class_session: 'full_day' }], '2026-08-20', undefined],
  [
    'wholly when each half is closed by another',
    [halfDay, { ...halfDay, class_session: 'afternoon' }],
    '2026-08-20',
    'No classes',
  ],
  [
    'also when something else begins on the same day',
    [weekOff, { ...halfDay, class_session: 'full_day' }],
    '2026-08-20',
    'No classes',
  ],
])('an event closes classes %s', (_, events, day, session) => {
  // Term 2 and section 7 are fixed for all cases. Without a notice the result is null, which the
  // optional chaining turns into the expected undefined.
  expect(dayNotice(events, { day, term: 2, subsection: '7' })?.session).toBe(session);
});
