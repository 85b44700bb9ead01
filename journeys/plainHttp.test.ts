/*
 * Reaches the school by a host name over plain HTTP and checks two things that must work there: a
 * draft kept in the tab, and a score typed while offline. The draft has to survive a reload but
 * vanish when another tab signs out. The score has to be reported by learner, quiz and value once
 * the server turns it down. Both tests share one school, each with a device of its own.
 */
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { goOnWithText } from './support/keptTexts.ts';
import { quizScore } from './support/quizScore.ts';
import { menuItem, openSchool, type School } from './support/school.ts';
import { connectionIs } from './support/takeAttendance.ts';

/** As phones reach the office's computer by its address: browsers then give no location, no encryption and no workers. */
const host = 'school.lan';
let school: School;

beforeAll(async () => {
  school = await openSchool({ browserArgs: [`--host-resolver-rules=MAP ${host} 127.0.0.1`] });
});

afterAll(() => school.close());

const newDevice = () => school.newDevice({ baseURL: school.address.replace(/\/\/[^:]+/, `//${host}`) });

const keptInTab = (page: Page) => page.evaluate(() => JSON.stringify({ ...sessionStorage }));

test('a half-written report outlives a reload, and goes with the session, whichever tab ends it', async () => {
  const device = await newDevice();
  const page = await device.newPage();
  const text = 'She cries at night';
  const open = async () => {
    await menuItem(page, 'Anecdotal Records').click();
    await page.getByRole('button', { name: 'Add record' }).click();
  };
  const narrative = page.getByLabel('Factual narrative');
  await school.signIn(page, 'guidance');
  await open();
  await narrative.fill(text);
  // The draft must have reached the storage before the reload, or there would be nothing to
  // restore.
  await expect.poll(() => keptInTab(page)).toContain(text);
  await page.reload();
  await open();
  await goOnWithText(page);
  expect(await narrative.inputValue()).toBe(text);

  const otherTab = await device.newPage();
  await otherTab.goto('/');
  // A change just before the sign-out may leave a save still to come. The half second further down
  // gives such a save time to show itself, and the check for the shorter text finds the longer one
  // too.
  await narrative.fill(`${text}.`);
  await school.signOut(otherTab);
  await page.getByRole('button', { name: 'Sign in securely' }).waitFor();
  await page.waitForTimeout(500);
  expect(await keptInTab(page)).not.toContain(text);
});

test('a score that the server refuses once the connection is back is named', async () => {
  const { load, item, learner, name } = quizScore(school);
  const device = await newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'teacher', `/class-record?load=${load}&period=2`);
  const cell = page.locator(`[data-learner="${learner}"] [data-cell="${item}"]`);
  await cell.waitFor();
  await device.setOffline(true);
  await cell.focus();
  await page.keyboard.type('17');
  await connectionIs(page, 'Offline');
  // The 17 was typed while the quiz still allowed it. Lowering the limit to 10 before the
  // connection returns makes the server refuse a score that the page had accepted.
  school.db.run('UPDATE grade_items SET highest_possible_score = 10 WHERE id = ?', [item]);
  await device.setOffline(false);
  await page.getByRole('button', { name: '1 failed change' }).click();
  await page.getByRole('listitem').getByText(`${name} · Quiz 1: 17`).waitFor();
  // Nobody keeps the page open for what will never be saved.
  await page.getByText('The server has refused these changes.').waitFor();
});
