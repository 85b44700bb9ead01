/*
 * Goes through the ways into the application: a wrong password, a second factor, a first login and
 * an approval still to come. The tests run at the same time against one school, so each opens its
 * own devices and none shares browser storage with another. Where a test changes an account, no
 * other test here signs in with it. A step counts as done when the menu or the message for it
 * appears.
 */
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { verificationCode } from '../server/seed/accounts.ts';
import { menuItem, openSchool, type School } from './support/school.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool();
});

afterAll(() => school.close());

/**
 * Every call makes a new device, so a second call within one test stands for someone without any
 * earlier session.
 */
async function openPage(path = '/'): Promise<Page> {
  const device = await school.newDevice();
  const page = await device.newPage();
  await page.goto(path);
  return page;
}

const entered = (page: Page) => menuItem(page, 'Overview').waitFor();
const told = (page: Page, text: string) => page.getByRole('alert').getByText(text).waitFor();
const press = (page: Page, name: string) => page.getByRole('button', { name }).click();

test.concurrent('a link opened before the sign-in is opened after it', async () => {
  const page = await openPage('/attendance?section_id=12&date=2026-10-05#roster');
  // The failed attempt comes first on purpose of the check: the link's target has to survive it
  // and still open after the correct password.
  await school.giveCredentials(page, 'adviser', 'Paaralan-2025');
  await told(page, 'The email or password is incorrect.');

  await school.giveCredentials(page, 'adviser');
  await page.getByRole('heading', { name: 'Attendance', exact: true }).waitFor();
  expect(await page.getByLabel('Date').inputValue()).toBe('2026-10-05');
});

test.concurrent('on a new device the form waits for none of the other pages’ files', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  // The page's own HTML tells which scripts the form may rely on. Whatever it doesn't name counts
  // as belonging to other pages.
  const startPage = await (await page.request.get('/')).text();
  const held: string[] = [];
  await page.route('**/assets/*.js', (route) => {
    const { pathname } = new URL(route.request().url());
    // A script that isn't named gets neither an answer nor an error. Its request stays open, as on
    // a very slow line.
    return startPage.includes(pathname) ? route.continue() : void held.push(pathname);
  });
  // Waits only until the navigation has begun, because scripts held back could keep the load event
  // from coming.
  await page.goto('/?from=home', { waitUntil: 'commit' });
  await page.getByLabel('Username or email address').waitFor();
  // Some script must really have been held, or the form's appearance would prove nothing.
  await expect.poll(() => held).not.toEqual([]);

  await page.unroute('**/assets/*.js');
  await page.reload();
  await school.giveCredentials(page, 'adviser');
  await entered(page);
  expect(page.url()).toBe(`${school.address}/?from=home`);
});

test.concurrent('no browser offers to translate the page, which would go on with old texts', async () => {
  const page = await openPage();
  expect(await page.evaluate(() => document.documentElement.translate)).toBe(false);
});

test.concurrent('an account with a second factor needs its code', async () => {
  const page = await openPage();
  const code = page.getByLabel('Authenticator or backup code');
  await school.giveCredentials(page, 'admin');
  await code.fill('000000');
  await press(page, 'Verify and continue');
  await told(page, 'The verification code was not accepted.');

  await code.fill(verificationCode);
  await press(page, 'Verify and continue');
  await entered(page);
});

test.concurrent('the first login replaces the password that the school gave out', async () => {
  const page = await openPage();
  await school.giveCredentials(page, 'newteacher');
  await page.getByLabel('New password', { exact: true }).fill('Sampaguita7');
  await page.getByLabel('Confirm new password').fill('Sampaguita7');
  await page.getByLabel('I have read and accept').check();
  await press(page, 'Save and continue');
  await entered(page);

  // A second device shows that the change reached the server: the old password is refused there
  // and the new one accepted.
  const nextDay = await openPage();
  await school.giveCredentials(nextDay, 'newteacher');
  await told(nextDay, 'The email or password is incorrect.');
  await school.giveCredentials(nextDay, 'newteacher', 'Sampaguita7');
  await entered(nextDay);
});

test.concurrent('an applicant waits outside until the adviser has approved', async () => {
  const page = await openPage();
  await school.giveCredentials(page, 'applicant');
  await page.getByRole('heading', { name: 'Waiting for adviser approval' }).waitFor();
  await press(page, 'Check approval status');
  await page.getByText('Still awaiting adviser approval.').waitFor();

  // Approval is written straight into the database, so the page can learn of it only by asking
  // again.
  school.db.run("UPDATE users SET access_state = 'active' WHERE username = 'applicant'");
  await press(page, 'Check approval status');
  await entered(page);
});
