/*
 * Follows what changes for a teacher when the office gives or takes a class: the rights, the work
 * mode, the news and where its link leads. Changes go mostly through the registrar's requests, and
 * the effect is read from the teacher's own replies or the stored notifications. Each test opens a
 * school of its own, because it changes advisers and accounts that the others count on.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

/**
 * Reads the column `id`, so a query for another one has to rename it, as in `teacher_id AS id`.
 * Where no row is found it gives 0 instead of failing here.
 */
const idOf = (sql: string) => school.server.db.get<{ id: number }>(sql)?.id ?? 0;

it('a teacher whom the registrar makes an adviser opens the class at once', async () => {
  const registrar = await school.signIn('registrar');
  // Signed in before the class is given and not again after it, so the rights below can't come
  // from a new sign-in.
  const teacher = await school.signIn('teacher');
  const adviser_id = idOf("SELECT teacher_id AS id FROM users WHERE username = 'teacher'");
  const narra = idOf("SELECT id FROM sections WHERE section_name = 'Narra' AND school_year_id = 2");
  const lastYears = idOf("SELECT id FROM sections WHERE section_name = 'Narra' AND school_year_id = 1");

  // A class of another year must not count: after this one alone, `is_adviser` is still false.
  await registrar('PUT', `/tavrel/sections/${lastYears}?school_year_id=1`, { adviser_id });
  expect((await teacher('GET', '/context')).data.is_adviser).toBe(false);
  await registrar('PUT', `/tavrel/sections/${narra}`, { adviser_id });
  expect((await teacher('GET', '/notifications')).data.items[0].title).toBe('You are the adviser of Narra');
  const { data } = await teacher('GET', '/context');
  expect(data).toMatchObject({ is_adviser: true, advisory_sections: [{ id: narra }] });
  expect((await teacher('GET', `/tavrel/attendance/sf2?section_id=${narra}&month=2026-10`)).status).toBe(200);
  const principal = await school.signIn('principal');
  const { items } = (await principal('GET', '/tavrel/accounts?q=teacher&status=all')).data;
  // Only the section was changed, not the account, and yet the label follows the class.
  expect(items).toContainEqual(expect.objectContaining({ username: 'teacher', role_label: 'Class Adviser' }));

  // What is on record of a closed class is still the adviser's to print.
  await registrar('DELETE', `/tavrel/sections/${narra}`);
  const { data: past } = await teacher('GET', `/tavrel/attendance/sf2?section_id=${narra}&month=2026-09`);
  expect(past.can_see_reasons).toBe(true);
});

it('who loses a class by a slip of the office learns it, of which year it is too, unless they have left', async () => {
  const registrar = await school.signIn('registrar');
  const { db } = school.server;
  const [own, other] = ['adviser', 'teacher'].map((username) =>
    idOf(`SELECT teacher_id AS id FROM users WHERE username = '${username}'`),
  ) as [number, number];
  const section = idOf(`SELECT id FROM sections WHERE adviser_id = ${own} AND school_year_id = 2`);
  // Newest first, so `[0]` is the latest news. The pattern fits gain and loss alike, such as 'You
  // are the adviser of' and 'You won’t be the adviser of'.
  const newsOf = (username: string) =>
    db
      .all<{ title: string }>(
        `SELECT title FROM notifications n JOIN users u ON u.id = n.user_id
         WHERE username = ? AND title LIKE '%the adviser of%' ORDER BY n.id DESC`,
        [username],
      )
      .map(({ title }) => title);
  const [has, lost] = ['You are the adviser of Sampaguita', 'You are no longer the adviser of Sampaguita'];
  const give = (adviser_id: number, id = section, year = 2) =>
    registrar('PUT', `/tavrel/sections/${id}?school_year_id=${year}`, { adviser_id });

  // The first change tells the adviser of the loss and the teacher of the gain, the second the
  // other way round. Read newest first, that is has, lost for the adviser and lost, has for the
  // teacher.
  await give(other);
  await give(own);
  expect([newsOf('adviser'), newsOf('teacher')]).toEqual([
    [has, lost],
    [lost, has],
  ]);

  // It ends in 2028 and so isn't over, which would silence the news, and it isn't marked as the
  // current year, which gives the news its other wording.
  const next = db.run(
    "INSERT INTO school_years (label, start_date, end_date) VALUES ('2027-2028', '2027-06-07', '2028-04-07')",
  ).id;
  const grade_level_id = idOf('SELECT id FROM grade_levels WHERE level = 7');
  // Has the same name as this year's class, so only the year in the title tells the two apart.
  const planned = { section_name: 'Sampaguita', grade_level_id, adviser_id: own };
  const { id } = (await registrar('POST', `/tavrel/sections?school_year_id=${next}`, planned)).data;
  await give(other, id, next);
  const notNextYear = 'You won’t be the adviser of Sampaguita in 2027-2028';
  expect(newsOf('adviser')[0]).toBe(notNextYear);

  // Who has left may still open the account as a parent.
  db.run("UPDATE teachers SET employment_status = 'resigned' WHERE id = ?", [own]);
  // This year's class was back with the former adviser, so this is a real loss. Were it still
  // told, 'You are no longer the adviser of Sampaguita' would come first here.
  await give(other);
  expect(newsOf('adviser')[0]).toBe(notNextYear);
});

