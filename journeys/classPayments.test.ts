/*
 * Plays the treasurer, adviser and parent through charging, paying and approving contributions,
 * each on a device of their own. The first test follows one package from its creation to a receipt
 * that a stranger can check by its QR code. The others repeat a submission whose answer was lost
 * along with the page, and require one stored row at the end. They rely on the browser context
 * outliving its page: a new page in the same context finds what the old one kept on the device.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { goOnWithText, keptTexts } from './support/keptTexts.ts';
import { isTold, openPayments, press, rowOf } from './support/payments.ts';
import { codeInPicture } from './support/qrCode.ts';
import { openSchool, type School } from './support/school.ts';
import { badWeather } from './support/weather.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

/** Opens a contribution and looks for the text in its details. */
async function detailsSay(page: Page, item: string, text: string): Promise<void> {
  // The details are closed again at the end because callers go on with the page underneath, often
  // to open the next contribution.
  await rowOf(page, item).getByRole('button', { name: 'View payment details' }).click();
  const details = page.getByRole('dialog', { name: item });
  await details.getByText(text).first().waitFor();
  await details.getByRole('button', { name: 'Close', exact: true }).click();
}

test('a family pays a package with a photo of its receipt', async () => {
  const treasurer = await openPayments(school, 'treasurer');
  await press(treasurer, 'Create payment');
  await treasurer.getByRole('tab', { name: 'Contribution package' }).click();
  await treasurer.getByLabel('Package title').fill('Homeroom');
  await treasurer.getByLabel('Type', { exact: true }).selectOption('HRPTA (Classroom) Payment');
  const items = [
    ['Classroom fund', '100'],
    ['Art materials', '50.5'],
  ] as const;
  // The amounts are typed as text, and 100 and 50.5 must come back as ₱100.00, ₱50.50 and together
  // ₱150.50.
  for (const [index, [name, amount]] of items.entries()) {
    await treasurer.getByLabel('Contribution name').nth(index).fill(name);
    await treasurer.getByRole('spinbutton', { name: 'Amount' }).nth(index).fill(amount);
  }
  await treasurer.getByRole('checkbox', { name: 'Sampaguita' }).check();
  await press(treasurer, 'Create package and notify');
  await isTold(treasurer, 'Contribution package created');

  const phone = await openPayments(school, 'parent', true);
  await detailsSay(phone, 'Classroom fund', 'Your official contribution balance ₱100.00');
  await detailsSay(phone, 'Art materials', 'Your official contribution balance ₱50.50');
  await press(phone, 'New receipt claim');
  const choice = phone.getByLabel('1 · Contribution or package');
  await choice.selectOption('Package · Homeroom · ₱150.50 nominal');
  await phone.getByRole('button', { name: 'Dela Cruz, Juan Carlos' }).click();
  // The suggestion splits the package over its two contributions, and the total entered proves
  // that both were filled in: 100.00 + 50.50 = 150.50.
  await press(phone, 'Use suggested breakdown');
  await phone.getByText('Total entered: ₱150.50').waitFor();
  await phone.getByLabel('Printed receipt number').fill('OR-4711');
  // A screenshot of the page stands for the photo. It is a real JPEG, so the preview waited for
  // next can be drawn from it.
  await phone.getByLabel('Photo of printed receipt: choose an image').setInputFiles({
    name: 'receipt.jpg',
    mimeType: 'image/jpeg',
    buffer: await phone.screenshot({ type: 'jpeg' }),
  });
  await phone.getByRole('img', { name: 'Photo of printed receipt' }).waitFor();
  await press(phone, 'Submit receipt');
  await isTold(phone, 'Receipt submitted for review');

  const adviser = await (await school.newDevice()).newPage();
  await school.signIn(adviser, 'adviser', '/notifications');
  await adviser.getByText('Receipt to review').click();
  // The wait for the popup starts before the click and is awaited after it. Begun later, it could
  // miss a window that opens at once.
  const photo = adviser.waitForEvent('popup');
  await press(adviser, 'Inspect uploaded receipt');
  await (await photo).waitForURL(/^blob:/);
  await press(adviser, 'Approve');
  await isTold(adviser, 'Receipt verified');
  await rowOf(adviser, 'Art materials').getByRole('button', { name: 'View payment details' }).click();
  await adviser.getByLabel('Search payment register').fill('Dela Cruz, Juan');
  // One row must show both ₱50.50 as paid and ₱0.00 after it, so the approved claim has reached
  // the single contribution and not just the package.
  await adviser.getByRole('row', { name: /Dela Cruz, Juan.* paid ₱50\.50 ₱0\.00/ }).waitFor();

  await phone.goto('/notifications');
  await phone.getByText('Your receipt was accepted').click();
  // The notification opens the receipt in a dialog, which would cover the register needed next.
  await phone.getByRole('dialog').getByRole('button', { name: 'Close', exact: true }).first().click();
  await rowOf(phone, 'OR-4711').filter({ hasText: 'verified' }).waitFor();
  await detailsSay(phone, 'Classroom fund', 'Your official contribution balance ₱0.00');
  await rowOf(phone, 'OR-4711').getByRole('button', { name: 'View rich receipt details' }).click();
  const code = await phone.getByRole('img', { name: /^QR code/ }).screenshot({ type: 'jpeg' });
  // The address is read out of the picture itself, so the test follows what a camera would find in
  // the code, not a link on the page.
  const address = await codeInPicture(phone.context(), code, 1);
  // A new device has nobody signed in. The page behind the code must open all the same, with the
  // sum but without the learner's name.
  const stranger = await (await school.newDevice()).newPage();
  await stranger.goto(address ?? '');
  await stranger.getByText('Nimbra verified collection').waitFor();
  const receipt = await stranger.locator('main').innerText();
  expect(receipt).toContain('₱150.50');
  expect(receipt).not.toMatch(/Dela Cruz|Juan/);
});

