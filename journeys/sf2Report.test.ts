/*
 * Works through the monthly attendance report as the adviser of section 12 and compares page,
 * printed PDF and database. Before each test the learner with the lowest id gets a long name, and
 * every mark of the chosen day becomes present. That learner is kept in a shared variable which
 * the locators and marksOfDay read, so they work only after the setup has run. One test corrects,
 * prints and reloads the report offline, the other marks periods over a failing connection.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { dateLabel } from '../src/app/dates/calendarDates.ts';
import { textOfPdf } from './support/pdfText.ts';
import { openSchool, type School } from './support/school.ts';
import { badWeather } from './support/weather.ts';

let school: School;
let learner: { id: number; name: string };

const date = '2026-10-01';
const longName = { last: 'Abad-Peñaflorida', first: 'Maria Concepcion Esperanza Guadalupe' };

beforeEach(async () => {
  school = await openSchool();
  const [first] = classList();
  if (!first) throw new Error('The adviser has no class.');
  school.db.run('UPDATE learners SET lastname = ?, firstname = ? WHERE id = ?', [
    longName.last,
    longName.first,
    first.id,
  ]);
  // With the whole day present, an absence found on it later can only come from the test's own
  // clicks.
  school.db.run("UPDATE attendance_marks SET status = 'present', remarks = NULL WHERE date = ?", [date]);
  // The first reading took place before the renaming, and the page is searched by the name as the
  // database lists it now.
  learner = classList().find(({ id }) => id === first.id) ?? first;
});

afterEach(() => school.close());

const classList = () =>
  school.db.all<{ id: number; name: string }>(
    `SELECT l.id, l.list_name AS name
     FROM enrollments e JOIN learners l ON l.id = e.learner_id
     WHERE e.section_id = 12 AND e.is_active = 1 ORDER BY l.id`,
  );

/**
 * Sorted by the start of the period, one status for each mark of the learner on that day.
 */
const marksOfDay = () =>
  school.db
    .all<{ status: string }>(
      `SELECT m.status FROM attendance_marks m JOIN schedule_entries e ON e.id = m.schedule_id
       WHERE m.learner_id = ? AND m.date = ? ORDER BY e.time_start`,
      [learner.id, date],
    )
    .map(({ status }) => status);

const dayOf = (page: Page) =>
  page.getByRole('button', { name: `Open ${learner.name} attendance for ${dateLabel(date)}` });
const rowOf = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name });

/** The month's absences at the end of a row. */
const absences = async (page: Page, name: string) =>
  Number(await rowOf(page, name).getByRole('cell').nth(-3).textContent());

/**
 * Returns only when the row of this very button says Saved, so the next period isn't pressed while
 * this one is under way.
 */
async function markPeriod(page: Page, subject: string, mark: string) {
  const button = page.getByRole('button', { name: `${mark} for ${subject}` });
  await button.click();
  await page.getByRole('row').filter({ has: button }).getByText('Saved', { exact: true }).waitFor();
}

test('an adviser corrects a day of the monthly report, prints it, and opens it again without connection', async () => {
  const laptop = await school.newDevice({ serviceWorkers: 'allow' });
  // The dialog of the browser can't be opened here; the page is printed below.
  await laptop.addInitScript(() => {
    window.print = () => undefined;
  });
  const page = await laptop.newPage();
  await school.signIn(page, 'adviser', '/attendance/sf2');
  await school.prepareForOffline(page);
  await dayOf(page).waitFor();
  const before = await absences(page, 'COMBINED TOTAL');

  await dayOf(page).click();
  const periods = page.getByRole('dialog').getByRole('rowheader');
  await periods.first().waitFor();
  // Takes the first child node of each row header, because the buttons are named after the subject
  // alone and not after whatever else the header holds.
  const subjects = await periods.evaluateAll((cells) =>
    cells.map((cell) => cell.firstChild?.textContent ?? ''),
  );
  // Four of five in the morning and two of three in the afternoon make a day.
  for (const subject of [...subjects.slice(0, 4), ...subjects.slice(-2)]) {
    // Of eight periods the two slices take indexes 0 to 3 and 6 to 7. Those at 4 and 5 stay
    // present.
    await markPeriod(page, subject, 'Absent');
  }
  await page.getByRole('button', { name: 'Close dialog' }).click();
  await dayOf(page).getByText('X').waitFor();
  expect(await absences(page, learner.name)).toBe(1);
  // Six absent periods of one learner raise the class total by one, since the report counts days.
  expect(await absences(page, 'COMBINED TOTAL')).toBe(before + 1);

  // The page's timers stand still until resume, so none of them can change the page between the
  // print click and the finished PDF.
  await laptop.clock.pauseAt('2026-10-06T12:00:00+08:00');
  await page.getByRole('button', { name: 'Print / PDF' }).click();
  await page.locator('body.prints-one-element').waitFor();
  const pages = textOfPdf(await page.pdf({ preferCSSPageSize: true, printBackground: true }));
  await laptop.clock.resume();
  expect(pages).toHaveLength(3);
  const printed = pages.join(' ');
  const names = classList().map(({ name }) => name);
  expect(names).toHaveLength(45);
  // Comparing the missing names with an empty list makes a failure show who was left out.
  expect(names.filter((name) => !printed.includes(name))).toEqual([]);
  // The second page has the form's head, and its totals have learners above them.
  expect(pages[1]).toMatch(
    /October .* Sampaguita .* Page 2 of 3 No\. Name of Learner .* COMBINED TOTAL Per Day/,
  );
  expect(names.filter((name) => pages[1]?.includes(name)).length).toBeGreaterThanOrEqual(5);
  expect(pages[2]).toContain('Page 3 of 3');
  expect(printed).not.toContain('Refresh');

  await laptop.setOffline(true);
  await page.reload();
  await page.getByText('Working offline · saved').waitFor();
  await dayOf(page).getByText('X').waitFor();
  expect(await absences(page, learner.name)).toBe(1);
});

test('in bad weather, each period ends as it was last marked', async () => {
  const laptop = await school.newDevice();
  const page = await laptop.newPage();
  await school.signIn(page, 'adviser', '/attendance/sf2');
  await dayOf(page).click();
  const dialog = page.getByRole('dialog');
  const late = dialog.getByRole('button', { name: /^Late for/ });
  await late.first().waitFor();
  const weather = await badWeather(laptop);
  const count = await late.count();
  const unmarked = dialog.getByRole('button', { name: /^Late for/, pressed: false });
  // A mark that the failing server refuses goes back to the one before: the adviser presses again.
  while ((await unmarked.count()) > 0) {
    // A pressed button drops out of the unmarked ones, so first() is a different button after each
    // click. The number of clicks is fixed at the start of the round. Marks that fall back
    // meanwhile are left to the outer loop.
    for (let left = await unmarked.count(); left > 0; left--) await unmarked.first().click();
    await expect.poll(() => dialog.getByText('Saving…').count()).toBe(0);
    // Sooner, the same mark once more would be the second half of a double press.
    await page.waitForTimeout(500);
  }
  // Each of the four kinds of trouble must have occurred at least once, otherwise the run has
  // proved too little.
  expect(await weather.clear()).toEqual(expect.arrayContaining(['silent', 'lost', 'failing', 'foreign']));
  await page.reload();
  await page.getByRole('button', { name: 'Open synchronization details' }).waitFor();
  // The expected list has as many entries as there were Late buttons, so a lost period and a
  // doubled one both fail.
  await expect.poll(marksOfDay).toEqual(Array(count).fill('late'));
});
