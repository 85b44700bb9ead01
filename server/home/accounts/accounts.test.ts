/*
 * Checks the accounts office through its HTTP routes: who may change which rights, how two open
 * forms are reconciled, and which teacher, parent or learner record a new account is joined to.
 * The tests share one school and its database and run in the order written, so names, roles and
 * usernames changed by one are met by the next. `accountOf` reads an account as the list shows it,
 * and `save` sends it back as a form would, with the values it was opened with. Where a route does
 * not show a result, the tests look into the database.
 */
import { afterAll, expect, it } from 'vitest';
import { formerValues } from '../../../src/app/http/formerValues.ts';
import type { AccountRecord } from '../../../src/home/accounts/records.ts';
import { openTestSchool, type Send } from '../../testSchool.ts';

const school = openTestSchool();
afterAll(() => school.server.close());

/**
 * The search may return other accounts too, so the exact username is picked from the items.
 * `status=all` keeps deactivated accounts findable. An unknown username gives undefined, despite
 * the declared type.
 */
async function accountOf(send: Send, username: string): Promise<AccountRecord> {
  const { data } = await send('GET', `/tavrel/accounts?q=${username}&status=all`);
  return data.items.find((account: AccountRecord) => account.username === username);
}

/** Saves the account as its form would that has been open since `shown` was read. */
function save(send: Send, shown: AccountRecord, changes: Partial<AccountRecord>) {
  // These are the values the form sends. What the list adds for display, such as `can_edit` or
  // `left`, stays out of the request.
  const { username, email, firstname, middlename, lastname, suffix, role, roles } = shown;
  const { school_id, is_active, position, grade_level_ids, section_ids } = shown;
  const fields = { username, email, firstname, middlename, lastname, suffix, role, roles };
  const record = { ...fields, school_id, is_active, position, grade_level_ids, section_ids };
  // The former values come from `record` before the changes are laid over it. From the difference
  // the server can tell what this form changed and what it merely still shows.
  return send('PUT', `/tavrel/accounts/${shown.id}`, { ...record, ...changes }, formerValues(record));
}

it('keeps what a colleague has changed, and tells of a change to the same rights', async () => {
  const one = await school.signIn('principal');
  const other = await school.signIn('superadmin');
  // Read once, before either colleague saves, so that both saves of `other` come from a form that
  // is out of date.
  const shown = await accountOf(one, 'nurse');
  expect((await save(one, shown, { role: 'registrar', roles: ['registrar'] })).status).toBe(200);

  // This form still shows the role nurse but did not change it. The new position is saved and the
  // role registrar stays.
  expect((await save(other, shown, { position: 'Nurse II' })).status).toBe(200);
  expect(await accountOf(one, 'nurse')).toMatchObject({ role: 'registrar', position: 'Nurse II' });

  // Now both have changed the role from the same starting point, so the second is refused and told
  // what is stored.
  const refused = await save(other, shown, { role: 'librarian', roles: ['librarian'] });
  expect(refused).toMatchObject({ status: 409, conflicts: { role: { stored: 'registrar' } } });
  // The refusal must leave the account untouched, not half saved.
  expect(await accountOf(one, 'nurse')).toMatchObject({ role: 'registrar', roles: ['registrar'] });
});

it('lets nobody give more rights than they have, or change their own', async () => {
  const principal = await school.signIn('principal');
  const librarian = await accountOf(principal, 'librarian');
  expect((await save(principal, librarian, { role: 'superadmin', roles: ['superadmin'] })).status).toBe(422);
  // The main role stays the same here. The further role in the list is enough for a refusal.
  expect((await save(principal, librarian, { roles: ['librarian', 'psds'] })).status).toBe(422);
  expect((await save(principal, librarian, { school_id: 2 })).status).toBe(422);
  const own = await accountOf(principal, 'principal');
  // A change to one's own roles is forbidden outright with 403, whereas the values refused above
  // give 422.
  expect((await save(principal, own, { roles: ['principal', 'nurse'] })).status).toBe(403);
  // The next save changes the same field and succeeds, so it is this address that is refused and
  // not the change of one's own email.
  expect((await save(principal, own, { email: 'SuperAdmin@school.example' })).status).toBe(422);
  expect((await save(principal, own, { email: 'head@school.example' })).status).toBe(200);

  const above = await accountOf(principal, 'superadmin');
  expect(above.can_edit).toBe(false);
  // The same body goes with each attempt, so that the password reset is refused for want of rights
  // and not for a missing password.
  const newPassword = { password: 'Bagong-salita-2026', password_confirmation: 'Bagong-salita-2026' };
  const attempts = [
    ['PUT', `/tavrel/accounts/${above.id}`],
    ['DELETE', `/tavrel/accounts/${above.id}`],
    ['DELETE', `/tavrel/accounts/${own.id}`],
    ['POST', `/tavrel/accounts/${above.id}/reset-password`],
  ] as const;
  for (const [method, path] of attempts) {
    // The path stands on both sides so that a failure names the attempt that was let through.
    expect([path, (await principal(method, path, newPassword)).status]).toEqual([path, 403]);
  }
});

