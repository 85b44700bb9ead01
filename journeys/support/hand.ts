import type { Locator, Page } from 'playwright';

const ways = ['click', 'tap', 'check', 'uncheck'] as const;
let isInstalled = false;

/**
 * Journeys mean each of their presses, however soon it follows on another at one place. A key says so: whoever has used
 * the keyboard in between doesn't press twice.
 */
export function pressByHand(page: Page): void {
  if (isInstalled) return;
  isInstalled = true;
  const hand: Locator = Object.getPrototypeOf(page.locator('html'));
  for (const way of ways) {
    const press = hand[way];
    hand[way] = async function (this: Locator, options) {
      await this.page().keyboard.press('Shift');
      return press.call(this, options);
    };
  }
}
