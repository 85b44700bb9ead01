/*
 * Puts a browser at chosen coordinates and follows a check-in or a class's marks from the page
 * into the school's database. Each test waits for the text that the page shows and then reads the
 * rows, so screen and storage have to agree. The device's position is set when it is created and
 * changed later with setGeolocation while the same page goes on. The school is opened anew before
 * each test and closed after it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

const gate = { latitude: 14.2719, longitude: 121.4155, accuracy: 12 };
/**
 * Only the latitude differs from the gate, by 0.0071 degrees. At about 111 km a degree that is
 * some 790 m, with the same accuracy, so distance alone makes the difference between refusal and
 * check-in.
 */
const market = { latitude: 14.279, longitude: 121.4155, accuracy: 12 };

/**
 * Selects by who recorded the mark. Rows that somebody else recorded for this learner would not
 * appear.
 */
const ownMarks = () =>
  school.db.all<{ status: string; time_start: string }>(
    `SELECT m.status, e.time_start FROM attendance_marks m
     JOIN schedule_entries e ON e.id = m.schedule_id JOIN users u ON u.id = m.recorded_by
     WHERE m.date = '2026-10-06' AND u.username = 'learner'`,
  );

test('a learner is refused outside the school boundary and checks in once inside it', async () => {
  const phone = await school.newDevice({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    permissions: ['geolocation'],
    geolocation: market,
  });
  const page = await phone.newPage();
  await school.signIn(page, 'learner');
  const verify = page.getByRole('button', { name: 'Verify school location' });
  await verify.tap();
  await page.getByRole('alert').filter({ hasText: 'm from the school' }).waitFor();
  expect(ownMarks()).toEqual([]);

  await phone.setGeolocation(gate);
  await verify.tap();
  await page.getByRole('heading', { name: 'Attendance successfully recorded' }).waitFor();
  // The whole list is compared, so a second row for another period would fail here as well.
  expect(ownMarks()).toEqual([{ status: 'present', time_start: '09:00' }]);

  await page.getByRole('button', { name: 'Open attendance' }).tap();
  await page.getByText('Already recorded').waitFor();
  await page.getByText('P Present').waitFor();
});

test('what a beadle marks at school without signal arrives from home', async () => {
  const phone = await school.newDevice({
    serviceWorkers: 'allow',
    permissions: ['geolocation'],
    geolocation: gate,
  });
  const page = await phone.newPage();
  await school.signIn(page, 'beadle');
  await page.getByRole('button', { name: 'Verify school location' }).click();
  await page.getByRole('heading', { name: 'Attendance successfully recorded' }).waitFor();
  await page.goto('/attendance');
  const absent = page.getByRole('row').getByRole('button', { name: 'A · Absent' });
  await absent.last().waitFor();

  await phone.setOffline(true);
  await absent.last().click();
  await page.getByText('Saved on this device').waitFor();
  // Position and both clocks change while the connection is still off. Reconnecting first could
  // let the waiting mark leave from the gate, before 17:30.
  await phone.setGeolocation(market);
  school.clock.set('2026-10-06T17:30:00+08:00');
  await phone.clock.setSystemTime('2026-10-06T17:30:00+08:00');
  await phone.setOffline(false);
  // The beadle's own check-in above is also recorded by the beadle. Comparing learner_id with
  // student_id leaves it out, so that only the classmate's mark remains.
  const marks = () =>
    school.db.all(
      `SELECT m.status FROM attendance_marks m JOIN users u ON u.id = m.recorded_by
       WHERE m.date = '2026-10-06' AND u.username = 'beadle' AND m.learner_id <> u.student_id`,
    );
  await expect.poll(marks).toEqual([{ status: 'absent' }]);
});

test('a beadle whose position was poor saves the same marks once it is better', async () => {
  const phone = await school.newDevice({ permissions: ['geolocation'], geolocation: gate });
  const page = await phone.newPage();
  await school.signIn(page, 'beadle');
  await page.getByRole('button', { name: 'Verify school location' }).click();
  await page.getByRole('heading', { name: 'Attendance successfully recorded' }).waitFor();
  // The coordinates stay those of the gate, and only the accuracy goes from 12 to 400.
  await phone.setGeolocation({ ...gate, accuracy: 400 });
  await page.goto('/attendance');
  await page.getByRole('button', { name: 'P · Present all' }).click();
  await page.getByRole('status').filter({ hasText: 'accurate to 400 m only' }).waitFor();

  await page.getByRole('button', { name: 'Open synchronization details' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Open attendance' }).click();
  await phone.setGeolocation(gate);
  await page.getByRole('button', { name: 'Send again' }).click();
  await page.getByRole('status').filter({ hasText: 'Scheduled-period attendance saved.' }).waitFor();
  const marked = school.db.get<{ count: number }>(
    `SELECT COUNT(*) AS count FROM attendance_marks m JOIN users u ON u.id = m.recorded_by
     WHERE m.date = '2026-10-06' AND u.username = 'beadle' AND m.status = 'present'`,
  );
  // The beadle's own check-in counts as one here, so passing 20 takes the marks of the class.
  expect(marked?.count).toBeGreaterThan(20);
});
