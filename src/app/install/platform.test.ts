/*
 * Checks that a device is told by its platform, user agent and touch points together, from one
 * partial navigator a row.
 */
import { expect, test } from 'vitest';
import { detectPlatform } from './platform';

// The second and third rows differ only in touch points: 0 leaves the Mac a desktop, 5 makes it
// "ios".
test.each([
  ['desktop', { platform: 'Win32', userAgent: 'Mozilla/5.0 (Windows NT 10.0; Win64; x64)' }],
  ['desktop', { platform: 'MacIntel', userAgent: 'Mozilla/5.0 (Macintosh)', maxTouchPoints: 0 }],
  ['ios', { platform: 'MacIntel', userAgent: 'Mozilla/5.0 (Macintosh)', maxTouchPoints: 5 }],
  ['ios', { platform: 'iPhone', userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X)' }],
  ['android', { platform: 'Linux armv81', userAgent: 'Mozilla/5.0 (Linux; ANDROID 14)' }],
  ['android', { platform: 'Linux', userAgent: 'Mozilla/5.0', userAgentData: { platform: 'Android' } }],
] as const)('knows %s from %o', (expected, device) => {
  expect(detectPlatform({ maxTouchPoints: 0, ...device } as unknown as Navigator)).toBe(expected);
});
