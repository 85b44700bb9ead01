/*
 * Runs the teacher's health endpoint against a test school that is opened anew before each test
 * and closed after it. The teacher is signed in and the measurements are cleared first, so every
 * expected list holds just what its own test put in. The tests cover reading back, the limits of
 * the school year, the refused values and the refused roles.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool, type Send } from '../../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let asTeacher: Send;
beforeEach(async () => {
  school = openTestSchool();
  school.server.db.run('DELETE FROM teacher_measurements');
  asTeacher = await school.signIn('teacher');
});
afterEach(() => school.server.close());

const path = '/tavrel/profile/health';
const measured = (measurement_date: string, weight_kg: string, height_cm = '170') => ({
  measurement_date,
  height_cm,
  weight_kg,
});

it('keeps one measurement a day, the newest first', async () => {
  await asTeacher('POST', path, measured('2026-10-06', '80'));
  await asTeacher('POST', path, measured('2026-08-03', '69'));
  await asTeacher('POST', path, measured('2026-10-06', '70'));
  const { latest, history } = (await asTeacher('GET', path)).data;
  // The second entry for 2026-10-06 wins over the first: 70 / (1.7 × 1.7) = 24.22, where 80 kg
  // would give 27.68.
  expect(latest).toMatchObject({ measurement_date: '2026-10-06', weight_kg: 70, bmi: 24.22 });
  expect(history.map(({ weight_kg }: { weight_kg: number }) => weight_kg)).toEqual([70, 69]);
});

it('asks for those of this school year, also while the page shows the last one', async () => {
  await asTeacher('POST', `${path}?school_year_id=1`, measured('2026-10-06', '70'));
  // Written straight to the table because the endpoint refuses a day of last year. It copies the
  // teacher_id from the row just posted, so the POST has to come first.
  school.server.db.run(
    `INSERT INTO teacher_measurements (teacher_id, measurement_date, height_cm, weight_kg)
     SELECT teacher_id, '2025-10-07', 170, 68 FROM teacher_measurements`,
  );
  const { history } = (await asTeacher('GET', `${path}?school_year_id=1`)).data;
  expect(history).toMatchObject([{ measurement_date: '2026-10-06' }]);
});

it('takes and shows a measurement of the holidays until the next year begins', async () => {
  school.server.clock.set('2027-04-20T09:00:00+08:00');
  asTeacher = await school.signIn('teacher');
  expect((await asTeacher('POST', path, measured('2027-04-20', '70'))).status).toBe(200);
  expect((await asTeacher('GET', path)).data.latest).toMatchObject({ measurement_date: '2027-04-20' });
});

// 2026-10-06 is accepted in the tests above, so the first case lies just one day beyond the test
// school's today.
it.each([
  ['a day to come', measured('2026-10-07', '70')],
  ['a day of last year', measured('2025-10-07', '70')],
  ['a height in metres', measured('2026-10-06', '70', '1.7')],
])('refuses %s', async (_, values) => {
  expect((await asTeacher('POST', path, values)).status).toBe(422);
});

it('is for teachers', async () => {
  for (const who of ['learner', 'parent', 'nurse']) {
    expect((await (await school.signIn(who))('GET', path)).status, who).toBe(403);
  }
});
