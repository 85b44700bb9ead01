/*
 * Runs captureDeviceLocation against a scripted geolocation service and a clock that the tests
 * move by hand. Each test fills `answers`, loads the modules anew through freshPage and sets
 * `time` between captures. Which answer comes back, or whether the very same object does, shows if
 * the device was asked again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const start = Date.parse('2026-10-05T00:00:00Z');
let time = start;
let answers: (Partial<GeolocationPosition> | { code: number })[] = [];
let restoreClock = () => {};

const position = (latitude: number, timestamp = time) =>
  ({ coords: { latitude, longitude: 121, accuracy: 8.5 }, timestamp }) as GeolocationPosition;

beforeEach(() => {
  vi.resetModules();
  time = start;
  answers = [];
  vi.stubGlobal('navigator', {
    geolocation: {
      getCurrentPosition(found: PositionCallback, failed: PositionErrorCallback) {
        // Answers are used up in order; one with a `code` goes to the error callback.
        const answer = answers.shift();
        if (answer && 'code' in answer) failed(answer as GeolocationPositionError);
        else found(answer as GeolocationPosition);
      },
    },
  });
});
afterEach(() => {
  restoreClock();
  vi.unstubAllGlobals();
});

/** A page of its own, without a position yet. */
async function freshPage() {
  // Both imports follow the module reset, so deviceLocation gets the same clock module that is set
  // here.
  const clock = await import('@/app/dates/clock');
  restoreClock = clock.setClock(() => new Date(time));
  return (await import('./deviceLocation')).captureDeviceLocation;
}

test('saves within a minute share a position, a proof of presence takes its own', async () => {
  const capture = await freshPage();
  answers = [position(1), position(2), position(3, start + 60_000)];
  const first = await capture();
  expect(first).toEqual({
    latitude: 1,
    longitude: 121,
    accuracy_meters: 8.5,
    captured_at: '2026-10-05T00:00:00.000Z',
  });
  time = start + 59_900;
  expect(await capture()).toBe(first);
  expect((await capture({ force: true })).latitude).toBe(2);
  // A minute after the first capture, its position no longer serves: at 59,900 ms it did, at
  // 60,000 ms the third answer is taken.
  time = start + 60_000;
  expect((await capture()).latitude).toBe(3);
});

test('a failure says what to do and keeps the position taken before', async () => {
  const capture = await freshPage();
  // The position's own timestamp is 0, yet captured_at below is the page's clock. Code 9 is no
  // standard geolocation error, so it gets the general message.
  answers = [position(1, 0), { code: 1 }, { code: 9 }];
  const first = await capture();
  expect(first.captured_at).toBe('2026-10-05T00:00:00.000Z');
  await expect(capture({ force: true })).rejects.toThrow('Location permission was denied.');
  await expect(capture({ force: true })).rejects.toThrow('Nimbra could not verify your location.');
  // The clock hasn't moved, so the first position is still fresh despite two failures.
  expect(await capture()).toBe(first);
});

test('where browsers give no location, nobody is sent to the settings of the device', async () => {
  vi.stubGlobal('isSecureContext', false);
  answers = [{ code: 1 }];
  const capture = await freshPage();
  await expect(capture()).rejects.toThrow('No setting of your device changes that');
});

test('a device without a position service is told so', async () => {
  vi.stubGlobal('navigator', {});
  const capture = await freshPage();
  await expect(capture()).rejects.toThrow('Location services are not available on this device.');
});
