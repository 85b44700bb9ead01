import { afterAll, beforeAll, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool({ clientFolder: 'dist-shell-demo' });
});

afterAll(() => school.close());

test('the app keeps its user signed in from one start to the next', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'teacher', '/#/attendance');
  await page.getByRole('heading', { name: 'Attendance', exact: true }).waitFor();

  await page.close();
  const nextStart = await device.newPage();
  await nextStart.goto('/');
  await nextStart.locator('#main-content').waitFor();

  await school.signOut(nextStart);
  await nextStart.reload();
  await nextStart.getByRole('button', { name: 'Sign in securely' }).waitFor();
});

test('without its native services the app says so and offers another start', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await page.goto('/?ready=never');
  await device.clock.fastForward(12_000);
  await page.getByRole('heading', { name: 'Android services did not start' }).waitFor();

  const restarted = page.waitForEvent('load');
  await page.getByRole('button', { name: 'Retry startup' }).click();
  await restarted;
});
