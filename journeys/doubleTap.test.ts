/*
 * Checks that the second half of a double tap does nothing to what appears under the finger after
 * the first. Both tests bring two targets to the same height, one by scrolling the menu, the other
 * by changing the window, and then call tapTwice. A single tap at the end shows that the lower
 * target does answer when it is meant.
 */
import type { Locator, Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { menuItem, openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

async function openPhone(username: string, path: string): Promise<Page> {
  const phone = await school.newDevice({ viewport: { width: 390, height: 844 }, hasTouch: true });
  const page = await phone.newPage();
  await school.signIn(page, username, path);
  return page;
}

async function middleOf(locator: Locator) {
  const box = await locator.boundingBox();
  if (!box) throw new Error('It is not on the page.');
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

/** The page has time to answer the first tap, though none passes by its clock: on a busy machine, too, it is one double tap. */
async function tapTwice(locator: Locator): Promise<void> {
  const { x, y } = await middleOf(locator);
  const page = locator.page();
  await page.clock.pauseAt('2026-10-06T09:30:00+08:00');
  await page.touchscreen.tap(x, y);
  await page.waitForTimeout(300);
  await page.touchscreen.tap(x + 5, y + 5);
  // Without this the page's timers would stand still for the rest of the test.
  await page.clock.resume();
}

test('the second tap on an entry of the menu marks nobody on the page below', async () => {
  const page = await openPhone('adviser', '/attendance');
  const absentAll = page.getByRole('button', { name: 'A · Absent all' });
  await absentAll.waitFor();
  await page.getByRole('button', { name: 'Show sidebar' }).tap();
  const entry = menuItem(page, 'Daily Attendance');
  const [from, to] = [await middleOf(entry), await middleOf(absentAll)];
  // Brings the entry to the height of the button: with the entry at 200 and the button at 320,
  // down is 120, and taking that from scrollTop moves the entries 120 lower.
  await page.getByRole('navigation', { name: 'Main menu' }).evaluate((menu, down) => {
    menu.scrollTop -= down;
  }, to.y - from.y);
  await tapTwice(entry);
  await entry.waitFor({ state: 'detached' });
  // Leaves time for a late effect of the second tap, as isVisible looks just once.
  await page.waitForTimeout(700);
  expect(await page.getByText('45 unmarked').isVisible()).toBe(true);
  await absentAll.tap();
  await page.getByText('All marked').waitFor();
});

test('the second tap on the bin above a quiz doesn’t answer whether to delete it', async () => {
  const page = await openPhone('teacher', '/class-record');
  const bin = page.getByRole('button', { name: 'Delete Quiz 1' });
  const yes = page.getByRole('button', { name: 'Delete item' });
  await bin.tap();
  // With the bin at 300 and the answer at 480, the window becomes 844 - 2 * 180 = 484 high. Its
  // middle rises by half of the 360 lost, and so the answer comes to 300.
  const [from, to] = [await middleOf(bin), await middleOf(yes)];
  await page.getByRole('button', { name: 'Cancel' }).tap();
  // The question stands in the middle of the window: in this one, its answer lies over the bin.
  await page.setViewportSize({ width: 390, height: Math.round(844 - 2 * (to.y - from.y)) });
  await tapTwice(bin);
  await yes.waitFor();
  const scores = () => school.db.get('SELECT count(*) AS count FROM grade_items');
  const before = scores();
  await page.waitForTimeout(700);
  expect(scores()).toEqual(before);
  await yes.tap();
  await bin.waitFor({ state: 'detached' });
});