/** The school has got what the button sends; its answer is lost, and then the page. */
async function loseAnswerAndPage(page: Page, button: string): Promise<void> {
  // The order matters: the bad weather begins before the button is pressed, and the message shows
  // that the page has given up waiting for the answer.
  const weather = await badWeather(page.context(), { order: ['lost'] });
  await press(page, button);
  await page.getByText('Unable to reach the Nimbra service').waitFor();
  // Chromium's crash address ends the renderer at once, so the page gets no chance to tidy up or
  // save anything on its way out. The navigation itself fails by design, hence the swallowed
  // rejection.
  await page.goto('chrome://crash').catch(() => undefined);
  await page.close();
  // The connection recovers only after the page is gone, so the old page cannot send its request
  // again by itself.
  await weather.clear();
}

test('a contribution is charged once, though the page that created it ended before the answer', async () => {
  const former = await openPayments(school, 'treasurer');
  await press(former, 'Create payment');
  await former.getByRole('dialog').getByLabel('Title').fill('Electric fan');
  await former.getByLabel('Amount per learner').fill('10');
  await former.getByRole('checkbox', { name: 'Sampaguita' }).check();
  await loseAnswerAndPage(former, 'Create and notify');

  // The page is new but the context is the old one, and with it the storage of the device. A new
  // device would have nothing to go on with.
  const page = await former.context().newPage();
  await school.signIn(page, 'treasurer', '/payments');
  await press(page, 'Create payment');
  // No field is filled in here: title, amount and section must all come from what the first page
  // kept.
  await goOnWithText(page);
  await press(page, 'Create and notify');
  await isTold(page, 'Payment notice created');
  // The school had already taken the first request, so a second category with this title would
  // charge the class twice.
  expect(school.db.all("SELECT amount FROM payment_categories WHERE title = 'Electric fan'")).toHaveLength(1);
});

test('cash is recorded once, though the page that sent it ended before the answer', async () => {
  const former = await openPayments(school, 'adviser');
  // The page is a parameter because the dialog is opened once on the page that ends and once on
  // its successor.
  const openCash = (page: Page) =>
    rowOf(page, 'School ID and lanyard').getByRole('button', { name: 'Collect payment' }).click();
  await openCash(former);
  await former.getByRole('combobox', { name: 'Learner' }).fill('Dela Cruz, Juan');
  await former.keyboard.press('Enter');
  await former.getByLabel('Amount received').fill('43.21');
  await loseAnswerAndPage(former, 'Record cash received');

  const page = await former.context().newPage();
  await school.signIn(page, 'adviser', '/payments');
  // Until the list is read anew, the device shows the one from before the payment.
  await rowOf(page, 'School ID and lanyard').filter({ hasText: '₱11,563.21' }).waitFor();
  await openCash(page);
  await goOnWithText(page);
  await press(page, 'Record cash received');
  await page.getByText('₱43.21 is on record already').waitFor();
  // Amounts are stored in centavos, so ₱43.21 is looked up as 4321.
  expect(school.db.all('SELECT id FROM payments WHERE amount = 4321')).toHaveLength(1);
});

test('a receipt that a phone closed its page over is gone on with, and claimed once', async () => {
  // The variable is reassigned when the page is replaced, and addPhoto reads it at each call, so
  // the helper works on whichever page is current. The context is held separately because it is
  // needed after its first page has closed.
  let phone = await openPayments(school, 'parent', true);
  const device = phone.context();
  const claims = () => school.db.all('SELECT external_receipt_number, total FROM payment_claims');
  const addPhoto = async () => {
    await phone.getByLabel('Photo of printed receipt: choose an image').setInputFiles({
      name: 'receipt.jpg',
      mimeType: 'image/jpeg',
      buffer: await phone.screenshot({ type: 'jpeg' }),
    });
    await phone.getByRole('img', { name: 'Photo of printed receipt' }).waitFor();
  };

  await press(phone, 'New receipt claim');
  await phone
    .getByLabel('1 · Contribution or package')
    .selectOption({ label: 'School ID and lanyard · ₱120.00 / student' });
  await phone.getByRole('button', { name: 'Dela Cruz, Juan Carlos' }).click();
  await press(phone, 'Use suggested breakdown');
  // Keeping the text takes a moment after typing. The poll compares with this earlier state and
  // lets the reload happen only once the kept text has changed; otherwise the receipt number could
  // be lost.
  const before = await keptTexts(phone);
  await phone.getByLabel('Printed receipt number').fill('OR-77');
  await expect.poll(() => keptTexts(phone)).not.toEqual(before);

  await phone.reload();
  await press(phone, 'New receipt claim');
  await goOnWithText(phone);
  // The total and the receipt number come back after the reload without being typed again.
  await phone.getByText('Total entered: ₱120.00').waitFor();
  expect(await phone.getByLabel('Printed receipt number').inputValue()).toBe('OR-77');
  await addPhoto();
  await loseAnswerAndPage(phone, 'Submit receipt');

  phone = await device.newPage();
  await school.signIn(phone, 'parent', '/payments');
  await press(phone, 'New receipt claim');
  await goOnWithText(phone);
  // The second submission gets its photo chosen anew, while the rest of the claim comes from the
  // kept text.
  await addPhoto();
  await press(phone, 'Submit receipt');
  await phone.getByText('Your first try was saved after all').waitFor();
  // Two submissions leave one claim, under the number typed before the reload. The total is in
  // centavos: ₱120.00 is 12,000.
  expect(claims()).toEqual([{ external_receipt_number: 'OR-77', total: 12_000 }]);
});
