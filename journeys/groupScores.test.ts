/*
 * Lets a teacher on a phone make a group assessment with a rubric, type ten rubric scores with the
 * signal gone for six of them, and then compares three things. The groups stored with the item
 * give the expected total of each learner; the class record on the phone and the score table must
 * both agree with it. The groups are read from the database because the test ticks boxes by
 * position and does not know whom it has chosen.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool({ now: '2026-10-06T18:00:00+08:00' });
});

afterEach(() => school.close());

test('five groups are scored by a rubric on a phone, and each learner has the score at once', async () => {
  // Without hasTouch, Playwright refuses the tap() calls used below.
  const phone = await school.newDevice({
    serviceWorkers: 'allow',
    viewport: { width: 390, height: 844 },
    hasTouch: true,
  });
  const page = await phone.newPage();
  // The load joins the teacher to the section, and its id opens the right class record.
  const { load } = school.db.get<{ load: number }>(
    `SELECT l.id AS load FROM teaching_loads l JOIN sections s ON s.id = l.section_id
     JOIN users u ON u.teacher_id = l.teacher_id
     WHERE u.username = 'teacher' AND s.section_name = 'Sampaguita'`,
  ) ?? { load: 0 };
  await school.signIn(page, 'teacher', `/class-record?load=${load}&period=2`);
  const press = (name: string) => page.getByRole('button', { name, exact: true }).tap();

  await page.getByRole('tab', { name: /Performance/ }).tap();
  await press('Add item');
  // A locator is looked up anew at each use, so this one serves the form for the item and later
  // the dialog for the scores.
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Title').fill('Diorama');
  await dialog.getByLabel('Mode').selectOption('Group');
  await dialog.getByLabel('Maximum learners per group').fill('9');
  const boxes = dialog
    .getByRole('group', { name: 'Learners available for assignment' })
    .getByRole('checkbox');
  for (let group = 1; group <= 5; group++) {
    // Whoever has a group moves to the end.
    for (let place = 0; place < 9; place++) await boxes.nth(place).check();
    // The button for deleting the new group shows that it exists; ticking before that could hit
    // learners who are about to leave the front of the list.
    await press('Create group');
    await dialog.getByRole('button', { name: `Delete Group ${group}` }).waitFor();
  }
  const criteria = dialog.getByRole('textbox', { name: 'Criterion' });
  await dialog.getByLabel('Enable rubric').check();
  await criteria.fill('Accuracy');
  await press('Add criterion');
  await criteria.last().fill('Teamwork');
  await dialog.getByLabel('Points').last().fill('5');
  // The 5 points for Teamwork make a total of 15, so Accuracy counts for 10.
  await dialog.getByText('Total: 15 points').waitFor();
  await dialog.getByRole('button', { name: 'Add item' }).tap();
  await page.getByText('Assessment item added.').waitFor();

  await page.getByRole('button', { name: /^Diorama/ }).tap();
  await page.getByLabel('Group 1 Accuracy').tap();
  // Two scores for each group, Accuracy and then Teamwork: 10 + 5 = 15 for the first, 9 + 4 = 13
  // for the second, down to 6 + 1 = 7 for the fifth.
  const points = [10, 5, 9, 4, 8, 3, 7, 2, 6, 1];
  for (const [place, given] of points.entries()) {
    // The signal is gone from the second group to the fourth.
    if (place === 2) await phone.setOffline(true);
    // The notice must have appeared before the signal returns, or the test would not show that
    // scores were kept offline. The last two scores are typed with the signal back.
    if (place === 8) {
      await dialog.getByText('Saved offline; synchronization is queued.').waitFor();
      await phone.setOffline(false);
    }
    // Only the first field was tapped; Enter has to move on to the next criterion or group.
    await page.keyboard.type(String(given));
    await page.keyboard.press('Enter');
  }
  await dialog.getByRole('button', { name: 'Close' }).last().tap();

  const item = school.db.get<{ id: number; assignment_groups: string }>(
    "SELECT id, assignment_groups FROM grade_items WHERE title = 'Diorama'",
  );
  const groups: { student_ids: number[] }[] = JSON.parse(item?.assignment_groups ?? '[]');
  // Each group has two points fewer than the one before, so place 4 gives 15 - 8 = 7.
  const expected = groups.flatMap(({ student_ids }, place) =>
    student_ids.map((learner): [number, number] => [learner, 15 - 2 * place]),
  );
  // Five groups of nine; this also fails if no item was found and the list is empty.
  expect(expected).toHaveLength(45);
  const shown = await page
    .locator(`[data-learner] [data-cell="${item?.id}"]`)
    .evaluateAll((cells) =>
      cells.map((cell) => [
        Number(cell.closest('[data-learner]')?.getAttribute('data-learner')),
        Number.parseInt(cell.textContent ?? '', 10),
      ]),
    );
  // Maps are compared by learner, so the order of the rows does not matter.
  expect(new Map(shown as [number, number][])).toEqual(new Map(expected));

  const stored = () =>
    new Map(
      school.db
        .all<{ learner_id: number; score: number }>(
          'SELECT learner_id, score FROM grade_scores WHERE item_id = ?',
          [item?.id ?? 0],
        )
        .map(({ learner_id, score }) => [learner_id, score]),
    );
  // Polled, unlike the screen, because queued scores may reach the school a little later.
  await expect.poll(stored).toEqual(new Map(expected));
});
