/*
 * Lets two people change the same learner's attendance, at least one of them offline, and checks
 * which entry survives. The first test has two whole marks compete, the second separate fields of
 * one mark. Both read the result from the database and from the page of the person whose entry
 * gave way.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';
import { connectionIs } from './support/takeAttendance.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

/**
 * The order matters: the roster is loaded online, then the connection is cut and the clock set,
 * and only then is the mark made. It carries the given time and waits on the device when this
 * returns.
 */
async function markFirstLearner(username: string, mark: string, time: string) {
  // The page stays open: it needs neither a stored client nor the records of all classes, which take minutes.
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, username, '/attendance?section_id=12');
  const button = page.getByRole('row').getByRole('button', { name: mark }).first();
  await button.waitFor();
  await device.setOffline(true);
  await device.clock.setSystemTime(`2026-10-06T${time}:00+08:00`);
  await button.click();
  await connectionIs(page, 'Offline · 1 pending');
  return { device, page };
}

const cardOf = (page: Page) => page.getByRole('region').filter({ hasText: 'Conflicting' });

test('of two offline marks the newer one stands, and the ledger shows the other', async () => {
  // Both marks are waiting offline before either device reconnects, so neither person has seen the
  // other's.
  const [earlier, later] = await Promise.all([
    markFirstLearner('adviser', 'A · Absent', '09:06'),
    markFirstLearner('principal', 'L · Late', '09:08'),
  ]);
  // Limited to marks by these two people, so entries that others recorded for the section that day
  // do not count.
  const recorded = () =>
    school.db
      .all<{ status: string }>(
        `SELECT m.status FROM attendance_marks m JOIN users u ON u.id = m.recorded_by
         WHERE m.date = '2026-10-06' AND m.section_id = 12 AND u.username IN ('adviser', 'principal')`,
      )
      .map(({ status }) => status);

  school.clock.set('2026-10-06T09:20:00+08:00');
  // The newer mark is sent first and the older one last. If the order of arrival decided, 09:06
  // Absent would replace 09:08 Late.
  for (const { device, page } of [later, earlier]) {
    await device.clock.setSystemTime('2026-10-06T09:20:00+08:00');
    await device.setOffline(false);
    await connectionIs(page, 'Online · Synchronized');
  }
  expect(recorded()).toEqual(['late']);

  const { page } = earlier;
  await page.getByRole('button', { name: 'Open synchronization details' }).click();
  await page.getByRole('button', { name: 'Open synchronization center' }).click();
  await cardOf(page).getByText('requested Absent').waitFor();
  // Trying again must not push the older mark through: the ledger empties, and the table still
  // says late afterwards.
  await cardOf(page).getByRole('button', { name: 'Safe retry' }).click();
  await page.getByText('Ledger is clear').waitFor();
  await page.getByText('A newer mark stands').waitFor();
  expect(await cardOf(page).count()).toBe(0);
  expect(recorded()).toEqual(['late']);
});

test('a reason that was written offline leaves a colleague’s newer time and reason, and its writer is told', async () => {
  const open = async (username: string) => {
    const device = await school.newDevice();
    const page = await device.newPage();
    await school.signIn(page, username, '/attendance?section_id=12');
    const time = page.getByLabel(/^Time in of/).first();
    const reason = page.getByLabel(/^Remarks for/).first();
    return { device, page, time, reason, isSaved: () => connectionIs(page, 'Online · Synchronized') };
  };
  const adviser = await open('adviser');
  // Creates the mark that both will edit. It has to be saved before the principal opens the page,
  // and `stored` finds it by the adviser as its recorder.
  await adviser.page.getByRole('row').getByRole('button', { name: 'L · Late' }).first().click();
  await adviser.page.getByText('Attendance autosaved.').waitFor();
  const principal = await open('principal');
  const write = async (text: string) => {
    await adviser.reason.fill(text);
    await connectionIs(adviser.page, 'Offline · 1 pending');
  };
  const stored = () =>
    school.db.get(
      `SELECT m.time_in, m.remarks FROM attendance_marks m JOIN users u ON u.id = m.recorded_by
       WHERE m.date = '2026-10-06' AND m.section_id = 12 AND u.username = 'adviser'`,
    );

  await adviser.device.setOffline(true);
  await principal.time.fill('09:14');
  await expect.poll(stored).toEqual({ time_in: '09:14', remarks: null });
  await write('Rain');
  await adviser.device.setOffline(false);
  // Two different fields were changed, so both survive: the principal's time stays and the
  // adviser's reason joins it.
  await expect.poll(stored).toEqual({ time_in: '09:14', remarks: 'Rain' });

  // The first reason must be settled before the connection is cut again, so that the one pending
  // entry in `write` is the new one.
  await adviser.isSaved();
  await adviser.device.setOffline(true);
  await write('Flood');
  // Now both write the same field, the principal after the adviser, so Fever is the newer text and
  // Flood has to give way.
  await principal.reason.fill('Fever');
  await expect.poll(stored).toEqual({ time_in: '09:14', remarks: 'Fever' });
  await adviser.device.setOffline(false);
  await adviser.page.getByText('1 learner marked elsewhere meanwhile: that mark stays.').waitFor();
  // The adviser's own field must change from Flood to Fever, so that the page shows what is
  // stored.
  await expect.poll(() => adviser.reason.inputValue()).toBe('Fever');
  expect(stored()).toEqual({ time_in: '09:14', remarks: 'Fever' });
});
