/*
 * Lets several accounts use one browser in turn and checks what each finds, and what the one
 * before has left behind. Two readers do most of the checking: readableTraces turns the browser's
 * storage into one searchable string, and keptRecords lists the keys of the offline store. Absence
 * is often tested after presence, so that an empty result can't come from a search that finds
 * nothing anyway. All tests share one school, and marks stay in its database from test to test, so
 * those that compare with an exact record empty the tables first. Tabs of one device share their
 * storage, while each device starts with its own.
 */
import { createHash } from 'node:crypto';
import type { Page } from 'playwright';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { goOnWithText, keptTexts } from './support/keptTexts.ts';
import { menuItem, openSchool, type School } from './support/school.ts';
import { connectionIs, nothing, once, recordedIn } from './support/takeAttendance.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool();
});

// The access that an account chose last is the one of its next sign-in.
beforeEach(() => {
  // The first test switches this account to Parent. Without the reset the tests after it would
  // sign in to that access and miss the adviser's pages.
  school.db.run("UPDATE users SET active_work_mode = 'class_adviser' WHERE username = 'adviser'");
});

afterAll(() => school.close());

/** The LRN of a learner of this school. */
const learnerNumber = /1082\d{8}/;

/** Once the workspace shows it: other tabs know of a choice only then. */
const schoolYear = (page: Page) =>
  page.locator('[aria-busy="false"]').getByLabel('School year').locator('option:checked').textContent();

/** All that this site keeps in the browser, as anyone who opens its files can read it. */
function readableTraces(page: Page): Promise<string> {
  // This function runs inside the browser and can't reach anything in the test file, which is why
  // its helpers are defined within it.
  return page.evaluate(async () => {
    const result = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    // JSON.stringify writes an ArrayBuffer as an empty object, which would hide its content from
    // the search. Decoded as text, anything stored in plain form becomes visible, while encrypted
    // bytes remain unreadable.
    const readable = (_key: string, value: unknown) =>
      value instanceof ArrayBuffer ? new TextDecoder().decode(value) : value;

    const traces: unknown[] = [{ ...localStorage }, { ...sessionStorage }];
    for (const { name = '' } of await indexedDB.databases()) {
      const database = await result(indexedDB.open(name));
      for (const store of database.objectStoreNames) {
        const records = database.transaction(store).objectStore(store);
        // getAll is requested as soon as getAllKeys has succeeded, while the transaction is still
        // active. Waiting for something else in between, such as a timer, would let the
        // transaction finish, and getAll would throw.
        traces.push(await result(records.getAllKeys()), await result(records.getAll()));
      }
      // A connection left open could block the page from deleting or upgrading its own database.
      database.close();
    }
    return JSON.stringify(traces, readable);
  });
}

/** What the offline store still holds: its records can be decrypted by whoever sits at this browser. */
function keptRecords(page: Page): Promise<IDBValidKey[]> {
  return page.evaluate(
    () =>
      new Promise((resolve, reject) => {
        // No version is given and no store is created, so the page must have set up its offline
        // store before this is called.
        const opening = indexedDB.open('nimbra-tavrel-offline');
        opening.onerror = () => reject(opening.error);
        opening.onsuccess = () => {
          const asked = opening.result.transaction('workspace').objectStore('workspace').getAllKeys();
          asked.onsuccess = () => {
            opening.result.close();
            // The encryption key may stay without counting as a record. An empty list therefore
            // means that no data is left for it to open.
            resolve(asked.result.filter((key) => key !== 'encryption-key'));
          };
        };
      }),
  );
}

