/*
 * One user has several functions, and attendance marked without signal must still arrive exactly
 * once while these functions change. The roles are written straight into the database, so an open
 * page learns of them only when it next hears from the server. Both tests share one school, and
 * the second therefore clears the marks and audit events of the first before it counts.
 */
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { menuItem, openSchool, type School } from './support/school.ts';
import {
  connectionIs,
  markOneAbsent,
  markWithoutConnection,
  nothing,
  once,
  recordedIn,
} from './support/takeAttendance.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool();
});
afterAll(() => school.close());

/**
 * The first role goes into its own column and the rest into a JSON list: librarian and
 * class_adviser give `librarian` and `["class_adviser"]`. The active function is reset as well.
 */
const giveRoles = (...roles: string[]) =>
  school.db.run(
    `UPDATE users SET role = ?, roles = ?, work_modes = '[]', active_work_mode = NULL WHERE username = 'adviser'`,
    [roles[0] ?? '', JSON.stringify(roles.slice(1))],
  );

test('an adviser who gets the library goes on with the class, without signal too, and switches to the books', async () => {
  giveRoles('class_adviser');
  const { device, page } = await markWithoutConnection(school);
  expect(recordedIn(school)).toEqual(nothing);

  // The roles change while the mark still waits on the device, so it arrives from a user whose
  // first role is now another.
  giveRoles('librarian', 'class_adviser');
  await device.setOffline(false);
  await connectionIs(page, 'Online · Synchronized');
  expect(recordedIn(school)).toEqual(once);

  await page.reload();
  await page.locator('.account-button').getByText('Class Adviser').waitFor();
  // The class has to open from what the device keeps, under the new roles too.
  await device.setOffline(true);
  await page.reload();
  await menuItem(page, 'Daily Attendance').click();
  await page.getByRole('row').getByRole('button', { name: 'A · Absent' }).first().waitFor();
  await device.setOffline(false);

  await page.goto('/borrowing/returns');
  await page.getByText('Another of your functions may open this page.').waitFor();
  await page.locator('.account-button').click();
  await page.getByRole('button', { name: 'Librarian' }).click();
  await page.locator('.account-button').getByText('Librarian').waitFor();
  await menuItem(page, 'Item Returns').waitFor();
});

async function switchTo(page: Page, name: string) {
  await page.locator('.account-button').click();
  await page.getByRole('button', { name }).click();
  await page.locator('.account-button').getByText(name).waitFor();
}

test('a librarian takes the attendance of her class on a morning without signal, and has no function that was taken away', async () => {
  for (const table of ['attendance_marks', 'audit_events']) school.db.run(`DELETE FROM ${table}`);
  // Set before the device is made, because a new device takes its time from the school's clock.
  school.clock.set('2026-10-05T09:05:00+08:00');
  giveRoles('librarian', 'class_adviser', 'registrar');
  const device = await school.newDevice({ serviceWorkers: 'allow' });
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  await school.prepareForOffline(page);
  // Registrar is used once on this device, so that its later absence shows that the device has let
  // go of it.
  await switchTo(page, 'Registrar');
  await switchTo(page, 'Librarian');
  await menuItem(page, 'Daily Attendance').click();
  await page.getByText('Another of your functions may take attendance.').waitFor();

  giveRoles('librarian', 'class_adviser');
  await page.locator('.account-button').click();
  await page.getByRole('button', { name: 'Class Adviser' }).waitFor();
  await page.getByRole('button', { name: 'Registrar' }).waitFor({ state: 'detached' });
  // The renewed session must have arrived before the network goes, or the device would start the
  // next morning with the old functions.
  const renewed = page.waitForResponse('**/auth/session');
  await page.keyboard.press('Escape');
  await renewed;

  await device.setOffline(true);
  // Only the device moves on to the next day; the school's clock stays on the 5th until the
  // connection is about to return.
  await device.clock.setSystemTime('2026-10-06T09:05:00+08:00');
  await page.reload();
  await page.locator('.account-button').click();
  await page.getByRole('button', { name: 'Class Adviser' }).waitFor();
  // Counting doesn't wait, which is why the menu is first awaited by a function that must be in
  // it.
  expect(await page.getByRole('button', { name: 'Registrar' }).count()).toBe(0);
  await page.keyboard.press('Escape');
  await switchTo(page, 'Class Adviser');
  await markOneAbsent(page);
  await page.reload();
  await page.locator('.account-button').getByText('Class Adviser').waitFor();
  // The mark is then sent while another function is active than the one it was made in.
  await switchTo(page, 'Librarian');

  school.clock.set('2026-10-06T12:00:00+08:00');
  await device.setOffline(false);
  await connectionIs(page, 'Online · Synchronized');
  // Looks at 2026-10-06, so a mark filed under the day of the preparation would be missing.
  expect(recordedIn(school)).toEqual(once);
});
