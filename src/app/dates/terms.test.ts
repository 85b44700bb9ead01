/*
 * Pins that a term includes its last day even when dates carry a time part, and that days between
 * terms have none.
 */
import { expect, test } from 'vitest';
import { termAt } from './terms';

test.each([
  ['2026-09-11', 1],
  ['2026-09-12', undefined],
  ['2026-09-14', 2],
])('%s belongs to term %s', (date, term) => {
  const terms = [
    { id: 1, start: '2026-06-08T00:00:00', end: '2026-09-11T00:00:00' },
    { id: 2, start: '2026-09-14', end: '2026-12-18' },
    { id: 3, start: '2027-01-04' },
  ];
  expect(termAt(terms, date)?.id).toBe(term);
});