it('leaves a teacher the way in as a parent, and ends the work of a role that was taken', async () => {
  const principal = await school.signIn('principal');
  // Signed in before the roles change, so the checks below show what happens to a session that is
  // already open.
  const adviser = await school.signIn('adviser');
  const shown = await accountOf(principal, 'adviser');
  expect(shown.roles).toEqual(['adviser']);
  expect((await save(principal, shown, { role: 'librarian', roles: ['librarian'] })).status).toBe(200);
  // The work mode is asked for with each request through a header, which lets one session try
  // several.
  const inMode = (mode: string) => adviser('GET', '/context', undefined, { 'X-Nimbra-Work-Mode': mode });
  expect((await inMode('class_adviser')).status).toBe(403);
  // The account listed the role adviser alone, and yet the way in as a parent stays open after
  // that role is taken.
  expect((await inMode('parent')).data.tavrel.linked_student_count).toBeGreaterThan(0);
  // Also after a slip that made them a parent alone.
  for (const role of ['parent', 'adviser']) {
    // Read again in each round, because the save before it changed the roles and an old reading
    // would conflict.
    const before = await accountOf(principal, 'adviser');
    expect((await save(principal, before, { role, roles: [role] })).status).toBe(200);
  }
  expect((await inMode('parent')).data.tavrel.linked_student_count).toBeGreaterThan(0);
  // With the role given back, the same session works as staff again.
  expect((await inMode('adviser')).data.tavrel.viewer_mode).toBe('staff');
});

it('renames a teacher who is also a parent everywhere', async () => {
  const principal = await school.signIn('principal');
  const shown = await accountOf(principal, 'adviser');
  expect((await save(principal, shown, { lastname: 'Reyes-Tan' })).status).toBe(200);
  // Both joins are inner ones, so a row comes back only if the account is linked to a teacher and
  // to a parent.
  const names = school.server.db.get(
    `SELECT u.lastname AS account, t.lastname AS teacher, p.lastname AS parent FROM users u
     JOIN teachers t ON t.id = u.teacher_id JOIN parents p ON p.id = u.parent_id WHERE u.id = ?`,
    [shown.id],
  );
  expect(names).toEqual({ account: 'Reyes-Tan', teacher: 'Reyes-Tan', parent: 'Reyes-Tan' });
});

it('opens the assigned sections to a teacher, and shuts out who was deactivated', async () => {
  const principal = await school.signIn('principal');
  const shown = await accountOf(principal, 'teacher');
  const asTeacher = await school.signIn('teacher');
  const taught = async () => (await asTeacher('GET', '/context')).data.teacher.subject_teacher_section_ids;
  const { sections } = (await principal('GET', '/tavrel/accounts')).data;
  // Must be read before the save: the section to add is one of school 1 that the teacher does not
  // have yet.
  const before = await taught();
  const added = sections.find(
    ({ id, school_id }: { id: number; school_id: number }) => school_id === 1 && !before.includes(id),
  );
  expect((await save(principal, shown, { section_ids: [added.id] })).status).toBe(200);
  // Read through the session opened earlier, so a newly assigned section needs no new sign-in.
  expect(await taught()).toContain(added.id);
  expect((await principal('DELETE', `/tavrel/accounts/${shown.id}`)).status).toBe(200);
  // Deactivating also ends the session that was open, which answers 401 and not 403.
  expect((await asTeacher('GET', '/context')).status).toBe(401);
});

