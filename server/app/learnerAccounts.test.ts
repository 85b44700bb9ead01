/*
 * Checks that the accounts of a learner and a parent follow the learner's number, the LRN. The
 * learner signs in with the number itself, the parent with F before it, so each correction of an
 * LRN has to rename accounts, end sessions and settle clashes with other learners or usernames.
 * Most tests add learners through twin, correct a number as registrar, and then sign in or read
 * the users table to see who has which name. Both the school and the first password in the
 * environment are made anew for each test.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

const firstPassword = 'Unang-salita-2026';
/**
 * The two numbers differ in the last digit only, as after a slip in typing.
 */
const wrong = '108240990001';
const right = '108240990002';
let school: ReturnType<typeof openTestSchool>;

beforeEach(() => {
  // Set before the school opens and the first account is made, since new learners sign in with it.
  process.env.LEARNER_FIRST_PASSWORD = firstPassword;
  school = openTestSchool();
});
afterEach(() => {
  // Deleted, not set to undefined: process.env would keep that as the text "undefined".
  delete process.env.LEARNER_FIRST_PASSWORD;
  school.server.close();
});

/**
 * Hands back the data only, so a refused login shows as undefined.
 */
const login = async (identifier: string, password = firstPassword) =>
  (await school.send('POST', '/auth/login', { identifier, password })).data;

const sampaguita = () =>
  school.server.db.get<{ id: number }>(
    "SELECT id FROM sections WHERE section_name = 'Sampaguita' AND school_year_id = 2",
  )?.id;
/**
 * Learners made here share surname, birth date and section. Only first name and number tell them
 * apart, so a mix-up of accounts would show.
 */
const twin = (firstname: string, lrn: string) => ({
  ...{
    lrn,
    firstname,
    lastname: 'Abrenica',
    sex: 'Female',
    birthdate: '2013-02-03',
    section_id: sampaguita(),
  },
  grade_level: 7,
});

it('lets each of two learners in by the own number after one of them was corrected', async () => {
  const registrar = await school.signIn('registrar');
  const principal = await school.signIn('principal');
  const { db } = school.server;
  const add = (firstname: string, lrn: string) => registrar('POST', '/tavrel/students', twin(firstname, lrn));
  const ana = (await add('Ana', wrong)).data;
  const father = {
    ...{ username: `F${wrong}`, firstname: 'Jose', lastname: 'Abrenica', role: 'parent', roles: ['parent'] },
    ...{ school_id: 1, is_active: true, password: firstPassword, password_confirmation: firstPassword },
  };
  expect((await principal('POST', '/tavrel/accounts', father)).status).toBe(200);
  // The first login gives a challenge and no session. The session comes once an own password is
  // chosen and the privacy terms are accepted.
  const { challenge } = await login(wrong);
  const password = 'sariling-salita-1';
  const finished = await school.send('POST', '/auth/first-login', {
    ...{ challenge, password, password_confirmation: password, accept_privacy: true },
  });
  const inside = school.sendAs(finished.data.access_token);
  expect((await inside('GET', '/auth/session')).status).toBe(200);

  const path = `/tavrel/students/${ana.id}`;
  expect((await registrar('PUT', path, { firstname: 'Anna' })).status).toBe(200);
  // A corrected first name leaves the session alone. The corrected number below ends it, because
  // the username changes with it.
  expect((await inside('GET', '/auth/session')).status).toBe(200);
  expect((await registrar('PUT', path, { lrn: right })).status).toBe(200);
  expect((await inside('GET', '/auth/session')).status).toBe(401);
  // The chosen password moves along to the new number. The old number is free again, and after the
  // next step it opens Bea's account with the first password.
  expect((await login(right, password)).user.student_id).toBe(ana.id);
  expect((await add('Bea', wrong)).status).toBe(200);
  expect((await login(wrong)).user.name).toContain('Bea');
  // The father's username went from F108240990001 to F108240990002, though only the learner was
  // edited.
  expect(await login(`F${wrong}`)).toBeUndefined();
  expect((await login(`F${right}`)).user.name).toContain('Jose');
  // The learner and the father, and no account left over or made twice.
  expect(db.all('SELECT username FROM users WHERE username LIKE ?', [`%${right}`])).toHaveLength(2);
});

