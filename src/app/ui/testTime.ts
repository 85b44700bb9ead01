import { onTestFinished, vi } from 'vitest';

/** For tests with fake timers: lets time pass; the screen is drawn between the seconds. */
export async function pass(seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second += 1) {
    await vi.advanceTimersByTimeAsync(1_000);
    await new Promise(requestAnimationFrame);
  }
}

/** For tests: however slow the machine is, the page's timers wait until the returned function is called. */
export function holdTimers(): () => void {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  return () => {
    vi.runOnlyPendingTimers();
    vi.useRealTimers();
  };
}
