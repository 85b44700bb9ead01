/*
 * Fixes how termRecords picks a date and a record for each of the three terms, with today passed
 * in as text so that the results do not depend on the clock.
 */
import { expect, test } from 'vitest';
import type { HealthMeasurement } from './records';
import { termRecords } from './termRecords';

const term_windows = [
  { term: 1, start_date: '2026-06-01', end_date: '2026-09-13' },
  { term: 2, start_date: '2026-09-14', end_date: '2027-01-10' },
  { term: 3, start_date: '2027-01-11', end_date: '2027-04-02' },
];
/**
 * Only the fields that termRecords needs to choose by; the cast covers the rest.
 */
const measured = (id: number, term: number, review_status = 'approved') =>
  ({ id, term, review_status }) as HealthMeasurement;

test('a new measurement is dated within its term', () => {
  // On this day term 1 is over and gives its last day, term 2 is running and gives today, and term
  // 3 gives its first day.
  const terms = termRecords({ history: [], term_windows }, '2026-12-24');
  expect(terms.map(({ newDate, hasStarted }) => [newDate, hasStarted])).toEqual([
    ['2026-09-13', true],
    ['2026-12-24', true],
    ['2027-01-11', false],
  ]);
});

test('the latest approved measurement is the record of a term', () => {
  // Term 1 has two approved entries and the later one, 2, wins over the rejected 3; term 2 has
  // only a pending one, so no record.
  const history = [measured(1, 1), measured(2, 1), measured(3, 1, 'rejected'), measured(4, 2, 'pending')];
  const terms = termRecords({ history, term_windows }, '2026-12-24');
  expect(terms.map(({ record, awaitsReview }) => [record?.id, awaitsReview])).toEqual([
    [2, false],
    [undefined, true],
    [undefined, false],
  ]);
});
