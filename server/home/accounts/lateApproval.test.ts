/*
 * Approves a registration through the API when its school year is over, and checks that the
 * learner gets a record but no class. The same learner is then put into a class of the new year.
 */
import { expect, it } from 'vitest';
import { openTestSchool } from '../../testSchool.ts';

it('puts nobody who is accepted after the school year into its class', async () => {
  const school = openTestSchool();
  const { db, clock } = school.server;
  // The new year must be the only current one.
  db.run('UPDATE school_years SET is_current = 0');
  const { id: year } = db.run(
    "INSERT INTO school_years (label, start_date, end_date, is_current) VALUES ('2027-2028', '2027-06-07', '2028-04-07', 1)",
  );
  clock.set('2027-06-08T09:00:00+08:00');
  const registrar = await school.signIn('registrar');
  const reply = await registrar('POST', '/tavrel/accounts/registrations/1', { decision: 'approved' });
  expect(reply.message).toContain('That school year is over: take them into a class of the new one.');
  const places = () =>
    db.all(
      `SELECT e.school_year_id AS year, e.enrolled_on FROM enrollments e JOIN learners l ON l.id = e.learner_id
       WHERE l.lrn = '108234209917'`,
    );
  // No year is given in the query, so a place in the new year would fail this too.
  expect(places()).toEqual([]);

  const section = { section_name: 'Ilang-Ilang', grade_level_id: 1 };
  const { id } = (await registrar('POST', '/tavrel/sections', section)).data;
  const classList = `/tavrel/sections/${id}/learners`;
  const [learner] = (await registrar('GET', `${classList}?search=108234209917`)).data.candidates;
  await registrar('POST', classList, { student_ids: [learner.id] });
  // The place dates from the year's first day, although the clock stands one day later.
  expect(places()).toEqual([{ year, enrolled_on: '2027-06-07' }]);
  school.server.close();
});
