/*
 * Drives the office, principal and teacher pages in a browser and checks that what one person
 * saves is what others see and what the database holds. Each test works on a fresh school kept in
 * one shared variable, opens its own devices and signs in on them. The first test follows a new
 * section from its creation through enrollment and a dropout to the attendance and class record
 * pages. The other two disturb a save with a refused request, a record changed under an open form
 * or a lost reply, then compare the stored rows.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';
import { badWeather } from './support/weather.ts';

let school: School;

beforeEach(async () => {
  // While the new section has Science.
  school = await openSchool({ now: '2026-10-06T17:10:00+08:00' });
});

afterEach(() => school.close());

const people = [
  { lrn: '108299000001', last: 'Abrenica', first: 'Noel', sex: 'Male' },
  { lrn: '108299000002', last: 'Zaragoza', first: 'Liwayway', sex: 'Female' },
];

const chooseSection = (page: Page) =>
  page.getByLabel('Section', { exact: true }).selectOption('Waling-Waling');

/** Science on every weekday at nine, with the demo's subject teacher. */
function scheduleScience(section: number) {
  for (const day of ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday']) {
    // The inner select of 1, 2 and 3 gives one row per term, so a weekday adds three rows and the
    // week fifteen when the subject and the teacher each match once. If either matches nothing,
    // the statement inserts nothing and raises no error. The school's clock stands at 17:10 on a
    // Tuesday, inside the 17:00 to 17:45 period written here.
    school.db.run(
      `INSERT INTO schedule_entries (section_id, subject_id, teacher_id, term, day, time_start, time_end)
       SELECT ?, b.id, t.id, n.term, ?, '17:00', '17:45' FROM subjects b, teachers t, (SELECT 1 AS term UNION SELECT 2 UNION SELECT 3) n
       WHERE b.code = 'SCI7' AND b.school_id = 1 AND t.lastname = 'Santiago'`,
      [section, day],
    );
  }
}

async function enroll(page: Page, { lrn, last, first, sex }: (typeof people)[number]) {
  await page.getByLabel('12-digit LRN').fill(lrn);
  await page.getByLabel('Last name').fill(last);
  await page.getByLabel('First name').fill(first);
  await page.getByLabel('Sex').selectOption(sex);
  await page.getByLabel('Birthdate').fill('2013-11-05');
  await page.getByRole('button', { name: 'Enroll learner' }).click();
  // The tagged count has to reach this person's place in the list: 1 after Abrenica, 2 after
  // Zaragoza. This needs a section that starts empty and is filled in the order of people. Without
  // the wait, the next learner could be typed into a form that is still being sent.
  await page
    .getByText('Currently tagged')
    .locator('..')
    .getByText(String(people.findIndex((person) => person.lrn === lrn) + 1))
    .waitFor();
}

test('a new section, its class list and a learner who leaves are the same on every record', async () => {
  const office = await school.newDevice();
  const page = await office.newPage();
  await school.signIn(page, 'registrar', '/sections');
  await page.getByRole('button', { name: 'Add Section' }).click();
  await page.getByLabel('Section name').fill('Waling-Waling');
  await page.getByLabel('Grade level').selectOption('Grade 7');
  await page.getByLabel('Adviser').selectOption({ index: 3 });
  await page.getByRole('button', { name: 'Save Section' }).click();
  await page.getByRole('button', { name: 'View details for Waling-Waling' }).click();
  // The click above waits for the saved section to be listed, so its row exists by now. The id
  // serves twice: for the timetable and for the teacher's address further down.
  const section = school.db.get<{ id: number }>(
    "SELECT id FROM sections WHERE section_name = 'Waling-Waling'",
  );
  scheduleScience(section?.id ?? 0);

  await page.getByRole('button', { name: 'Enroll learner' }).click();
  for (const person of people) await enroll(page, person);
  await page.getByRole('tab', { name: 'Current roster' }).click();
  await page
    .getByRole('row', { name: /Abrenica/i })
    .getByRole('button', { name: 'Attendance / dropout' })
    .click();
  // Both dates lie before the school's today, 6 October, so the learner has already left when the
  // principal and the teacher look.
  await page.getByLabel('First attendance date').fill('2026-09-14');
  await page.getByLabel('Exit classification').selectOption('Dropped out');
  await page.getByLabel('Last attendance date').fill('2026-10-01');
  await page.getByLabel(/^Reason/).selectOption({ index: 2 });
  await page.getByRole('button', { name: 'Record dropout' }).click();
  // The changed button shows that the dropout is recorded. The other devices may read the lists
  // only after that.
  await page.getByRole('button', { name: 'Review dropout' }).waitFor();

  const desk = await school.newDevice();
  const principals = await desk.newPage();
  await school.signIn(principals, 'principal', '/attendance/sf2');
  await chooseSection(principals);
  // The learner who stayed shows that the list has loaded. The one who left must still have a row,
  // with the last attendance date as the day of leaving.
  await principals.getByRole('row', { name: /Zaragoza, Liwayway/i }).waitFor();
  expect(await principals.getByRole('row', { name: /Abrenica, Noel/i }).textContent()).toContain(
    'Dropped out Oct 1',
  );

  const classroom = await school.newDevice();
  const teachers = await classroom.newPage();
  await school.signIn(teachers, 'teacher', `/attendance?section_id=${section?.id}`);
  const marksOf = (name: RegExp) =>
    teachers.getByRole('row', { name }).getByRole('button', { name: /Absent/ });
  // A count does not wait, and on a page still loading it would be 0 for everybody. Seeing the
  // remaining learner's button first gives the 0 for the other one its meaning.
  await marksOf(/Zaragoza/i)
    .first()
    .waitFor();
  expect(await marksOf(/Abrenica/i).count()).toBe(0);
  // What was scored before the dropout stays in the term's record.
  await teachers.goto('/class-record');
  await chooseSection(teachers);
  await teachers
    .getByText(/ZARAGOZA, Liwayway/i)
    .first()
    .waitFor();
  // Unlike the attendance page, the class record must still name the learner who left.
  expect(await teachers.getByText(/ABRENICA, Noel/i).count()).toBeGreaterThan(0);
});

