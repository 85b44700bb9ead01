/*
 * Checks the geometry of the dial: band limits, the places of names, points, arcs and needles.
 */
import { expect, test } from 'vitest';
import { bandLimits, dialArc, dialPoint, namePlaces, needleColor, needleRadius } from './gauge';

const thresholds = {
  scale_min: 10,
  severe_wasted_max: 13,
  wasted_max: 15,
  normal_max: 21,
  overweight_max: 25,
  scale_max: 30,
};

// A BMI of 13 on a scale from 10 to 30 lies at 3 / 20 = 15 %. A limit of 9 would give −5 % and is
// held at 0.
test.each([
  ['the limits of the learner', thresholds, [15, 25, 55, 75]],
  ['a limit below the scale', { ...thresholds, severe_wasted_max: 9 }, [0, 25, 55, 75]],
  ['no limits', undefined, [18, 36, 64, 82]],
])('the bands follow %s', (_case, given, limits) => {
  expect(bandLimits(given).map(Math.round)).toEqual(limits);
});

// In the second case the first middles are 2 and 7, which is 6.5 short of the distance of 11.5.
// Each moves by 3.25, to −1.25 and 10.25, even past the dial's end.
test.each([
  ['stand in the middle of wide bands', [20, 40, 60, 80], [10, 30, 50, 70, 90]],
  ['keep apart above narrow ones', [4, 10, 45, 65], [-1.25, 10.25, 27.5, 55, 82.5]],
])('the names %s', (_case, limits, places) => {
  const found = namePlaces(limits);
  expect(found).toEqual(places);
});

test.each([
  [0, { x: 150, y: 235 }],
  [50, { x: 250, y: 135 }],
  [100, { x: 350, y: 235 }],
])('%s % of the dial, 100 from its centre', (percent, point) => {
  expect(dialPoint(percent, 100)).toEqual(point);
});

test('the bands run over the top', () => {
  expect(dialArc(0, 50)).toBe('M80 235A170 170 0 0 1 250 65');
});

test('a seventh needle is as short as the fifth, in the colour of the first', () => {
  const needles = Array.from({ length: 7 }, (_, index) => index);
  expect(needles.map(needleRadius)).toEqual([124, 117, 110, 103, 96, 96, 96]);
  expect(needleColor(6)).toBe(needleColor(0));
  expect(new Set(needles.map(needleColor)).size).toBe(6);
});