it('opens a new account with the office’s password once, then with the owner’s', async () => {
  const principal = await school.signIn('principal');
  const password = 'Unang-salita-2026';
  const account = {
    username: 'clerk',
    firstname: 'Lito',
    lastname: 'Abad',
    role: 'admin_assistant',
    roles: ['admin_assistant'],
    school_id: 1,
    is_active: true,
    password,
    password_confirmation: password,
  };
  expect((await principal('POST', '/tavrel/accounts', { ...account, password: 'maikli' })).status).toBe(422);
  // The username is taken, and that alone is enough for a refusal. The repeated press below would
  // fail the same way without its key.
  expect((await principal('POST', '/tavrel/accounts', { ...account, username: 'nurse' })).status).toBe(422);
  // Both presses carry one idempotency key, so the second gets the success of the first and makes
  // no second account.
  const press = () => principal('POST', '/tavrel/accounts', account, { 'Idempotency-Key': 'clerk' });
  expect([(await press()).status, (await press()).status]).toEqual([200, 200]);
  const { data } = await school.send('POST', '/auth/login', { identifier: 'clerk', password });
  // The password chosen by the office serves for the first sign-in, which then demands a new one.
  expect(data).toMatchObject({ password_change_required: true, privacy_required: true });
  // Its username stays taken.
  const { id = 0 } =
    school.server.db.get<{ id: number }>("SELECT id FROM users WHERE username = 'clerk'") ?? {};
  expect((await principal('DELETE', `/tavrel/accounts/${id}`)).status).toBe(200);
  // The key does not bring back the old success once the account is deactivated. The office is
  // told of that instead.
  expect(await press()).toMatchObject({ status: 409, message: expect.stringMatching(/deactivated since/) });
});

it('joins a new teacher’s account to the record to which classes are given', async () => {
  const principal = await school.signIn('principal');
  const { db } = school.server;
  // An active teacher of school 1 to whom no account is joined, with the name as recorded.
  const known = db.get<{ id: number; firstname: string; middlename: string; lastname: string }>(
    `SELECT id, firstname, middlename, lastname FROM teachers t WHERE school_id = 1 AND employment_status = 'active'
       AND NOT EXISTS (SELECT 1 FROM users u WHERE u.teacher_id = t.id)`,
  );
  const password = 'Unang-salita-2026';
  const add = (username: string, name: object) =>
    // The page shows last year.
    principal('POST', '/tavrel/accounts?school_year_id=1', {
      ...{
        username,
        role: 'teacher',
        roles: ['teacher'],
        school_id: 1,
        is_active: true,
        position: 'Teacher II',
      },
      ...{ password, password_confirmation: password },
      ...name,
    });
  // `name` keeps the first and last name alone, so that the middle name can be varied on its own.
  const { id = 0, middlename = '', ...name } = known ?? {};
  const asked = { status: 422, errors: { middlename: [expect.any(String)] } };
  // The pages show the initial alone.
  const initial = `${middlename[0]}.`;
  // A matching first and last name without a full middle name could be a namesake, so the office
  // is asked for it.
  expect(await add('known', name)).toMatchObject(asked);
  expect(await add('known', { ...name, middlename: initial })).toMatchObject(asked);
  // The same holds the other way round: if the record has no middle name or an initial, the full
  // one in the request does not settle it.
  for (const recorded of [null, initial]) {
    db.run('UPDATE teachers SET middlename = ? WHERE id = ?', [recorded, id]);
    expect(await add('known', { ...name, middlename })).toMatchObject(asked);
  }
  // Puts the full middle name back, so that the accounts below can be told apart by it.
  db.run('UPDATE teachers SET middlename = ? WHERE id = ?', [middlename, id]);
  // A different full middle name means another person, who gets a record of their own. The
  // matching one is joined to the record that exists.
  expect((await add('other', { ...name, middlename: 'Iba' })).status).toBe(200);
  expect((await add('known', { ...name, middlename })).status).toBe(200);
  expect((await add('fresh', { firstname: 'Corazon', lastname: 'Ylagan' })).status).toBe(200);
  const recordOf = (username: string) =>
    db.get(
      'SELECT t.id, t.lastname, t.position FROM users u JOIN teachers t ON t.id = u.teacher_id WHERE u.username = ?',
      [username],
    );
  expect(recordOf('known')).toMatchObject({ id, position: 'Teacher II' });
  // The office had named her before.
  const news =
    "SELECT title FROM notifications WHERE user_id = (SELECT id FROM users WHERE username = 'known')";
  // The news of her class reaches the account, although she was made adviser before it existed.
  expect(db.all(news)).toContainEqual({ title: 'You are the adviser of Diamante' });
  expect(recordOf('other')).not.toMatchObject({ id });
  expect(recordOf('fresh')).toMatchObject({ lastname: 'Ylagan', position: 'Teacher II' });

  // "Ma." is Maria, but without a middle name that is a guess.
  const maria = db.run(
    "INSERT INTO teachers (school_id, firstname, lastname) VALUES (1, 'Maria Luisa', 'Ylagan')",
  ).id;
  // The shortened first name, still without a middle name. The record inserted above has none
  // either.
  const short = { firstname: 'Ma. Luisa', lastname: 'Ylagan' };
  expect(await add('maria', short)).toMatchObject(asked);
  db.run("UPDATE teachers SET middlename = 'Perez' WHERE id = ?", [maria]);
  // Her sister may be called Maria.
  for (const firstname of ['Ma.', 'Maria']) {
    // Even with the right middle name, half of the first name is not enough. The refusal names the
    // record it came close to.
    expect(await add('maria', { ...short, firstname, middlename: 'Perez' })).toMatchObject({
      errors: { firstname: [expect.stringContaining('Maria Luisa P. Ylagan is on record.')] },
    });
  }
  // "Ma. Luisa" with the middle name Perez is taken for Maria Luisa Perez Ylagan, and the answer
  // says whose classes are opened.
  const { data } = await add('maria', { ...short, middlename: 'Perez' });
  expect(data.text).toBe('It opens the classes of Maria Luisa P. Ylagan.');
  expect(recordOf('maria')).toMatchObject({ id: maria });
});

