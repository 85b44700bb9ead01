/*
 * The office adds a teacher, gives her each weekly hour of three classes, and then looks for her
 * name in the teacher program, the attendance and the class records. The teacher has to be saved
 * first, since the hours are given by picking her out of the editor's suggestions. The table of
 * classes drives both halves: its section numbers build the addresses, and its names and subjects
 * find the right entries.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  // Before the first lesson: the classes of the day already go to whom they are given.
  school = await openSchool({ now: '2026-10-06T06:40:00+08:00' });
});

afterEach(() => school.close());

/** The Science classes of a colleague, with the section and what its class record is headed with. */
const classes = [
  { section: 12, name: 'Sampaguita', subject: 'Science 7' },
  { section: 13, name: 'Rosal', subject: 'Science 7' },
  { section: 14, name: 'Narra', subject: 'Science 8' },
];

async function addTeacher(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Add teacher' }).first().click();
  const form = page.getByRole('dialog', { name: 'Add Teacher' });
  await form.getByLabel('Last name').fill('Abueva');
  await form.getByLabel('First name').fill('Liza');
  await form.getByLabel('Subject area / department').selectOption('Science');
  await form.getByLabel('Class program pool').selectOption({ label: 'Junior High School (Grades 7–10)' });
  await form.getByRole('button', { name: 'Save Teacher' }).click();
  // The dialog goes once the teacher is saved; leaving the page sooner could cut the request off.
  await form.waitFor({ state: 'detached' });
}

/** Each weekly hour of a subject, one after the other. */
async function giveSubject(page: Page, subject: string): Promise<void> {
  const hours = page.getByRole('button', { name: `Edit ${subject} schedule` });
  // Counting doesn't wait, so without this a page that is still loading would give a total of 0
  // and the loop would do nothing.
  await hours.first().waitFor();
  const total = await hours.count();
  for (let hour = 0; hour < total; hour += 1) {
    await hours.nth(hour).press('Enter');
    const editor = page.getByRole('dialog', { name: 'Edit schedule entry' });
    await editor.getByRole('button', { name: 'Suggest teacher and time' }).click();
    // Among the suggestions, the one that names her and keeps the hour where it is.
    await editor.getByRole('button', { name: /^Liza Abueva .* same time/ }).click();
    await editor.getByRole('button', { name: 'Save and synchronize' }).click();
    await editor.waitFor({ state: 'detached' });
    // The next hour waits until the card of this one bears her name: one card after hour 0, two
    // after hour 1. The count starts over with each class, as the page then shows another section.
    await expect
      .poll(() => page.locator('.program-card').filter({ hasText: 'LIZA ABUEVA' }).count())
      .toBe(hour + 1);
  }
}

test('the office gives a new teacher three classes of a colleague, and every page knows it at once', async () => {
  const office = await school.newDevice({ viewport: { width: 1366, height: 900 } });
  const page = await office.newPage();
  await school.signIn(page, 'principal', '/teachers');
  await addTeacher(page);
  for (const { section, subject } of classes) {
    await page.goto(`/class-program?view=class&section=${section}`);
    await giveSubject(page, subject);
  }
  expect(await page.getByText('need review').count()).toBe(0);

  await page.getByRole('tab', { name: 'Teacher program' }).click();
  await page.getByLabel('Teacher', { exact: true }).fill('Abueva, Liza');
  await page.getByRole('heading', { name: 'LIZA ABUEVA' }).first().waitFor();
  // Her program holds the hours of all three classes together, and nothing else.
  await expect.poll(() => page.locator('.program-card').count()).toBe(15);

  for (const { section, name, subject } of classes) {
    await page.goto(`/attendance?section_id=${section}`);
    const period = page.getByLabel('Nimbra subject / time slot');
    // The option's text holds more than the subject, so the whole label is read from the page
    // before it is chosen.
    const label = await period.locator('option', { hasText: subject }).textContent();
    await period.selectOption({ label: label ?? '' });
    // The school's day, 2026-10-06, is a Tuesday.
    await page.getByText(/Tuesday .* Liza Abueva/).waitFor();
    await page.goto(`/class-record?section_id=${section}&term=2`);
    await page.getByLabel('Teaching load').selectOption({ label: `${name} · ${subject}` });
    await page.getByText(`${name} · Liza Abueva`).waitFor();
    // With what the colleague has graded so far.
    await page.getByRole('button', { name: /^Quiz 1/ }).waitFor();
  }
});
