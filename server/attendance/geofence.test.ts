/*
 * Checks the distance formula against known arcs, and both refusals of a position just beside
 * their limits.
 */
import { expect, test } from 'vitest';
import { distanceBetween, locationProblem } from './geofence.ts';

const boundary = { latitude: 0, longitude: 0, radius_meters: 300, max_accuracy_meters: 100 };

test('distances on the globe', () => {
  expect(distanceBetween({ latitude: 1, longitude: 0 }, boundary)).toBeCloseTo(111_194.93, 1);
  expect(distanceBetween({ latitude: 0, longitude: 0.001 }, boundary)).toBeCloseTo(111.19, 1);
});

// A thousandth of a degree is about 111.19 m, so 0.00269 degrees is 299 m and 0.0027 is 300.2 m,
// just outside.
test.each([
  [0.00269, 100, null],
  [0.0027, 100, /300 m from the school/],
  [0, 101, /accurate to 101 m/],
])('a fix at latitude %d, accurate to %d m', (latitude, accuracy_meters, problem) => {
  const found = locationProblem({ latitude, longitude: 0, accuracy_meters }, boundary);
  if (problem) expect(found).toMatch(problem);
  else expect(found).toBeNull();
});
