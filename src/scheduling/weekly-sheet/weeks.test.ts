/*
 * Checks how a month is cut into term segments, how dates fall into weeks from Monday to Friday,
 * and how a file name is cleaned.
 */
import { expect, test } from 'vitest';
import { termSpansInMonth, weekdayWeeks, weeklySheetFileName } from './weeks';

/**
 * The first end date carries a time, which must not reach the segment. The days from 15 to 19
 * September belong to neither term.
 */
const terms = [
  { term: 1, start_date: '2026-06-08', end_date: '2026-09-14T00:00:00' },
  { term: 2, start_date: '2026-09-20', end_date: '2026-12-18' },
];

test('a month that crosses the border of two terms has a part of each', () => {
  expect(termSpansInMonth(terms, '2026-09')).toEqual([
    { term: 1, start: '2026-09-01', end: '2026-09-14' },
    { term: 2, start: '2026-09-20', end: '2026-09-30' },
  ]);
  expect(termSpansInMonth(terms, '2027-01')).toEqual([]);
  expect(termSpansInMonth(terms, '')).toEqual([]);
});

// 5 August 2026 is a Wednesday, so Monday and Tuesday stay empty; the 8th is a Saturday and falls
// away.
test.each([
  [
    'begin in the middle of a week',
    '2026-08-05',
    '2026-08-08',
    [['', '', '2026-08-05', '2026-08-06', '2026-08-07']],
  ],
  ['hold a weekend only', '2026-08-08', '2026-08-09', []],
])('dates that %s', (_, start, end, weeks) => {
  expect(weekdayWeeks(start, end)).toEqual(weeks);
});

test('a file name has no blanks and no brackets', () => {
  // Each blank becomes a hyphen beside the one already there, hence three in a row; brackets are
  // dropped.
  expect(weeklySheetFileName('7 - Sampaguita (A)', '2026-08', 1)).toBe(
    'SF2-weekly-blank-7---Sampaguita-A-2026-08-term-1.pdf',
  );
});
