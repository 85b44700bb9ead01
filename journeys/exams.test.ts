/*
 * Takes exams on a phone-sized screen while signal, session and page fail, and checks that the
 * school gets one submission with the answers entered last. answer fills in a question and notes
 * its fields in a paper; handedIn reads the finished attempts in the same form, so that the two
 * can be compared. The page and the school have clocks of their own, which the tests move
 * together. After a crash the shared page is replaced, so the helpers look it up whenever they are
 * called.
 */
import type { BrowserContext, Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';
import { badWeather } from './support/weather.ts';

let school: School;
let device: BrowserContext;
let page: Page;

beforeEach(async () => {
  // In the evening nobody is asked to check in to a class.
  school = await openSchool({ now: '2026-10-06T18:30:00+08:00' });
  // The second test waits until a service worker controls the page, so this device has to allow
  // them.
  device = await school.newDevice({
    serviceWorkers: 'allow',
    viewport: { width: 390, height: 844 },
    hasTouch: true,
  });
  await openPage();
  await school.signIn(page, 'learner', '/exams');
});
afterEach(() => school.close());

async function openPage(): Promise<void> {
  page = await device.newPage();
  // Each new tab asks for the location.
  const notNow = page.getByRole('button', { name: 'Not now' });
  // Runs when the button turns up during some other action. It holds for this page alone, so a new
  // one has to come from openPage too.
  await page.addLocatorHandler(notNow, () => notNow.click());
}

const text = (words: string | RegExp) => page.getByText(words).first();

/** Time goes by, for the learner and for the school. */
async function letPass(milliseconds: number): Promise<void> {
  // The school's clock jumps, while runFor fires the page's timers on the way. If one moved
  // without the other, they would disagree on how long the exam has lasted.
  school.clock.set(new Date(school.clock.now().getTime() + milliseconds));
  await page.clock.runFor(milliseconds);
}

/** Presses the button until the weather lets it through. */
async function insist(name: string, within: string, reached: string): Promise<void> {
  const button = page.locator(within).getByRole('button', { name });
  for (;;) {
    const said = page.getByRole('button', { name: 'Okay' });
    // isVisible doesn't wait, so one of the three has to be there before the lines below choose.
    // The goal is looked for first, so that a button still in sight isn't pressed again.
    await text(reached).or(button).or(said).first().waitFor();
    if (await text(reached).isVisible()) return;
    // The message goes first, as it may cover the button. A click that fails because the button
    // has gone or was disabled meanwhile is ignored, and the next round looks afresh.
    if (await said.isVisible()) await said.click();
    else if (await button.isEnabled()) await button.click({ timeout: 2_000 }).catch(() => undefined);
    await page.waitForTimeout(100);
  }
}

async function begin(subject: string): Promise<void> {
  await insist('Take exam', `li:has-text("${subject}")`, 'Important exam rule');
  await letPass(30_000);
  await insist('Begin exam inside Tavrel', '[role=dialog]', 'Your answers stay on this page');
}

/** What was entered last in each field, as a paper beside the screen would say it. */
type Paper = Map<string, string>;

/**
 * Hidden questions may be on the page as well; fields sought outside this one could be theirs.
 */
const question = () => page.locator('[data-slot]:not([hidden])');

/** Answers a question in one of two ways. */
async function answer(paper: Paper, number: number, way: 0 | 1): Promise<void> {
  // all() and count() take what is there at that moment, so without this wait they could find the
  // fields of the question before.
  await text(`Question ${number} of`).waitFor();
  const note = async (field: ReturnType<Page['locator']>, value?: string) =>
    paper.set((await field.getAttribute('name')) ?? '', value ?? (await field.inputValue()));
  for (const list of await question().locator('select').all()) {
    // Leaves out the option at index 0: way 0 takes index 1, way 1 takes index 2.
    await list.selectOption({ index: 1 + way });
    await note(list);
  }
  for (const field of await question().locator('input[type=text], textarea').all()) {
    await field.fill(`Sagot ${way}`);
    await note(field, `Sagot ${way}`);
  }
  const radio = question().locator('input[type=radio]').nth(way);
  if (await radio.count()) {
    await radio.check();
    await note(radio);
  }
  const boxes = question().locator('input[type=checkbox]');
  if (await boxes.count()) {
    // Answering again the other way has to undo the first: way 1 ticks the second box, clears the
    // first and strikes its name from the paper.
    await boxes.nth(way).check();
    await note(boxes.nth(way));
    await boxes.nth(1 - way).uncheck();
    paper.delete((await boxes.nth(1 - way).getAttribute('name')) ?? '');
  }
}

const next = () => page.getByRole('button', { name: 'Next question' }).click();

/** What the school has of the learner's attempts, without what the learning system notes for itself. */
function handedIn() {
  // An attempt counts once it is finished and has a result, and a second one would add a row and
  // fail the comparison. Empty answers are dropped because a paper holds just what was entered.
  return school.db
    .all<{ answers: string; score: number; integrity_reason: string | null }>(
      `SELECT answers, score, integrity_reason FROM exam_attempts JOIN exam_results USING (exam_id, learner_id)
       WHERE finished_at IS NOT NULL`,
    )
    .map(({ answers, integrity_reason }) => ({
      integrity_reason,
      answers: new Map(
        Object.entries<string>(JSON.parse(answers)).filter(
          ([name, value]) => value !== '' && !/_(:sequencecheck|flagged)$/.test(name),
        ),
      ),
    }));
}

test('thirty questions outlast bad signal, a crash and an hour offline, and are handed in once', async () => {
  const paper: Paper = new Map();
  const weather = await badWeather(device);
  await begin('MATH7');
  for (let number = 1; number < 17; number++) {
    await answer(paper, number, 0);
    await next();
  }
  await text('Question 17 of 30').waitFor();
  // A crashed page would hold up the change of weather.
  await weather.clear();
  // Chromium kills the page's process at this address, so the page can't store anything on its way
  // out. The navigation fails, hence the catch.
  await page.goto('chrome://crash').catch(() => undefined);
  await page.close();

  await openPage();
  await school.signIn(page, 'learner', '/exams');
  const nextWeather = await badWeather(device);
  await begin('MATH7');
  // The exam goes on where it stopped, not at question 1.
  await text('Question 17 of 30').waitFor();
  await device.setOffline(true);
  for (let number = 17; number < 30; number++) {
    await answer(paper, number, 0);
    await next();
  }
  await answer(paper, 30, 0);
  // These were answered before the crash. The new notes replace the old under the same names, so
  // the paper expects the corrections.
  for (const corrected of [3, 8, 16]) {
    await page.getByRole('button', { name: String(corrected), exact: true }).click();
    await answer(paper, corrected, 1);
  }
  // Unlike runFor, this fires a due timer once at most, as on a device that slept for the hour.
  // The school's clock follows by the same 3,600,000 ms.
  await page.clock.fastForward('01:00:00');
  school.clock.set(new Date(school.clock.now().getTime() + 3_600_000));
  await page.getByRole('button', { name: '30', exact: true }).click();
  await page.getByRole('button', { name: 'Submit exam' }).click();
  await page.getByRole('button', { name: 'Submit now' }).click();
  await text('This device is offline.').waitFor();
  expect(handedIn()).toEqual([]);

  await nextWeather.clear();
  // Set up while the device is still offline, so that the first request after the signal returns
  // already meets it.
  const lastWeather = await badWeather(device, { order: ['silent', 'lost', 'portal', 'failing', 'fine'] });
  await device.setOffline(false);
  await text('Recording receipt #').waitFor();
  expect(handedIn()).toEqual([{ integrity_reason: null, answers: paper }]);
  expect(await lastWeather.clear()).toContain('lost');
});

test('a session that ends costs nothing, and an exam handed in without signal leaves from any page', async () => {
  await begin('MATH7');
  await letPass(3_000);
  const paper: Paper = new Map();
  await answer(paper, 1, 0);
  await page.getByRole('button', { name: '6', exact: true }).click();
  await text('Question 6 of').waitFor();
  school.db.run('DELETE FROM tokens');
  // The page's timers run for a minute, so that it can find out that its session is gone.
  await letPass(60_000);
  await school.giveCredentials(page, 'learner');
  await begin('MATH7');
  await text('Question 6 of').waitFor();

  await letPass(3_000);
  // What the exam asks of someone who leaves is on the device by then.
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await device.setOffline(true);
  await page.getByRole('link', { name: /unread notifications/ }).click();
  await text('29 of 30 questions are blank.').waitFor();
  await page.getByRole('button', { name: 'Submit and leave' }).click();
  await page.getByRole('button', { name: /^Offline · 1 pending/ }).waitFor();
  expect(handedIn()).toEqual([]);
  school.db.run('DELETE FROM tokens');
  // A phone that dies now has not yet written its plain store to the disk.
  await page.evaluate(() => localStorage.removeItem('nimbra.exam.submissions.v1'));
  // Ends the running page, so that the exam has to come back from what the device has stored.
  await page.goto('about:blank');
  await device.setOffline(false);
  await page.goto('/');
  await text('1 exam waits on this device for you.').waitFor();
  await school.giveCredentials(page, 'learner');
  await page.getByRole('button', { name: /^Online · Synchronized/ }).waitFor();
  // One question was answered; the 29 blank ones don't appear, as handedIn leaves out empty
  // values.
  expect(handedIn()).toEqual([{ integrity_reason: 'screen_switch', answers: paper }]);
  await page.goto('/exams');
  await text('Recording receipt #').waitFor();
});

test('a reload hands in once what was answered, and shows the receipt', async () => {
  const paper: Paper = new Map();
  await begin('SCI7');
  // The third step has a button of another name. No button follows the answer to question 4, so
  // the reload has to hand in an answer that was merely entered.
  for (const [index, step] of ['Next question', 'Next question', 'Save & continue'].entries()) {
    await answer(paper, index + 1, 1);
    await page.getByRole('button', { name: step }).click();
  }
  await answer(paper, 4, 0);
  // Until then, what happens counts as part of the start.
  await letPass(3_000);
  await page.reload();
  await text('Recording receipt #').waitFor();
  expect(handedIn()).toEqual([{ integrity_reason: 'screen_switch', answers: paper }]);
  await page.getByRole('button', { name: 'Return to Quillet' }).click();
  // Shows that the list has arrived; before that, a count of 0 for the other exam would mean
  // nothing.
  await page.locator('li:has-text("MATH7")').waitFor();
  expect(await page.locator('li:has-text("SCI7")').count()).toBe(0);
});
