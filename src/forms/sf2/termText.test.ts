/*
 * Checks when the form names a whole month, a part of it or just a term.
 */
import { expect, test } from 'vitest';
import { termText } from './termText';

const part = (start: string, end: string) => ({ term: 2, term_segment: { term: 2, start, end } });

// The last row has a segment too, but with a single term in the month its days are left out. A
// segment of one day shows no range.
test.each([
  ['a whole month of two terms', { term: 2 }, [1, 2], 'Terms 1 & 2 · full month'],
  ['one of its terms', part('2026-09-14', '2026-09-30'), [1, 2], 'Term 2 · only September 14–30'],
  ['a term of which it has one day', part('2026-09-30', '2026-09-30'), [1, 2], 'Term 2 · only September 30'],
  ['a month of one term', part('2026-10-01', '2026-10-31'), [2], 'Term 2'],
])('the form of %s says so', (_what, report, terms, expected) => {
  expect(termText(report, terms)).toBe(expected);
});
