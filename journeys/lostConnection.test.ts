/*
 * Records attendance and a score while the school cannot be reached, restores the connection and
 * compares the database with what was entered. Entries wait on the device as pending, and the
 * tests follow them through reloads, sign-outs, a change of role and wrong dates. School and
 * device have separate clocks, so a test moves the one it needs by hand.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { keptRecords } from './support/keptTexts.ts';
import { quizScore } from './support/quizScore.ts';
import { openSchool, type School } from './support/school.ts';
import {
  connectionIs,
  markOneAbsent,
  markWithoutConnection,
  nothing,
  once,
  recordedIn,
} from './support/takeAttendance.ts';

let school: School;

// A new school for each test: several expect a day without marks at first, and some move the
// school's clock or change a quiz.
beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

/**
 * Reads `school` when called, not when defined, because the variable gets a new school before each
 * test.
 */
const recorded = (date?: string) => recordedIn(school, date);

test('attendance taken without connection arrives once, from whichever tab', async () => {
  const device = await school.newDevice({ serviceWorkers: 'allow' });
  const sent: string[] = [];
  // Listens on the device, not on one page, so a PUT from either tab is counted.
  device.on('request', (request) => {
    if (request.method() === 'PUT') sent.push(request.url());
  });
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  // Has to come before the connection is cut, since the reload that follows must find the page and
  // the roster on the device.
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
  // Both tabs showed the same pending mark. If each had sent it, the table could still look right,
  // but two requests would be counted here.
  expect(sent).toHaveLength(1);
});

test('what somebody recorded offline waits for them, not for the next person at the device', async () => {
  const { device, page } = await markWithoutConnection(school);
  await school.signOut(page);

  await device.setOffline(false);
  await school.signIn(page, 'principal');
  // The principal sees no pending entry, and the next line makes sure that the adviser's mark was
  // not sent under this account either.
  await connectionIs(page, 'Online · Synchronized');
  expect(recorded()).toEqual(nothing);
  await school.signOut(page);

  await school.signIn(page, 'adviser');
  await connectionIs(page, 'Online · Synchronized');
  // The label alone does not prove that the kept mark has arrived, so the table is asked until it
  // has.
  await expect.poll(recorded).toEqual(once);
});

test('a score that comes too late for its quiz can still be read by its teacher, and by nobody in between', async () => {
  const { load, item, learner, name } = quizScore(school);
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'teacher', `/class-record?load=${load}&period=2`);
  // Stops just the requests for scores. The rest of the connection works, which is why the label
  // reads Online with one pending.
  await device.route('**/scores?*', (route) => route.abort());
  await page.locator(`[data-learner="${learner}"] [data-cell="${item}"]`).focus();
  await page.keyboard.type('17');
  await connectionIs(page, 'Online · 1 pending');
  await school.signOut(page);
  // Lowers the maximum to 10 while the 17 still waits on the device, so the score no longer fits
  // its quiz when it is finally sent.
  school.db.run('UPDATE grade_items SET highest_possible_score = 10 WHERE id = ?', [item]);
  await device.unrouteAll();

  await school.signIn(page, 'principal');
  const kept = JSON.stringify(await keptRecords(page, 'outbox'));
  expect(kept).toContain('"score":17');
  // The record outlives the sign-out and holds the score, but the learner's name must not be in it
  // while somebody else uses the device.
  expect(kept).not.toContain(name);
  await school.signOut(page);

  await school.signIn(page, 'teacher');
  await page.getByRole('button', { name: '1 failed change' }).click();
  await page.getByRole('listitem').getByText(`${name} · Quiz 1: 17`).waitFor();
});

