/*
 * Checks on which days termNote warns that an entry goes into a term that has just ended or begun,
 * with the day passed in as text.
 */
import { expect, test } from 'vitest';
import { termNote } from './termNote';

/**
 * The terms adjoin without a gap. Term 3 starts on 2026-12-28, so its 14 days run through
 * 2027-01-10 and the note is gone on 2027-01-11.
 */
const terms = [
  { term: 1, start_date: '2026-06-08', end_date: '2026-09-20' },
  { term: 2, start_date: '2026-09-21', end_date: '2026-12-27' },
  { term: 3, start_date: '2026-12-28', end_date: '2027-04-09' },
];
const noteOn = (today: string, number: number) =>
  termNote({ period: { number, label: `Term ${number}`, uses_terms: true } }, { terms }, today);

test.each([
  ['the last day of a term', '2026-12-27', 2, null],
  [
    'the day after, in the record that was left open',
    '2026-12-28',
    2,
    'This goes into Term 2, which ended on Dec 27',
  ],
  ['the first day of a term', '2026-12-28', 3, 'This goes into Term 3, which began on Dec 28'],
  ['two weeks later', '2027-01-10', 3, 'This goes into Term 3, which began on Dec 28'],
  ['the day after that', '2027-01-11', 3, null],
  ['the first day of the year, when there is no other term', '2026-06-08', 1, null],
])('on %s', (_day, today, term, note) => {
  expect(noteOn(today, term)).toBe(note);
});
