/*
 * Follows one meeting across two devices that share a school: the principal schedules it in the
 * office, and the adviser records attendance for a class on a phone whose connection is made bad.
 * The database then shows whether each mark arrived once. Last, the office page fills a vacant
 * seat, and the chart must show the name that the database holds for it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';
import { badWeather } from './support/weather.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

test('a meeting is called, a class is checked in on a phone with bad signal, and the chart shows the new officer', async () => {
  const office = await (await school.newDevice()).newPage();
  await school.signIn(office, 'principal', '/pta?view=records');
  await office.getByRole('button', { name: 'Schedule meeting' }).click();
  const form = office.getByRole('dialog', { name: 'Schedule PTA meeting' });
  await form.getByLabel('Title').fill('Assembly at the covered court');
  await form.getByLabel('Date').fill('2026-10-06');
  await form.getByRole('button', { name: 'Save record' }).click();
  await office.getByRole('button', { name: 'View Assembly at the covered court' }).waitFor();

  const phone = await school.newDevice({ viewport: { width: 390, height: 844 } });
  const door = await phone.newPage();
  await school.signIn(door, 'adviser', '/pta?view=records');
  await door.getByRole('button', { name: 'View Assembly at the covered court' }).click();
  const waiting = door.getByRole('button', { name: 'Select attendee' });
  await waiting.first().waitFor();
  // Counted while the connection is still good, because the loop below takes its number of rounds
  // from here.
  const expected = await waiting.count();
  expect(expected).toBe(45);
  const weather = await badWeather(phone, { reads: true });
  for (let left = expected; left > 0; left--) {
    // The locator looks afresh at each use. A learner who has been given an attendee no longer has
    // this button, so first() is the next one waiting. The poll for left - 1, which is 44 after
    // the first of 45, keeps a round from starting before the last one has shown.
    await waiting.first().click();
    await door.locator('.pta-family__member').first().click();
    await expect.poll(() => waiting.count()).toBe(left - 1);
  }
  expect((await weather.clear()).length).toBeGreaterThan(2);
  const sendAgain = door.getByRole('button', { name: 'Send again' });
  // It may go by itself, and the button with it.
  await sendAgain.click({ timeout: 2_000 }).catch(() => undefined);
  // Until this text appears, marks may still be waiting on the phone, and the query below would
  // count too few.
  await door.getByText('All attendance is saved.').waitFor();
  // The two counts differ if a mark that was sent again is stored twice: parents would rise to 46
  // while the distinct learners stay at 45.
  const came = school.db.get<{ learners: number; parents: number }>(
    'SELECT COUNT(DISTINCT learner_id) AS learners, COUNT(*) AS parents FROM pta_attendance WHERE is_present',
  );
  expect(came).toEqual({ learners: 45, parents: 45 });

  await office.getByRole('button', { name: 'Manage PTA officers' }).click();
  // The name includes the word Vacant, so the button is found only while the seat is empty.
  await office.getByRole('button', { name: /Rizal \(TechPro\) HRPTA President Vacant/ }).click();
  const seat = office.getByRole('dialog', { name: /^Assign/ });
  await seat.getByRole('button', { name: 'Search' }).click();
  await seat.getByRole('radio').first().check();
  await seat.getByRole('button', { name: 'Save officer' }).click();
  await seat.waitFor({ state: 'hidden' });
  // The first person in the search result was taken without reading the name, so the database has
  // to tell who it was.
  const president = school.db.get<{ name: string }>(
    `SELECT p.spoken_name AS name FROM officers o JOIN parents p ON p.id = o.person_id
     JOIN sections s ON s.id = o.scope_id AND s.section_name = 'Rizal (TechPro)' WHERE o.body = 'hrpta'`,
  );
  await office.getByRole('tab', { name: 'Organization chart' }).click();
  await office.getByRole('button', { name: 'Show presidents' }).click();
  await office.getByRole('button', { name: new RegExp(president?.name ?? '-', 'i') }).waitFor();
});