// The second row crosses from one term into the next during the offline days, so the page has to
// work out Term 3 from the device's date without asking the school.
test.each([
  ['the next morning', '2026-10-06', '2026-10-07', 'Term 2'],
  ['on the first morning of a term', '2026-12-23', '2026-12-28', 'Term 3'],
])(
  '%s without signal, the class record opens and attendance can be taken',
  async (_when, before, day, term) => {
    school.clock.set(`${before}T09:05:00+08:00`);
    const device = await school.newDevice({ serviceWorkers: 'allow' });
    const page = await device.newPage();
    await school.signIn(page, 'adviser');
    await school.prepareForOffline(page);
    await device.setOffline(true);
    // Moves the device alone to the new day; the school's clock follows just before the connection
    // returns. Without that step the mark would reach a school that is still at the day before.
    await device.clock.setSystemTime(`${day}T09:05:00+08:00`);
    await page.reload();
    // The start page has nothing to show; what works is one press away, and opens in the present term.
    await page.locator('#main-content').getByRole('link', { name: 'Tavrel Record' }).click();
    await page.getByRole('tab', { name: term, selected: true }).waitFor();
    await page.locator('[data-learner]').first().waitFor();
    await markOneAbsent(page);
    await connectionIs(page, 'Offline · 1 pending');

    school.clock.set(`${day}T12:00:00+08:00`);
    await device.setOffline(false);
    await connectionIs(page, 'Online · Synchronized');
    expect(recorded(day)).toEqual(once);
  },
);

test('marks taken offline leave as the adviser’s, though the account is in use as a parent’s by then', async () => {
  const { device, page } = await markWithoutConnection(school);

  // Holds back the PUT but lets reading through, so the account can be switched while the mark is
  // still waiting. Otherwise the mark could leave as soon as the connection returned, before the
  // switch.
  await device.route('**/attendance/daily?*', (route) =>
    route.request().method() === 'PUT' ? route.abort() : route.continue(),
  );
  await device.setOffline(false);
  await page.locator('.account-button').click();
  await page.getByRole('button', { name: /^Parent/ }).click();
  await page.locator('.account-button').filter({ hasText: 'Parent' }).waitFor();
  await connectionIs(page, 'Online · 1 pending');
  expect(recorded()).toEqual(nothing);

  await device.unrouteAll();
  // The page still stands in the parent role here, and the mark must nevertheless arrive just as
  // if the adviser had sent it.
  await connectionIs(page, 'Online · Synchronized');
  expect(recorded()).toEqual(once);
});

test('marks made under a wrong day are entered for their own, and a phone without a clock makes none', async () => {
  const device = await school.newDevice({ serviceWorkers: 'allow' });
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  await school.prepareForOffline(page);
  await device.setOffline(true);
  // Its battery was empty.
  await page.goto('about:blank');
  await device.clock.setSystemTime('2020-01-01T08:00:00+08:00');
  await page.goto('/attendance');
  await page.getByText('This phone’s clock is wrong. Set it right to take attendance.').waitFor();
  // The roster must be on the page before the buttons are counted; on a page still loading, a
  // count of zero would prove nothing.
  await page.locator('.roster-name').first().waitFor();
  expect(await page.getByRole('button', { name: 'A · Absent' }).count()).toBe(0);

  // It is the sixth.
  await device.clock.setSystemTime('2026-10-07T09:05:00+08:00');
  // The reload makes the page start under the device's new date, one day ahead of the school, so
  // the mark is made for October 7.
  await page.reload();
  await markOneAbsent(page);
  await connectionIs(page, 'Offline · 1 pending');
  await device.setOffline(false);
  await page.getByText(/^The clock of this phone was ahead/).waitFor();
  await page.getByRole('button', { name: '1 failed change' }).click();
  await page.getByRole('button', { name: 'Enter for October 6' }).click();
  await connectionIs(page, 'Online · Synchronized');
  expect(recorded('2026-10-06')).toEqual(once);
  // The mark has to be moved, not copied: October 6 holds it and October 7 stays empty.
  expect(recorded('2026-10-07').marks).toEqual([]);
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).last().click();
  await page.getByRole('button', { name: 'A · Absent', pressed: true }).waitFor();
});
