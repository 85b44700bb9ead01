/*
 * An adviser marks a learner absent in the browser, with or without a connection, and the school's
 * database then tells what has reached the server. The synchronization button shows in between how
 * far the device has got. The two constants have the same shape as the answer of the queries, so a
 * test compares the whole state in one step.
 */
import type { Page } from 'playwright';
import { menuItem, type School } from './school.ts';

export const connectionIs = (page: Page, text: string) =>
  page.getByRole('button', { name: 'Open synchronization details' }).filter({ hasText: text }).waitFor();

export async function markOneAbsent(page: Page): Promise<void> {
  await menuItem(page, 'Daily Attendance').click();
  await page.getByRole('row').getByRole('button', { name: 'A · Absent' }).first().click();
  await page.getByRole('button', { name: 'Save now' }).click();
}

/** An adviser's device, with a mark that waits on it. */
export async function markWithoutConnection(school: School) {
  // Devices block service workers unless told otherwise, and the preparation below waits for one
  // to be ready. It has to finish before the network goes.
  const device = await school.newDevice({ serviceWorkers: 'allow' });
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  await school.prepareForOffline(page);
  await device.setOffline(true);
  await markOneAbsent(page);
  await connectionIs(page, 'Offline · 1 pending');
  return { device, page };
}

/** The adviser's marks of the day, and who gave the server attendance, once for each write. */
export function recordedIn({ db }: School, date = '2026-10-06') {
  const marks = db.all<{ status: string }>(
    `SELECT status FROM attendance_marks JOIN users ON users.id = recorded_by
     WHERE date = ? AND username = 'adviser'`,
    [date],
  );
  const writes = db.all<{ username: string }>(
    `SELECT username FROM audit_events JOIN users ON users.id = user_id
     WHERE action = 'update_attendance_daily'`,
  );
  // A write that reached the server twice shows as a second name in `by`, even if one mark stands.
  // The writes are not limited to the date, so earlier ones count too.
  return { marks: marks.map(({ status }) => status), by: writes.map(({ username }) => username) };
}

export const nothing = { marks: [], by: [] };
export const once = { marks: ['absent'], by: ['adviser'] };
