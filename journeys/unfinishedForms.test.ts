/*
 * Text typed into a form has to outlast whatever ends its page, be offered again to the same
 * person in the same form only, and reach the school once. One test runs for two kinds of form
 * through every ending, then through a save whose answer is lost; the table of forms says how to
 * open each, and how to count what was stored. Another test follows the Back button through
 * dialogs. All share one school, so what one stores is there for the next.
 */
import type { BrowserContext, Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { goOnWithText, keptTexts } from './support/keptTexts.ts';
import { menuItem, openSchool, type School } from './support/school.ts';
import { badWeather } from './support/weather.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool({ now: '2026-10-06T18:00:00+08:00' });
});

afterAll(() => school.close());

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const offer = (page: Page) => page.getByRole('dialog').getByText('You have unfinished text here');

/** Types it, and lets the device keep it: a crash may take the very press that it hits, and so may a reload. */
async function type(field: Locator, text: string): Promise<void> {
  // Read before typing, for the wait below ends when the kept texts differ from these. Typing what
  // is already kept would change nothing and wait in vain.
  const before = await keptTexts(field.page());
  await field.fill(text);
  await expect.poll(() => keptTexts(field.page())).not.toEqual(before);
}

/** A form that has opened looks for what was left in it. */
async function offersNothing(page: Page): Promise<void> {
  // There is nothing to wait for when no offer comes, so the form gets half a second in which one
  // could still appear.
  await page.waitForTimeout(500);
  expect(await offer(page).count()).toBe(0);
}

/** By how each of them ends, the person sits before an open page again, or before the sign-in. */
const endings = {
  // Going to the crash page fails by design, so the error is dropped. The page is left closed, and
  // the caller has to open another.
  async crash(page: Page) {
    await page.goto('chrome://crash').catch(() => undefined);
    await page.close();
  },
  reload: async (page: Page) => void (await page.reload()),
  async 'ended session'(page: Page) {
    // Ends every session of the school, not just this one. The page notices when the `online`
    // event makes it turn to the server.
    school.db.run('DELETE FROM tokens');
    await page.evaluate(() => dispatchEvent(new Event('online')));
    await page.getByRole('button', { name: 'Sign in securely' }).waitFor();
  },
  async 'sign-out in another tab'(page: Page, device: BrowserContext) {
    // A second tab of the same device shares its session. The first tab is not touched and has to
    // find out by itself.
    const other = await device.newPage();
    await other.goto('/');
    await school.signOut(other);
    await page.getByRole('button', { name: 'Sign in securely' }).waitFor();
    await other.close();
  },
};

/** As the teacher, who has to sign in again in a tab that knows nothing of the one before. */
async function enter(page: Page, address: string): Promise<void> {
  await page.goto(address);
  const signIn = page.getByRole('button', { name: 'Sign in securely' });
  // Either may come, depending on how the last page ended. `isVisible` answers at once, so one of
  // them must stand there before it is asked.
  await signIn.or(page.locator('#main-content')).first().waitFor();
  if (await signIn.isVisible()) await school.giveCredentials(page, 'teacher');
  await page.locator('#main-content').waitFor();
}

async function openReport(page: Page, number: string): Promise<void> {
  await page.getByRole('button', { name: `View ${number}` }).click();
  await press(page, 'Edit');
  await page.getByLabel('Factual narrative').waitFor();
}

/**
 * The teacher's load with the lowest id, so that each call leads to the same class record.
 */
const load = () =>
  school.db.get<{ id: number }>(
    `SELECT l.id FROM teaching_loads l JOIN users u ON u.teacher_id = l.teacher_id
     WHERE u.username = 'teacher' ORDER BY l.id`,
  )?.id ?? 0;

const forms = [
  {
    what: 'a guidance record',
    address: () => '/anecdotal',
    open: (page: Page) => openReport(page, 'AR-2026-0005'),
    openOther: (page: Page) => openReport(page, 'AR-2026-0006'),
    field: 'Factual narrative',
    save: 'Save and notify',
    sendsByItself: false,
    // Counts rows with exactly this text: 0 means it never arrived, 2 that it was stored twice.
    stored: (text: string) =>
      school.db.all('SELECT id FROM anecdotal_records WHERE narrative_description = ?', [text]).length,
  },
  {
    what: 'an assessment',
    address: () => `/class-record?load=${load()}&period=2`,
    open: (page: Page) => press(page, 'Add item'),
    async openOther(page: Page) {
      await page.getByLabel('Term', { exact: true }).selectOption('Term 3');
      // Until the address has changed, the button could still open the form of the term before.
      await expect.poll(() => page.url()).toContain('period=3');
      await press(page, 'Add item');
    },
    field: 'Title',
    save: 'Add item',
    sendsByItself: true,
    stored: (text: string) => school.db.all('SELECT id FROM grade_items WHERE title = ?', [text]).length,
  },
];

