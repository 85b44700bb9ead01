/*
 * Library staff and an adviser hand out books here, each test in a school of its own. The first
 * follows three copies from the form to the printed slips, from the code on a slip back to the
 * record, and on to the report. The second goes through a loan and its return by key presses, so
 * where the focus stands after each step decides what the next key does.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { tabTo } from './support/keyboard.ts';
import { picturesOfPdf } from './support/pdfPictures.ts';
import { codeInPicture } from './support/qrCode.ts';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

const title = 'Everyday Statistics';

/** Gives a copy to the learner at this place of the class list. */
async function assign(page: Page, learner: number, copy: string): Promise<void> {
  await page.getByRole('button', { name: 'Assign textbook' }).click();
  const form = page.getByRole('dialog', { name: 'Assign textbook to learner' });
  await form.getByLabel('Section').selectOption({ label: 'Grade 7 — Sampaguita' });
  // Counted from zero: 1 takes the second option of the list.
  await form.getByLabel('Learner').selectOption({ index: learner });
  // The option is found by a part of its text and chosen by its value, because choosing by label
  // would need the whole label.
  const book = form.getByLabel('Book title').locator('option').filter({ hasText: title });
  await form.getByLabel('Book title').selectOption(await book.getAttribute('value'));
  await form.getByLabel('Book number').fill(copy);
  await form.getByLabel('Teacher issuing').selectOption({ index: 1 });
  await form.getByRole('button', { name: 'Assign and notify' }).click();
  // The next call opens the same dialog, so this one has to be gone first.
  await form.waitFor({ state: 'detached' });
}

test('three learners get a textbook: their slips lead back to the record, and School Form 3 names them', async () => {
  const adviser = await (await school.newDevice()).newPage();
  await school.signIn(adviser, 'adviser', '/library/assignments');
  await assign(adviser, 1, 'ST-1');

  const laptop = await school.newDevice();
  const page = await laptop.newPage();
  await school.signIn(page, 'librarian', '/library/assignments');
  await assign(page, 2, 'ST-2');
  await assign(page, 3, 'ST-3');
  const row = (copy: string) => page.getByRole('row').filter({ hasText: `No. ${copy}` });
  // Only the copy that the adviser assigned is approved here; the librarian's own two are ticked
  // without this step.
  await row('ST-1').getByRole('button', { name: 'Approve assignment' }).click();
  await row('ST-1').getByText('Approved').waitFor();

  for (const copy of ['ST-1', 'ST-2', 'ST-3']) await row(copy).getByRole('checkbox').check();
  // The wait begins before the click, so the download can't start unnoticed.
  const [file] = await Promise.all([
    page.waitForEvent('download', { timeout: 120_000 }),
    page.getByRole('button', { name: 'Download selected assignments in one PDF' }).click(),
  ]);
  const slips = picturesOfPdf(await readFile(await file.path()));
  expect(slips).toHaveLength(3);

  // The newest comes first, as in the list.
  const address = await codeInPicture(laptop, slips[0] as Buffer, 1 / 4);
  await page.goto(address ?? '');
  const record = page.getByRole('dialog', { name: title });
  // ST-3 was assigned last, so it has to be the record behind the first slip.
  await record.getByText('ST-3').waitFor();

  await page.goto('/reports/sf3');
  await page.getByLabel('Section').selectOption({ label: 'Grade 7 — Sampaguita' });
  await page.getByLabel('Term').selectOption('Term 2');
  await page
    .getByRole('columnheader', { name: `— ${title}` })
    .first()
    .waitFor();
  // The school's day, 2026-10-06, written month first: one cell for each of the three copies.
  expect(await page.getByRole('cell', { name: '10/06/26' }).count()).toBe(3);
});

test('a librarian lends a book and takes it back with the keyboard alone', async () => {
  // With a position and the permission given beforehand, a page that asks where the device is gets
  // its answer without a prompt.
  const atSchool = { latitude: 14.2719, longitude: 121.4155, accuracy: 12 };
  const device = await school.newDevice({ permissions: ['geolocation'], geolocation: atSchool });
  const page = await device.newPage();
  const { keyboard } = page;
  await school.signIn(page, 'librarian', '/library/borrowing');
  const loan = page.getByRole('row').filter({ hasText: 'No. B-77' });

  await page.getByRole('button', { name: 'Release book' }).press('Enter');
  const learners = page.getByRole('dialog').getByLabel('Learner').locator('option');
  await tabTo(page, '[role="dialog"] select');
  await keyboard.type('Grade 7');
  // Keys typed into a select choose among the options it has at that moment, so the learners must
  // be there before a name is typed. Options of a closed list don't count as visible, hence
  // `attached`.
  await learners.nth(1).waitFor({ state: 'attached' });
  // One Tab for each field: the order of these texts is the order of the fields in the dialog.
  for (const typed of ['Abella', 'A Field Guide', 'B-77']) {
    await keyboard.press('Tab');
    await keyboard.type(typed);
  }
  await keyboard.press('Enter');
  await loan.getByText('Borrowed').waitFor();

  await page.getByRole('button', { name: 'Skip to the list' }).press('Enter');
  await tabTo(page, 'tr .button');
  await keyboard.press('Enter');
  // Until the dialog itself has the focus, Shift+Tab would start from the table behind it.
  await page.locator('[role="dialog"]:focus').waitFor();
  await keyboard.press('Shift+Tab');
  await keyboard.press('Enter');
  await loan.getByText('Returned').waitFor();
  // The button that was pressed is gone with the loan; one goes on beside it.
  await loan.locator(':focus').waitFor();
});
