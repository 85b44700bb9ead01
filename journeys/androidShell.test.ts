/*
 * Walks through the client built in `dist-shell-demo` as someone with the app on a phone would:
 * starting it, leaving it, losing it to a crash, printing from it. One school is opened for the
 * whole run and closed at the end, so its database carries over from test to test, while each test
 * makes its own devices. A second page on the same device stands for the next start of the app,
 * because pages of one device share what is stored there.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';
import { connectionIs, recordedIn } from './support/takeAttendance.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool({ clientFolder: 'dist-shell-demo' });
});

afterAll(() => school.close());

test('the app keeps its user signed in from one start to the next', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'teacher', '/#/attendance');
  await page.getByRole('heading', { name: 'Attendance', exact: true }).waitFor();

  await page.close();
  const nextStart = await device.newPage();
  await nextStart.goto('/');
  await nextStart.locator('#main-content').waitFor();

  await school.signOut(nextStart);
  await nextStart.reload();
  await nextStart.getByRole('button', { name: 'Sign in securely' }).waitFor();
});

test('who signs in after another on a lent phone, and doesn’t want to stay, is signed out with the app', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  await school.signOut(page);
  // A property set on `window` lives as long as the document. If it is gone after the nurse has
  // signed in, the page was loaded anew and nothing the adviser's session held in memory is left.
  await page.evaluate(() => Object.assign(window, { ofAdviser: true }));
  await page.getByLabel('Keep me signed in on this device').uncheck();
  await school.giveCredentials(page, 'nurse');
  await page.locator('.account-button').getByText('Gatchalian').waitFor();
  expect(await page.evaluate(() => 'ofAdviser' in window)).toBe(false);

  // With the box unchecked the session may not outlast the page, so the next start has to ask for
  // a sign-in again.
  await page.close();
  const nextStart = await device.newPage();
  await nextStart.goto('/');
  await nextStart.getByRole('button', { name: 'Sign in securely' }).waitFor();
});

test('marks that the school has not heard of outlive the app', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'adviser', '/#/attendance');
  const writes = '**/api/**/attendance/daily*';
  // Set on the device and not on the page, so it still holds for the page opened after the crash.
  // Only PUT is cut off; reading the marks goes through.
  await device.route(writes, (route) =>
    route.request().method() === 'PUT' ? route.abort() : route.fallback(),
  );
  const absent = '[id^="learner-"] [data-mark="absent"]';
  await page.locator(`${absent}:not([inert] *)`).first().waitFor();
  // The clicks are made inside the page in one go, so the twenty marks are entered without a round
  // trip between them.
  await page.evaluate((buttons) => {
    const all = [...document.querySelectorAll<HTMLElement>(buttons)];
    for (const button of all.slice(0, 20)) button.click();
  }, absent);
  // Twenty marks are expected to show as one pending save, not as twenty.
  await connectionIs(page, '1 pending');
  // This address kills the renderer, so the navigation rejects and that error is swallowed. No
  // unload handler gets to run: whatever the next start shows must have been stored before this
  // moment.
  await page.goto('chrome://crash').catch(() => undefined);
  await page.close();

  const nextStart = await device.newPage();
  await nextStart.goto('/#/attendance');
  // `nth` counts from zero, so this waits until at least twenty buttons are pressed, while saving
  // is still cut off. They can therefore not have come from the school.
  await nextStart.locator(`${absent}[aria-pressed="true"]`).nth(19).waitFor();
  // Has to come before "Save now", or that save would be aborted like the earlier ones.
  await device.unroute(writes);
  await nextStart.getByRole('button', { name: 'Save now' }).click();
  await connectionIs(nextStart, 'Synchronized');
  // The comparison covers the whole list, so it also fails if a mark is stored twice or if an
  // earlier test has left marks in the shared school.
  expect(recordedIn(school).marks).toEqual(Array(20).fill('absent'));
});

test('a report and a list reach the app’s printer, since a web view prints nothing', async () => {
  const device = await school.newDevice({ viewport: { width: 390, height: 844 } });
  const page = await device.newPage();
  await school.signIn(page, 'adviser', '/#/attendance/sf2');
  // The printed document is opened on a device with neither network nor scripts, so it has to
  // carry all its content itself.
  const offline = await school.newDevice({ offline: true, javaScriptEnabled: false });
  const paper = await offline.newPage();
  for (const [address, shown, last] of [
    ['/#/attendance/sf2', 'SCHOOL FORM 2 (SF2)', 'School Head'],
    // The list turns to its next page on the screen, and has them all on paper.
    ['/#/students', 'Abad, Emmanuel Camacho', 'Zamora, Alyssa Salonga'],
  ] as const) {
    await page.goto(address);
    await page.getByText(shown).first().waitFor({ state: 'attached' });
    await page
      .getByRole('button', { name: /^Print/ })
      .first()
      .click();
    // The key keeps the last document printed. In the second round it still holds the report until
    // the list replaces it, which is why the poll looks for a text of the new document and not
    // just for some content.
    const printed = () => page.evaluate(() => localStorage.getItem('nimbra-shell-stand-in:printed') ?? '');
    await expect.poll(printed).toContain(shown);
    await paper.setContent(await printed());
    // `innerText` leaves out what the styles hide, so the print styles must apply before the text
    // is read.
    await paper.emulateMedia({ media: 'print' });
    const text = await paper.locator('body').innerText();
    expect(text).toContain(shown);
    expect(text).toContain(last);
    // "Refresh" belongs to the screen and must not come out on paper.
    expect(text).not.toContain('Refresh');
  }
});

test('without its native services the app says so and offers another start', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await page.goto('/?ready=never');
  // Moves the page's clock twelve seconds on, so the time allowed for the start runs out without a
  // real wait.
  await device.clock.fastForward(12_000);
  await page.getByRole('heading', { name: 'Android services did not start' }).waitFor();

  // Listening starts before the click, since a quick reload could otherwise be over before anyone
  // waits for it.
  const restarted = page.waitForEvent('load');
  await page.getByRole('button', { name: 'Retry startup' }).click();
  await restarted;
});
