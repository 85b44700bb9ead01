import type { Page } from 'playwright';

/** Presses Tab until the focus is where it is wanted. */
export async function tabTo(page: Page, place: string): Promise<void> {
  for (let presses = 0; presses < 12; presses++) {
    if (await page.evaluate((selector) => document.activeElement?.matches(selector), place)) return;
    await page.keyboard.press('Tab');
  }
  throw new Error(`The Tab key doesn't lead to ${place}.`);
}