it('names the number when another account has the username that would follow from it', async () => {
  const registrar = await school.signIn('registrar');
  const { id } = (await registrar('POST', '/tavrel/students', twin('Ana', wrong))).data;
  // No learner has this number, so the refusals below can come only from the username.
  school.server.db.run("UPDATE users SET username = ? WHERE username = 'nurse'", [right]);
  const refusal = { status: 422, errors: { lrn: [expect.stringContaining(right)] } };
  expect(await registrar('PUT', `/tavrel/students/${id}`, { lrn: right })).toMatchObject(refusal);
  expect(await registrar('POST', '/tavrel/students', twin('Bea', right))).toMatchObject(refusal);
  // The refused correction has changed nothing: the old number still leads to the first login.
  expect(await login(wrong)).toMatchObject({ password_change_required: true });
  const { db } = school.server;
  // The login above has just opened a challenge for this account, so it is cleared before the
  // account.
  db.run('DELETE FROM challenges');
  db.run('DELETE FROM users WHERE student_id = ?', [id]);
  // The number is refused even though the learner has no account left to rename.
  expect(await registrar('PUT', `/tavrel/students/${id}`, { lrn: right })).toMatchObject(refusal);
});

it('mends a username that has stayed behind an earlier correction', async () => {
  const registrar = await school.signIn('registrar');
  const add = async (firstname: string, lrn: string) =>
    (await registrar('POST', '/tavrel/students', twin(firstname, lrn))).data.id;
  const ana = await add('Ana', wrong);
  // Writes to the learner alone and past the route, so the account keeps the old number as its
  // username.
  school.server.db.run('UPDATE learners SET lrn = ? WHERE id = ?', [right, ana]);
  // Bea needs the username that Ana's account still holds. Adding her moves that account to Ana's
  // present number first.
  const bea = await add('Bea', wrong);
  const usernames = school.server.db.all(
    'SELECT student_id, username FROM users WHERE student_id IN (?, ?)',
    [ana, bea],
  );
  expect(usernames).toEqual([
    { student_id: ana, username: right },
    { student_id: bea, username: wrong },
  ]);
});