test.each(forms)('what was typed into $what is there after all that can end its page', async (form) => {
  const device = await school.newDevice();
  let page = await device.newPage();
  await school.signIn(page, 'teacher', form.address());
  await form.open(page);
  // A function, because `page` is replaced whenever an ending closes it, and a locator stays with
  // the page it was made from.
  const field = () => page.getByRole('dialog').getByLabel(form.field);
  let text = 'They pushed each other';
  await type(field(), text);

  for (const [name, end] of Object.entries(endings)) {
    await end(page, device);
    if (page.isClosed()) page = await device.newPage();
    if (name === 'sign-out in another tab') {
      // Somebody else has the same rights and the same form.
      await school.signIn(page, 'principal', '/anecdotal');
      await openReport(page, 'AR-2026-0005');
      await offersNothing(page);
      await press(page, 'Cancel');
      await school.signOut(page);
    }
    await enter(page, form.address());
    await form.open(page);
    await offer(page).waitFor();
    await goOnWithText(page);
    await expect.poll(() => field().inputValue()).toBe(text);
    // The text grows with each round, from "They pushed each other (crash)" to "They pushed each
    // other (crash) (reload)" and so on. An older text that came back would therefore be noticed,
    // and `type` has a change to wait for.
    text += ` (${name})`;
    await type(field(), text);
  }

  await page.reload();
  // The text of the last round is still kept, but it belongs to another record or term and must
  // not be offered here.
  await form.openOther(page);
  await offersNothing(page);
  await press(page, 'Cancel');

  // The school has it, but its answer is lost, and then the page.
  await enter(page, form.address());
  await form.open(page);
  await goOnWithText(page);
  // With a single event in the order, every write meets it: the server carries it out and the page
  // gets a broken connection. Reads pass as usual.
  const weather = await badWeather(device, { order: ['lost'] });
  // Looked up within the dialog, since the button that opens the assessment form has the same name
  // as the one that saves it.
  await page.getByRole('dialog').getByRole('button', { name: form.save }).click();
  // The page can't tell that the save succeeded, so the database is asked.
  await expect.poll(() => form.stored(text)).toBe(1);
  // Closed before the weather clears, so this page never gets an answer to its save.
  await page.close();
  await weather.clear();
  page = await device.newPage();
  await enter(page, form.address());
  await form.open(page);
  // An assessment that is sent by itself has nothing left to offer. The guidance record offers its
  // text again; it is changed and saved by hand, and the count at the end is for the new text.
  if (form.sendsByItself) {
    await offersNothing(page);
  } else {
    await goOnWithText(page);
    text = 'They pushed each other at the sink.';
    await field().fill(text);
    await press(page, form.save);
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  }
  expect(form.stored(text)).toBe(1);
});

test('Back closes the newest dialog, and the page with the form stays', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'registrar', '/notifications');
  await menuItem(page, 'Family Directory & Tree').click();
  const family = page.getByRole('button', { name: /^Open family tree for/ }).first();
  const dialogs = page.getByRole('dialog');
  await family.click();
  await dialogs.waitFor();
  // An open dialog takes one step back for itself, so the directory behind it stays.
  await page.goBack();
  await expect.poll(() => dialogs.count()).toBe(0);
  await family.click();
  await press(page, 'Close dialog');
  await expect.poll(() => dialogs.count()).toBe(0);

  await menuItem(page, 'Sections').click();
  await press(page, 'Add Section');
  const name = dialogs.getByRole('textbox').first();
  await name.fill('Narra');
  const question = page.getByRole('dialog', { name: 'Close without saving?' });
  // The first step back asks about the unsaved name, the second closes only that question.
  // `history.back()` returns at once, without waiting for a page to load.
  await page.evaluate(() => history.back());
  await question.waitFor();
  await page.evaluate(() => history.back());
  await question.waitFor({ state: 'detached' });
  // The form is still the same one, with its text, and the address has not moved.
  expect(await name.inputValue()).toBe('Narra');
  expect(new URL(page.url()).pathname).toBe('/sections');
  await device.close();
});
