import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { codeInPicture } from './support/qrCode.ts';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

async function openPayments(username: string, isPhone = false): Promise<Page> {
  const device = await school.newDevice(
    isPhone ? { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, hasTouch: true } : {},
  );
  const page = await device.newPage();
  await school.signIn(page, username, '/payments');
  return page;
}

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const rowOf = (page: Page, text: string) => page.locator('tbody tr').filter({ hasText: text }).first();

/** What the page says at the end of a write. */
async function isTold(page: Page, title: string): Promise<void> {
  const message = page.getByRole('dialog', { name: title, exact: true });
  await message.getByRole('button', { name: 'Okay' }).click();
  await message.waitFor({ state: 'detached' });
}

/** Opens a contribution and looks for the text in its details. */
async function detailsSay(page: Page, item: string, text: string): Promise<void> {
  await rowOf(page, item).getByRole('button', { name: 'View payment details' }).click();
  const details = page.getByRole('dialog', { name: item });
  await details.getByText(text).first().waitFor();
  await details.getByRole('button', { name: 'Close', exact: true }).click();
}

test('a family pays a package with a photo of its receipt', async () => {
  const treasurer = await openPayments('treasurer');
  await press(treasurer, 'Create payment');
  await treasurer.getByRole('tab', { name: 'Contribution package' }).click();
  await treasurer.getByLabel('Package title').fill('Homeroom');
  await treasurer.getByLabel('Type', { exact: true }).selectOption('HRPTA (Classroom) Payment');
  const items = [
    ['Classroom fund', '100'],
    ['Art materials', '50.5'],
  ] as const;
  for (const [index, [name, amount]] of items.entries()) {
    await treasurer.getByLabel('Contribution name').nth(index).fill(name);
    await treasurer.getByRole('spinbutton', { name: 'Amount' }).nth(index).fill(amount);
  }
  await treasurer.getByRole('checkbox', { name: 'Sampaguita' }).check();
  await press(treasurer, 'Create package and notify');
  await isTold(treasurer, 'Contribution package created');

  const phone = await openPayments('parent', true);
  await detailsSay(phone, 'Classroom fund', 'Your official contribution balance ₱100.00');
  await detailsSay(phone, 'Art materials', 'Your official contribution balance ₱50.50');
  await press(phone, 'New receipt claim');
  const choice = phone.getByLabel('1 · Contribution or package');
  await choice.selectOption('Package · Homeroom · ₱150.50 nominal');
  await phone.getByRole('button', { name: 'Dela Cruz, Juan Carlos' }).click();
  await press(phone, 'Use suggested breakdown');
  await phone.getByText('Total entered: ₱150.50').waitFor();
  await phone.getByLabel('Printed receipt number').fill('OR-4711');
  await phone.getByLabel('Photo of printed receipt: choose an image').setInputFiles({
    name: 'receipt.jpg',
    mimeType: 'image/jpeg',
    buffer: await phone.screenshot({ type: 'jpeg' }),
  });
  await phone.getByRole('img', { name: 'Photo of printed receipt' }).waitFor();
  await press(phone, 'Submit receipt');
  await isTold(phone, 'Receipt submitted for review');

  const adviser = await openPayments('adviser');
  await rowOf(adviser, 'OR-4711').getByRole('button', { name: 'View rich receipt details' }).click();
  const photo = adviser.waitForEvent('popup');
  await press(adviser, 'Inspect uploaded receipt');
  await (await photo).waitForURL(/^blob:/);
  await press(adviser, 'Approve');
  await isTold(adviser, 'Receipt verified');
  await rowOf(adviser, 'Art materials').getByRole('button', { name: 'View payment details' }).click();
  await adviser.getByLabel('Search payment register').fill('Dela Cruz, Juan');
  await adviser.getByRole('row', { name: /Dela Cruz, Juan.* paid ₱50\.50 ₱0\.00/ }).waitFor();

  await press(phone, 'Refresh payments');
  await rowOf(phone, 'OR-4711').filter({ hasText: 'verified' }).waitFor();
  await detailsSay(phone, 'Classroom fund', 'Your official contribution balance ₱0.00');
  await rowOf(phone, 'OR-4711').getByRole('button', { name: 'View rich receipt details' }).click();
  const code = await phone.getByRole('img', { name: /^QR code/ }).screenshot({ type: 'jpeg' });
  const address = await codeInPicture(phone.context(), code, 1);
  const stranger = await (await school.newDevice()).newPage();
  await stranger.goto(address ?? '');
  await stranger.getByText('Nimbra verified collection').waitFor();
  const receipt = await stranger.locator('main').innerText();
  expect(receipt).toContain('₱150.50');
  expect(receipt).not.toMatch(/Dela Cruz|Juan/);
});

test('cash of five families is recorded once, however the connection breaks, and reaches the treasurer', async () => {
  // Nobody has paid yet.
  school.db.run('DELETE FROM payments');
  const learners = school.db.all<{ lrn: string }>(
    `SELECT lrn FROM learners JOIN enrollments e ON e.learner_id = learners.id AND e.is_active = 1
     WHERE e.section_id = 12 AND learners.id IN (SELECT learner_id FROM family_links) ORDER BY lrn LIMIT 5`,
  );
  const teacher = await openPayments('teacher');
  await press(teacher, 'Record cash allocation');
  const choice = teacher.getByLabel('1 · Contribution or package');
  await choice.selectOption('PTA contribution · ₱250.00 / family');
  for (const { lrn } of learners) {
    await teacher.getByLabel('Search name or LRN').fill(lrn);
    await teacher.getByRole('button', { name: lrn }).click();
  }
  await teacher.getByText('across 5 verified family unit(s)').waitFor();
  await press(teacher, 'Use suggested breakdown');
  await teacher.getByText('Total entered: ₱1,250.00').waitFor();

  // The fourth payment arrives, but not its reply.
  let sent = 0;
  const writes = '**/payments/*/collections?*';
  await teacher.route(writes, async (route) => {
    sent++;
    if (sent <= 3) return route.continue();
    await route.fetch();
    await route.abort('connectionreset');
  });
  await press(teacher, 'Record cash allocations');
  await teacher.getByRole('alert').getByText('3 of 5 payments are recorded.').waitFor();
  await teacher.unroute(writes);
  await press(teacher, 'Record cash allocations');
  await isTold(teacher, 'Cash allocations recorded with the teacher');
  const payments = school.db.all<{ amount: number; learner_id: number }>(
    'SELECT amount, learner_id FROM payments',
  );
  expect(payments.map(({ amount }) => amount)).toEqual([250_00, 250_00, 250_00, 250_00, 250_00]);
  expect(new Set(payments.map(({ learner_id }) => learner_id)).size).toBe(5);

  await teacher.getByText('₱1,250.00 is currently held by you').waitFor();
  await press(teacher, 'Prepare remittance');
  await teacher.getByText('Total to remit: ₱1,250.00').waitFor();
  await press(teacher, 'Submit remittance');
  await isTold(teacher, 'Remittance submitted to GPTA treasurer');
  await rowOf(teacher, 'REM-').filter({ hasText: 'With treasurer for approval' }).waitFor();

  const treasurer = await openPayments('treasurer');
  await rowOf(treasurer, 'REM-').getByRole('button', { name: 'Approve' }).click();
  await isTold(treasurer, 'Remittance approved');
  await press(teacher, 'Refresh payments');
  await rowOf(teacher, 'REM-').filter({ hasText: 'Officially paid · treasurer held' }).waitFor();
});
