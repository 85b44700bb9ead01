/*
 * Signs in to the built client as a teacher and times presses in the class record, in a form and
 * on the attendance page, all in one browser page. The steps build on each other: each timing
 * types into whatever the click before it has focused. Three of the names are shared with
 * `dataGrid.ts` and have to stay the same in both.
 */
import { answerPrompts } from '../answerPrompts.ts';
import type { School } from './school.ts';
import { openBrowser, slowDown, untilShown } from './timing.ts';

/** Presses and keys of a class of 60 learners with 30 assessments. */
export async function pressesInClient({ address, password, load, db }: School): Promise<Map<string, number>> {
  const browser = await openBrowser();
  try {
    const device = await browser.newContext({
      baseURL: address,
      viewport: { width: 1366, height: 768 },
      timezoneId: 'Asia/Manila',
    });
    // The browser's clock starts at the same moment as the `now` of the bench school, so both
    // agree on the day.
    await device.clock.install({ time: '2026-10-06T09:05:00+08:00' });
    // This has to come before the first page is opened, because the answers are stored by a script
    // that runs as a page loads.
    await answerPrompts(device, db);
    const page = await device.newPage();
    await page.goto('/login');
    await page.getByLabel('Username or email address').fill('teacher');
    await page.getByLabel('Password', { exact: true }).fill(password);
    await page.getByRole('button', { name: 'Sign in securely' }).click();
    await page.locator('#main-content').waitFor();

    const times = new Map<string, number>();
    await page.goto(`/class-record?load=${load.id}&period=2`);
    const scores = page.locator('[role="row"][data-learner] .score-cell');
    await scores.nth(3).click();
    // Signing in and loading the record are over by now and stay at full speed.
    await slowDown(page);
    times.set(
      'a digit in the class record',
      await untilShown(page, 9, (attempt) => page.keyboard.press(attempt % 2 ? 'Backspace' : '7')),
    );
    times.set('Enter, to the next learner', await untilShown(page, 7, () => page.keyboard.press('Enter')));
    // The field is found by its placeholder or its label; where both match, `first()` picks one.
    const search = page
      .getByPlaceholder('Search learner or LRN')
      .or(page.getByLabel('Search learner or LRN'));
    await search.first().click();
    times.set(
      "a letter in the class record's search",
      await untilShown(page, 7, (attempt) => page.keyboard.press(attempt % 2 ? 'Backspace' : 'a')),
    );
    await page.getByRole('button', { name: 'Add item' }).click();
    await page.getByRole('dialog').getByLabel('Title').click();
    times.set(
      'a letter in a form',
      await untilShown(page, 7, (attempt) => page.keyboard.press(attempt % 2 ? 'Backspace' : 'a')),
    );

    await page.goto(`/attendance?section_id=${load.section_id}&date=2026-10-05`);
    const marks = page.locator('button[data-mark="late"]');
    await marks.first().waitFor();
    // Seven tries go to the buttons 0, 1, 2, 3, 0, 1, 2, so three of them are pressed twice.
    times.set('one mark', await untilShown(page, 7, (attempt) => marks.nth(attempt % 4).click()));
    await search.first().click();
    times.set(
      "a letter in the roster's search",
      await untilShown(page, 7, (attempt) => page.keyboard.press(attempt % 2 ? 'Backspace' : 'a')),
    );
    return times;
  } finally {
    await browser.close();
  }
}
