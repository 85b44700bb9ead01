/*
 * Replaces the client's files on disk while tabs are open, and checks that those tabs recover and
 * lose nothing. The school serves a temporary copy of the built client, and `publishRelease`
 * renames the scripts and styles in it. The releases build on one another, since both tests use
 * the same folder.
 */
import { cpSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { menuItem, openSchool, type School } from './support/school.ts';
import { recordedIn } from './support/takeAttendance.ts';

const folder = mkdtempSync(join(tmpdir(), 'client-'));
const assets = join(folder, 'assets');
const host = 'records.school';
let school: School;

beforeAll(async () => {
  cpSync(process.env.CLIENT_FOLDER ?? 'dist', folder, {
    recursive: true,
    filter: (path) => !/face-models|scrabble|docs$/.test(path),
  });
  // By a name of the school's own network, without encryption: no service worker, and no store for what is typed.
  school = await openSchool({
    clientFolder: folder,
    browserArgs: [`--host-resolver-rules=MAP ${host} 127.0.0.1`],
  });
});

// The school is closed before its folder is deleted, because it serves the client from there.
afterAll(async () => {
  await school.close();
  rmSync(folder, { recursive: true });
});

/** Puts a client in place whose files all have new names, as if every one had changed. */
function publishRelease(mark: string): void {
  const names = readdirSync(assets).filter((name) => /\.(js|css)$/.test(name));
  // Puts the mark before the ending: `main.js` becomes `main-b.js`, and with the next release
  // `main-b-c.js`.
  const newName = (name: string) => name.replace(/(\.\w+)$/, `${mark}$1`);
  const known = new Set(names);
  // Replaces whole file names, and only those found in the folder, so other text that looks like a
  // script name stays as it is.
  const renamed = (text: string) =>
    text.replace(/[\w.-]+\.(?:js|css)\b/g, (name) => (known.has(name) ? newName(name) : name));
  // Contents are rewritten under the old names first, and the files are renamed afterwards. In the
  // other order these paths would no longer exist.
  for (const path of [join(folder, 'index.html'), ...names.map((name) => join(assets, name))])
    writeFileSync(path, renamed(readFileSync(path, 'utf8')));
  for (const name of names) renameSync(join(assets, name), join(assets, newName(name)));
}

async function openTab() {
  const device = await school.newDevice({ baseURL: school.address.replace(/\/\/[^:]+/, `//${host}`) });
  const page = await device.newPage();
  return { device, page };
}

const showsPage = (page: Page, title: string) =>
  page.getByRole('heading', { level: 1, name: title }).waitFor();

test('a tab that stays open over several releases loads each by itself, and loses no mark that it alone has', async () => {
  const { device, page } = await openTab();
  await school.signIn(page, 'adviser', '/sections');
  // Makes sure that the browser really treats this address as insecure; the test depends on it.
  expect(await page.evaluate(() => window.isSecureContext)).toBe(false);
  await showsPage(page, 'Sections');
  publishRelease('-b');
  await menuItem(page, 'Daily Attendance').click();
  const absent = page.locator('[id^="learner-"] [data-mark="absent"]:not([inert] *)').first();
  await absent.waitFor();

  // With the PUT stopped, the mark exists in this tab alone when the next release arrives.
  await device.route('**/attendance/daily*', (route) =>
    route.request().method() === 'PUT' ? route.abort() : route.fallback(),
  );
  await absent.click();
  publishRelease('-c');
  await menuItem(page, 'Teachers').click();
  await page.locator('#main-content').waitFor({ state: 'detached' });
  // Lifted only after the old page content has gone, so the mark cannot have slipped through
  // before that.
  await device.unroute('**/attendance/daily*');
  await showsPage(page, 'Teachers');
  expect(recordedIn(school).marks).toEqual(['absent']);
});

test('what is asked for after a release is there at the second press', async () => {
  const { page } = await openTab();
  await page.goto('/login');
  const guide = page.getByText('View account guide');
  await guide.waitFor();
  publishRelease('-d');
  // Begins to listen before the press, so that the load cannot be missed; it is awaited after the
  // clock runs again.
  const loaded = page.waitForEvent('load');
  // The message goes with the page, a second after the press: time stands still until it is read.
  await page.clock.pauseAt('2026-10-06T10:00:00+08:00');
  await guide.click();
  await page.getByText('A part of this page could not be loaded.').waitFor();
  await page.clock.resume();
  await loaded;
  await guide.click();
  await page.getByText('F = Father, M = Mother, G = Guardian').waitFor();
});