test('an adviser works in two tabs, then leaves the computer to the nurse', async () => {
  const device = await school.newDevice({ serviceWorkers: 'allow' });
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  await school.prepareForOffline(page);
  await page.getByLabel('School year').selectOption({ label: '2025-2026' });
  // The choice takes effect only once the workspace is no longer busy, and the second tab must not
  // be opened before that.
  await expect.poll(() => schoolYear(page)).toBe('2025-2026');

  const secondTab = await device.newPage();
  await secondTab.goto('/students');
  await menuItem(secondTab, 'SF2 Attendance Report').waitFor();
  expect(await schoolYear(secondTab)).toBe('2025-2026');

  await secondTab.locator('.account-button').click();
  await secondTab.getByRole('button', { name: /^Parent/ }).click();
  await menuItem(secondTab, 'My Children').waitFor();
  await menuItem(secondTab, 'SF2 Attendance Report').waitFor({ state: 'detached' });

  const token = await secondTab.evaluate(() => sessionStorage.getItem('nimbra.auth.session.token'));
  // Read in one tab and found from the other, the token is shown to be within reach of
  // readableTraces. Only that gives weight to its absence after the sign-out.
  expect(await readableTraces(page)).toContain(token);
  await menuItem(page, 'Students').click();
  // Records must exist before the sign-out, or the empty list expected below would prove nothing.
  expect(await keptRecords(page)).not.toEqual([]);
  await school.signOut(page);
  // Only the first tab signs out, and the second has to follow without a click of its own.
  await secondTab.getByRole('button', { name: 'Sign in securely' }).waitFor();
  for (const tab of [page, secondTab]) {
    const traces = await readableTraces(tab);
    for (const ofAdviser of [token, 'Reyes', 'adviser@']) expect(traces).not.toContain(ofAdviser);
    expect(traces).not.toMatch(learnerNumber);
    // The end of the session is noted until the server has heard of it.
    await expect.poll(() => keptRecords(tab)).toEqual([]);
  }

  await school.giveCredentials(page, 'nurse');
  await menuItem(page, 'Medicines').waitFor();
  // The nurse begins at the start page and in the current year. Neither the adviser's last page
  // nor the chosen 2025-2026 may carry over.
  expect(new URL(page.url()).pathname).toBe('/');
  expect(await schoolYear(page)).toBe('2026-2027 - Current');
});

test('a sign-out without a server is final, and the server hears of it later', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'adviser', '/students');
  const secondTab = await device.newPage();
  await secondTab.goto('/students');
  await menuItem(secondTab, 'Students').waitFor();
  const token = await page.evaluate(() => sessionStorage.getItem('nimbra.auth.session.token'));

  const isAuth = /\/auth\/(logout|revoked-tokens)$/;
  // Aborting both requests looks to the page like a server that can't be reached, while everything
  // else goes on working.
  await device.route(isAuth, (route) => route.abort());
  await school.signOut(page);
  await secondTab.getByRole('button', { name: 'Sign in securely' }).waitFor();
  await page.reload();
  await page.getByRole('button', { name: 'Sign in securely' }).waitFor();
  expect(await readableTraces(page)).not.toContain(token);

  const told: unknown[] = [];
  // Playwright asks the newest matching route first. This one takes over revoked-tokens at once,
  // though the aborting route is still in place, so no attempt can slip through between the two.
  await device.route('**/auth/revoked-tokens', (route) => {
    told.push(route.request().postDataJSON());
    return route.fulfill({ json: { data: null } });
  });
  // Only then: the device may try again at any moment.
  await device.unroute(isAuth);
  await school.giveCredentials(page, 'nurse');
  await menuItem(page, 'Medicines').waitFor();
  expect(new URL(page.url()).pathname).toBe('/');
  // Moves the page's timers ahead by a minute, so that a retry waiting for its time comes due
  // without the test waiting as long.
  await device.clock.fastForward(60_000);
  // The server is told a SHA-256 digest in hex, not the token itself. It is computed here
  // independently of the page for comparison.
  const digest = createHash('sha256').update(String(token)).digest('hex');
  // Other requests may have been collected too, as long as one carries exactly this digest.
  await expect.poll(() => told).toContainEqual({ digests: [digest] });
});

test('a mark made in one tab while the other signs out waits for its adviser, and arrives once', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  const secondTab = await device.newPage();
  await secondTab.goto('/attendance');
  // Buttons inside an inert part of the page are left out, since a user couldn't press them.
  const absent = secondTab.locator('[id^="learner-"] [data-mark="absent"]:not([inert] *)').first();
  await absent.waitFor();

  await page.locator('.account-button').click();
  const leave = page.getByRole('button', { name: 'Sign out' });
  // Both buttons are on the page before the race begins, so neither click loses time looking for
  // its element. The mark is dispatched as a bare event, which also skips Playwright's checks
  // before a real click.
  await leave.waitFor();
  // A hand that takes its time would find the page gone.
  await Promise.all([absent.dispatchEvent('click'), leave.click()]);
  for (const tab of [page, secondTab]) await tab.getByRole('button', { name: 'Sign in securely' }).waitFor();

  await school.giveCredentials(secondTab, 'adviser');
  // Takes in every mark that the adviser recorded on this day, so the tests before this one must
  // not leave any. A list of exactly one then shows that the mark arrived and wasn't sent twice.
  const marks = () =>
    school.db.all(`SELECT status FROM attendance_marks JOIN users ON users.id = recorded_by
      WHERE date = '2026-10-06' AND username = 'adviser'`);
  await expect.poll(marks).toEqual([{ status: 'absent' }]);
});

