/*
 * Checks the summary sentence for too few months, for rises and falls, and for values that stay or
 * hardly move.
 */
import { expect, test } from 'vitest';
import { describeYearTrend } from './describeYearTrend';

/**
 * The first pair is June. Four pairs are the limit, as a fifth would become month "010".
 */
const year = (...months: [registered: number, attendance: number][]) =>
  months.map(([registered, attendance], index) => ({ month: `2026-0${index + 6}`, registered, attendance }));

// For 90, 92 and 95 the slope is (95 - 90) / 2 = 2.5.
test.each([
  ['one month', year([400, 90]), /^A comparison will appear/],
  [
    'a rise',
    year([400, 90], [410, 92], [405, 95]),
    /^From Jun to Aug, registered learners rose by 5 learners, while attendance rose by 5 percentage points\. .* 2\.5 attendance percentage points up /,
  ],
  [
    'a fall, whatever lies between',
    year([1400, 90], [2000, 99], [165.44, 88]),
    /fell by 1,234\.6 learners, while attendance fell by 2 percentage points\..* 1 .* down /,
  ],
  [
    'nothing new',
    year([40, 0.1], [40, 0.1], [40, 0.1]),
    /unchanged, while .* was unchanged\. .* 0 .* unchanged /,
  ],
  ['a rise too small to write', year([40, 90], [40, 90.04]), / 0 attendance percentage points up /],
])('%s', (_what, points, text) => {
  expect(describeYearTrend(points)).toMatch(text);
});
