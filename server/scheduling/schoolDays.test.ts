/*
 * Checks how a date, a section's calendar and its class program together decide whether there is
 * school and which periods are open. Small builders fill in whole events and program entries, so
 * that a case names only the fields that matter to it. The cases go through `schoolDay`, but the
 * last two tests ask `calendarDay` alone for the title that explains a day. Terms, events and
 * entries are passed in as plain values, without a database.
 */
import { expect, test } from 'vitest';
import { type CalendarEvent, calendarDay } from './calendar.ts';
import { type ProgramEntry, schoolDay } from './schoolDays.ts';

/**
 * Friday, 18 September ends the first term and Monday, 21 September begins the second, so the
 * weekend between belongs to neither.
 */
const terms = [
  { term: 1, start_date: '2026-06-08', end_date: '2026-09-18' },
  { term: 2, start_date: '2026-09-21', end_date: '2026-12-18' },
];
const event = (given: Partial<CalendarEvent>): CalendarEvent => ({
  id: 1,
  event_date: '2026-10-06',
  end_date: null,
  title: 'An event',
  event_type: 'activity',
  class_session: 'full_day',
  notes: '',
  term: null,
  section_ids: [],
  read_only: false,
  ...given,
});
const week = (event_date: string, end_date: string) => ({ event_date, end_date, event_type: 'school_day' });
const entry = (id: number, time_start: string, given: Partial<ProgramEntry> = {}): ProgramEntry => ({
  id,
  subject_name: 'Science 7',
  teacher_id: 4,
  teacher: null,
  room: null,
  term: 2,
  day: 'Tuesday',
  time_start,
  time_end: '23:00',
  effective_start: null,
  effective_end: null,
  added_on: null,
  ...given,
});
/**
 * 11:59 and 12:00 lie on the two sides of noon, where the session changes. Entry 4 is of the first
 * term and must be missing from a Tuesday of the second.
 */
const program = [entry(1, '07:30'), entry(2, '11:59'), entry(3, '12:00'), entry(4, '07:30', { term: 1 })];

// `class_session` names the part of the day that is held: with 'morning', 07:30 and 11:59 stay
// open and 12:00 is closed. Of a `school_day` event over several days, a weekend day counts in
// these cases if the event begins or ends on that weekend: from the 10th to the 13th, Sunday the
// 11th has school; from the 8th to the 13th, Saturday the 10th has none.
test.each<[string, string, Partial<CalendarEvent>[], string, number[]]>([
  ['a Tuesday of the term', '2026-10-06', [], 'full_day', [1, 2, 3]],
  ['a morning only', '2026-10-06', [{ class_session: 'morning' }], 'morning', [1, 2]],
  ['an afternoon only', '2026-10-06', [{ class_session: 'afternoon' }], 'afternoon', [3]],
  [
    'two half-days at once',
    '2026-10-06',
    [{ class_session: 'morning' }, { class_session: 'afternoon' }],
    'none',
    [],
  ],
  [
    'a suspension in a longer activity',
    '2026-10-06',
    [{ class_session: 'none' }, { event_date: '2026-10-05', end_date: '2026-10-07' }],
    'none',
    [],
  ],
  [
    'an event filed under another term',
    '2026-10-06',
    [{ class_session: 'none', term: 1 }],
    'full_day',
    [1, 2, 3],
  ],
  [
    'a day before classes begin',
    '2026-10-06',
    [{ event_type: 'class_start', event_date: '2026-10-07' }],
    'none',
    [],
  ],
  ['the first day of classes', '2026-10-06', [{ event_type: 'class_start' }], 'full_day', [1, 2, 3]],
  ['the weekend between two terms', '2026-09-20', [], 'none', []],
  ['a Saturday', '2026-10-10', [], 'none', []],
  [
    'a make-up Saturday',
    '2026-10-10',
    [{ event_date: '2026-10-10', event_type: 'school_day' }],
    'full_day',
    [],
  ],
  ['the Saturday within an event', '2026-10-10', [week('2026-10-08', '2026-10-13')], 'none', []],
  ['the Sunday before its last day', '2026-10-11', [week('2026-10-10', '2026-10-13')], 'full_day', []],
  ['the Saturday on which it ends', '2026-10-10', [week('2026-10-08', '2026-10-10')], 'full_day', []],
  ['a Saturday within a month', '2026-10-17', [week('2026-10-10', '2026-10-31')], 'none', []],
  ['a Monday within an event', '2026-10-12', [week('2026-10-08', '2026-10-13')], 'full_day', []],
  ['a Tuesday of the other term', '2026-09-15', [], 'full_day', [4]],
])('%s', (_case, date, events, session, open) => {
  const day = schoolDay(date, { terms, events: events.map(event) }, program);
  expect(day.class_session).toBe(session);
  expect(day.periods.filter(({ closed }) => !closed).map(({ id }) => id)).toEqual(open);
});

