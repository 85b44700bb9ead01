/*
 * Makes the demo calendar of a school year as plain events, then turns them into database rows for
 * two schools. The public holidays of both calendar years the school year touches come first, then
 * events placed around today, then those of the terms. Placement reads the same growing list that
 * it adds to, so whatever was entered earlier keeps its day and later events move aside. The order
 * of the steps therefore decides the dates.
 */
import { addDays, daysBetween, weekday, yearOf } from '../core/dates.ts';
import { covers } from '../scheduling/calendar.ts';
import { gradeLevelId } from './places.ts';
import type { Section } from './sections.ts';
import type { SchoolYear, Term } from './years.ts';

type CalendarEvent = {
  event_date: string;
  /**
   * Null for an event of a single day; otherwise the last day, which still belongs to the event.
   */
  end_date: string | null;
  title: string;
  event_type: 'holiday' | 'no_class' | 'class_start' | 'term_start' | 'term_end' | 'activity';
  class_session: 'full_day' | 'morning' | 'afternoon' | 'none';
  is_class_day: boolean;
  notes: string;
  term: number | null;
  section_ids: number[];
};

const fixedHolidays: [monthAndDay: string, title: string][] = [
  ['01-01', "New Year's Day"],
  ['04-09', 'Araw ng Kagitingan'],
  ['05-01', 'Labor Day'],
  ['06-12', 'Independence Day'],
  ['08-21', 'Ninoy Aquino Day'],
  ['11-01', "All Saints' Day"],
  ['11-02', "All Souls' Day"],
  ['11-30', 'Bonifacio Day'],
  ['12-08', 'Feast of the Immaculate Conception'],
  ['12-24', 'Christmas Eve'],
  ['12-25', 'Christmas Day'],
  ['12-30', 'Rizal Day'],
  ['12-31', 'Last Day of the Year'],
];

/** The main school's calendar of the current year, with something of every kind within two weeks of today. */
export function buildCalendarEvents(
  today: string,
  year: SchoolYear,
  terms: Term[],
  sections: Section[],
): CalendarEvent[] {
  const events = [yearOf(year.start_date), yearOf(year.end_date)]
    .flatMap(holidaysOf)
    .filter(({ event_date }) => event_date >= year.start_date && event_date <= year.end_date);

  // Looks at the list at the moment of the call, so events pushed in between count too. Weekdays
  // run from 1 for Monday to 7 for Sunday.
  const taken = (date: string) => weekday(date) > 5 || events.some((event) => covers(event, date));
  /** Puts the event on the first free weekdays from the date on, looking ahead or, for the past, back. */
  const add = (
    date: string,
    given: Partial<CalendarEvent> & { title: string },
    step: 1 | -1 = 1,
    days = 1,
  ) => {
    let first = date;
    // Testing the first and the last day is enough only because no event here is longer than two
    // days. A longer one could span a holiday in its middle.
    while (taken(first) || taken(addDays(first, days - 1))) first = addDays(first, step);
    events.push(newEvent(first, { end_date: days > 1 ? addDays(first, days - 1) : null, ...given }));
  };

  // Counted from Monday 2026-09-14, eight days back is Sunday the 6th, so this steps back over
  // Saturday to Friday the 4th. That is ten days away and still within the two weeks.
  add(addDays(today, -8), { ...closed, title: 'Classes suspended: heavy rainfall' }, -1);
  add(
    addDays(today, -3),
    { ...half, title: 'Homeroom conference with parents', class_session: 'morning' },
    -1,
  );
  add(addDays(today, 2), {
    ...half,
    title: 'Learning Action Cell of all teachers',
    class_session: 'morning',
  });
  add(addDays(today, 5), { ...closed, event_type: 'holiday', title: 'Maliwanag Foundation Day' });
  add(addDays(today, 7), {
    title: 'School Science Fair',
    notes: 'Exhibits open at 08:00 in the covered court.',
  });

  for (const { term, start_date, end_date } of terms) {
    // The Friday of the week in which the term ends: from a Sunday, 5 - 7 goes two days back.
    const lastFriday = addDays(end_date, 5 - weekday(end_date));
    // A term with 80 days between its ends gives 26, so the tests are sought from day 26 and day
    // 52 on.
    const third = Math.floor(daysBetween(start_date, end_date) / 3);
    events.push(
      newEvent(start_date, { term, event_type: 'term_start', title: `Term ${term} begins` }),
      newEvent(lastFriday, { term, event_type: 'term_end', title: `Term ${term} ends` }),
    );
    add(addDays(start_date, third), { term, title: 'First Summative Test' });
    add(addDays(start_date, 2 * third), { term, title: 'Second Summative Test' });
    // Starts with the Wednesday and Thursday before the closing Friday. If either is taken, the
    // pair moves back together, to Tuesday and Wednesday first.
    add(addDays(lastFriday, -2), { term, title: 'Term Examination' }, -1, 2);
  }
  events.push(
    newEvent(addDays(year.start_date, 7), {
      event_type: 'class_start',
      title: 'Grade 11 classes begin',
      section_ids: sections
        .filter(
          (section) => section.school_year_id === year.id && section.grade_level_id === gradeLevelId(11),
        )
        .map(({ id }) => id),
    }),
  );
  return events.sort((one, other) => one.event_date.localeCompare(other.event_date));
}

