/*
 * Follows a new teacher from registration to the first classes, with the teacher and the office on
 * separate devices. The office approves the request, the teacher signs in and completes the
 * profile, and the office then hands over three classes of a colleague. At the end the class
 * program, the class record and the attendance page must agree on them. The steps build on one
 * another and cannot change places.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  // Before the first period, today's classes can still change hands.
  school = await openSchool({ now: '2026-10-06T06:30:00+08:00' });
});

afterEach(() => school.close());

const email = 'hannah.bautista@morvad.example';
const password = 'Guro-2026-bago';
/**
 * Must equal the first and last name typed in `register`, joined by a space, because the office
 * finds the request and the teacher by it.
 */
const name = 'Hannah Mae Bautista';

const press = (page: Page, label: string) => page.getByRole('button', { name: label, exact: true }).click();

async function register(page: Page): Promise<void> {
  await page.goto('/register/teacher');
  await page.getByLabel('First name').fill('Hannah Mae');
  await page.getByLabel('Last name').fill('Bautista');
  await page.getByLabel('Morvad email').fill(email);
  await page.getByLabel('Employee ID').fill('4990017');
  await page.getByLabel('Position').selectOption('Teacher I');
  await page.getByLabel('District').selectOption('Maliwanag District');
  await page.getByRole('combobox', { name: 'School' }).selectOption('Maliwanag National High School');
  // The exact role and name keep this apart from the field that confirms the password, whose label
  // contains the same word.
  await page.getByRole('textbox', { name: 'Password', exact: true }).fill(password);
  await page.getByLabel('Confirm password').fill(password);
  await page.getByRole('checkbox').check();
  await press(page, 'Register in Tavrel');
  // Waits for the confirmation, so that the request exists before the office looks for it.
  await page.getByText('Request received').waitFor();
}

/**
 * Needs a page that is signed in. After each upload it waits for the visible result before moving
 * on, so that no upload is cut short. The file paths are relative to the folder the tests are run
 * from.
 */
async function completeProfile(page: Page): Promise<void> {
  await page.goto('/settings/profile');
  await page.getByLabel('Contact number').fill('0917 555 0142');
  await page.getByRole('checkbox', { name: /^Science/ }).check();
  await press(page, 'Save profile');
  await page.getByText('Profile updated in the shared NIMBRA identity.').waitFor();
  await page.getByRole('tab', { name: /^Profile picture/ }).click();
  await page.getByLabel('Profile picture file').setInputFiles('public/school-seal.png');
  await page.getByRole('heading', { name: 'Profile picture ready' }).waitFor();
  await page.getByRole('tab', { name: 'E-signature' }).click();
  await page.getByLabel('Signature file').setInputFiles('public/nimbra-mark.png');
  await page.getByRole('img', { name: 'Saved e-signature' }).waitFor();
}

/** Today's science classes of the colleague who has too many. */
const classesToGive = () =>
  school.db.all<{ id: number; section_id: number; section: string }>(
    `SELECT e.id, e.section_id, s.section_name AS section FROM schedule_entries e
     JOIN sections s ON s.id = e.section_id JOIN users u ON u.teacher_id = e.teacher_id
     WHERE u.username = 'teacher' AND s.school_year_id = 2 AND e.term = 2 AND e.day = 'Tuesday'
     ORDER BY e.time_start LIMIT 3`,
  );

test('a new teacher is let in, and finds the classes that the office gives away on every page', async () => {
  const own = await school.newDevice();
  const page = await own.newPage();
  await register(page);

  const computer = await school.newDevice();
  const office = await computer.newPage();
  await school.signIn(office, 'principal', '/notifications');
  // Another registration waits already.
  await office.getByText(`${name} and others ask for accounts`).click();
  await press(office, `Approve ${name}`);
  await press(office, 'Approve registration');
  await office.getByText(`${name} can sign in now.`).waitFor();

  await page.getByRole('link', { name: 'Return to sign in' }).click();
  // Uses the address and password from the registration, which are accepted only after the
  // approval above.
  await school.giveCredentials(page, email, password);
  await page.getByLabel('Do not show this reminder again this school year').check();
  await page.getByRole('dialog').getByText('Close', { exact: true }).click();
  await completeProfile(page);

  // Read once, before anything is handed over: the query goes by the colleague's account, so a
  // class that has changed hands would no longer be in its result.
  const given = classesToGive();
  for (const { id, section_id } of given) {
    await office.goto(`/class-program?section=${section_id}&schedule=${id}`);
    const editor = office.getByRole('dialog', { name: 'Edit schedule entry' });
    await editor.getByRole('button', { name: 'Suggest teacher and time' }).click();
    // Takes the suggestion that names the new teacher and keeps the lesson's time, so the classes
    // stay on Tuesday and the count below holds.
    await editor.getByRole('button', { name: new RegExp(`^${name}.*same time`) }).click();
    await editor.getByRole('button', { name: 'Save and synchronize' }).click();
    // The editor closes before the next address is opened; leaving earlier could break off the
    // saving.
    await editor.waitFor({ state: 'detached' });
  }

  const sections = given.map(({ section }) => section);
  await page.goto('/class-program?view=teacher');
  // Three is the limit in `classesToGive`, and the new teacher has no other lesson that day.
  await page.getByRole('button', { name: 'View Tuesday: 3' }).waitFor();
  for (const path of ['/class-record', '/attendance']) {
    await page.goto(path);
    await page.getByLabel('Grade level').selectOption('All grades');
    // Looked up anew on each poll, since choosing all grades may change the options.
    const offered = page.getByLabel('Section', { exact: true }).locator('option');
    // The first option is skipped as it is not one of the sections. Both lists are sorted, so
    // order does not matter, but number does: the three classes must come from three different
    // sections.
    await expect
      .poll(async () => (await offered.allTextContents()).slice(1).sort())
      .toEqual(sections.toSorted());
  }
  // Where the learners look.
  await office.goto(`/class-program?section=${given[0]?.section_id}`);
  await office.getByRole('main').getByText(name).first().waitFor();
});