it('says who is still the adviser of a class that it opens to another one', async () => {
  const principal = await school.signIn('principal');
  // Year 2 has its own section Narra, and year 1 another of the same name. The account below is
  // given both.
  const section = school.server.db.get<{ id: number; adviser: string }>(
    `SELECT s.id, t.spoken_name AS adviser FROM sections s JOIN teachers t ON t.id = s.adviser_id
     WHERE section_name = 'Narra' AND school_year_id = 2`,
  );
  const former = school.server.db.get<{ id: number }>(
    "SELECT id FROM sections WHERE section_name = 'Narra' AND school_year_id = 1",
  );
  const password = 'Unang-salita-2026';
  const { data } = await principal('POST', '/tavrel/accounts', {
    ...{ username: 'helper', firstname: 'Belen', lastname: 'Kalaw', school_id: 1, is_active: true },
    ...{ password, password_confirmation: password },
    ...{ role: 'adviser', roles: ['adviser'], section_ids: [former?.id, section?.id] },
  });
  // The remark names Narra once although two sections were given. The exact comparison below would
  // fail on a second mention.
  const remark = `The adviser of Narra is still ${section?.adviser}. Advisers are chosen under “Sections”.`;
  expect(data.text).toBe(`A teacher’s record was added for Belen Kalaw. ${remark}`);
  const helper = await accountOf(principal, 'helper');
  // A save that opens no further class has nothing to tell, so its data is null.
  expect((await save(principal, helper, { position: 'Teacher I' })).data).toBe(null);
  await save(principal, helper, { section_ids: [] });
  // The form is shown with empty sections, as the save before left them. With the old list as
  // former values nothing would count as changed.
  const reopened = await save(principal, { ...helper, section_ids: [] }, { section_ids: helper.section_ids });
  expect(reopened.data.text).toBe(remark);
  const nurse = await accountOf(principal, 'nurse');
  // This account was made a registrar by the first test. A section given to it brings no remark
  // about the adviser.
  expect((await save(principal, nurse, { section_ids: [section?.id ?? 0] })).data).toBe(null);
});

