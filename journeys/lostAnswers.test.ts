/*
 * Presses buttons in a real browser while answers from the school are held back, then compares
 * what the page says with what the school has stored. The disturbance starts once the page has
 * loaded, just before the decisive press, and the failure message is awaited before the outcome is
 * judged. One school serves the whole file, so whatever a test changes is still there for the
 * tests after it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { isTold, openPayments, press, rowOf } from './support/payments.ts';
import { openSchool, type School } from './support/school.ts';
import { badWeather, cutLine } from './support/weather.ts';

/** The school has done what was pressed, and the answer never came. */

let school: School;

beforeAll(async () => {
  school = await openSchool();
});

afterAll(() => school.close());

test('whoever closes the form reads that it may have been saved, and finds it on the page', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'principal', '/attendance/calendar');
  await press(page, 'Add event');
  const form = page.getByRole('dialog', { name: 'Add event' });
  await form.getByLabel('Start date').fill('2026-10-09');
  await form.getByLabel('Title').fill('Typhoon');
  // Set up after the form is filled, so that opening the page and the form goes undisturbed and
  // Save is the press that meets it.
  const weather = await badWeather(device, { order: ['lost'] });
  await form.getByRole('button', { name: 'Save' }).click();
  await form.getByText('Unable to reach the Nimbra service.').waitFor();
  await weather.clear();
  await page.keyboard.press('Escape');
  await page.getByText('may have been saved all the same').waitFor();
  await press(page, 'Close');
  // Save was pressed a single time, so this button can exist only if that first press was stored.
  await page.getByRole('button', { name: 'Edit Typhoon' }).waitFor();
});

test('an amount stands on the page as it was saved, and goes back to what it was', async () => {
  // Any payment of this kind will do, but its amount must be 250 pesos, because the first `open`
  // below looks for ₱250.00. The learner's number feeds the search, the title finds the row and
  // the name completes the label of the edit button.
  const payment = school.db.get<{ id: number; name: string; lrn: string; title: string }>(
    `SELECT p.id, l.list_name AS name, l.lrn, c.title FROM payments p JOIN learners l ON l.id = p.learner_id
     JOIN payment_categories c ON c.id = p.category_id
     WHERE p.custody = 'teacher_held' AND p.section_id = 12`,
  );
  if (!payment) throw new Error('The school has no cash that a teacher holds.');
  // Amounts are stored in hundredths: 15000 in the table reads as 150 here and can be compared
  // with the number typed into the form.
  const recorded = () =>
    school.db.get('SELECT amount / 100 AS amount FROM payments WHERE id = ?', [payment.id]);
  const page = await openPayments(school, 'adviser');
  const form = page.getByRole('dialog', { name: 'Edit amount received' });
  // Waiting for the amount makes this a check as well as a way in: the edit button is pressed only
  // after the register has shown that figure.
  const open = async (amount: string) => {
    await rowOf(page, payment.title).getByRole('button').first().click();
    await page.getByLabel('Search payment register').fill(payment.lrn);
    await page.getByRole('dialog').getByText(amount).first().waitFor();
    await press(page, `Edit payment received for ${payment.name}`);
  };
  // Returns right after the press, because the caller decides whether a failure or a success
  // message has to follow.
  const save = async (amount: string) => {
    await form.getByLabel('Amount received').fill(amount);
    await form.getByRole('button', { name: 'Save payment' }).click();
  };
  // The page reports a failure, yet the table must hold the new amount: after `saveInVain('150')`
  // it reads 150. The weather is made anew for each call and cleared before returning, so that the
  // next step works undisturbed.
  const saveInVain = async (amount: string) => {
    const weather = await badWeather(page.context(), { order: ['lost'] });
    await save(amount);
    await isTold(page, 'Payment update failed');
    await weather.clear();
    expect(recorded()).toEqual({ amount: Number(amount) });
  };
  await open('₱250.00');
  await saveInVain('150');
  await page.keyboard.press('Escape');
  await page.getByText('may have been saved all the same').waitFor();
  await press(page, 'Close');
  await open('₱150.00');
  // The form has to start from the stored 150, not from the 250 that the page showed before the
  // lost answer.
  await expect.poll(() => form.getByLabel('Amount received').inputValue()).toBe('150');
  await saveInVain('200');
  // The form was opened at 150 and the school now holds 200. Saving 150 therefore equals the
  // form's first value but still is a change; a form that compared it with that first value alone
  // would send nothing, and 200 would remain.
  await save('150');
  await isTold(page, 'Payment updated');
  expect(recorded()).toEqual({ amount: 150 });
});

// A row gives the title, the account, the address, the button to press and the answer in its
// dialog. The button has to be one that disappears when its action is done, since the test counts
// those that are left.
test.each([
  [
    'the class record',
    'teacher',
    '/class-record?section_id=12&term=2',
    'Show partial grades',
    'Show to families',
  ],
  [
    'the class program',
    'principal',
    '/class-program?view=class&section=12',
    /^Remove .* schedule$/,
    'Archive',
  ],
  ['the list of accounts', 'superadmin', '/settings/accounts?q=guidance', /^Deactivate /, 'Deactivate'],
  ['the list of items', 'librarian', '/inventory/items?q=Basketball', 'Deactivate', 'Deactivate'],
])(
  '%s shows what was done without an answer once the line is back',
  async (_what, who, address, name, answer) => {
    const device = await school.newDevice();
    const page = await device.newPage();
    await school.signIn(page, who, address);
    // A locator is looked up afresh at each use, so the same variable counts the buttons before,
    // during and after the cut.
    const buttons = page.getByRole('button', { name });
    await buttons.first().waitFor();
    const before = await buttons.count();
    const line = await cutLine(device);
    await buttons.first().press('Enter');
    await page.getByRole('dialog').getByRole('button', { name: answer, exact: true }).click();
    await page.getByText('Unable to reach the Nimbra service.').first().waitFor();
    await line.isTried();
    // Neither a failure nor the device's old copy takes the place of what is shown.
    expect(await buttons.count()).toBe(before);
    expect(await page.getByText('Working offline').count()).toBe(0);
    await line.mend();
    // Moves the page's own timers ten seconds on without waiting for them, so that a retry set for
    // that span comes due at once.
    await device.clock.fastForward(10_000);
    // Nothing is pressed again: with five buttons at the start, four must be left once the page
    // has read the new state.
    await expect.poll(() => buttons.count()).toBe(before - 1);
  },
);

test('a remittance that was approved without an answer says so behind the message', async () => {
  // The adviser's remittance is submitted first, so that the treasurer has at least this one to
  // approve.
  const adviser = await openPayments(school, 'adviser');
  await press(adviser, 'Prepare remittance');
  await press(adviser, 'Submit remittance');
  await isTold(adviser, 'Remittance submitted to GPTA treasurer');
  const treasurer = await openPayments(school, 'treasurer');
  const approve = treasurer.getByRole('button', { name: 'Approve', exact: true });
  await approve.first().waitFor();
  const before = await approve.count();
  const weather = await badWeather(treasurer.context(), { order: ['lost'] });
  await approve.first().click();
  await treasurer.getByText('It may have been done all the same. Look at the page first.').waitFor();
  // Checked before the weather is cleared: the list must already be one shorter while the message
  // is still the latest word on the press.
  await expect.poll(() => approve.count()).toBe(before - 1);
  await weather.clear();
});
