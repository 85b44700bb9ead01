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

test.each([
  ['on the device', '127.0.0.1', 'Your session has ended. 1 mark waits on this device for you.'],
  // Without encryption, the browser has no store for it.
  ['in the open page alone', host, 'Your session has ended. 1 mark waits on this page for you.'],
])(
  'a mark that waits %s is told at the sign-in page, and leaves after the sign-in',
  async (_where, name, text) => {
    const device = await school.newDevice({ baseURL: school.address.replace(/\/\/[^:]+/, `//${name}`) });
    const page = await device.newPage();
    await school.signIn(page, 'adviser', '/attendance');
    const absent = page.locator('[id^="learner-"] [data-mark="absent"]:not([inert] *)').first();
    await absent.waitFor();
    school.db.run('DELETE FROM tokens');
    await absent.click();
    await page.getByText(text).waitFor();
    expect(recordedIn(school).marks).toEqual(nothing.marks);

    await school.giveCredentials(page, 'adviser');
    await page.locator('#main-content').waitFor();
    await expect.poll(() => recordedIn(school).marks, { timeout: 30_000 }).toEqual(['absent']);
  },
);
