/*
 * Drives a browser against a school server over lines that lose replies, close early, answer with
 * foreign pages or drop out. Most tests mark one learner absent and then compare what the school
 * recorded with `once` or `nothing`, so both a lost mark and a double one fail. Each test gets a
 * fresh school through the shared `school` variable, which the helpers read when they are called.
 */
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { menuItem, openSchool, type School } from './support/school.ts';
import { connectionIs, markOneAbsent, nothing, once, recordedIn } from './support/takeAttendance.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

// The last test puts another school into the variable, and then this closes that one.
afterEach(() => school.close());

const recorded = (date?: string) => recordedIn(school, date);

test('a write whose reply got lost is sent again and counts once', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  const replies: number[] = [];
  await page.route('**/attendance/daily*', async (route) => {
    if (route.request().method() !== 'PUT') return route.continue();
    // The server handles the PUT in full here, before the page hears of it. Aborting afterwards
    // loses only the reply, not the write.
    const response = await route.fetch();
    replies.push(response.status());
    // The status was pushed just before, so a length of 1 means the first PUT: it breaks off, and
    // the second gets its real reply.
    return replies.length === 1 ? route.abort('connectionreset') : route.fulfill({ response });
  });

  await markOneAbsent(page);
  await expect.poll(() => replies).toEqual([200, 200]);
  await connectionIs(page, 'Online · Synchronized');
  expect(recorded()).toEqual(once);
});

test('a page that is closed right after a mark still delivers it', async () => {
  const device = await school.newDevice({ serviceWorkers: 'allow' });
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  await menuItem(page, 'Daily Attendance').click();
  const mark = page.getByRole('row').getByRole('button', { name: 'A · Absent' }).first();
  await mark.waitFor();
  let questions = 0;
  // A page that asks before it closes would wait for an answer, so the dialog is accepted, and
  // counted to show that none came.
  page.on('dialog', (dialog) => {
    questions += 1;
    void dialog.accept();
  });
  // Listening starts before the close, because `close` with `runBeforeUnload` returns without
  // waiting for the page to be gone.
  const closed = page.waitForEvent('close');
  await mark.click();
  await page.close({ runBeforeUnload: true });
  await closed;
  expect(questions).toBe(0);
  // Polled, since the mark may reach the school only after the page has closed.
  await expect.poll(recorded).toEqual(once);
});

test('what a hotspot answers in place of the school signs nobody out and saves nothing', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  await menuItem(page, 'Daily Attendance').click();
  const marks = page.getByRole('row').getByRole('button', { name: 'A · Absent' });
  await marks.first().waitFor();

  const replies = [200, 401, 403, 404, 500];
  const answered = new Set<number>();
  await device.route('**/api/**', (route) => {
    // The set's size is the index of the next status: 0 gives 200, 1 gives 401, up to 4 for 500.
    // From then on 5 % 5 stays at 0, so further tries get 200 with the foreign page.
    const status = replies[answered.size % replies.length] ?? 200;
    answered.add(status);
    return route.fulfill({ status, contentType: 'text/html', body: '<h1>Free Wi-Fi</h1>' });
  });
  await marks.first().click();
  await connectionIs(page, 'Online · 1 pending');
  // It tries again at once when the device finds a network.
  const tryAgain = () => page.evaluate(() => void dispatchEvent(new Event('online')));
  // Each poll sets off another try and then reads how many statuses were given, until all five had
  // their turn.
  await expect.poll(() => tryAgain().then(() => answered.size)).toBe(replies.length);
  await connectionIs(page, 'Online · 1 pending');
  expect(recorded()).toEqual(nothing);

  // Nobody clicks again: the mark that was pending must go out by itself.
  await device.unroute('**/api/**');
  await connectionIs(page, 'Online · Synchronized');
  expect(recorded()).toEqual(once);
});

test('a release on a weak line leaves the client that is on the device', async () => {
  // `school` is about to be overwritten, and `afterEach` closes only the one it holds then.
  await school.close();
  const folder = mkdtempSync(join(tmpdir(), 'client-'));
  cpSync('dist', folder, { recursive: true });
  school = await openSchool({ clientFolder: folder });
  const device = await school.newDevice({ serviceWorkers: 'allow' });
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  await school.prepareForOffline(page);

  // The next release has a script and a worker of new names, and none of its scripts gets through.
  const start = join(folder, 'index.html');
  writeFileSync(start, readFileSync(start, 'utf8').replace(/index-[\w-]+\.js/, 'index-next.js'));
  const worker = join(folder, 'nimbra-tavrel-sw.js');
  writeFileSync(worker, readFileSync(worker, 'utf8').replaceAll(/index-[\w-]+\.js/g, 'index-next.js'));
  await device.route('**/assets/index-next.js', (route) => route.abort());
  await page.reload();
  await menuItem(page, 'Daily Attendance').waitFor();

  // Without a network the start page and its scripts can come only from what the device kept.
  await device.setOffline(true);
  await page.reload();
  await menuItem(page, 'Daily Attendance').waitFor();
  await device.setOffline(false);

  // Matches the bare start page alone, so other requests still get through. `unroute` needs this
  // same function to find the route again.
  const startPage = ({ pathname }: URL) => pathname === '/';
  // The web server in front of the school's answers, though that one is away.
  await device.route(startPage, (route) => route.fulfill({ status: 502 }));
  await page.goto('/');
  await menuItem(page, 'Daily Attendance').waitFor();
  await device.unroute(startPage);

  // A start page that doesn't come is no reason to wait for it.
  await device.route(startPage, () => undefined);
  // The handler never answers, so a client that waited for the network would keep `goto` hanging
  // until it times out.
  await page.goto('/', { waitUntil: 'commit' });
  await menuItem(page, 'Daily Attendance').waitFor();
  rmSync(folder, { recursive: true });
});