test('a class meets from its first to its last day', () => {
  const limited = [
    entry(1, '08:00', { effective_start: '2026-10-13' }),
    entry(2, '08:00', { effective_end: '2026-10-13' }),
    entry(3, '08:00', { effective_end: '2026-10-12' }),
    entry(4, '08:00', { day: 'Saturday' }),
  ];
  // Both limits are inclusive: on the 13th entry 1 has its first day and entry 2 its last, while
  // entry 3 ended the day before.
  const met = (date: string) => schoolDay(date, { terms, events: [] }, limited).periods.map(({ id }) => id);
  expect(['2026-10-06', '2026-10-10', '2026-10-13', '2026-10-20'].map(met)).toEqual([
    [2, 3],
    [4],
    [1, 2],
    [1],
  ]);
  // No event opens this Saturday; that entry 4 meets on it is enough.
  expect(schoolDay('2026-10-10', { terms, events: [] }, limited).is_class_day).toBe(true);
});

// In the last case both entries were added on the 8th, after the day asked for. So
// `takes_whole_day` holds, and the day counts although both periods are closed.
test.each<[string, Partial<ProgramEntry>, Partial<CalendarEvent>, boolean]>([
  ['a whole day', {}, {}, true],
  ['an afternoon only', {}, { class_session: 'afternoon' }, true],
  ['a morning only', {}, { class_session: 'morning' }, false],
  [
    'a morning that was marked as a whole day, before there was a program',
    { added_on: '2026-10-08' },
    { class_session: 'morning' },
    true,
  ],
])('a class that meets in the afternoon has school on %s', (_case, given, closing, is_class_day) => {
  const afternoon = [entry(1, '13:00', given), entry(2, '14:00', given)];
  const day = schoolDay('2026-10-06', { terms, events: [event(closing)] }, afternoon);
  expect(day.is_class_day).toBe(is_class_day);
});

test('a morning class that is entered later makes no school day of one that is over', () => {
  // On the 6th entry 1 is open but not due, and entry 2 is due but closed. Without an `added_on`
  // in entry 2, the day isn't taken as a whole either.
  const classes = [entry(1, '07:30', { added_on: '2026-10-08' }), entry(2, '13:00')];
  const closed = { terms, events: [event({ class_session: 'morning' })] };
  expect(schoolDay('2026-10-06', closed, classes).is_class_day).toBe(false);
  expect(schoolDay('2026-10-06', { terms, events: [] }, classes).is_class_day).toBe(true);
});

test('a day that two events shorten is explained by the one that closes it whole', () => {
  // The event that closes the whole day comes second, so taking the first one of the list would
  // fail.
  const events = [
    event({ title: 'Learning Action Cell', class_session: 'morning' }),
    event({ title: 'Typhoon', event_date: '2026-10-05', end_date: '2026-10-07', class_session: 'none' }),
  ];
  expect(calendarDay('2026-10-06', { terms, events }).event_title).toBe('Typhoon');
});

test.each([
  ['2026-09-19', null],
  ['2026-12-18', null],
  ['2026-12-19', 'End of the school year'],
  ['2027-01-11', 'Brigada'],
])('what explains %s', (date, title) => {
  const events = [event({ title: 'Brigada', event_date: '2027-01-11', class_session: 'none' })];
  expect(calendarDay(date, { terms, events }).event_title).toBe(title);
});