/** The calendars of both schools. They share the public holidays; the smaller one has entered nothing else yet. */
export function buildCalendarRows(today: string, years: SchoolYear[], terms: Term[], sections: Section[]) {
  const year = years.find(({ is_current }) => is_current);
  if (!year) throw new Error(`No school year holds ${today}.`);
  const events = buildCalendarEvents(
    today,
    year,
    terms.filter(({ school_year_id }) => school_year_id === year.id),
    sections,
  );
  return [1, 2].flatMap((school_id) =>
    events
      .filter(({ event_type }) => school_id === 1 || event_type === 'holiday')
      .map(({ is_class_day, section_ids, ...event }) => ({
        school_id,
        school_year_id: year.id,
        ...event,
        section_ids: JSON.stringify(section_ids),
        // Where a term begins and ends follows from the school year.
        read_only: ['term_start', 'term_end'].includes(event.event_type),
      })),
  );
}

/**
 * Declared below the functions that use it, which works because they run only after the module has
 * loaded.
 */
const closed = { event_type: 'no_class', class_session: 'none', is_class_day: false } as const;
const half = { event_type: 'activity', is_class_day: true } as const;

/**
 * What is given comes last in the object and so replaces the defaults.
 */
function newEvent(event_date: string, given: Partial<CalendarEvent> & { title: string }): CalendarEvent {
  return {
    event_date,
    end_date: null,
    event_type: 'activity',
    class_session: 'full_day',
    is_class_day: true,
    notes: '',
    term: null,
    section_ids: [],
    ...given,
  };
}

function holidaysOf(year: number): CalendarEvent[] {
  // The last Monday of August is the Monday of the week that holds the 31st. In 2027 the 31st is a
  // Tuesday, so 1 - 2 leads to the 30th.
  const endOfAugust = `${year}-08-31`;
  const easter = easterOf(year);
  return [
    ...fixedHolidays.map(([monthAndDay, title]) => ({ date: `${year}-${monthAndDay}`, title })),
    { date: addDays(endOfAugust, 1 - weekday(endOfAugust)), title: 'National Heroes Day' },
    { date: addDays(easter, -3), title: 'Maundy Thursday' },
    { date: addDays(easter, -2), title: 'Good Friday' },
  ].map(({ date, title }) => newEvent(date, { ...closed, event_type: 'holiday', title }));
}

/** The Gregorian computus, good for 1900 to 2099. */
function easterOf(year: number): string {
  // Days from March 21 to the full moon. For 2027, year % 19 is 13, and 271 % 30 gives 1.
  const moon = (19 * (year % 19) + 24) % 30;
  // Days from there to the Sunday, counted with the 22nd as the base. For 2027 it is 33 % 7 = 5,
  // so Easter is March 22 + 1 + 5 = March 28.
  const sunday = (2 * (year % 4) + 4 * (year % 7) + 6 * moon + 5) % 7;
  // Two exceptions of the calendar bring Easter a week forward: April 26 becomes the 19th, and in
  // some years April 25 becomes the 18th.
  const late = (moon === 29 && sunday === 6) || (moon === 28 && sunday === 6 && year % 19 > 10) ? 7 : 0;
  return addDays(`${year}-03-22`, moon + sunday - late);
}
