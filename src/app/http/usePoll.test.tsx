/*
 * Runs usePoll over useLoad in a browser, with replies that the tests release by hand. Each call
 * of `load` parks its resolver in `answers`, so a test decides when a request ends and counts the
 * calls in between; `online` and a spy on `document.hidden` set the state of the device. The
 * polling period is 40 ms and the pauses last 120, long enough for an extra request to show.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { announce } from '../events';
import { useLoad } from './useLoad';
import { usePoll } from './usePoll';

const answers: (() => void)[] = [];
/**
 * Resolves with the number of requests begun by the time it is answered, so the data tells which
 * reply arrived.
 */
const load = vi.fn(() => new Promise<number>((resolve) => answers.push(() => resolve(answers.length))));
let online = true;

beforeEach(() => {
  answers.length = 0;
  load.mockClear();
  online = true;
  vi.spyOn(navigator, 'onLine', 'get').mockImplementation(() => online);
});
afterEach(() => void vi.restoreAllMocks());

async function open({ alsoHidden = false } = {}) {
  const { result } = await renderHook(() => {
    const loaded = useLoad(load, []);
    usePoll(loaded, { every: 40, events: ['nimbra:attendance:changed'], alsoHidden });
    return loaded;
  });
  return result;
}

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

test('a slow reply is waited for, and what changes meanwhile is asked for after it', async () => {
  const result = await open();
  announce('nimbra:attendance:changed');
  announce('nimbra:attendance:changed');
  await pause(120);
  expect(load).toHaveBeenCalledTimes(1);
  // Both announcements only set `outdated`, so one request follows, not two.
  answers[0]?.();
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(2));
  await pause(120);
  expect(load).toHaveBeenCalledTimes(2);
  answers[1]?.();
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(3));
  await vi.waitFor(() => expect(result.current.data).toBe(2));
});

test('nothing is asked without connection, and at once when it is back', async () => {
  await open();
  answers[0]?.();
  online = false;
  await pause(120);
  expect(load).toHaveBeenCalledTimes(1);
  online = true;
  window.dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(2));
});

test('what is in sight without the page is asked for while that is hidden', async () => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  await open({ alsoHidden: true });
  answers[0]?.();
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(2));
});
