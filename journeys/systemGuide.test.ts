/*
 * An administrator follows the flowchart from an account down to one module and leaves it through
 * its link, while a principal gets a notice in place of the chart. Both tests start from the same
 * address and differ in who signs in. Each has a school of its own.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

test('an administrator walks through a module as the nurse, and opens it', async () => {
  const page = await (await school.newDevice()).newPage();
  await school.signIn(page, 'superadmin', '/documentation/flowchart');
  const chart = page.locator('.flow-viewport');
  const press = (name: RegExp) => chart.getByRole('button', { name }).click();
  await press(/^Existing account/);
  await press(/^Yes branch/);
  await press(/Health Personnel/);
  await press(/^7 available modules Family & Health/);
  await press(/Medicines/);
  // The number in the name makes each press wait for the button of its own step.
  for (const step of [1, 2, 3]) await press(new RegExp(`^Next authorized management step · ${step}`));

  const rights = chart.getByText('The API still enforces assigned school');
  const way = chart.getByRole('link', { name: 'Open Medicines' });
  const isInSight = (part: typeof way) =>
    part.evaluate((element) => {
      // Takes the topmost element at the middle of the part. If something covers it, or the middle
      // lies outside the window, the answer is false, which a plain visibility check would not
      // notice.
      const { left, top, width, height } = element.getBoundingClientRect();
      return element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
    });
  // Polled, as the chart may still be moving after the last press; once the link is in sight, the
  // text is checked without waiting.
  await expect.poll(() => isInSight(way)).toBe(true);
  expect(await isInSight(rights)).toBe(true);
  await way.click();
  await page.getByRole('heading', { name: 'Medicines', level: 1 }).waitFor();
  expect(new URL(page.url()).pathname).toBe('/health/medicines');
});

test('the principal is told that the guide is for administrators', async () => {
  const page = await (await school.newDevice()).newPage();
  await school.signIn(page, 'principal', '/documentation/flowchart');
  await page.getByRole('heading', { name: 'System flow access is restricted' }).waitFor();
});
