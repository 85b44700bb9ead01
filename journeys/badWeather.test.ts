/*
 * Enters a whole class worth of marks and of scores while the connection misbehaves, then compares
 * the database with what was typed. Both tests follow the same path: open the page in good
 * conditions, work out the entries by a formula, start the weather, enter them, clear the weather
 * and poll the stored rows. The devices' clocks are an hour wrong, one ahead and one behind, so
 * the result may not depend on the device's time. Each test gets a school of its own.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';
import { badWeather } from './support/weather.ts';

/** On a line that drops, delays, answers with errors and with foreign pages, the school gets what was entered. */

let school: School;

beforeEach(async () => {
  school = await openSchool({ now: '2026-10-06T10:10:00+08:00' });
});

afterEach(() => school.close());

test('the marks of a class', async () => {
  const phone = await school.newDevice({
    minutesFast: 60,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
  });
  const page = await phone.newPage();
  await school.signIn(page, 'adviser', '/attendance?section_id=12');
  const rows = page.getByRole('gridcell', { name: /^PALC of/ });
  await rows.first().waitFor();
  const names = ['P · Present', 'A · Absent', 'L · Late', 'C · Cutting class'];
  const statuses = ['present', 'absent', 'late', 'cutting_class'];
  // Gives rows 0, 1, 2, 3 the marks 0, 3, 2, 1 and then starts over, so neighbours differ and a
  // mark that slips by one row is noticed. The number picks from `names` and `statuses` alike, so
  // the two lists must keep the same order.
  const marks = Array.from({ length: await rows.count() }, (_, row) => (row * 3) % 4);

  const weather = await badWeather(phone);
  for (const [row, mark] of marks.entries()) {
    await rows.nth(row).getByRole('button', { name: names[mark] }).tap();
    // The eye is on the class between two learners.
    if (row % 9 === 8) await page.waitForTimeout(1_500);
  }
  // At least four different kinds of trouble must have been met, otherwise the run would prove
  // little.
  await expect.poll(() => new Set(weather.met).size).toBeGreaterThan(3);
  await weather.clear();

  // The order has to match the rows on the page, because marks are compared by position. The start
  // at 10:00 also proves that the phone's clock, at 11:10, did not move them to another class.
  const stored = () =>
    school.db
      .all<{ status: string }>(
        `SELECT m.status FROM attendance_marks m JOIN schedule_entries e ON e.id = m.schedule_id
         JOIN learners l ON l.id = m.learner_id
         WHERE m.date = '2026-10-06' AND m.section_id = 12 AND e.time_start = '10:00'
         ORDER BY l.sex DESC, l.lastname, l.firstname`,
      )
      .map(({ status }) => status);
  await expect.poll(stored).toEqual(marks.map((mark) => statuses[mark]));
});

test('the scores of a quiz', async () => {
  const { load, item } = school.db.get<{ load: number; item: number }>(
    `SELECT l.id AS load, i.id AS item FROM grade_items i JOIN teaching_loads l ON l.id = i.load_id
     JOIN sections s ON s.id = l.section_id JOIN users u ON u.teacher_id = l.teacher_id
     WHERE u.username = 'teacher' AND s.section_name = 'Mabini' AND i.period = 2 AND i.title = 'Quiz 1'`,
  ) ?? { load: 0, item: 0 };
  const laptop = await school.newDevice({ minutesFast: -60 });
  const page = await laptop.newPage();
  await school.signIn(page, 'teacher', `/class-record?load=${load}&period=2`);
  const cells = page.locator(`[data-learner] [data-cell="${item}"]`);
  await cells.first().focus();
  // Learners are taken in the order the page shows them, so the stored scores can be looked up by
  // the same positions.
  const learners = await page
    .locator('[data-learner]')
    .evaluateAll((rows) => rows.map((row) => Number(row.getAttribute('data-learner'))));
  // Yields 0, 11, 1, 12 and so on, always from 0 to 20. The first learner gets a zero, which must
  // be stored as a score and not be taken for an empty cell.
  const paper = learners.map((_, row) => (row * 11) % 21);

  const weather = await badWeather(laptop);
  for (const [row, score] of paper.entries()) {
    // Typing goes to whichever cell has the focus. Only the first was focused by hand, so Enter
    // has to move on to the next learner even while saves fail.
    await page.keyboard.type(String(score));
    await page.keyboard.press('Enter');
    if (row % 10 === 9) await page.waitForTimeout(1_500);
  }
  await expect.poll(() => new Set(weather.met).size).toBeGreaterThan(3);
  await weather.clear();

  const stored = () =>
    learners.map(
      (learner) =>
        school.db.get<{ score: number }>(
          'SELECT score FROM grade_scores WHERE item_id = ? AND learner_id = ?',
          [item, learner],
        )?.score,
    );
  await expect.poll(stored).toEqual(paper);
});
