/*
 * Pins down how a chosen period becomes a first and a last day, and which form fields are checked
 * for which kind of evidence.
 */
import { expect, it, test } from 'vitest';
import { readSelection, requireDays, spanOf } from './evidenceSelection.ts';

const year = { start: '2026-06-01', end: '2027-04-02' };
/**
 * Its start_date lies before the year's start, so "custom" has to begin on 2026-06-01; its
 * end_date lies after the today of the test and is cut to 2026-10-06.
 */
const chosen = { anchor_date: '2026-09-16', start_date: '2026-05-01', end_date: '2026-12-01', days: 4 };

test.each([
  ['year', '2026-06-01', '2026-10-06'],
  ['month', '2026-09-01', '2026-09-30'],
  ['week', '2026-09-14', '2026-09-20'],
  ['consecutive', '2026-09-16', '2026-09-19'],
  ['custom', '2026-06-01', '2026-10-06'],
] as const)('the period "%s" goes from %s to %s', (period, start, end) => {
  expect(spanOf({ ...chosen, period }, year, '2026-10-06')).toEqual({ start, end });
});

it('refuses a period of which no day has come', () => {
  // The span would run from 2026-11-01 back to 2026-10-06, and a start after its end means no
  // days.
  const november = { ...chosen, type: 'attendance', period: 'month', anchor_date: '2026-11-02' } as const;
  expect(() => requireDays(november, year, '2026-10-06')).toThrow(/no school days/);
});

it('checks only what belongs to the chosen evidence', () => {
  expect(readSelection({ type: 'none', minimum_subjects: 0, start_date: 'x' })).toMatchObject({
    type: 'none',
  });
  expect(() => readSelection({ type: 'grades', term: '1', minimum_subjects: 21 })).toThrow();
  expect(() => readSelection({ type: 'attendance', period: 'custom', start_date: '2026-06-01' })).toThrow();
});
