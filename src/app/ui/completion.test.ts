/*
 * Pins down what counts as filled, how a summary is counted and where the ring changes its colour,
 * with values at and beyond the edges.
 */
import { expect, test } from 'vitest';
import { completionSummary, isFilledValue, progressStyle } from './completion';

test.each([
  [true, true],
  [false, false],
  [0, true],
  [Number.NaN, false],
  ['  ', false],
  ['Lakan', true],
  [null, false],
  [undefined, false],
  [[], false],
  [{}, true],
])('%j counts as filled: %j', (value, filled) => {
  expect(isFilledValue(value)).toBe(filled);
});

test('counts what is visible and names what is missing', () => {
  const fields = [
    { label: 'LRN', value: 0 },
    { label: 'Address', value: ' ' },
    { label: 'Adviser', value: '', visible: false },
    { label: 'Consent', value: false },
  ];
  // The hidden field drops out, which leaves three. The 0 is filled, the blank and the `false` are
  // not: 1 of 3 is 33 after rounding.
  const summary = completionSummary(fields);
  expect(summary).toMatchObject({ completed: 1, total: 3, percentage: 33 });
  expect(summary.missing.map((field) => field.label)).toEqual(['Address', 'Consent']);
  expect(completionSummary([])).toEqual({ completed: 0, total: 0, missing: [], percentage: 100 });
});

// Text that is no number falls to 0, and 120 to 100; 39.9 stays in the lowest band, since it isn't
// rounded up to 40.
test.each([
  ['n/a', '0%', '0deg', '#c52f1a'],
  [39.9, '39.9%', '143.64deg', '#c52f1a'],
  ['40', '40%', '144deg', '#de7200'],
  [70, '70%', '252deg', '#176cb2'],
  [90, '90%', '324deg', '#147d78'],
  [120, '100%', '360deg', '#237a3e'],
])('the ring of %j shows %s', (value, percentage, sweep, start) => {
  expect(progressStyle(value)).toMatchObject({
    '--progress-value': percentage,
    '--quality-score': sweep,
    '--progress-start': start,
  });
});
