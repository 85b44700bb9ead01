import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool();
});

afterAll(() => school.close());

// Of 1280 pixels, a scroll bar takes 15.
const laptop = { width: 1265, height: 720 };
const phone = { width: 390, height: 844 };

test.each([
  ['principal', 'the figures of the start page', '/', '.metric-cards > *', laptop],
  ['principal', 'the pages of the inventory', '/inventory/locations', '.workspace-tabs a', laptop],
  ['principal', 'what can be done with payments', '/payments', '.page-header__actions > *', laptop],
  ['principal', 'the filters of the students', '/students', '.toolbar select', laptop],
  ['parent', 'what a family can do with payments', '/payments', '.page-header__actions > *', phone],
  ['parent', 'what sorts a family’s payments', '/payments', 'thead button:visible', phone],
])('%s: %s in one row, and all of it in sight', async (username, _what, path, selector, viewport) => {
  const page = await (await school.newDevice({ viewport })).newPage();
  await school.signIn(page, username, path);
  const boxes = () =>
    page.locator(selector).evaluateAll((all) => all.map((one) => one.getBoundingClientRect().toJSON()));
  await expect.poll(async () => (await boxes()).length).toBeGreaterThan(2);
  await page.waitForLoadState('networkidle');
  const shown = await boxes();
  expect(new Set(shown.map(({ top }) => Math.round(top))).size).toBe(1);
  expect(Math.max(...shown.map(({ right }) => right))).toBeLessThanOrEqual(viewport.width);
});
