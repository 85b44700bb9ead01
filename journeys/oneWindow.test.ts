/*
 * Signs a teacher in with the welcome switched back on and checks that one dialog, closed with
 * Escape, is all that comes up. After a reload and again after a change of page, the device's
 * clock is run ahead to show that nothing follows late.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { menuItem, openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

test('a teacher closes one window after the sign-in, and the page stands where it was', async () => {
  const laptop = await school.newDevice({ viewport: { width: 1366, height: 650 } });
  // This one has never answered what comes up by itself.
  school.db.run('UPDATE game_welcomes SET show_after_login = 1');
  // Init scripts run before the page's own scripts on each load, the later reload included, so
  // answers stored under these keys are removed again there.
  await laptop.addInitScript(() => {
    for (const key of Object.keys(localStorage))
      if (key.includes('program-prompt')) localStorage.removeItem(key);
  });
  const page = await laptop.newPage();
  await school.signIn(page, 'adviser', '/attendance');
  const review = page.getByRole('dialog', { name: 'My teacher program' });
  await review.waitFor();
  await page.keyboard.press('Escape');
  await review.waitFor({ state: 'hidden' });
  expect(await page.evaluate(() => window.scrollY)).toBe(0);

  await page.reload();
  await page.locator('#main-content').waitFor();
  // Running the clock fires the timers due within 20 seconds, so a delayed dialog would be open
  // before the count.
  await laptop.clock.runFor(20_000);
  expect(await page.getByRole('dialog').count()).toBe(0);

  await menuItem(page, 'Overview').click();
  await page.getByText('Tavrel Overview').first().waitFor();
  await laptop.clock.runFor(20_000);
  expect(await page.getByRole('dialog').count()).toBe(0);
});
