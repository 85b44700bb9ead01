/*
 * Drives the data-quality page in a browser against a school that is opened before a test and
 * closed after it. Both tests go from a queue to its first finding with openFinding, act in the
 * dialog that this opens, and look at the queue again to see whether the change arrived. The
 * first, as principal, mends source records in three queues in turn; the second, as registrar,
 * saves a text through disturbed replies. The heading that openFinding returns ties a later dialog
 * to the finding it came from.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';
import { badWeather } from './support/weather.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

const queue = (page: Page, title: string) =>
  page.getByRole('button').filter({ hasText: title }).filter({ hasText: 'Open review queue' });

/** Opens the first finding of a queue in its editor, and answers whom or what it is about. */
async function openFinding(page: Page, title: string, action: string): Promise<string> {
  await queue(page, title).click();
  const finding = page.getByRole('dialog', { name: title }).getByRole('article').first();
  // Read before the click, since the editor may take the place of this dialog and its heading.
  const entity = await finding.getByRole('heading').innerText();
  await finding.getByRole('button', { name: action }).click();
  return entity;
}

test('the office mends an open class, an overlooked learner and a missing measurement where it finds them', async () => {
  const page = await (await school.newDevice()).newPage();
  await school.signIn(page, 'principal', '/data-quality');

  await openFinding(page, 'Class without a teacher', 'Correct teacher load');
  const load = page.getByRole('dialog', { name: /Technology and Livelihood Education 9/ });
  const teachers = load.getByLabel('Teacher');
  await load.waitFor();
  // Most have a class at that time, which the server says.
  for (let place = 1; await load.isVisible(); place += 1) {
    // Places count from 1, so the option at index 0 is never chosen. If the teachers at 1 and 2
    // are refused, the third round takes index 3; the loop ends once a save has closed the dialog.
    await teachers.selectOption({ index: place });
    // The wait begins before the click, or a quick reply would be missed.
    const answered = page.waitForResponse((reply) => reply.request().method() === 'PUT');
    await load.getByRole('button', { name: 'Save and recheck' }).click();
    // A round ends with what its reply shows on the page. The loop's isVisible doesn't wait:
    // without this, it could find the dialog still open after a good save and go on to another
    // teacher.
    if ((await answered).ok()) await load.waitFor({ state: 'detached' });
    else await load.getByText('already teaches').waitFor();
  }
  await queue(page, 'Class without a teacher').waitFor({ state: 'detached' });

  const learner = await openFinding(page, 'Learner without a mark', 'Correct attendance');
  const day = page.getByRole('dialog', { name: learner });
  await day
    .getByRole('row', { name: /Filipino 8/ })
    .getByRole('button', { name: 'Present' })
    .click();
  await day.waitFor({ state: 'detached' });
  // One record is left, so this queue stays, unlike that of the classes. Its new count also shows
  // that the list was renewed before it is opened.
  await queue(page, 'Learner without a mark').getByText('1 source record ·').waitFor();
  await queue(page, 'Learner without a mark').click();
  const left = page.getByRole('dialog', { name: 'Learner without a mark' });
  // count() answers at once: in a dialog still empty, 0 would prove nothing.
  await left.getByRole('article').first().waitFor();
  expect(await left.getByRole('heading', { name: learner }).count()).toBe(0);
  await left.getByRole('button', { name: 'Close', exact: true }).click();

  const unmeasured = 'Missing Term 1 health measurement';
  const countOf = async () => Number(await queue(page, unmeasured).getByRole('strong').first().innerText());
  const before = await countOf();
  await openFinding(page, unmeasured, 'Add Term 1 health measurement');
  const measurement = page.getByRole('dialog', { name: 'Add measurement' });
  expect(await measurement.getByLabel('Measurement date').inputValue()).toBe('2026-09-13');
  await measurement.getByLabel('Height (cm)').fill('150');
  await measurement.getByLabel('Weight (kg)').fill('42');
  await measurement.getByRole('button', { name: 'Save measurement' }).click();
  await measurement.waitFor({ state: 'detached' });
  // The count may fall some time after the dialog has closed, so it is read again and again: with
  // 12 before, it has to become 11.
  await expect.poll(countOf).toBe(before - 1);
});

test('a recommendation survives a lost reply, and the next reader of the finding sees it', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'registrar', '/data-quality');
  const family = await openFinding(page, 'Family can’t be reached', 'Complete family record');
  const dialog = page.getByRole('dialog', { name: family });
  const text = dialog.getByLabel('Recommended correction');
  await text.fill('Ask the barangay.');
  const weather = await badWeather(device, { order: ['lost', 'failing', 'fine'] });
  const save = dialog.getByRole('button', { name: 'Save recommendation' });
  const saved = dialog.getByText('Recommendation saved.');
  // Three presses at most, as many as the weather has entries; a confirmation ends them sooner.
  for (let press = 0; press < 3 && !(await saved.isVisible()); press += 1) {
    await save.click();
    await dialog.getByRole('alert').or(saved).waitFor();
  }
  await weather.clear();
  expect(await text.inputValue()).toBe('Ask the barangay.');
  await text.fill('Ask the barangay, then visit.');
  await save.click();
  await saved.waitFor();
  await dialog.getByRole('button', { name: 'Close', exact: true }).click();
  await queue(page, 'Family can’t be reached').click();
  await page.getByRole('dialog').getByText('Ask the barangay, then visit.').waitFor();
});