it('news of an own class leads to it, also when the class was only just entered', async () => {
  const registrar = await school.signIn('registrar');
  const teacher = await school.signIn('teacher');
  const adviser_id = idOf("SELECT teacher_id AS id FROM users WHERE username = 'teacher'");
  const grade_level_id = idOf('SELECT id FROM grade_levels WHERE level = 7');
  // The & would end the search in the link if it weren't encoded, and only 'Santan ' would be
  // looked for.
  const entered = { section_name: 'Santan & Ilang-Ilang', grade_level_id, adviser_id };
  const { id } = (await registrar('POST', '/tavrel/sections', entered)).data;
  const { link } = (await teacher('GET', '/notifications')).data.items[0];
  // The link is the path of a page; with `/tavrel` before it, the same path and search ask the
  // server for the list.
  const { data } = (await teacher('GET', `/tavrel${link}`)).data;
  expect(data.map((section: { id: number }) => section.id)).toEqual([id]);
});

it('an adviser keeps the class as long as the section has it, and sends what was entered before', async () => {
  const registrar = await school.signIn('registrar');
  const { db } = school.server;
  // Gives the account a second role that has nothing to do with classes, to show below that a
  // class changes the teaching mode only.
  db.run(
    `UPDATE users SET roles = '["parent"]', work_modes = '["subject_teacher","parent"]', active_work_mode = 'subject_teacher'
     WHERE username = 'teacher'`,
  );
  const teacher = await school.signIn('teacher');
  const adviser_id = idOf("SELECT teacher_id AS id FROM users WHERE username = 'teacher'");
  const narra = idOf("SELECT id FROM sections WHERE section_name = 'Narra' AND school_year_id = 2");
  // Asks in the given mode and tells which one the server took, or only the status where it
  // refused.
  const seenIn = async (mode: string) => {
    const { status, data } = await teacher('GET', '/context', undefined, { 'X-Nimbra-Work-Mode': mode });
    return status === 200 ? [data.active_work_mode, data.is_adviser] : status;
  };
  expect(await seenIn('subject_teacher')).toEqual(['subject_teacher', false]);
  await registrar('PUT', `/tavrel/sections/${narra}`, { adviser_id });
  // The device still sends the mode from before the class was given. It is moved to the new one
  // instead of being refused, and line by line below the same holds when the class is taken away.
  expect(await seenIn('subject_teacher')).toEqual(['class_adviser', true]);
  expect(await seenIn('parent')).toEqual(['parent', false]);
  await registrar('PUT', `/tavrel/sections/${narra}`, { adviser_id: null });
  expect(await seenIn('class_adviser')).toEqual(['subject_teacher', false]);
  // Only a teaching mode is exchanged for the other; one that the account doesn't have at all is
  // refused.
  expect(await seenIn('principal')).toBe(403);
});

it('a class opens its own forms to a head teacher, and none of the whole school to the office', async () => {
  const registrar = await school.signIn('registrar');
  const headTeacher = await school.signIn('headteacher');
  const adviser_id = idOf("SELECT teacher_id AS id FROM users WHERE username = 'headteacher'");
  const narra = idOf("SELECT id FROM sections WHERE section_name = 'Narra' AND school_year_id = 2");
  await registrar('PUT', `/tavrel/sections/${narra}`, { adviser_id });
  const seenIn = async (mode: string) => {
    const asked = { 'X-Nimbra-Work-Mode': mode };
    const { tavrel } = (await headTeacher('GET', '/context', undefined, asked)).data;
    const { data } = await headTeacher('GET', '/tavrel/reports/options?form=sf9', undefined, asked);
    // Where the options are refused there is no data, and the list of sections comes out as
    // undefined.
    return [tavrel.can_view_school_forms, data?.sections.map(({ id }: { id: number }) => id)];
  };
  // Exactly the own class, though the same person also has an office in the school.
  expect(await seenIn('class_adviser')).toEqual([true, [narra]]);
  expect(await seenIn('head_teacher')).toEqual([false, undefined]);
});

it('an adviser who registers finds the own class', async () => {
  const { db } = school.server;
  // The registration repeats the number and name of a teacher on record who has a class already,
  // so that the new account can be matched with that record.
  const known = db.get<{ employee_id: string; firstname: string; lastname: string; section: number }>(
    `SELECT t.employee_id, t.firstname, t.lastname, s.id AS section FROM teachers t JOIN sections s ON s.adviser_id = t.id
     WHERE s.section_name = 'Narra' AND s.school_year_id = 2`,
  );
  const password = 'Bagong-guro-2026';
  const email = 'narra@morvad.example';
  await school.send('POST', '/registration/teacher', {
    ...known,
    email,
    school_id: '1',
    position: 'Teacher I',
    password,
    password_confirmation: password,
    accept_privacy: true,
  });
  const principal = await school.signIn('principal');
  const { registration_requests } = (await principal('GET', '/tavrel/accounts')).data;
  // The last request in the list is taken for the one just sent. It is approved before the sign-in
  // below.
  await principal('POST', `/tavrel/accounts/registrations/${registration_requests.at(-1).id}`, {
    decision: 'approved',
    review_note: null,
  });
  const { data } = await school.send('POST', '/auth/login', { identifier: email, password });
  // Nobody has named an adviser since the registration: the class comes with the teacher's record.
  expect(data.user.is_adviser).toBe(true);
});
