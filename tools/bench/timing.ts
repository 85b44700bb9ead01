import { type Browser, chromium, type Page } from 'playwright';
import { chromiumArgs, chromiumPath } from '../chromium.ts';
import { median } from './median.ts';

export const openBrowser = (): Promise<Browser> =>
  chromium.launch({ executablePath: chromiumPath(), args: chromiumArgs });

/** A cheap phone's processor, six times slower than this one. */
export async function slowDown(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 6 });
}

/**
 * From the event to the frame that shows it, as the browser itself reports for each press; the middle of them. `press`
 * is given the number of the try.
 */
export async function untilShown(
  page: Page,
  tries: number,
  press: (attempt: number) => Promise<void>,
): Promise<number> {
  const times: number[] = [];
  for (let attempt = 0; attempt < tries; attempt += 1) {
    await page.evaluate(() => {
      const seen: number[] = [];
      (globalThis as { seen?: number[] }).seen = seen;
      new PerformanceObserver((list) => {
        for (const entry of list.getEntries()) seen.push(entry.duration);
      }).observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit);
    });
    await press(attempt);
    await page.waitForTimeout(700);
    times.push(await page.evaluate(() => Math.max(0, ...((globalThis as { seen?: number[] }).seen ?? []))));
  }
  return median(times);
}
