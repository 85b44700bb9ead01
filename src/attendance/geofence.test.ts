/*
 * Pins down the distance formula, the edges of both limits, the defaults and the refusal of
 * incomplete figures.
 */
import { expect, test } from 'vitest';
import { checkGeofence } from './geofence';

/**
 * At latitude and longitude 0 one degree in either direction is the same length, which keeps the
 * expected distances easy to work out.
 */
const campus = { latitude: 0, longitude: 0, radius_meters: 300, max_accuracy_meters: 50 };

// One degree is 6,371,000 m × π / 180, about 111,194.93 m; a thousandth of it is 111.19 m.
test.each([
  [{ latitude: 1, longitude: 0 }, 111194.93],
  [{ latitude: 0, longitude: 0.001 }, 111.19],
])('%j lies %d metres away', (place, meters) => {
  expect(checkGeofence({ ...place, accuracy_meters: 5 }, campus).distanceMeters).toBeCloseTo(meters, 2);
});

// With a radius of 300 m, 0.00269 degrees is about 299.1 m and 0.0027 about 300.2 m. An accuracy
// equal to the limit still passes.
test.each([
  ['just inside, as accurate as asked', { latitude: 0.00269, accuracy_meters: 50 }, true, true],
  ['just outside', { latitude: 0.0027, accuracy_meters: 50 }, false, true],
  ['inside, too vague', { latitude: 0, accuracy_meters: 50.1 }, true, false],
])('%s', (_, fix, inside, accurate) => {
  const check = checkGeofence({ longitude: 0, ...fix }, campus);
  expect(check).toMatchObject({ inside, accurate, ready: inside && accurate });
});

// Both 0 and null count as "not set", so each default is tried from either side.
test('a school that set no limits gets 300 m and an accuracy of 100 m', () => {
  const limits = { latitude: 0, longitude: 0, radius_meters: 0, max_accuracy_meters: null };
  expect(checkGeofence({ latitude: 0.00269, longitude: 0, accuracy_meters: 100 }, limits).ready).toBe(true);
  expect(checkGeofence({ latitude: 0.0027, longitude: 0, accuracy_meters: 100.1 }, limits)).toMatchObject({
    inside: false,
    accurate: false,
  });
});

// A figure that is left out becomes NaN, and then even a position at the centre must not pass.
test.each([
  ['no accuracy', { latitude: 0, longitude: 0 }, campus],
  ['no campus', { latitude: 0, longitude: 0, accuracy_meters: 5 }, { longitude: 0 }],
])('with %s nothing passes', (_, fix, policy) => {
  expect(checkGeofence(fix, policy)).toMatchObject({
    ready: false,
    inside: false,
    accurate: false,
    distanceMeters: null,
  });
});