it('adds no second record for a teacher who comes back', async () => {
  const asOffice = await school.signIn('superadmin');
  const name = { firstname: 'Ernesto', lastname: 'Balagtas' };
  const { data } = await asOffice('POST', '/tavrel/teachers', { ...name, employment_status: 'active' });
  const employ = (employment_status: string) =>
    asOffice('PUT', `/tavrel/teachers/${data.id}`, { employment_status });
  // The record stays, but as that of somebody who has left, which is what the two attempts below
  // run into.
  await employ('resigned');
  const secret = { password: 'Unang-salita-2026', password_confirmation: 'Unang-salita-2026' };
  const person = { ...secret, ...name, school_id: 1, is_active: true };
  const add = (username: string, role: string, more = {}) =>
    asOffice('POST', '/tavrel/accounts', { ...person, ...more, username, role, roles: [role] });
  const wayOut = expect.stringContaining('enter there that they are back first');
  // A teacher's account is refused, with the way out shown at the first name.
  expect((await add('ebalagtas', 'teacher')).errors).toEqual({ firstname: [wayOut] });
  // A principal's account is made all the same, but opens no teacher record, and the same advice
  // comes as a text and not as an error.
  expect((await add('former-head', 'principal', { position: 'Principal I' })).data).toEqual({
    opens: false,
    text: wayOut,
  });
  await employ('active');
  // The username is still free, because the refused attempt made no account.
  expect((await add('ebalagtas', 'teacher')).data.opens).toBe(true);
});

it('adds no second teacher for an account that is made twice', async () => {
  const principal = await school.signIn('principal');
  const { db } = school.server;
  const secret = { password: 'Unang-salita-2026', password_confirmation: 'Unang-salita-2026' };
  const person = {
    is_active: true,
    firstname: 'Ernesto',
    lastname: 'Quisumbing',
    role: 'teacher',
    roles: ['teacher'],
  };
  // The defaults are school 1 and the principal. The account without a school is sent by the
  // superadmin further down.
  const add = (username: string, middlename: string | null, school_id: number | null = 1, send = principal) =>
    send('POST', '/tavrel/accounts', { ...person, ...secret, username, middlename, school_id });
  const refusal = async (...account: Parameters<typeof add>) =>
    (await add(...account)).errors?.middlename?.[0];
  // Counts the teacher records themselves, because an answer of 200 does not tell whether a second
  // one was added.
  const count = () => db.all("SELECT 1 FROM teachers WHERE lastname = 'Quisumbing'").length;

  expect((await add('equisumbing', 'Perez')).status).toBe(200);
  const text =
    'Ernesto P. Quisumbing has the account “equisumbing” already. For a namesake, enter the full middle name. Whoever has none registers with their employee ID.';
  // The full name, its initial, a filler and nothing at all could each mean the same teacher, so
  // they get the same answer.
  for (const middlename of ['Perez', 'P.', 'N/A', null]) {
    expect(await refusal('ernesto', middlename)).toBe(text);
  }
  db.run("UPDATE users SET is_active = 0 WHERE username = 'equisumbing'");
  // An inactive account still holds its teacher, and the message says that it is inactive.
  expect(await refusal('ernesto', 'Perez')).toMatch(/has the inactive account “equisumbing” already/);
  expect((await add('equisumbing', 'Perez')).errors?.username?.[0]).toMatch(
    /^An inactive account has this\. If it is this person’s, .* Somebody else needs another one\.$/,
  );
  // A learner signs in with the LRN, whatever the account is called.
  db.run("UPDATE users SET is_active = 0 WHERE username = 'learner'");
  const ofLearner =
    "SELECT lrn FROM learners JOIN users ON student_id = learners.id WHERE username = 'learner'";
  const { lrn = '' } = db.get<{ lrn: string }>(ofLearner) ?? {};
  // The learner's username is not the LRN, yet the LRN is refused as a username, because it is
  // what the learner signs in with.
  expect((await add(lrn, null)).errors?.username?.[0]).toMatch(/^An inactive account has this\./);
  const head = { role: 'principal', roles: ['principal'], position: 'Principal I' };
  const second = { ...person, ...secret, ...head, username: 'head', middlename: 'Perez', school_id: 1 };
  const { data: opened } = await (await school.signIn('superadmin'))('POST', '/tavrel/accounts', second);
  // For a principal the existing account is no obstacle. The new one is made but not joined to the
  // teacher.
  expect(opened).toMatchObject({ opens: false, text: expect.stringContaining('has the account') });
  // After these refusals and the principal's account there is still the one record made at the
  // start.
  expect(count()).toBe(1);
  db.run("UPDATE teachers SET middlename = 'P.' WHERE lastname = 'Quisumbing'");
  // With "P." on record, Pascual may be the same person, so the office is asked to complete the
  // record. Reyes cannot be, and gets a new one.
  expect(await refusal('ernesto', 'Pascual')).toMatch(/“equisumbing” already. For a namesake, add the full/);
  expect((await add('reyes', 'Reyes')).status).toBe(200);
  expect(count()).toBe(2);

  // The office has put a namesake on record: the full name finds that record among both.
  db.run("UPDATE teachers SET middlename = NULL WHERE middlename = 'P.' AND lastname = 'Quisumbing'");
  // This record has no account and the one before it now lacks a middle name. The full name must
  // lead to this id.
  const { id } = db.run(
    "INSERT INTO teachers (school_id, firstname, middlename, lastname) VALUES (1, 'Ernesto', 'Pascual', 'Quisumbing')",
  );
  expect((await add('pascual', 'Pascual')).status).toBe(200);
  expect(db.get("SELECT teacher_id FROM users WHERE username = 'pascual'")).toEqual({ teacher_id: id });

  const superadmin = await school.signIn('superadmin');
  // Without a school there is no place for a teacher record, so the account is saved and the
  // office told what is missing.
  const unplaced = await add('unplaced', 'Lim', null, superadmin);
  expect(unplaced.data).toEqual({ opens: false, text: expect.stringContaining('Choose its school.') });
  const before = count();
  const shown = await accountOf(superadmin, 'unplaced');
  // The school arrives in the same save that deactivates the account, and no record is added for
  // an account that is closed.
  expect((await save(superadmin, shown, { school_id: 1, is_active: false })).status).toBe(200);
  expect(count()).toBe(before);

  // Whoever keeps the list of teachers may not know what came with an account.
  const entered = async (firstname: string) =>
    (await principal('POST', '/tavrel/teachers', { ...person, firstname, employment_status: 'active' })).data;
  // A teacher entered by hand under a known name is saved with a remark. One whose first name is
  // new gets none.
  expect((await entered('Ernesto')).remark).toContain('on record already, without an employee ID');
  expect(await entered('Erlinda')).not.toHaveProperty('remark');
});

