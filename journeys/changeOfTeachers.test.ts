/*
 * Hands a class record to a substitute for a week and back again, while the teacher's phone is
 * offline for part of it. School, phone and laptop share one timeline, moved from Friday 9 October
 * to Monday, Tuesday and the Monday after. Both people type into the same column, overlapping in
 * one row, and the teacher's page must end up with the combined scores.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { isStanding } from '../server/scheduling/standing.ts';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool({ now: '2026-10-09T15:30:00+08:00' });
  // The substitute has been here before.
  school.db.run(
    "UPDATE users SET password_change_required = 0, privacy_accepted_at = ? WHERE username = 'newteacher'",
    ['2026-09-01T00:00:00.000Z'],
  );
});

afterEach(() => school.close());

/** The office gives all hours of a class to a substitute for a week. */
async function planSubstitute(section: number, subject: number, days: [first: string, last: string]) {
  const office = await (await school.newDevice()).newPage();
  await school.signIn(office, 'principal');
  // Takes the hours that stand in the regular program, using the same condition as the server.
  // Each is a separate entry, so the change has to be made once for each of them.
  const hours = school.db.all<{ id: number }>(
    `SELECT e.id FROM schedule_entries e WHERE section_id = ? AND subject_id = ? AND term = 2 AND ${isStanding}`,
    [section, subject],
  );
  for (const { id } of hours) {
    await office.goto(`/class-program?section=${section}&schedule=${id}`);
    const editor = office.getByRole('dialog', { name: 'Edit schedule entry' });
    const offered = editor.locator('#schedule-teachers option[value*="Magbanua"]');
    await editor.getByLabel('Teacher *').fill((await offered.getAttribute('value')) ?? '');
    await editor.getByLabel('Effective start date').fill(days[0]);
    await editor.getByLabel('Effective end date').fill(days[1]);
    await editor.getByRole('button', { name: 'Save and synchronize' }).click();
    // The editor goes away once the change is saved. Opening the next hour earlier could break off
    // the request.
    await editor.waitFor({ state: 'detached' });
  }
}

const cellOf = (page: Page, item: number, row: number) =>
  page.locator(`[data-learner] [data-cell="${item}"]`).nth(row);

/**
 * Starts at the given row, counted from zero, and relies on Enter to move down. Scores 22 and 23
 * from row 1 thus land in rows 1 and 2.
 */
async function type(page: Page, item: number, row: number, scores: number[]) {
  await cellOf(page, item, row).focus();
  for (const score of scores) {
    await page.keyboard.type(String(score));
    await page.keyboard.press('Enter');
  }
}

const statusOf = (page: Page, text: string) => page.locator('.record-status').getByText(text).waitFor();

test('a substitute goes on in the class record of the teacher, who has it back with all that both have typed', async () => {
  const { load, section, subject, item } = school.db.get<
    Record<'load' | 'section' | 'subject' | 'item', number>
  >(
    `SELECT r.id AS load, r.section_id AS section, r.subject_id AS subject, i.id AS item FROM class_records r
     JOIN sections s ON s.id = r.section_id JOIN subjects b ON b.id = r.subject_id
     JOIN grade_items i ON i.load_id = r.id AND i.period = 2 AND i.title = 'Quiz 2'
     WHERE s.section_name = 'Sampaguita' AND b.name = 'Science 7'`,
  ) ?? { load: 0, section: 0, subject: 0, item: 0 };
  const record = `/class-record?load=${load}&period=2`;
  // Uses `phone` and `laptop`, which are declared further down, so it can't be called before both
  // exist. All clocks move together, since a device left on another day would disagree with the
  // school about who has the class.
  const moveTo = async (moment: string) => {
    school.clock.set(moment);
    for (const device of [phone, laptop]) await device.clock.setSystemTime(moment);
  };
  const phone = await school.newDevice({ viewport: { width: 390, height: 844 }, hasTouch: true });
  const laptop = await school.newDevice();
  const own = await phone.newPage();
  await school.signIn(own, 'teacher', record);
  // The record must be on the phone before the signal goes, as nothing can be loaded afterwards.
  await cellOf(own, item, 0).waitFor();
  await planSubstitute(section, subject, ['2026-10-12', '2026-10-16']);

  // On Friday the teacher has no signal until Tuesday.
  await phone.setOffline(true);
  await type(own, item, 0, [11, 12]);
  // Confirms that the two scores are kept on the phone before time moves on.
  await statusOf(own, 'Saved offline');

  await moveTo('2026-10-12T07:10:00+08:00');
  const page = await laptop.newPage();
  // No load is given in the address: the substitute has to be led to the right class by the plan
  // alone.
  await school.signIn(page, 'newteacher', '/class-record');
  await page.getByText('Sampaguita · Kristine Joy V. Magbanua').waitFor();
  await type(page, item, 1, [22, 23]);
  await statusOf(page, 'Saved automatically.');

  await moveTo('2026-10-13T07:10:00+08:00');
  // The scores typed on Friday can leave the phone now, on a day when the class belongs to the
  // substitute, and the teacher is told so.
  await phone.setOffline(false);
  await own.getByText('Kristine Joy V. Magbanua has Science 7 of Sampaguita in Term 2 now.').waitFor();

  await moveTo('2026-10-19T07:10:00+08:00');
  await own.reload();
  const scores = () => Promise.all([0, 1, 2].map((row) => cellOf(own, item, row).textContent()));
  // Row 0 was filled by the teacher alone and row 2 by the substitute alone. Row 1 got 12 on
  // Friday and 22 on Monday; the later entry stays, although the 12 reached the school after it.
  await expect.poll(scores).toEqual(['11', '22', '23']);
  // The substitute's page was left open over the weekend. Getting the focus is what makes it
  // notice that the class has gone back.
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await page.getByText('Jose Rafael I. Santiago has Science 7 of Sampaguita in Term 2 now.').waitFor();
});
