/*
 * Enters scores as a teacher does, by keyboard down a column, and checks that none is lost on the
 * way to the database, the printed record or the family's pages. The first test stops the
 * browser's clock so that finalizing has to take along a score not yet saved, then follows the
 * resulting grade to the learner and the parent. The second types sixty scores through a loss of
 * signal, a reload and a correction in another tab, and compares the stored column with the paper.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  // After the last period nobody is asked to check in.
  school = await openSchool({ now: '2026-10-06T18:00:00+08:00' });
});

afterEach(() => school.close());

/**
 * The exact match is needed because "Finalize" is also the beginning of "Finalize term grades".
 */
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

  // While time stands still, no score is saved by itself.
  await computer.clock.pauseAt('2026-10-06T18:30:00+08:00');
  await page.getByLabel(/^DELA CRUZ, Benedict.*, Term Examination/).click();
  // The first learner gets 47, Enter moves down a row, and Juan Carlos gets 20. No Enter follows
  // the 20, so it is still in the cell being edited when finalizing begins.
  for (const key of ['4', '7', 'Enter', '2', '0']) await page.keyboard.press(key);
  await press(page, 'Finalize term grades');
  // The others of the class have no score in it.
  await page.getByText(/Without a grade: /).waitFor();
  await press(page, 'Finalize');
  await page.getByText('The grades of Term 2 are recorded as final and released.').waitFor();
  await press(page, 'Okay');

  const opened = page.waitForEvent('popup');
  await press(page, 'Official print / PDF');
  const printed = (await opened).getByRole('row', { name: 'Dela Cruz, Juan Carlos' }).getByRole('cell');
  await printed.last().waitFor();
  // The last six cells of the printed row are taken, of which the first is the examination score
  // and the last the grade. The grade is not worked out here: it must have two digits and is then
  // looked for on the family's pages.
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
  await home.getByLabel('Subject', { exact: true }).selectOption('Science 7');
  await home.getByText(`Term 2${grade}`).waitFor();
  // The parent uses the same phone, so the learner's session has to end first.
  await school.signOut(home);

  await school.signIn(home, 'parent', '/class-record');
  await home.getByLabel('Child’s class / subject').selectOption('Sampaguita · Science 7');
  await home.getByRole('heading', { name: 'Science 7' }).waitFor();
  const child = home.getByRole('row', { name: 'Dela Cruz, Juan Carlos' }).filter({ hasText: 'Science 7' });
  await child.getByRole('cell', { name: `Term 2 ${grade}` }).waitFor();
});

test('a quiz copied from paper arrives as typed, whatever comes in between', async () => {
  const { load, item } = school.db.get<{ load: number; item: number }>(
    `SELECT l.id AS load, i.id AS item FROM grade_items i JOIN teaching_loads l ON l.id = i.load_id
     JOIN sections s ON s.id = l.section_id JOIN users u ON u.teacher_id = l.teacher_id
     WHERE u.username = 'teacher' AND s.section_name = 'Mabini' AND i.period = 2 AND i.title = 'Quiz 1'`,
  ) ?? { load: 0, item: 0 };
  const laptop = await school.newDevice({ serviceWorkers: 'allow' });
  const page = await laptop.newPage();
  await school.signIn(page, 'teacher', `/class-record?load=${load}&period=2`);
  const cells = page.locator(`[data-learner] [data-cell="${item}"]`);
  await cells.first().waitFor();
  await school.prepareForOffline(page);
  const learners = await page
    .locator('[data-learner]')
    .evaluateAll((rows) => rows.map((row) => Number(row.getAttribute('data-learner'))));
  expect(learners).toHaveLength(60);

  // The scores repeat as 0, 7, 14, because three steps of 7 make 21 and the remainder starts
  // again. Zeros are among them on purpose of the comparison below, where a missing score does not
  // equal 0.
  const paper = learners.map((_, row) => (row * 7) % 21);
  // The end is exclusive, so copy(0, 12) fills rows 0 to 11. Nothing is focused here: Enter
  // carries the cursor on, and the caller sets it only at the start and after a reload.
  const copy = async (from: number, to: number) => {
    for (const score of paper.slice(from, to)) {
      await page.keyboard.type(String(score));
      await page.keyboard.press('Enter');
    }
  };
  const says = (text: string) => page.locator('.record-status').getByText(text).waitFor();

  await cells.first().focus();
  await copy(0, 12);
  await says('Saved automatically.');
  await copy(12, 20);
  // Rows 12 to 19 were typed with no wait for a save, so the signal goes while some may still be
  // on their way.
  await laptop.setOffline(true);
  await copy(20, 30);
  await says('Saved offline; synchronization is queued.');
  // The reload happens without signal, which works only because this device allows service workers
  // and was prepared for it. It also drops the focus, hence the return to row 30.
  await page.reload();
  await cells.nth(30).focus();
  await copy(30, 40);
  await says('Working offline');

  // In another tab, the teacher corrects the first score.
  const secondTab = await laptop.newPage();
  await secondTab.goto(`/class-record?load=${load}&period=2`);
  await secondTab.locator(`[data-learner] [data-cell="${item}"]`).first().focus();
  await secondTab.keyboard.type('19');
  await secondTab.locator('.record-status').getByText('Saved offline').waitFor();
  // The expected column follows the correction. 19 does not occur in the pattern, so it cannot be
  // taken for an older score.
  paper[0] = 19;

  await page.bringToFront();
  await laptop.setOffline(false);
  // Typing goes on at row 40 in the first tab, which loaded before the correction. Its own saves
  // must not bring back the old first score.
  await copy(40, 60);
  const stored = () =>
    new Map(
      school.db
        .all<{ learner_id: number; score: number }>(
          'SELECT learner_id, score FROM grade_scores WHERE item_id = ?',
          [item],
        )
        .map(({ learner_id, score }) => [learner_id, score]),
    );
  // The column is read anew at each poll, in the order of the page's rows, until all sixty scores
  // match.
  await expect.poll(() => learners.map((id) => stored().get(id))).toEqual(paper);
});