it('opens the children to a parent’s new account only under the address on record, or a child’s LRN', async () => {
  const principal = await school.signIn('principal');
  const { db } = school.server;
  const parent = db.get<{ id: number; firstname: string; lastname: string }>(
    `SELECT p.id, p.firstname, p.lastname FROM parents p JOIN family_links f ON f.parent_id = p.id
     WHERE p.school_id = 1 AND NOT EXISTS (SELECT 1 FROM users u WHERE u.parent_id = p.id)`,
  );
  // An object of its own, which `add` reads at each call. Further down the mother's name is
  // written into it.
  const { id = 0, ...name } = parent ?? {};
  db.run("UPDATE parents SET email = 'nanay@example.com' WHERE id = ?", [id]);
  const password = 'Unang-salita-2026';
  const add = (username: string, email: string) =>
    principal('POST', '/tavrel/accounts', {
      ...{ ...name, username, email, role: 'parent', roles: ['parent'], school_id: 1, is_active: true },
      ...{ password, password_confirmation: password },
    });
  // The name fits but the address does not, so the account is made without being joined to the
  // parent.
  expect((await add('namesake', 'iba@example.com')).status).toBe(200);
  // Capitals in the address make no difference: "Nanay@" finds "nanay@".
  expect((await add('nanay', 'Nanay@example.com')).status).toBe(200);
  expect(db.all("SELECT username, parent_id FROM users WHERE username IN ('namesake', 'nanay')")).toEqual([
    { username: 'namesake', parent_id: null },
    { username: 'nanay', parent_id: id },
  ]);

  // A mother at school 1 who has no account yet, with the LRN of one of her children.
  const mother = db.get<{ id: number; firstname: string; lastname: string; lrn: string }>(
    `SELECT p.id, p.firstname, p.lastname, l.lrn FROM parents p JOIN family_links f ON f.parent_id = p.id
     JOIN learners l ON l.id = f.learner_id WHERE p.school_id = 1 AND f.relationship = 'mother'
       AND NOT EXISTS (SELECT 1 FROM users u WHERE u.parent_id = p.id)`,
  );
  // The letter stands for the relationship and is followed by the child's LRN. A parent's account
  // is joined by this username without an address on record.
  const username = `M${mother?.lrn}`;
  Object.assign(name, { firstname: mother?.firstname, lastname: mother?.lastname });
  expect((await add(username, 'bago@example.com')).status).toBe(200);
  expect(db.get('SELECT parent_id FROM users WHERE username = ?', [username])).toEqual({
    parent_id: mother?.id,
  });
  // A trailing space does not make a second username out of one that is taken.
  expect((await add(`${username} `, 'isa@example.com')).status).toBe(422);
});

