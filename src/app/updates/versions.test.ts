/*
 * Pins down the order of versions, prereleases and builds, with texts that are no version compared
 * as text.
 */
import { expect, test } from 'vitest';
import { compareVersions, isNewerBuild } from './versions';

test.each([
  ['2.15.185', '2.15.99', 1],
  ['2.16.0-rc.1', '2.16.0', -1],
  ['2.16.0-rc.2', '2.16.0-rc.10', -1],
  ['2.16.0-rc.1', '2.16.0-rc', 1],
  ['2.16.0-1', '2.16.0-rc', -1],
  ['20261005.5', '20261006.1', -1],
  ['v2.1', '2.1.0.0+build7', 0],
  ['abc', 'abd', -1],
])('%s against %s is %i', (one, other, expected) => {
  expect(Math.sign(compareVersions(one, other))).toBe(expected);
  // The swapped pair must give the opposite sign. Zero is handled apart because toBe tells 0 from
  // -0.
  expect(Math.sign(compareVersions(other, one))).toBe(expected === 0 ? 0 : -expected);
});

test('only a build that both sides name tells the same version apart', () => {
  expect(isNewerBuild('2.1', '2.1', '20261005.6', '20261005.5')).toBe(true);
  expect(isNewerBuild('2.1', '2.1', '20261005.6')).toBe(false);
});
