/*
 * Checks whom `teachersOn` names for a subject on a date, given the rows of its hours. The cases
 * cover substitutes, several teachers at once, and dates before, after or without any hours.
 */
import { expect, it } from 'vitest';
import { always } from './classPlan.ts';
import { teachersOn } from './subjectTeachers.ts';

const [reyes, cruz, abueva] = [1, 2, 3];

type Row = [teacher: number, start?: string, end?: string, kind?: 'substitute' | 'called off'];
/**
 * A missing start becomes an empty string, which sorts before every date, and a missing end
 * becomes `always`.
 */
const rowsOf = (rows: Row[]) =>
  rows.map(([teacher_id, start = '', end = always, kind]) => ({
    ...{ section_id: 1, subject_id: 1, period: 2, teacher_id, start, end },
    is_substitute: kind === 'substitute' ? (1 as const) : (0 as const),
    is_called_off: kind === 'called off' ? (1 as const) : (0 as const),
  }));

const substituted: Row[] = [
  [reyes, '', '2026-10-11'],
  [cruz, '2026-10-12', '2026-10-16', 'substitute'],
  [reyes, '2026-10-17'],
];
/**
 * The substitute had the last days, yet after them the teacher who had it for good is expected.
 */
const ended: Row[] = [
  [reyes, '', '2026-10-11'],
  [cruz, '2026-10-12', '2026-10-16', 'substitute'],
];

// Where order matters, the expected teacher isn't first in the list: two hours go before one, and
// a start on the 12th before one on the 19th.
it.each<[string, Row[], string, number[]]>([
  ['the substitute from the first day', substituted, '2026-10-12', [cruz]],
  ['the substitute on the last day', substituted, '2026-10-16', [cruz]],
  ['the teacher again after it', substituted, '2026-10-17', [reyes]],
  ['all who have hours, whoever has the most first', [[cruz], [reyes], [reyes]], '2026-10-12', [reyes, cruz]],
  [
    'who will have it first',
    [
      [abueva, '2026-10-19'],
      [cruz, '2026-10-12', '2026-10-18'],
    ],
    '2026-10-05',
    [cruz],
  ],
  ['who had it last for good, where it has ended', ended, '2026-11-02', [reyes]],
  [
    'who had it, and not whose hours were called off before they began',
    [
      [cruz, '2026-10-12', '2026-10-11', 'called off'],
      [reyes, '', '2026-10-09'],
    ],
    '2026-10-20',
    [reyes],
  ],
  ['nobody without a program', [], '2026-10-20', []],
])('a subject has %s', (_, rows, date, expected) => {
  expect(teachersOn(rowsOf(rows), date)).toEqual(expected);
});