it('tells whose record an account opens, or why it opens none', async () => {
  const principal = await school.signIn('principal');
  const { db } = school.server;
  const secret = { password: 'Unang-salita-2026', password_confirmation: 'Unang-salita-2026' };
  const add = (fields: object) =>
    principal('POST', '/tavrel/accounts', { school_id: 1, is_active: true, ...secret, ...fields });
  // Neither the mother nor the child may have an account yet, since both get one in this test.
  const mother = db.get<{ firstname: string; lastname: string; lrn: string; child: string }>(
    `SELECT p.firstname, p.lastname, l.lrn, l.spoken_name AS child FROM parents p
     JOIN family_links f ON f.parent_id = p.id AND f.relationship = 'mother' JOIN learners l ON l.id = f.learner_id
     WHERE p.school_id = 1 AND NOT EXISTS (SELECT 1 FROM users u WHERE u.parent_id = p.id OR u.student_id = l.id)`,
  );
  const { lrn = '', child = '', firstname = '', lastname = '' } = mother ?? {};
  const parent = { username: `M${lrn}`, firstname, lastname, role: 'parent', roles: ['parent'] };
  // A username made of M and an LRN is for a parent, so with a teacher's role the error is shown
  // at the role.
  const teacher = await add({ ...parent, role: 'subject_teacher', roles: ['subject_teacher'] });
  expect(teacher.errors).toHaveProperty('role');
  // Under a free username nothing points to a child. The account is made, and the text explains
  // the letters that would have done it.
  const unknown = await add({ ...parent, username: 'ina' });
  expect(unknown.data).toEqual({ opens: false, text: expect.stringContaining('F, M or G') });
  // The LRN finds the mother but the last name differs by one letter, so the account is made and
  // opens nothing.
  const mistyped = await add({ ...parent, lastname: `${lastname}x` });
  expect(mistyped.data).toEqual({ opens: false, text: expect.stringContaining(`${firstname} `) });
  const shown = await accountOf(principal, `M${lrn}`);
  // Correcting the name later joins the account just as a right name at the start would have, and
  // the answer names the child.
  const corrected = await save(principal, shown, { lastname });
  expect(corrected.data).toEqual({ opens: true, text: expect.stringContaining(child) });

  const learner = db.get<{ id: number; firstname: string; middlename: string; lastname: string }>(
    "SELECT id, firstname, substr(middlename, 1, 1) || '.' AS middlename, lastname FROM learners WHERE lrn = ?",
    [lrn],
  );
  // The query has cut the middle name to its initial. That suffices here, because the LRN already
  // tells which learner is meant.
  const { id = 0, ...name } = learner ?? {};
  const account = { username: lrn, ...name, role: 'student', roles: ['student'] };
  // An LRN as the username must go with the learner's own name and with the role of a student.
  // Either mismatch is an error at the username.
  expect((await add({ ...account, lastname: 'Iba' })).errors).toHaveProperty('username');
  expect((await add({ ...account, role: 'nurse', roles: ['nurse'] })).errors).toHaveProperty('username');
  expect((await add(account)).data).toEqual({ opens: true, text: expect.stringContaining(child) });
  expect(db.get('SELECT student_id FROM users WHERE username = ?', [lrn])).toEqual({ student_id: id });
});

it('finds among the advisers whom the list of sections makes one', async () => {
  const principal = await school.signIn('principal');
  const advisers = async () => {
    const { data } = await principal('GET', '/tavrel/accounts?role=adviser');
    return data.items.map(({ username, role_label }: AccountRecord) => `${username}: ${role_label}`);
  };
  expect(await advisers()).not.toContain('newteacher: Class Adviser');
  // The account must have a teacher record, since a section names its adviser by that id and not
  // by the account.
  const { teacher_id } = school.server.db.get<{ teacher_id: number }>(
    "SELECT teacher_id FROM users WHERE username = 'newteacher'",
  ) as { teacher_id: number };
  // Only the section changes, not the roles of the account. The list must still find her by the
  // filter and label her an adviser.
  school.server.db.run("UPDATE sections SET adviser_id = ? WHERE section_name = 'Rosal'", [teacher_id]);
  expect(await advisers()).toContain('newteacher: Class Adviser');
});

