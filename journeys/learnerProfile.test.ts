/*
 * Walks through two visits to learner pages, with a new school for each. In the first, an adviser
 * goes by keyboard from the list of sections to a learner and changes a day from present to late,
 * which the calendar, the audit log and the database must all show. In the second, a registrar
 * changes pages after scrolling down and then switches tabs in the form for a new learner.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  // After the last period nobody is asked to check in.
  school = await openSchool({ now: '2026-10-06T18:00:00+08:00' });
});

afterEach(() => school.close());

test('an adviser finds a learner from another screen, corrects a day, and sees it in the month', async () => {
  const computer = await school.newDevice({ viewport: { width: 1366, height: 768 } });
  const page = await computer.newPage();
  await school.signIn(page, 'adviser', '/sections');
  await page
    .getByRole('button', { name: /^View details for/ })
    .first()
    .waitFor();
  // Two keys and a name.
  await page.keyboard.press('Control+k');
  await page.getByRole('dialog', { name: 'Search Nimbra' }).waitFor();
  await page.keyboard.type('juan carlos');
  // The result has to be there before Enter, which would otherwise have nothing to open.
  await page.getByRole('button', { name: /Dela Cruz, Juan Carlos/ }).waitFor();
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: 'Juan Carlos Bautista Dela Cruz' }).waitFor();

  await page.getByRole('tab', { name: /^Attendance record/ }).click();
  await page.getByTitle('Thursday, October 1, 2026 — Present').click();
  const day = page.getByRole('dialog', { name: /Oct 1, 2026$/ });
  await day
    .getByRole('button', { name: /^Late for/ })
    .first()
    .click();
  // The calendar lies behind the open dialog, so it is enough that the changed day is in the page.
  await page.getByTitle('Thursday, October 1, 2026 — Late').waitFor({ state: 'attached' });
  await day.getByRole('button', { name: 'Close dialog' }).click();
  await day.waitFor({ state: 'detached' });

  // The number in the tab's name must be 1: one correction, one entry.
  await page.getByRole('tab', { name: 'Audit log (1)' }).click();
  await page.getByRole('row', { name: /Maria Lourdes S. Reyes/ }).waitFor();
  const late = school.db.all(
    "SELECT 1 FROM attendance_marks WHERE learner_id = 1 AND date = '2026-10-01' AND status = 'late'",
  );
  expect(late).toHaveLength(1);
});

test('another page begins at its top, and the form of a learner shows one tab at a time', async () => {
  // The low window leaves room to scroll, without which the page would be at its top anyway.
  const computer = await school.newDevice({ viewport: { width: 1366, height: 300 } });
  const page = await computer.newPage();
  await school.signIn(page, 'registrar', '/students/1');
  await page.getByRole('heading', { name: 'Latest recorded activity' }).scrollIntoViewIfNeeded();
  await page.evaluate(() => scrollBy(0, 200));
  await page.getByRole('navigation', { name: 'Main menu' }).getByRole('link', { name: 'Students' }).click();
  await page.getByRole('heading', { name: 'Students', exact: true }).waitFor();
  expect(await page.evaluate(() => scrollY)).toBe(0);

  await page.getByRole('button', { name: 'Add Student' }).click();
  await page.getByLabel(/^Last name/).waitFor();
  // isVisible() answers at once, and also says false for a field that does not exist. The field of
  // the open tab is therefore awaited first, here and below.
  expect(await page.getByLabel(/^Enrollment date/).isVisible()).toBe(false);
  await page.getByRole('tab', { name: 'Enrollment' }).click();
  await page.getByLabel(/^Enrollment date/).waitFor();
  expect(await page.getByLabel(/^Last name/).isVisible()).toBe(false);
});
