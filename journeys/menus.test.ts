/*
 * Signs in with the seeded accounts and checks that the menu offers what belongs to each role and
 * leaves out what does not. A second part walks through the browser history on a narrow screen,
 * where the menu opens over the page. All tests share one school, and each works on a device of
 * its own.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { demoAccounts } from '../server/seed/accounts.ts';
import { menuItem, openSchool, type School } from './support/school.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool();
});

afterAll(() => school.close());

/** What the menu has for each person, and what it keeps from them. */
const menus: Record<string, { has: string; lacks?: string }> = {
  superadmin: { has: 'System Flow Explorer' },
  principal: { has: 'SF4 Monthly Consolidation', lacks: 'System Flow Explorer' },
  headteacher: { has: 'Enrollment', lacks: 'Import SF1' },
  registrar: { has: 'Import SF1', lacks: 'Learner Health Records' },
  adviser: { has: 'SF2 Attendance Report', lacks: 'SF4 Monthly Consolidation' },
  teacher: { has: 'Tavrel Record', lacks: 'SF2 Attendance Report' },
  learner: { has: 'SF9 Report Card', lacks: 'Data Freshness Center' },
  beadle: { has: 'Daily Attendance', lacks: 'Section Beadles' },
  parent: { has: 'My Children', lacks: 'Rooms' },
  treasurer: { has: 'Class Payments', lacks: 'Rooms' },
  nurse: { has: 'Medicines', lacks: 'Tavrel Record' },
  guidance: { has: 'Anecdotal Records', lacks: 'Medicines' },
  librarian: { has: 'Inventory Items', lacks: 'Learner Health Records' },
};
/**
 * These accounts are left out of the menu check; all other seeded ones are tested, so a new
 * account needs an entry in `menus`.
 */
const behindAGate = ['admin', 'newteacher', 'applicant'];
const people = demoAccounts.map(({ username }) => username).filter((name) => !behindAGate.includes(name));

test.concurrent.each(people)('%s finds the own menu', async (username) => {
  // An account without an entry looks for a menu item of this odd name, and the test fails with
  // that text in its message.
  const { has, lacks } = menus[username] ?? { has: 'an entry in the table above' };
  const device = await school.newDevice();
  const page = await device.newPage();
  await page.goto('/');
  await school.giveCredentials(page, username);
  await menuItem(page, has).waitFor();
  // Counted after the expected item has appeared, since a menu not yet drawn would lack
  // everything.
  if (lacks) expect(await menuItem(page, lacks).count()).toBe(0);
});

test('on a phone, Back closes the menu before it leaves the page', async () => {
  const phone = await school.newDevice({ viewport: { width: 390, height: 800 } });
  const page = await phone.newPage();
  await school.signIn(page, 'registrar', '/students');
  const menu = page.getByRole('navigation', { name: 'Main menu' });
  const openMenu = async () => {
    await page.getByRole('button', { name: 'Show sidebar' }).click();
    await menu.waitFor();
  };
  // Waits for the menu to go and then polls the address, because the path may change a moment
  // after the press.
  const expectPage = async (path: string) => {
    await menu.waitFor({ state: 'detached' });
    await expect.poll(() => new URL(page.url()).pathname).toBe(path);
  };
  await openMenu();
  await menuItem(page, 'Enrollment').click();
  await expectPage('/enrollment');

  await openMenu();
  // With the menu open, the first step back just closes it and the path stays /enrollment; the
  // second one reaches /students.
  await page.evaluate(() => history.back());
  await expectPage('/enrollment');
  await page.evaluate(() => history.back());
  await expectPage('/students');

  await openMenu();
  // Opening the menu must not cost the way forward: pushing a new history entry at that moment
  // would discard /enrollment, and this step would lead nowhere.
  await page.evaluate(() => history.forward());
  await expectPage('/enrollment');
});