test('printed records close with the session, whichever tab opened them and however it ends', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  const openPaper = async (tab: Page) => {
    await tab.goto('/attendance');
    // The wait for the popup starts before the click, since a window that opens at once would
    // otherwise be missed.
    const opening = tab.waitForEvent('popup');
    await tab.getByRole('button', { name: 'Official print / PDF' }).click();
    const paper = await opening;
    await paper.getByText('SUBJECT-BASED DAILY ATTENDANCE').waitFor();
    return paper;
  };
  // Hands back an unfinished poll. The caller has to add the matcher and await it, as papers may
  // close a little after the session ends.
  const isClosed = (papers: Page[]) => expect.poll(() => papers.map((paper) => paper.isClosed()));
  await school.signIn(page, 'adviser');
  const secondTab = await device.newPage();
  const papers = [await openPaper(page), await openPaper(secondTab)];
  await school.signOut(page);
  // The sign-out happens in the first tab, yet the paper that the second tab opened must close
  // too.
  await isClosed(papers).toEqual([true, true]);

  await school.giveCredentials(page, 'adviser');
  await page.locator('#main-content').waitFor();
  const paper = await openPaper(page);
  // Ends the session on the server alone. The browser still holds its token and learns of the end
  // only from a later request.
  school.db.run('DELETE FROM tokens');
  // The page may also find out by itself.
  const signIn = page.getByRole('button', { name: 'Sign in securely' });
  await page.getByRole('button', { name: 'Refresh' }).or(signIn).click();
  await signIn.waitFor();
  await isClosed([paper]).toEqual([true]);
});

test('nobody reads what a counselor has half written, until she is back', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  const text = 'She cries at night';
  const open = async (tab: Page) => {
    await menuItem(tab, 'Anecdotal Records').click();
    await tab.getByRole('button', { name: 'Add record' }).click();
    await tab.getByLabel('Factual narrative').waitFor();
    // The form looks for what was left in it.
    await tab.waitForTimeout(500);
  };
  const offer = (tab: Page) => tab.getByText('You have unfinished text here');
  await school.signIn(page, 'guidance');
  await open(page);
  await page.getByLabel('Factual narrative').fill(text);
  // The text must have been stored before the test goes on, because the page is closed further
  // down without saving the form.
  await expect.poll(() => keptTexts(page)).toHaveLength(1);

  const secondTab = await device.newPage();
  await secondTab.goto('/');
  await open(secondTab);
  // The first tab is still open and writing, so its text is not offered to a second one.
  expect(await offer(secondTab).count()).toBe(0);
  await page.close();
  await secondTab.reload();
  const key = school.db.get<{ text_key: string }>("SELECT text_key FROM users WHERE username = 'guidance'");
  // While the counselor is signed in, her text key can be read in the browser. The sign-out has to
  // remove it, though the text itself stays for her return.
  expect(await readableTraces(secondTab)).toContain(key?.text_key);
  await school.signOut(secondTab);
  expect(await readableTraces(secondTab)).not.toContain(key?.text_key);

  await school.signIn(secondTab, 'principal');
  await open(secondTab);
  expect(await offer(secondTab).count()).toBe(0);
  // Something may still be kept under another account, but the sentence must not be legible in it.
  expect(JSON.stringify(await keptTexts(secondTab))).not.toContain(text);
  await secondTab.reload();
  await school.signOut(secondTab);

  await school.signIn(secondTab, 'guidance');
  await open(secondTab);
  await goOnWithText(secondTab);
  expect(await secondTab.getByLabel('Factual narrative').inputValue()).toBe(text);
});

const asksToSignIn = (tab: Page) => tab.getByRole('button', { name: 'Sign in securely' }).waitFor();
const isOpenFor = (tab: Page, name: string) => tab.locator('.account-button').getByText(name).waitFor();

test('a check-in that its learner has left behind doesn’t go on as that of the classmate who signs in next', async () => {
  // The position lies within the school boundary, so a check-in that did go on would not be
  // stopped by the distance.
  const device = await school.newDevice({
    permissions: ['geolocation'],
    geolocation: { latitude: 14.2719, longitude: 121.4155, accuracy: 12 },
  });
  // A phone that takes long to find its position.
  await device.addInitScript(() => {
    // Bound to its object, because the browser refuses this method when it is called detached.
    const find = navigator.geolocation.getCurrentPosition.bind(navigator.geolocation);
    // Instead of searching, it stores the page's call under window.find. The position is delivered
    // only when the test runs that function, here after the next account has signed in.
    navigator.geolocation.getCurrentPosition = (...call) =>
      Object.assign(window, { find: () => find(...call) });
  });
  const page = await device.newPage();
  await school.signIn(page, 'learner');
  await page.getByRole('button', { name: 'Verify school location' }).click();
  await page.keyboard.press('Escape');
  await school.signOut(page);
  await page.getByText('Your last action may be saved only in part, or not at all.').waitFor();

  await school.giveCredentials(page, 'beadle');
  await isOpenFor(page, 'Ocampo');
  await page.evaluate(() => (window as { find?: () => void }).find?.());
  // That nothing arrives can't be polled for, as the first look would already succeed. The pause
  // gives a late check-in time to reach the database.
  await page.waitForTimeout(1_500);
  // Asks for both accounts, since the late check-in could be recorded under the one who left or
  // the one who came.
  const checkedIn = `SELECT status FROM attendance_marks JOIN users ON users.id = recorded_by
    WHERE date = '2026-10-06' AND username IN ('learner', 'beadle')`;
  expect(school.db.all(checkedIn)).toEqual([]);
});

