/*
 * Gives journeys their common steps on the payments page: opening it signed in, at a desk or on a
 * phone's screen, pressing a button, finding a row and closing the message after a write.
 */
import type { Page } from 'playwright';
import type { School } from './school.ts';

export async function openPayments(school: School, username: string, isPhone = false): Promise<Page> {
  const device = await school.newDevice(
    isPhone ? { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, hasTouch: true } : {},
  );
  const page = await device.newPage();
  await school.signIn(page, username, '/payments');
  return page;
}

export const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

export const rowOf = (page: Page, text: string) => page.locator('tbody tr').filter({ hasText: text }).first();

/** What the page says at the end of a write. */
export async function isTold(page: Page, title: string): Promise<void> {
  const message = page.getByRole('dialog', { name: title, exact: true });
  await message.getByRole('button', { name: 'Okay' }).click();
  // The next step starts only when the message no longer covers the page.
  await message.waitFor({ state: 'detached' });
}
