import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { menuItem, openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
  // The review of learners' check-ins would come up by itself.
  school.db.run('DELETE FROM attendance_requests');
});

afterEach(() => school.close());

const connectionIs = (page: Page, text: string) =>
  page.getByRole('button', { name: 'Open synchronization details' }).filter({ hasText: text }).waitFor();

async function markOneAbsent(page: Page): Promise<void> {
  await menuItem(page, 'Daily Attendance').click();
  await page.getByRole('row').getByRole('button', { name: 'A · Absent' }).first().click();
  await page.getByRole('button', { name: 'Save now' }).click();
}

/** The adviser's marks of the day, and who gave the server attendance, once for each write. */
function recorded() {
  const marks = school.db.all<{ status: string }>(
    `SELECT status FROM attendance_marks JOIN users ON users.id = recorded_by
     WHERE date = '2026-10-06' AND username = 'adviser'`,
  );
  const writes = school.db.all<{ username: string }>(
    `SELECT username FROM audit_events JOIN users ON users.id = user_id
     WHERE action = 'update_attendance_daily'`,
  );
  return { marks: marks.map(({ status }) => status), by: writes.map(({ username }) => username) };
}

const nothing = { marks: [], by: [] };
const once = { marks: ['absent'], by: ['adviser'] };

test('attendance taken without connection arrives once, from whichever tab', async () => {
  const device = await school.newDevice();
  const sent: string[] = [];
  device.on('request', (request) => {
    if (request.method() === 'PUT') sent.push(request.url());
  });
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  await school.prepareForOffline(page);

  await device.setOffline(true);
  await page.reload();
  await markOneAbsent(page);
  await connectionIs(page, 'Offline · 1 pending');
  const secondTab = await device.newPage();
  await secondTab.goto('/class-program');
  await connectionIs(secondTab, 'Offline · 1 pending');
  expect(recorded()).toEqual(nothing);

  await device.setOffline(false);
  await connectionIs(page, 'Online · Synchronized');
  await connectionIs(secondTab, 'Online · Synchronized');
  expect(recorded()).toEqual(once);
  expect(sent).toHaveLength(1);
});

test('a write whose reply got lost is sent again and counts once', async () => {
  const device = await school.newDevice({ serviceWorkers: 'block' });
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  const replies: number[] = [];
  await page.route('**/attendance/daily*', async (route) => {
    if (route.request().method() !== 'PUT') return route.continue();
    const response = await route.fetch();
    replies.push(response.status());
    return replies.length === 1 ? route.abort('connectionreset') : route.fulfill({ response });
  });

  await markOneAbsent(page);
  await expect.poll(() => replies).toEqual([200, 200]);
  await connectionIs(page, 'Online · Synchronized');
  expect(recorded()).toEqual(once);
});

test('what somebody recorded offline waits for them, not for the next person at the device', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  await school.prepareForOffline(page);
  await device.setOffline(true);
  await markOneAbsent(page);
  await connectionIs(page, 'Offline · 1 pending');
  await school.signOut(page);

  await device.setOffline(false);
  await school.signIn(page, 'principal');
  await connectionIs(page, 'Online · Synchronized');
  expect(recorded()).toEqual(nothing);
  await school.signOut(page);

  await school.signIn(page, 'adviser');
  await connectionIs(page, 'Online · Synchronized');
  await expect.poll(recorded).toEqual(once);
});