/** As the browser does with a tab that it has put aside to save memory: what the page held in mind is gone. */
async function putAside(tab: Page) {
  // Leaving for a blank page ends the running page but keeps the tab with its history and session
  // storage. The function handed back returns to it, and until then the tab can't hear of anything
  // that happens in the others.
  await tab.goto('about:blank');
  return async () => void (await tab.goBack());
}

test('an adviser hasn’t signed out when the nurse signs in: each finds only the own things', async () => {
  // Earlier tests have left marks and events behind, and the comparison with once below needs a
  // school without them.
  school.db.run('DELETE FROM attendance_marks');
  school.db.run('DELETE FROM audit_events');
  const device = await school.newDevice();
  const [nurse, page, aside] = [await device.newPage(), await device.newPage(), await device.newPage()];
  await nurse.goto('/login');
  await school.signIn(page, 'adviser', '/attendance');
  await aside.goto('/');
  const text = 'He sleeps in the first period';
  const write = async () => {
    await menuItem(aside, 'Anecdotal Records').click();
    await aside.getByRole('button', { name: 'Add record' }).click();
    await aside.getByLabel('Factual narrative').waitFor();
  };
  await write();
  await aside.getByLabel('Factual narrative').fill(text);
  await expect.poll(() => keptTexts(aside)).toHaveLength(1);
  const wake = await putAside(aside);

  const marks = '**/attendance/daily*';
  // Only the saving of marks fails. Reading the day's list passes on to the network as usual.
  await device.route(marks, (route) =>
    route.request().method() === 'PUT' ? route.abort() : route.fallback(),
  );
  const absent = page.getByRole('row').getByRole('button', { name: 'A · Absent' }).first();
  const tried = page.waitForEvent('requestfailed');
  await absent.click();
  // The first attempt has failed by now, so the mark waits in the page. The route is lifted before
  // the nurse signs in, which gives it a way out.
  await tried;
  const token = await page.evaluate(() => sessionStorage.getItem('nimbra.auth.session.token'));
  await device.unroute(marks);

  await school.giveCredentials(nurse, 'nurse');
  await isOpenFor(nurse, 'Gatchalian');
  await asksToSignIn(page);
  await page.getByText('Your session has ended: another account has signed in on this device.').waitFor();
  // The mark belongs to a session that is just ending and must still be recorded, one time and for
  // the adviser.
  await expect.poll(() => recordedIn(school)).toEqual(once);
  // This tab slept through the change of accounts and has to find out on waking that its session
  // is over.
  await wake();
  await asksToSignIn(aside);
  for (const tab of [nurse, page, aside]) {
    const traces = await readableTraces(tab);
    for (const ofAdviser of [token, text, 'Reyes']) expect(traces).not.toContain(ofAdviser);
  }
  // A tab opened later joins the session that is valid now, the nurse's.
  const fresh = await device.newPage();
  await fresh.goto('/');
  await isOpenFor(fresh, 'Gatchalian');

  await school.giveCredentials(aside, 'adviser');
  await isOpenFor(aside, 'Reyes');
  // The same rule the other way round: the adviser's sign-in ends both tabs of the nurse.
  for (const tab of [nurse, fresh]) await asksToSignIn(tab);
  await write();
  await goOnWithText(aside);
  // The text outlived the nurse's session unseen and is offered again to the account that wrote
  // it.
  expect(await aside.getByLabel('Factual narrative').inputValue()).toBe(text);
});

