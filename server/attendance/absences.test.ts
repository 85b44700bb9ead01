/*
 * Checks the two steps of attendance follow-up without a database: which days of a learner give a
 * concern, and what becomes of earlier alerts once marks change. A string with one sign per day,
 * from October 1 on, stands for the learner's days. The later cases hand the result of
 * `concernsIn` on to `followUp`.
 */
import { expect, test } from 'vitest';
import { type Concern, concernsIn, followUp, type LearnerDay } from './absences.ts';

const results = { A: 'absent', '·': 'other', '?': 'unmarked' } as const;

/** October 1 and the days after it: absent, not absent, or nobody was marked. */
const daysOf = (text: string): LearnerDay[] =>
  [...text].map((sign, index) => ({
    date: dayOf(index + 1),
    missed: 0,
    result: results[sign as keyof typeof results],
  }));
/**
 * Two digits matter: `followUp` compares dates as strings, and '2026-10-5' would come after
 * '2026-10-11'.
 */
const dayOf = (day: number) => `2026-10-${String(day).padStart(2, '0')}`;
const row = (first: number, last: number, count: number): Concern => ({
  kind: 'days',
  start_date: dayOf(first),
  date: dayOf(last),
  count,
});

// Up to two unmarked days within a row are passed over without being counted, so 'AA?AAA' spans
// six days and counts five. In 'A?AA?A?A' the third one ends the row at four.
test.each<[days: string, Concern[]]>([
  ['AAAA', []],
  ['AAAAA', [row(1, 5, 5)]],
  ['·AAAAAAA·', [row(2, 8, 7)]],
  ['AAA·AA', []],
  ['AA?AAA', [row(1, 6, 5)]],
  ['AA?A?AA?', [row(1, 7, 5)]],
  ['AA???AAA', []],
  ['A?AA?A?A', []],
  ['???AAAAA', [row(4, 8, 5)]],
  ['AAAAA·AAAAAA', [row(1, 5, 5), row(7, 12, 6)]],
])('days of absence in a row: %s', (days, concerns) => {
  expect(concernsIn(daysOf(days))).toEqual(concerns);
});

test('more than three periods of a day are asked about', () => {
  const days = [3, 4, 8].map((missed, index) => ({
    ...{ date: dayOf(index + 1), missed },
    result: 'other' as const,
  }));
  expect(concernsIn(days).map(({ date, count }) => [date, count])).toEqual([
    [dayOf(2), 4],
    [dayOf(3), 8],
  ]);
});

/**
 * In 'joins two' both alerts overlap the one concern of days 1 to 11: the first in the list takes
 * it, and the second gets undefined, which means it is over.
 */
type Case = { was: Concern[]; day: number; days: string; now: (Concern | undefined)[]; news: Concern[] };
test.each<[what: string, Case]>([
  ['is told', { was: [], day: 5, days: 'AAAAA', now: [], news: [row(1, 5, 5)] }],
  ['was before the day', { was: [], day: 7, days: 'AAAAA·A', now: [], news: [] }],
  ['goes on', { was: [row(1, 5, 5)], day: 6, days: 'AAAAAA', now: [row(1, 6, 6)], news: [] }],
  [
    'goes on from an earlier day',
    { was: [row(2, 6, 5)], day: 1, days: 'AAAAAA', now: [row(1, 6, 6)], news: [] },
  ],
  ['is corrected', { was: [row(1, 5, 5)], day: 3, days: 'AA·AA', now: [undefined], news: [] }],
  [
    'is corrected and still long enough',
    { was: [row(1, 8, 8)], day: 2, days: 'A·AAAAAA', now: [row(3, 8, 6)], news: [] },
  ],
  [
    'comes after another',
    { was: [row(1, 5, 5)], day: 11, days: 'AAAAA·AAAAA', now: [row(1, 5, 5)], news: [row(7, 11, 5)] },
  ],
  [
    'joins two',
    {
      was: [row(7, 11, 5), row(1, 5, 5)],
      ...{ day: 6, days: 'AAAAAAAAAAA' },
      now: [row(1, 11, 11), undefined],
      news: [],
    },
  ],
])('a row of absences %s', (_, { was, day, days, now, news }) => {
  const next = followUp(was, concernsIn(daysOf(days)), dayOf(day));
  expect(next.known.map((one) => one.now)).toEqual(now);
  expect(next.news).toEqual(news);
});
