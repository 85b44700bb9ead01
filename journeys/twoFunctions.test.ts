import { afterAll, beforeAll, expect, test } from 'vitest';
import { menuItem, openSchool, type School } from './support/school.ts';
import { connectionIs, markWithoutConnection, nothing, once, recordedIn } from './support/takeAttendance.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool();
});
afterAll(() => school.close());

const giveRoles = (...roles: string[]) =>
  school.db.run(
    `UPDATE users SET role = ?, roles = ?, work_modes = '[]', active_work_mode = NULL WHERE username = 'adviser'`,
    [roles[0] ?? '', JSON.stringify(roles.slice(1))],
  );

test('an adviser who gets the library goes on with the class, without signal too, and switches to the books', async () => {
  giveRoles('class_adviser');
  const { device, page } = await markWithoutConnection(school);
  expect(recordedIn(school)).toEqual(nothing);

  giveRoles('librarian', 'class_adviser');
  await device.setOffline(false);
  await connectionIs(page, 'Online · Synchronized');
  expect(recordedIn(school)).toEqual(once);

  await page.reload();
  await page.locator('.account-button').getByText('Class Adviser').waitFor();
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
