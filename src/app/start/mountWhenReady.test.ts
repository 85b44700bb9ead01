/*
 * Runs `mountWhenReady` on a simulated clock, with a bare event target as the document, and notes
 * each action with its time. The cases lie on both sides of the 12-second limit.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { shellReadyEvent } from '@/plugins/bridge';
import { mountWhenReady } from './mountWhenReady';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  { nativeShell: false, readyAt: [], expected: ['mounted at 0'] },
  { nativeShell: true, readyAt: [11_999], expected: ['mounted at 11999'] },
  { nativeShell: true, readyAt: [12_001], expected: ['failed at 12000'] },
  { nativeShell: true, readyAt: [500, 600], expected: ['mounted at 500'] },
  { nativeShell: true, readyAt: [], expected: ['failed at 12000'] },
])('shell $nativeShell, ready at $readyAt: $expected', ({ nativeShell, readyAt, expected }) => {
  const page = new EventTarget();
  // The faked clock also drives `Date.now`, so the times are exact: an event at 11,999 ms is noted
  // as 'mounted at 11999'.
  const started = Date.now();
  const happened: string[] = [];
  const note = (what: string) => () => happened.push(`${what} at ${Date.now() - started}`);
  for (const time of readyAt) setTimeout(() => page.dispatchEvent(new Event(shellReadyEvent)), time);

  mountWhenReady({
    nativeShell,
    document: page,
    window: globalThis as unknown as Window,
    mount: note('mounted'),
    onTimeout: note('failed'),
  });
  // Goes well past the limit, so that a second action, after a late event or a timer left running,
  // would add an entry and fail the comparison.
  vi.advanceTimersByTime(30_000);

  expect(happened).toEqual(expected);
});
