import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { photograph } from './photograph';

const stalled = vi.hoisted(() => new AbortController());
vi.mock('./typefaceFiles', async () => {
  const { signal } = stalled;
  if (!signal.aborted) await new Promise((resolve) => signal.addEventListener('abort', resolve));
  return { faces: [] };
});

test('letters and pictures that never come hold up no paper for good, in a tab behind others too', async () => {
  const paper = <p aria-busy="true">Reyes, Ana</p>;
  const { container } = await render(<div>{paper}</div>);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  vi.setTimerTickMode('nextTimerAsync');
  const { setTimeout } = window;
  const onceASecond = (callback: () => void, delay = 0) => setTimeout(callback, Math.max(delay, 1000));
  vi.spyOn(window, 'setTimeout').mockImplementation(onceASecond as typeof setTimeout);
  onTestFinished(async () => {
    vi.restoreAllMocks();
    vi.useRealTimers();
    stalled.abort();
    // A page that closes while a file is still on its way to it fails the whole run.
    await import('./typefaceFiles');
  });
  const secondsFor = async (what: Parameters<typeof photograph>[0]) => {
    const start = performance.now();
    expect((await photograph(what, { width: 200 })).width).toBe(200);
    return Math.round((performance.now() - start) / 1000);
  };
  expect(await secondsFor(paper)).toBeLessThan(35);
  // One that is on the page is waited for there, and its copy only for the letters.
  expect(await secondsFor(container.firstElementChild as HTMLElement)).toBeLessThan(50);
});
