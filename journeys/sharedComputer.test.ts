import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { menuItem, openSchool, type School } from './support/school.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool();
  // The review of learners' check-ins would come up by itself.
  school.db.run('DELETE FROM attendance_requests');
});

afterAll(() => school.close());

/** The LRN of a learner of this school. */
const learnerNumber = /1082\d{8}/;

const schoolYear = (page: Page) => page.getByLabel('School year').locator('option:checked').textContent();

/** All that this site keeps in the browser, as anyone who opens its files can read it. */
function readableTraces(page: Page): Promise<string> {
  return page.evaluate(async () => {
    const result = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const readable = (_key: string, value: unknown) =>
      value instanceof ArrayBuffer ? new TextDecoder().decode(value) : value;

    const traces: unknown[] = [{ ...localStorage }, { ...sessionStorage }];
    for (const { name = '' } of await indexedDB.databases()) {
      const database = await result(indexedDB.open(name));
      for (const store of database.objectStoreNames) {
        const records = database.transaction(store).objectStore(store);
        traces.push(await result(records.getAllKeys()), await result(records.getAll()));
      }
      database.close();
    }
    return JSON.stringify(traces, readable);
  });
}

test('an adviser works in two tabs, then leaves the computer to the nurse', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  await school.prepareForOffline(page);
  await page.getByLabel('School year').selectOption({ label: '2025-2026' });
  await expect.poll(() => schoolYear(page)).toBe('2025-2026');

  const secondTab = await device.newPage();
  await secondTab.goto('/students');
  await menuItem(secondTab, 'SF2 Attendance Report').waitFor();
  expect(await schoolYear(secondTab)).toBe('2025-2026');

  await secondTab.locator('.account-button').click();
  await secondTab.getByRole('button', { name: /^Parent/ }).click();
  await menuItem(secondTab, 'My Children').waitFor();
  await menuItem(secondTab, 'SF2 Attendance Report').waitFor({ state: 'detached' });

  const token = await secondTab.evaluate(() => sessionStorage.getItem('nimbra.auth.session.token'));
  expect(await readableTraces(page)).toContain(token);
  await menuItem(page, 'Students').click();
  await school.signOut(page);
  await device.clock.fastForward(30_000);
  await secondTab.getByRole('button', { name: 'Sign in securely' }).waitFor();
  for (const tab of [page, secondTab]) {
    const traces = await readableTraces(tab);
    for (const ofAdviser of [token, 'Reyes', 'adviser@']) expect(traces).not.toContain(ofAdviser);
    expect(traces).not.toMatch(learnerNumber);
  }

  await school.giveCredentials(page, 'nurse');
  await menuItem(page, 'Medicines').waitFor();
  expect(new URL(page.url()).pathname).toBe('/');
  expect(await schoolYear(page)).toBe('2026-2027 - Current');
});
