/*
 * Runs `claimReload` against a small in-memory storage, so that the build name kept by one call
 * decides the answer to the next.
 */
import { expect, test } from 'vitest';
import { claimReload } from './staleBuild';

/**
 * The capitals show that marks are found whatever the case of the message.
 */
const stale = 'Failed to fetch DYNAMICALLY imported module: https://school.example/assets/Old.js';

function tab(refusesWrites = false) {
  const kept = new Map<string, string>();
  return {
    getItem: (key: string) => kept.get(key) ?? null,
    removeItem: (key: string) => void kept.delete(key),
    setItem(key: string, text: string) {
      // `writeStorageSafely` turns this throw into false, so no reload is claimed.
      if (refusesWrites) throw new Error('Storage is blocked');
      kept.set(key, text);
    },
  } as Storage;
}

test('an outdated page reloads once, then shows the failure, then may reload again', () => {
  const storage = tab();
  // The first call keeps 'first', the second finds it and removes it, and the third finds nothing,
  // as if new.
  const claims = [stale, stale, stale].map((message) => claimReload(message, storage, 'first'));
  expect(claims).toEqual([true, false, true]);
});

test('each release may reload: the tab has outlived the one before', () => {
  const storage = tab();
  const builds = ['first', 'second', 'third', 'third'];
  expect(builds.map((build) => claimReload(stale, storage, build))).toEqual([true, true, true, false]);
});

test('any other failure shows at once and allows the next reload', () => {
  const storage = tab();
  // The failure in the middle has no mark, so it removes the kept build and the last call may
  // claim again.
  const messages = [stale, 'Cannot read properties of undefined', stale];
  expect(messages.map((message) => claimReload(message, storage, 'first'))).toEqual([true, false, true]);
});

test('a browser that keeps nothing is never sent into endless reloads', () => {
  expect(claimReload(stale, tab(true), 'first')).toBe(false);
  expect(claimReload(stale, null, 'first')).toBe(false);
});