test('a mark that waits in a tab put aside leaves when the tab wakes, though the nurse has signed in', async () => {
  school.db.run('DELETE FROM attendance_marks');
  school.db.run('DELETE FROM audit_events');
  const device = await school.newDevice();
  const [nurse, page] = [await device.newPage(), await device.newPage()];
  await nurse.goto('/login');
  await school.signIn(page, 'adviser', '/attendance');
  const absent = page.getByRole('row').getByRole('button', { name: 'A · Absent' }).first();
  await absent.waitFor();
  await device.setOffline(true);
  await absent.click();
  await connectionIs(page, 'Offline · 1 pending');
  // The mark has to outlast the page here, for the tab is put aside while it is still pending.
  const wake = await putAside(page);
  await device.setOffline(false);
  await school.giveCredentials(nurse, 'nurse');
  await isOpenFor(nurse, 'Gatchalian');
  expect(recordedIn(school)).toEqual(nothing);
  await wake();
  await asksToSignIn(page);
  // Read once, without polling: by the time the tab asks for a sign-in, the mark must already have
  // arrived.
  expect(recordedIn(school)).toEqual(once);
});

test('of two who sign in at the same moment one stays, whose other tabs go on after one more sign-in', async () => {
  const device = await school.newDevice();
  const users = ['nurse', 'librarian'];
  const tabs = await Promise.all([...users, 'later'].map(() => device.newPage()));
  // All three stand at the form before anyone signs in, so none starts out with a session.
  for (const tab of tabs) await tab.goto('/login');
  const [first, second, later] = tabs as [Page, Page, Page];
  await Promise.all([school.giveCredentials(first, 'nurse'), school.giveCredentials(second, 'librarian')]);
  // Resolves with whichever tab is told first that it lost. The other tab's wait runs into its
  // timeout, which Promise.any ignores, and only if neither is told does the test fail here.
  const ended = await Promise.any(
    [first, second].map(async (tab) => {
      await tab.getByText('another account has signed in').waitFor();
      return tab;
    }),
  );
  const [stays, username] = ended === first ? [second, 'librarian'] : [first, 'nurse'];
  await stays.locator('.account-button').waitFor();
  const token = () => stays.evaluate(() => sessionStorage.getItem('nimbra.auth.session.token'));
  const own = await token();
  await school.giveCredentials(later, username);
  await later.locator('.account-button').waitFor();
  await stays.reload();
  await stays.locator('.account-button').waitFor();
  // A further sign-in of the same account leaves this tab's session alone, and the reload goes on
  // with the same token instead of a new one.
  expect(await token()).toBe(own);
});

const isOfPhone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };

// The last value says whether the offline copies outlive the closed window. They stay on the phone
// and go on the computer.
test.each([
  ['a computer', {}, false],
  ['a phone', isOfPhone, true],
])(
  'an adviser closes the window on %s without signing out, while a mark waits',
  async (_what, kind, stays) => {
    school.db.run('DELETE FROM attendance_marks');
    school.db.run('DELETE FROM audit_events');
    const device = await school.newDevice(kind);
    const copies = async (tab: Page) =>
      (await keptRecords(tab)).filter((key) => String(key).startsWith('school-records-offline')).length;
    const [other, page] = [await device.newPage(), await device.newPage()];
    await school.signIn(other, 'adviser');
    // Leaves behind a tab that has already seen a sign-out. Its reload below must not clear away
    // what the working tab has stored since.
    await school.signOut(other);
    await school.signIn(page, 'adviser', '/attendance');
    const absent = page.locator('[id^="learner-"] [data-mark="absent"]:not([inert] *)').first();
    await absent.waitFor();
    await expect.poll(() => copies(page)).toBeGreaterThan(1);
    // This tab was left for good, and the other one is still at work.
    await other.reload();
    await asksToSignIn(other);
    // Gives the reloaded tab time to delete something. Polling would be content with the first
    // look, before any deletion.
    await other.waitForTimeout(1_000);
    expect(await copies(page)).toBeGreaterThan(1);

    const marks = '**/attendance/daily*';
    await device.route(marks, (route) =>
      route.request().method() === 'PUT' ? route.abort() : route.fallback(),
    );
    const tried = page.waitForEvent('requestfailed');
    await absent.click();
    await tried;
    // Closed with the mark unsent and no sign-out, so only what the browser has stored can bring
    // it back.
    await page.close();
    await device.unroute(marks);

    const next = await device.newPage();
    await next.goto('/');
    await asksToSignIn(next);
    if (stays) {
      await next.waitForTimeout(1_000);
      expect(await copies(next)).toBeGreaterThan(1);
    } else await expect.poll(() => copies(next)).toBe(0);
    await school.giveCredentials(next, 'adviser');
    // In both cases the mark is recorded once after the next sign-in, even on the computer, where
    // the copies of the records are gone.
    await expect.poll(() => recordedIn(school)).toEqual(once);
  },
);
