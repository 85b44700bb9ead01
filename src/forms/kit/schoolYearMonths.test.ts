/*
 * Checks which months are listed: none before the start, after the end or after the present month,
 * and none at all without a readable start.
 */
import { expect, test } from 'vitest';
import { schoolYearMonths } from './schoolYearMonths';

test.each([
  ['2026-06-08', '2027-03-31', '2026-08', ['2026-06', '2026-07', '2026-08']],
  ['2026-11-02', '2027-01-31', '2027-05', ['2026-11', '2026-12', '2027-01']],
  ['2027-04-01', null, '2027-05', ['2027-04', '2027-05']],
  ['2027-06-08', '2028-03-31', '2027-05', []],
  ['June', '2028-03-31', '2027-05', []],
  [null, null, '2027-05', []],
])('from %j to %j, seen in %s', (start, end, now, months) => {
  expect(schoolYearMonths(start, end, now)).toEqual(months);
});

// June 2025 to March 2027 spans 22 months, of which 2025-06 to 2026-05 are kept.
test('a longer school year ends after twelve months', () => {
  expect(schoolYearMonths('2025-06-01', '2027-03-31', '2027-05')).toHaveLength(12);
});