it('lists a teacher who has left as such, and opens the account to nobody by a tick', async () => {
  const principal = await school.signIn('principal');
  // Changes the teacher record alone. The account itself stays active, as the checks on
  // `is_active` show.
  const leave = (username: string) =>
    school.server.db.run(
      `UPDATE teachers SET employment_status = 'resigned', employment_status_date = '2026-10-01'
       WHERE id = (SELECT teacher_id FROM users WHERE username = ?)`,
      [username],
    );
  const summary = async () => (await principal('GET', '/tavrel/accounts')).data.summary;
  const before = await summary();
  leave('headteacher');
  leave('adviser');
  // Two teachers leave but one account moves to the inactive ones: the adviser is also a parent
  // and goes on using theirs.
  expect(await summary()).toMatchObject({ active: before.active - 1, inactive: before.inactive + 1 });
  const left = { on: '2026-10-01', is_parent: false };
  // The account still says active, while `left` gives the day on which the teacher went.
  expect(await accountOf(principal, 'headteacher')).toMatchObject({ is_active: true, left });
  expect(await accountOf(principal, 'adviser')).toMatchObject({ left: { ...left, is_parent: true } });
  const { items } = (await principal('GET', '/tavrel/accounts?q=headteacher&status=inactive')).data;
  expect(items).toHaveLength(1);
  // Deactivated here so that the next save has a tick to set. The tick is refused as long as the
  // teacher record says resigned.
  expect((await principal('DELETE', `/tavrel/accounts/${items[0].id}`)).status).toBe(200);
  const shown = await accountOf(principal, 'headteacher');
  expect((await save(principal, shown, { is_active: true })).errors).toHaveProperty('is_active');
});

it('tells the head’s office of cash that waits while the treasurer’s account is closed', async () => {
  const { db } = school.server;
  const [principal, adviser] = [await school.signIn('principal'), await school.signIn('adviser')];
  db.run("DELETE FROM officers WHERE body = 'gpta_faculty'");
  // Cash that the adviser has collected and still holds, so that there is something to hand over.
  const held = db.get<{ id: number }>(
    "SELECT p.id FROM payments p JOIN users u ON u.id = p.collected_by WHERE custody = 'teacher_held' AND username = 'adviser'",
  );
  const cash = { collection_ids: [held?.id], remittance_date: '2026-10-06', remittance_method: 'cash' };
  const { data: remittance } = await adviser('POST', '/payments/remittances', cash);
  // Titles of the unread notifications about this remittance. `DISTINCT` folds those sent to
  // several people into one.
  const told = () =>
    db
      .all<{ title: string }>('SELECT DISTINCT title FROM notifications WHERE read_at IS NULL AND path = ?', [
        `/payments?remittance=${remittance.id}`,
      ])
      .map(({ title }) => title);
  // Read while the account is active. `closed` is the same form as it would look after closing,
  // needed later to save a change back to active.
  const open = await accountOf(principal, 'treasurer');
  const closed = { ...open, is_active: false };
  expect(told()).toEqual(['Cash to accept']);
  const close = () => principal('DELETE', `/tavrel/accounts/${open.id}`);
  expect((await close()).status).toBe(200);
  // The earlier "Cash to accept" is no longer unread, because nobody can accept the cash while the
  // account is closed.
  expect(told()).toEqual(['Cash waits for a treasurer']);
  // Marks everything as read, so that a further notification would show up.
  db.run("UPDATE notifications SET read_at = '2026-10-06'");
  // Closing an account that is already closed tells nobody a second time.
  await close();
  expect(told()).toEqual([]);
  expect((await save(principal, closed, { is_active: true })).status).toBe(200);
  // Opening the account again turns the message back into one for the treasurer.
  expect(told()).toEqual(['Cash to accept']);
  // Closing by the tick in the form must have the same effect as closing by `DELETE` above.
  expect((await save(principal, open, { is_active: false })).status).toBe(200);
  expect(told()).toEqual(['Cash waits for a treasurer']);
});
