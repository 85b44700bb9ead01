/*
 * Checks which stored choices and situations let the install offer through, against a fixed `now`.
 */
import { expect, test } from 'vitest';
import { installOfferAllowed, installSnoozeMs } from './installChoice';

const now = Date.parse('2026-10-05T08:00:00Z');

// "soon" becomes NaN, which isn't finite, so it puts nothing off.
test.each([
  ['nothing', '', {}, true],
  ['something unreadable', 'soon', {}, true],
  ['that it is installed', 'installed', {}, false],
  ['a day ahead', String(now + installSnoozeMs), {}, false],
  ['a day that has passed', String(now - 1), {}, true],
  ['nothing, in the app', '', { native: true }, false],
  ['nothing, installed', '', { installed: true }, false],
])('with %s on the device', (_, choice, situation, expected) => {
  // A row's situation is spread last, so that its `true` replaces the default `false`.
  expect(installOfferAllowed({ native: false, installed: false, now, choice, ...situation })).toBe(expected);
});
