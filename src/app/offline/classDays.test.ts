/*
 * Runs `nextClassDays` through a table of cases, asking for the three class days after a given
 * date. The terms are shared and each row brings its own events, so a row shows what weekends,
 * holidays, make-up classes and term ends do to the answer.
 */
import { expect, test } from 'vitest';
import { type DayEvent, nextClassDays } from './classDays';

/**
 * The gap from 17 to 25 October belongs to no term; the second term has time parts, which must not
 * shift its first or last day.
 */
const terms = [
  { start: '2026-06-15', end: '2026-10-16' },
  { start: '2026-10-26T00:00:00Z', end: '2027-01-29T00:00:00Z' },
];
/**
 * `more` is spread last, so a case can turn the closed day into one with classes.
 */
const closed = (event_date: string, more: Partial<DayEvent> = {}): DayEvent => ({
  event_date,
  class_session: 'none',
  ...more,
});

test.each<[string, string, DayEvent[], string[]]>([
  ['a weekend', '2026-10-08', [], ['2026-10-09', '2026-10-12', '2026-10-13']],
  [
    'holidays of several days, with dates that have a time part',
    '2026-11-26',
    [closed('2026-11-27T00:00:00Z', { end_date: '2026-11-30T00:00:00Z' })],
    ['2026-12-01', '2026-12-02', '2026-12-03'],
  ],
  [
    'a make-up class on a Saturday and a half-day',
    '2026-10-08',
    [
      closed('2026-10-10', { event_type: 'school_day', class_session: 'full_day' }),
      closed('2026-10-09', { class_session: 'morning' }),
    ],
    ['2026-10-09', '2026-10-10', '2026-10-12'],
  ],
  [
    'the first day of an event that goes on over the weekend',
    '2026-10-08',
    [closed('2026-10-08', { end_date: '2026-10-13', event_type: 'school_day', class_session: 'full_day' })],
    ['2026-10-09', '2026-10-12', '2026-10-13'],
  ],
  [
    'a day without classes for one section only',
    '2026-10-05',
    [closed('2026-10-06', { section_ids: [4] })],
    ['2026-10-06', '2026-10-07', '2026-10-08'],
  ],
  ['the end of a term', '2026-10-15', [], ['2026-10-16', '2026-10-26', '2026-10-27']],
  ['the end of the year', '2027-01-28', [], ['2027-01-29']],
  [
    'the weeks before the year, whose classes begin later than its term',
    '2026-05-29',
    [{ event_date: '2026-06-18', event_type: 'class_start', class_session: 'full_day' }],
    ['2026-06-18', '2026-06-19', '2026-06-22'],
  ],
])('the next class days after %s', (_what, today, events, expected) => {
  // Fewer than three come back when the terms run out: after 28 January 2027 just the 29th is
  // left.
  expect(nextClassDays(today, 3, terms, events)).toEqual(expected);
});
