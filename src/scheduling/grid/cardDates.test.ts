/*
 * Checks the dates and rooms that cards show, by running entries through buildProgramGrid and
 * reading the texts of the resulting cards. The cases depend on the current day, so each sets the
 * clock first and it is restored after every test.
 */
import { afterEach, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import type { ScheduleEntry } from '../programEntries';
import { buildProgramGrid } from '../programGrid';
import { cardDateTexts, roomText } from './cardText';

/**
 * Does nothing until a case has set the clock, so that `afterEach` can call it in any event.
 */
let restoreClock = () => {};
afterEach(() => restoreClock());

/** Days of a class, as the server sends them: what is planned for the whole class has the dates of that, too. */
function days(first: string | null, last: string | null, change: Partial<ScheduleEntry> = {}): ScheduleEntry {
  // The id is made of the dates, which keeps occurrences with different dates distinct. `change`
  // comes last and may replace any field.
  return {
    id: `${first} ${last}`,
    day: 'Monday',
    time_start: '08:00',
    time_end: '09:00',
    section_name: 'Narra',
    subject: { id: 5 },
    teacher_id: 4,
    room: 'Room 1',
    effective_start: first,
    effective_end: last,
    ...change,
  };
}
/**
 * Marks a piece of a class that is planned for the whole term. Such pieces share planned days, so
 * they are joined into one stretch.
 */
const ofClass = { class_dates: { effective_start: null, effective_end: null } };
const inGym = { room: 'Gym' };

// Each row has a title, today's date, the entries and the texts expected. On Oct 16 a start on Oct
// 17 is still ahead and is shown; on Oct 17 the planned start, which is open, replaces it and no
// text remains.
test.each<[string, string, ScheduleEntry[], string[]]>([
  ['a class of the whole term', '2026-10-06', [days(null, null)], []],
  ['a class that was added later', '2026-10-06', [days('2026-10-05', null)], ['Oct 5, 2026 – Term end']],
  [
    'a class before and after the days of a substitute',
    '2026-10-06',
    [days(null, '2026-10-11', ofClass), days('2026-10-17', null, ofClass)],
    [],
  ],
  [
    'a class that a substitute has at the moment',
    '2026-10-16',
    [days('2026-10-17', null, ofClass)],
    ['Oct 17, 2026 – Term end'],
  ],
  ['a class that is its teacher’s again', '2026-10-17', [days('2026-10-17', null, ofClass)], []],
  [
    'the weeks of one substitute',
    '2026-10-06',
    [days('2026-10-12', '2026-10-16'), days('2026-10-26', '2026-11-06'), days('2026-11-09', '2026-11-09')],
    ['Oct 12–16', 'Oct 26 – Nov 6', 'Nov 9'],
  ],
  [
    'a class that is in another room for some days',
    '2026-10-14',
    [
      days(null, '2026-10-23', {
        ...inGym,
        class_dates: { effective_start: '2026-10-12', effective_end: '2026-10-23' },
      }),
      days('2026-10-24', '2026-11-08', ofClass),
      days('2026-11-09', '2026-11-13', inGym),
      days('2026-11-14', null, ofClass),
    ],
    [],
  ],
])('a card says when %s meets', (_, today, entries, texts) => {
  // Seven in the morning in Manila is still the day before in UTC, so a date taken in UTC would
  // fail here.
  restoreClock = setClock(() => new Date(`${today}T07:00:00+08:00`));
  const cards = buildProgramGrid(entries).entries;
  // The outer list has one element, so this also checks that the entries were merged into a single
  // card.
  expect(cards.map(cardDateTexts)).toEqual([texts]);
});

test('a card says on which days its class is in another room', () => {
  const entries = [
    days(null, '2026-10-11', ofClass),
    days('2026-10-12', '2026-10-23', inGym),
    days('2026-10-24', null, ofClass),
  ];
  const rooms = buildProgramGrid(entries).entries.map((card) =>
    card.source_entries.map((source) => roomText(source, card)),
  );
  // The two Room 1 pieces share a plan and become one source without dates, as that plan covers
  // the term. The days in the gym were planned by themselves and stay a second source with theirs.
  expect(rooms).toEqual([['Room 1', 'Gym · Oct 12, 2026 – Oct 23, 2026']]);
});
