/*
 * Checks how long `clientIsStored` waits for a service worker and what it answers. `openBrowser`
 * sets up the registration and `askAfter` reports the outcome once the given time has passed on
 * the simulated clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

beforeEach(() => {
  vi.useFakeTimers();
  // Each test imports the module afresh, without what an earlier one left in it. Within one test
  // the import gives the same module again, which the last test needs.
  vi.resetModules();
  vi.stubEnv('PROD', true);
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

/** How a browser takes up the worker: `state` is the one that it reaches after a minute, if any. */
function openBrowser({ answers = true, active = false, named = 'installing', state = '' }) {
  const worker = Object.assign(new EventTarget(), { state: named });
  // The worker sits under the name of its state, 'installing' or 'waiting'; an active browser has
  // it in neither place.
  const registration = active ? { active: {} } : { active: null, [named]: worker };
  const register = () => (answers ? Promise.resolve(registration) : new Promise(() => {}));
  vi.stubGlobal('navigator', { serviceWorker: { register } });
  if (state)
    setTimeout(() => {
      // Set before the event, so that a listener reading the state finds the new one.
      worker.state = state;
      worker.dispatchEvent(new Event('statechange'));
    }, 60_000);
}

async function askAfter(milliseconds: number) {
  const { clientIsStored } = await import('./serviceWorker');
  // Stays the outcome if the promise hasn't settled by then.
  let outcome: unknown = 'still waits';
  clientIsStored().then(
    (stored) => {
      outcome = stored;
    },
    (failure) => {
      outcome = failure.message;
    },
  );
  // The async form also lets promise callbacks run, so even 0 ms is enough for an active worker to
  // be reported.
  await vi.advanceTimersByTimeAsync(milliseconds);
  return outcome;
}

const told = expect.stringContaining('open it again');

test.each([
  { browser: { active: true }, after: 0, outcome: true },
  { browser: { state: 'activated' }, after: 59_000, outcome: 'still waits' },
  { browser: { state: 'activated' }, after: 61_000, outcome: true },
  { browser: { named: 'waiting', state: 'activated' }, after: 61_000, outcome: true },
  { browser: { state: 'redundant' }, after: 61_000, outcome: false },
  { browser: {}, after: 4 * 60_000, outcome: 'still waits' },
  { browser: {}, after: 6 * 60_000, outcome: told },
  { browser: { answers: false }, after: 6 * 60_000, outcome: told },
])('a browser with $browser answers $outcome after $after ms', async ({ browser, after, outcome }) => {
  openBrowser(browser);
  expect(await askAfter(after)).toEqual(outcome);
});

test('after a wait in vain the next one is short, and hears when the client has come', async () => {
  openBrowser({});
  await askAfter(6 * 60_000);
  expect(await askAfter(10_000)).toEqual(told);
  // Puts a new registration in place of the one without an active worker; the answer true shows
  // that the next call asks the browser again.
  openBrowser({ active: true });
  expect(await askAfter(0)).toBe(true);
});
