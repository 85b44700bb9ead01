import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  // After the last period nobody is asked to check in.
  school = await openSchool({ now: '2026-10-06T18:00:00+08:00' });
  // The review of learners' check-ins would come up by itself.
  school.db.run('DELETE FROM attendance_requests');
});

afterEach(() => school.close());

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('a grade finalized right after the last score stands in the printed record and is shown to the family', async () => {
  const computer = await school.newDevice();
  const page = await computer.newPage();
  await school.signIn(page, 'teacher', '/class-record');
  await page.getByLabel('Term', { exact: true }).selectOption('Term 2');
  await page.getByLabel('Section', { exact: true }).selectOption('Sampaguita');
  await press(page, 'Add item');
  const form = page.getByRole('dialog');
  await form.getByLabel('Component').selectOption('Examinations');
  await form.getByLabel('Examination type').selectOption('Term Examination — 40% of EXs');
  await form.getByLabel('Title').fill('Term Examination');
  await form.getByLabel('Highest possible score').fill('50');
  await form.getByRole('button', { name: 'Add item' }).click();
  await page.getByText('Assessment item added.').waitFor();
  await press(page, 'Okay');

  // While time stands still, no score is saved by itself.
  await computer.clock.pauseAt('2026-10-06T18:30:00+08:00');
  await page.getByRole('button', { name: /^DELA CRUZ, Benedict.*, Term Examination/ }).click();
  for (const key of ['4', '7', 'Enter', '2', '0']) await page.keyboard.press(key);
  await press(page, 'Finalize term grades');
  await page.getByText('The grades of Term 2 are recorded as final and released.').waitFor();
  await press(page, 'Okay');

  const opened = page.waitForEvent('popup');
  await press(page, 'Official print / PDF');
  const printed = (await opened).getByRole('row', { name: 'Dela Cruz, Juan Carlos' }).getByRole('cell');
  const [score, , , , , grade] = (await printed.allTextContents()).slice(-6);
  expect(score).toBe('20');
  expect(grade).toMatch(/^\d\d$/);

  const phone = await school.newDevice({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    permissions: ['geolocation'],
  });
  const home = await phone.newPage();
  await school.signIn(home, 'learner', '/class-record');
  await home.getByText('Choose another class or subject').tap();
  await home.getByLabel('Subject', { exact: true }).selectOption('Science 7');
  await home.getByText(`Term 2${grade}`).waitFor();
  await school.signOut(home);

  await school.signIn(home, 'parent', '/class-record');
  await home.getByText('Choose another class or subject').tap();
  await home.getByLabel('Child’s class / subject').selectOption('Sampaguita · Science 7');
  const child = home.getByRole('row', { name: 'Dela Cruz, Juan Carlos' });
  await child.getByRole('cell', { name: `Term 2 ${grade}` }).waitFor();
});
