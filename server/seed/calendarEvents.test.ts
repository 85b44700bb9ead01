/*
 * Builds the seeded calendar for one day after another and checks what a demo user would find on
 * it. A helper picks the school year that holds the day and passes only that year's terms to the
 * builder, as the seeding itself does. One test walks through a whole year of days, the other
 * compares movable holidays with known dates.
 */
import { expect, test } from 'vitest';
import { addDays, daysBetween, weekday } from '../core/dates.ts';
import { buildCalendarEvents } from './calendarEvents.ts';
import { sections } from './sections.ts';
import { buildYears } from './years.ts';

function calendarOn(today: string) {
  const { years, terms } = buildYears(today);
  const year = years.find(({ is_current }) => is_current);
  if (!year) throw new Error(`No year holds ${today}.`);
  const events = buildCalendarEvents(
    today,
    year,
    terms.filter(({ school_year_id }) => school_year_id === year.id),
    sections,
  );
  return { year, events };
}

test('on any day a holiday, a day without classes, a half-day and a school event are within two weeks', () => {
  // Dates are ISO strings, so comparing them as text also orders them by time.
  for (let today = '2026-07-01'; today < '2027-07-01'; today = addDays(today, 1)) {
    const { year, events } = calendarOn(today);
    const near = events.filter(({ event_date }) => Math.abs(daysBetween(today, event_date)) <= 14);
    const has = (type: string, session: string) =>
      near.some(
        (event) =>
          event.event_type === type && event.class_session === session && weekday(event.event_date) <= 5,
      );
    expect(
      [
        has('holiday', 'none'),
        has('no_class', 'none'),
        has('activity', 'morning'),
        has('activity', 'full_day'),
      ],
      today,
    ).toEqual([true, true, true, true]);
    for (const event of events) {
      const last = event.end_date ?? event.event_date;
      expect(
        event.event_date >= year.start_date && last <= year.end_date && event.event_date <= last,
        event.title,
      ).toBe(true);
      expect(event.is_class_day, event.title).toBe(event.class_session !== 'none');
    }
  }
});

// The Good Friday rows test the calendar year in which a school year ends, the National Heroes Day
// rows the one in which it starts.
test.each([
  ['2026-12-23', 'Good Friday', '2027-03-26'],
  ['2028-05-02', 'Good Friday', '2028-04-14'],
  ['2026-12-23', 'National Heroes Day', '2026-08-31'],
  ['2027-09-01', 'National Heroes Day', '2027-08-30'],
])('the calendar of %s has %s on %s', (today, title, date) => {
  expect(calendarOn(today).events.find((event) => event.title === title)?.event_date).toBe(date);
});