test('a teacher whose designations fail to arrive is saved again, and not twice', async () => {
  const office = await school.newDevice();
  const page = await office.newPage();
  await school.signIn(page, 'principal', '/teachers');
  let refusals = 0;
  // The counter is compared before it is raised: the first request sees 0 and gets the 500, and
  // later ones see 1 or more and go through to the school.
  await page.route('**/tavrel/teacher-designations/*', (route) =>
    refusals++ === 0 ? route.fulfill({ status: 500, json: { message: 'Out of order.' } }) : route.continue(),
  );
  await page.getByRole('button', { name: 'Add Teacher' }).click();
  const form = page.getByRole('dialog');
  await form.getByLabel('Last name').fill('Quiambao-Sy');
  await form.getByLabel('First name').fill('Teresa');
  await form.getByLabel('Designation 1').selectOption({ index: 2 });
  await form.getByRole('button', { name: 'Save Teacher' }).click();
  await form.getByText('The main record was saved, but a linked update failed.').waitFor();
  // The form stays open after the half-finished save, and the same button is pressed again with
  // nothing retyped. The teacher's row exists by then, so a second insert would show up as two
  // stored rows below.
  await form.getByRole('button', { name: 'Save Teacher' }).click();
  await form.waitFor({ state: 'detached' });
  await page.getByText('Quiambao-Sy, Teresa').waitFor();
  const stored = school.db.all<{ designations: string }>(
    "SELECT designations FROM teachers WHERE lastname = 'Quiambao-Sy'",
  );
  expect(stored).toHaveLength(1);
  // One row alone would not do: the designations refused the first time must have arrived with the
  // second save.
  expect(stored[0]?.designations).toBeTruthy();
});

test('a form left open over lunch changes only what was typed, and a lost reply adds nothing twice', async () => {
  const office = await school.newDevice();
  const page = await office.newPage();
  await school.signIn(page, 'registrar', '/students?search=Abella');
  await page.getByRole('button', { name: /^Edit details for Abella, Sebastian/ }).click();
  await page.getByRole('tab', { name: 'Contact' }).click();
  await page.getByRole('dialog').getByLabel('Email').fill('sebastian@example.ph');
  const ofLearner = "lrn = '108213200052'";
  // Both changes go straight to the database while the form still holds the old surname and
  // section. A save that sent the whole form would put the old values back.
  school.db.run(`UPDATE learners SET lastname = 'Abella-Cruz' WHERE ${ofLearner}`);
  school.db.run(
    `UPDATE enrollments SET section_id = 13 WHERE is_active = 1 AND school_year_id = 2
       AND learner_id = (SELECT id FROM learners WHERE ${ofLearner})`,
  );
  await page.getByRole('button', { name: 'Save Student' }).click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // The email comes from the form, the surname and section from the changes made behind it. All
  // three must stand side by side in the active enrollment's record.
  expect(
    school.db.get(
      `SELECT l.lastname, l.email, e.section_id FROM learners l
       JOIN enrollments e ON e.learner_id = l.id AND e.is_active = 1 AND e.school_year_id = 2 WHERE ${ofLearner}`,
    ),
  ).toEqual({ lastname: 'Abella-Cruz', email: 'sebastian@example.ph', section_id: 13 });

  await page.goto('/rooms');
  await page.getByRole('button', { name: 'Add Room' }).click();
  const form = page.getByRole('dialog');
  await form.getByLabel('Room name').fill('Room 777');
  // The weather turns bad only now, so the one lost reply falls on the room's save and not on
  // loading the page.
  const weather = await badWeather(office, { order: ['lost'] });
  await form.getByRole('button', { name: 'Save Room' }).click();
  await form.getByText('Unable to reach the Nimbra service').waitFor();
  await weather.clear();
  await form.getByRole('button', { name: 'Save Room' }).click();
  await form.waitFor({ state: 'detached' });
  // Save was pressed twice, and the first request may have been carried out although its reply
  // never came. One row shows that the second press was matched to the first.
  expect(school.db.all("SELECT 1 FROM rooms WHERE room_name = 'Room 777'")).toHaveLength(1);
});