it('exchanges the LRN with a second record of the child that was deactivated, and the accounts follow', async () => {
  const registrar = await school.signIn('registrar');
  const adviser = await school.signIn('adviser');
  const { db } = school.server;
  const add = async (firstname: string, lrn: string) =>
    (await registrar('POST', '/tavrel/students', twin(firstname, lrn))).data.id;
  const [ana, second] = [await add('Ana', wrong), await add('Anna', right)];
  const correct = (send = registrar, lrn = right) => send('PUT', `/tavrel/students/${ana}`, { lrn });
  // The registrar is told who has the number and in which section. The adviser below learns only
  // that another learner has it.
  expect((await correct()).errors?.lrn).toEqual([
    'Anna Abrenica has this LRN, and is in Sampaguita. Check the number.',
  ]);
  // This deactivates the record but doesn't remove it: it keeps its LRN and account, and takes
  // part in the exchange.
  expect((await registrar('DELETE', `/tavrel/students/${second}`)).status).toBe(200);
  expect((await correct(adviser)).errors?.lrn).toEqual(['Another learner has this LRN. Check the number.']);

  // Two staff accounts are given the usernames of parents. The nurse's blocks the exchange, as
  // nothing ties F108240990002 to a parent who would move away; the treasurer's stands in for the
  // account of Ana's parent.
  db.run("UPDATE users SET username = ? WHERE username = 'nurse'", [`F${right}`]);
  db.run("UPDATE users SET username = ? WHERE username = 'treasurer'", [`F${wrong}`]);
  expect((await correct()).errors?.lrn).toEqual([expect.stringContaining(`the username F${right}`)]);
  db.run("UPDATE users SET username = 'nurse' WHERE username = ?", [`F${right}`]);

  const { data } = await correct();
  expect(data).toMatchObject({
    lrn: right,
    remark: expect.stringMatching(/^The deactivated record of Abrenica, Anna/),
  });
  const numbers = () =>
    db.all(
      'SELECT l.id, l.lrn, u.username FROM learners l JOIN users u ON u.student_id = l.id WHERE l.id IN (?, ?) ORDER BY l.id',
      [ana, second],
    );
  // The numbers have changed places in both tables, so neither record is left without one.
  expect(numbers()).toEqual([
    { id: ana, lrn: right, username: right },
    { id: second, lrn: wrong, username: wrong },
  ]);
  // The nurse has the old name back, so this can only be the treasurer's account, renamed from
  // F108240990001 along with Ana's number.
  expect(db.get('SELECT 1 FROM users WHERE username = ?', [`F${right}`])).toBeDefined();
  // One entry names both learners, so the log of either shows the exchange.
  const { items } = (await registrar('GET', '/tavrel/audit-logs?action=update_students')).data;
  expect(items[0].details).toMatch(/^Abrenica, Ana: .*Abrenica, Anna/);
  // A slip is taken back by the former number.
  expect((await correct(registrar, wrong)).status).toBe(200);
  // Rows are matched by position, with Ana first because of the order by id.
  expect(numbers()).toMatchObject([{ lrn: wrong }, { lrn: right }]);

  // One that has counted in a class keeps its number.
  const former = db.get<{ id: number; lrn: string; name: string }>(
    `SELECT l.id, l.lrn, l.spoken_name AS name FROM learners l JOIN stays_now e ON e.learner_id = l.id
     WHERE e.section_id = 13`,
  );
  await registrar('DELETE', `/tavrel/students/${former?.id}`);
  // Deactivated like Anna's record, but this one has a current stay in a class, and so the
  // exchange is refused.
  expect((await correct(registrar, former?.lrn)).errors?.lrn).toEqual([
    `The deactivated record of ${former?.name} has this LRN. Check the number.`,
  ]);
});

it('keeps a learner’s request to move when the number is corrected', async () => {
  const registrar = await school.signIn('registrar');
  const adviser = await school.signIn('adviser');
  const learner = await school.signIn('learner');
  const enrollment = (await learner('GET', '/tavrel/profile/enrollment')).data;
  // Takes the first section offered that isn't the learner's own, since a move needs a different
  // one.
  const other = enrollment.section_groups
    .flatMap(({ sections }: { sections: { id: number }[] }) => sections)
    .find(({ id }: { id: number }) => id !== enrollment.current.id);
  expect((await learner('PUT', '/tavrel/profile/enrollment', { section_id: other.id })).status).toBe(200);
  const { id } = school.server.db.get<{ id: number }>(
    "SELECT student_id AS id FROM users WHERE username = 'learner'",
  ) as { id: number };
  expect((await registrar('PUT', `/tavrel/students/${id}`, { lrn: right })).status).toBe(200);
  const { registration_requests } = (await adviser('GET', '/tavrel/accounts')).data;
  // The request is listed under the new number, so it has followed the renamed account and wasn't
  // dropped.
  expect(registration_requests).toContainEqual(
    expect.objectContaining({ username: right, display_type: 'Section change' }),
  );
});

it('opens the learner’s record to an account that the office has made before the enrollment', async () => {
  const registrar = await school.signIn('registrar');
  const principal = await school.signIn('principal');
  const account = {
    ...{ username: right, firstname: 'Bea', lastname: 'Abrenica', role: 'student', roles: ['student'] },
    ...{ school_id: 1, is_active: true, password: firstPassword, password_confirmation: firstPassword },
  };
  // The username is an LRN that no learner has yet, so there is no record for the account to open.
  expect((await principal('POST', '/tavrel/accounts', account)).data).toMatchObject({ opens: false });
  const { id } = (await registrar('POST', '/tavrel/students', twin('Bea', right))).data;
  // Exactly one row: enrolling Bea ties the waiting account to her record and makes no second one.
  expect(school.server.db.all('SELECT student_id FROM users WHERE username = ?', [right])).toEqual([
    { student_id: id },
  ]);
});
