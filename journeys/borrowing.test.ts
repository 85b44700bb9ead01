/*
 * Follows one borrowed item between a learner's phone and a librarian's desk, checking the stock
 * in the database after each step. The learner's position is set by hand to a place inside or
 * outside the school's bounds, and decides whether a request can be made. Requests, approvals and
 * returns alternate between the two pages, and the learner's page has to be refreshed to see what
 * the desk did. The second test moves the clock overnight while a form is open.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

const gate = { latitude: 14.2719, longitude: 121.4155, accuracy: 12 };
/**
 * Lies 0.0071 degrees of latitude north of the gate, which is roughly 790 metres, far more than
 * the accuracy of 12 metres could explain.
 */
const market = { latitude: 14.279, longitude: 121.4155, accuracy: 12 };

/**
 * Asks the database anew at each call, so the same function gives the number before and after a
 * step.
 */
const stock = () =>
  school.db.get<{ available_qty: number }>(
    "SELECT available_qty FROM inventory_items WHERE name = 'Multimeter'",
  )?.available_qty ?? 0;

/** Every outcome is told above the page. */
async function read(page: Page, title: string): Promise<string> {
  const message = page.getByRole('dialog', { name: title });
  const text = await message.innerText();
  await message.getByRole('button', { name: 'Okay' }).click();
  return text;
}

/** The slip as it would come out of the printer now. */
async function slipOf(page: Page): Promise<string> {
  // The popup is awaited before the click that opens it, or it could be missed.
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Print slip' }).click();
  const slip = await opened;
  // Near the text of the signatures the slip is filled in; reading the body earlier could give a
  // half-drawn page.
  await slip.getByText('Acknowledgment and signatures').waitFor();
  const text = await slip.locator('body').innerText();
  await slip.close();
  return text;
}

test('a learner borrows at school only, and stock, history and slip follow the item until it is back', async () => {
  const before = stock();
  const phone = await school.newDevice({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    permissions: ['geolocation'],
    geolocation: market,
  });
  const learner = await phone.newPage();
  const notNow = learner.getByRole('button', { name: 'Not now' });
  // The offer can turn up at any time, so it is dismissed by a handler that Playwright runs when
  // it is about to act, not at a fixed step.
  await learner.addLocatorHandler(notNow, () => notNow.tap());
  await school.signIn(learner, 'learner', '/inventory/transactions');
  const borrow = learner.getByRole('button', { name: 'Borrow an item' });
  await learner.getByText('This device is outside the school geofence.').waitFor();
  expect(await borrow.isDisabled()).toBe(true);

  // A new position alone isn't relied on: the page is asked to look again. The tap on `borrow`
  // then waits until the button is enabled.
  await phone.setGeolocation(gate);
  await learner.getByRole('button', { name: 'Retry location' }).tap();
  await borrow.tap();
  const item = learner.getByLabel('Select item');
  // The field gets the very text that the list offers, since the label holds more than the item's
  // name.
  const label = await learner.locator('datalist option[value^="Multimeter"]').first().getAttribute('value');
  await item.fill(label ?? '');
  await learner.getByLabel('Purpose').fill('Measuring a circuit');
  const submit = learner.getByRole('button', { name: 'Submit borrowing request' });
  // The form was opened at the gate, but sending counts from where the phone is at that moment.
  // After the refusal the same form is sent again without being filled in anew.
  await phone.setGeolocation(market);
  await submit.tap();
  expect(await read(learner, 'Borrowing request failed')).toContain('m from the school');
  await phone.setGeolocation(gate);
  await submit.tap();
  await read(learner, 'Borrowing request submitted');
  const number = await learner.getByRole('heading', { name: /^Request #/ }).innerText();
  await learner.getByRole('button', { name: /^Done/ }).tap();
  const loan = (status: string) => learner.getByRole('button', { name: `Multimeter, ${status}` }).first();
  await loan('Awaiting approval').waitFor();
  // Asking reserves nothing. Stock falls by one when the desk releases the item, stays there while
  // a return awaits approval, and rises again once the desk approves it.
  expect(stock()).toBe(before);

  const desk = await (await school.newDevice()).newPage();
  await school.signIn(desk, 'librarian', '/borrowing/requests');
  // "Request #7" becomes "#7", as the table shows it. The locator is looked up at each use, so it
  // also finds the row on the returns page later.
  const row = desk.getByRole('row').filter({ hasText: number.replace('Request ', '') });
  await row.getByRole('button', { name: 'Approve', exact: true }).click();
  await desk.getByRole('button', { name: 'Release inventory' }).click();
  await read(desk, 'Equipment released');
  expect(stock()).toBe(before - 1);

  await learner.getByRole('button', { name: 'Refresh' }).tap();
  await loan('Borrowed · click to return').tap();
  expect(await slipOf(learner)).toMatch(/Maliwanag National High School[\s\S]*Measuring a circuit/i);
  // The first button of this name opens the form and the second one sends it.
  await learner.getByRole('button', { name: 'Record return' }).tap();
  await learner.getByLabel('Item condition').selectOption('Fair');
  await learner.getByRole('button', { name: 'Record return' }).tap();
  await read(learner, 'Return recorded');
  await loan('Return awaiting approval').waitFor();
  expect(stock()).toBe(before - 1);

  await desk.goto('/borrowing/returns?view=records&status=pending');
  await row.getByRole('button', { name: 'Approve', exact: true }).click();
  // The learner's choice of "Fair" must be what the librarian finds already filled in.
  expect(await desk.getByLabel('Return condition', { exact: true }).inputValue()).toBe('fair');
  await desk.getByRole('button', { name: 'Approve return' }).click();
  await read(desk, 'Return processed');
  expect(stock()).toBe(before);

  await desk.goto('/inventory/transactions?view=equipment&q=Multimeter');
  await desk.getByRole('row').filter({ hasText: 'good → fair' }).first().waitFor();
  await learner.getByRole('button', { name: 'Refresh' }).tap();
  await loan('Returned').tap();
  // Once all steps are signed off, no part of the slip may still be waiting.
  expect(await slipOf(learner)).not.toContain('Pending');
});

test('a request that was begun on the day before can still be sent, for one of today’s classes', async () => {
  const phone = await school.newDevice({ permissions: ['geolocation'], geolocation: gate });
  const learner = await phone.newPage();
  const notNow = learner.getByRole('button', { name: 'Not now' });
  await learner.addLocatorHandler(notNow, () => notNow.click());
  await school.signIn(learner, 'learner', '/inventory/transactions');
  await learner.getByRole('button', { name: 'Borrow an item' }).click();
  const label = await learner.locator('datalist option[value^="Multimeter"]').first().getAttribute('value');
  await learner.getByLabel('Select item').fill(label ?? '');
  await learner.getByLabel('Purpose').fill('Measuring a circuit');

  const nextMorning = '2026-10-07T07:40:00+08:00';
  // School and phone must both be on the new day before the page is told to look, or it would
  // offer yesterday's classes again.
  school.clock.set(nextMorning);
  await phone.clock.setSystemTime(nextMorning);
  // Stands for coming back to the app, when the page is expected to bring its periods up to date.
  // What was typed the evening before stays in the form.
  await learner.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  const period = learner.getByLabel('Scheduled class period');
  await expect.poll(() => period.inputValue()).toMatch(/^2026-10-07/);
  await learner.getByRole('button', { name: 'Submit borrowing request' }).click();
  await read(learner, 'Borrowing request submitted');
});
