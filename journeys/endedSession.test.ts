import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';
import { nothing, recordedIn } from './support/takeAttendance.ts';

const host = 'records.school';
let school: School;
beforeAll(async () => {
  school = await openSchool({ browserArgs: [`--host-resolver-rules=MAP ${host} 127.0.0.1`] });
});
beforeEach(() => void school.db.run('DELETE FROM attendance_marks'));
afterAll(() => school.close());

/** An adviser marks a learner, and the session ends before the mark has left. */
async function markBeforeEnd(name: string) {
  const device = await school.newDevice({ baseURL: school.address.replace(/\/\/[^:]+/, `//${name}`) });
  const page = await device.newPage();
  await school.signIn(page, 'adviser', '/attendance');
  const absent = page.locator('[id^="learner-"] [data-mark="absent"]:not([inert] *)').first();
  await absent.waitFor();
  const marks = '**/attendance/daily*';
  await device.route(marks, (route) =>
    route.request().method() === 'PUT' ? route.abort() : route.fallback(),
  );
  await absent.click();
  school.db.run('DELETE FROM tokens');
  await device.unroute(marks);
  await page.evaluate(() => window.dispatchEvent(new Event('online')));
  await page.getByText('Your session has ended.').waitFor();
  return page;
}

test.each([
  ['on the device', '127.0.0.1', '1 mark waits on this device for you.'],
  // Without encryption, the browser has no store for it.
  ['in the open page alone', host, '1 mark waits on this page for you.'],
])(
  'a mark that waits %s is told at the sign-in page, and leaves after the sign-in',
  async (_where, name, text) => {
    const page = await markBeforeEnd(name);
    await page.getByText(text).waitFor();
    expect(recordedIn(school).marks).toEqual(nothing.marks);
    await school.giveCredentials(page, 'adviser');
    await page.locator('#main-content').waitFor();
    await expect.poll(() => recordedIn(school).marks).toEqual(['absent']);
  },
);

test('the browser warns before the page closes that alone has the mark', async () => {
  const page = await markBeforeEnd(host);
  // Chromium at times hangs or crashes when a window is closed anew whose closing was called off; a reload asks the same.
  const asked = page.waitForEvent('dialog');
  await page.evaluate(() => void setTimeout(() => location.reload()));
  const warning = await asked;
  expect(warning.type()).toBe('beforeunload');
  await warning.dismiss();
});
