/*
 * Sends requests to a test school as its various people: a test mostly reads a profile, sends the
 * whole record back with a few fields changed, and compares the reply with a second read, with
 * what colleagues see or with the database. Each test gets a school and a signed-in teacher of its
 * own, and the server is closed afterwards. The later tests do the same for the password, the
 * sessions it ends, subject areas and the count of classes.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { presentHead } from '../directory/schoolHeads.ts';
import { demoPassword, inMode, openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let asTeacher: Send;
beforeEach(async () => {
  school = openTestSchool();
  asTeacher = await school.signIn('teacher');
});
afterEach(() => school.server.close());

const path = '/tavrel/profile';
/** Without what each request adds to. */
async function profileOf(send: Send) {
  const { recent_activity, activity_pagination, metrics, ...profile } = (await send('GET', path)).data;
  return profile;
}

it('keeps what a person has changed and nothing else of the record that the form sends back', async () => {
  const before = await profileOf(asTeacher);
  const changed = { lastname: 'Santiago-Cruz', contact_number: '0917 555 0101', license_number: '0123456' };
  // A body may carry these keys as well, with values that would raise the person's rights or point
  // to someone else. The save still succeeds; the comparison with before and changed alone fails
  // if one of them gets into the profile.
  const others = {
    role: 'superadmin',
    roles: ['superadmin'],
    school_id: 2,
    teacher_id: 1,
    username: 'principal',
  };
  expect((await asTeacher('PUT', path, { ...before, ...changed, ...others })).status).toBe(200);
  const after = await profileOf(asTeacher);
  expect(after).toEqual({ ...before, ...changed });
  const asPrincipal = await school.signIn('principal');
  // The change must also arrive where others read it: in the principal's view of the teacher and
  // in the user that /auth/me answers.
  expect((await asPrincipal('GET', `/tavrel/teachers/${before.teacher_id}`)).data).toMatchObject(changed);
  expect((await asTeacher('GET', '/auth/me')).data.user.lastname).toBe('Santiago-Cruz');
});

it.each([
  ['a post that plans the classes of a grade', 'teacher', { designation: 'Grade 7 Coordinator' }],
  ['it beside another', 'teacher', { auxiliary_designations: ['Reading | Grade 7 Coordinator'] }],
  ['the post whose holder signs for guidance', 'teacher', { auxiliary_designations: ['Guidance Designate'] }],
  ['the post whose holder signs certificates', 'teacher', { designation: 'School Principal' }],
  ['a position above the own', 'teacher', { position: 'Principal IV' }],
  ['a blank in place of what the office records', 'headteacher', { position: ' ' }],
  ['a position that ends the one by which they sign', 'principal', { position: 'Teacher III' }],
  ["a learner's official name", 'learner', { firstname: 'Batman' }],
  ['an address by which someone else signs in', 'teacher', { email: 'principal@school.example' }],
  ['the username of someone else', 'teacher', { email: 'PRINCIPAL' }],
  ['the number of another employee', 'teacher', { employee_id: 'taken' }],
  ['the name of a parent whose children it would open', 'parent', { firstname: 'Nena' }],
  ['the address of such a parent', 'parent', { email: 'nena@example.com' }],
])('nobody gives themselves %s', async (_what, who, change) => {
  // Two of the rows need this. The number "taken" has to belong to another teacher, and the
  // parent's account must not be linked to a parent's record yet, as only then do its name and
  // address still decide whose children it would open.
  school.server.db.run("UPDATE teachers SET employee_id = 'taken' WHERE id = 1");
  school.server.db.run("UPDATE users SET parent_id = NULL WHERE username = 'parent'");
  const send = await school.signIn(who);
  const before = await profileOf(send);
  const reply = await send('PUT', path, { ...before, ...change });
  expect(reply.status).toBe(422);
  // Only the changed field may be named. The rest of the record goes along as it was read, and
  // must be neither checked nor refused.
  expect(Object.keys(reply.errors ?? {})).toEqual(Object.keys(change));
  // A refused save has written nothing that the profile shows.
  expect(await profileOf(send)).toEqual(before);
});

it('whom the office has appointed stays so, and the list offers the own post', async () => {
  const asHead = await school.signIn('headteacher');
  const before = await profileOf(asHead);
  expect(before.designation).toBe('Department Head');
  // An office that someone holds is offered to them, so that the form can show and keep it; one
  // that they don't hold is not.
  expect(before.designation_options).toContain('Department Head');
  expect(before.designation_options).not.toContain('School Principal');
  // The empty entry has no name, so nameList leaves it out and one designation is stored.
  const auxiliary_designations = ['Research Committee', ''];
  await asHead('PUT', path, { ...before, auxiliary_designations });
  expect(await profileOf(asHead)).toMatchObject({
    designation: 'Department Head',
    auxiliary_designations: ['Research Committee'],
  });
});

it.each([
  ['adviser', 'Grade 7 Coordinator'],
  ['headteacher', 'Department Head'],
  ['principal', 'School Principal'],
])('the %s stays %s and the school head the same, whatever else is chosen', async (who, office) => {
  const { db } = school.server;
  const send = await school.signIn(who);
  const head = presentHead(db, 1);
  const none = { designation: '', auxiliary_designations: [] };
  // With nothing chosen, the office is the only name left in the list and so takes the first
  // place: an empty designation comes back as "Department Head" for the headteacher.
  expect((await send('PUT', path, none)).data).toMatchObject({ ...none, designation: office });
  const others = { designation: 'Class Adviser' };
  // Now "Class Adviser" is chosen and comes first, so the office moves to the auxiliary
  // designations instead of ending.
  const stored = { ...others, auxiliary_designations: [office] };
  expect((await send('PUT', path, others)).data).toMatchObject(stored);
  expect(await profileOf(send)).toMatchObject(stored);
  // The school head must not change through either save, though the designations were replaced
  // twice.
  expect(presentHead(db, 1)).toBe(head);
});

it('answers the details as they are stored, so that nobody else seems to have changed them', async () => {
  // Two of these are stored otherwise than typed: the middle name loses its double space, and as
  // the designation is empty, the only auxiliary one moves up to its place. A reply with the typed
  // values would differ from the record at the next save and look like someone else's change.
  const { data } = await asTeacher('PUT', path, {
    ...(await profileOf(asTeacher)),
    middlename: 'Santos  Reyes',
    designation: '',
    auxiliary_designations: ['Grade Level Coordinator'],
    education_credentials: [{ level: 'masters', degree: 'MA in Education', units_earned: '12' }],
  });
  expect(data).toMatchObject({
    middlename: 'Santos Reyes',
    designation: 'Grade Level Coordinator',
    auxiliary_designations: [],
  });
  // This also covers fields that aren't spelled out above, such as the credentials: the reply and
  // a fresh read must agree.
  expect(await profileOf(asTeacher)).toMatchObject(data);
});

it('tells of what the office has changed since the form was opened', async () => {
  const before = await profileOf(asTeacher);
  const asPrincipal = await school.signIn('principal');
  await asPrincipal('PUT', `/tavrel/teachers/${before.teacher_id}`, { contact_number: '0999' });
  // formerValues tells the server what the form showed when it was opened. The contact number has
  // become 0999 since then, so 0911 is a conflict. The license number is still the one shown, so
  // it is saved, and the outdated contact number in the same body doesn't overwrite 0999.
  const save = (change: object) => asTeacher('PUT', path, { ...before, ...change }, formerValues(before));
  expect((await save({ contact_number: '0911' })).status).toBe(409);
  expect((await save({ license_number: '77' })).status).toBe(200);
  expect(await profileOf(asTeacher)).toMatchObject({ contact_number: '0999', license_number: '77' });
});

it('a form from before an appointment saves the rest, and leads back to the new position', async () => {
  const before = await profileOf(asTeacher);
  const asPrincipal = await school.signIn('principal');
  const position = 'Principal I';
  await asPrincipal('PUT', `/tavrel/teachers/${before.teacher_id}`, { position });
  // What the form claims to have shown is the record from before the appointment, unless a test
  // passes another.
  const save = (change: object, shown = before) =>
    asTeacher('PUT', path, { ...before, ...change }, formerValues(shown));
  // The body still holds the old position, but that equals the former value and so isn't a change:
  // the appointment stays.
  expect((await save({ license_number: '77' })).data).toMatchObject({ license_number: '77', position });
  // Here the form claims to have shown "Principal I", so "Teacher IV" is a wish of the person and
  // not an outdated value. It is refused, and the conflict carries the stored position back to the
  // form.
  const insisted = await save({ position: 'Teacher IV' }, { ...before, position });
  expect(insisted).toMatchObject({ status: 422, conflicts: { position: { stored: position } } });
});

it('takes a new password from whoever knows the present one, also when the reply was lost', async () => {
  const change = (current_password: string, password: string, password_confirmation = password) =>
    asTeacher('PUT', `${path}/password`, { current_password, password, password_confirmation });
  expect((await change('a guess', 'Mayon-2462')).errors).toHaveProperty('current_password');
  expect((await change(demoPassword, 'Mayon-2462', 'Mayon-2463')).errors).toHaveProperty('password');
  // There is no other system that would have it now.
  const done = { status: 200, message: 'Password changed.', data: { synchronization: { complete: false } } };
  expect(await change(demoPassword, 'Mayon-2462')).toEqual(done);
  // The same request again, as a client sends it when the first reply got lost. By now
  // demoPassword is no longer the present password, yet the answer has to be the same success.
  expect(await change(demoPassword, 'Mayon-2462')).toEqual(done);
  const signIn = (password: string) =>
    school.send('POST', '/auth/login', { identifier: 'teacher', password });
  expect((await signIn(demoPassword)).status).toBe(422);
  expect((await signIn('Mayon-2462')).status).toBe(200);
  const guesses = [];
  // Wrong present passwords are limited as well: at least one of eight guesses in a row must be
  // answered with 429.
  for (let guess = 0; guess < 8; guess += 1)
    guesses.push((await change(`guess ${guess}`, 'Apo-2954')).status);
  expect(guesses).toContain(429);
});

it('ends all other sessions with a new password, and every one when the office sets it', async () => {
  const { user_id } = school.server.db.get<{ user_id: number }>(
    "SELECT id AS user_id FROM users WHERE username = 'nurse'",
  ) as { user_id: number };
  const [here, elsewhere] = [await school.signIn('nurse'), await school.signIn('nurse')];
  // Asks for both sessions at once. A wrong present password leaves them at 200 and 200, the own
  // change keeps only the session that made it, and the reset by the principal ends that one too.
  const states = async () => [
    (await here('GET', '/auth/session')).status,
    (await elsewhere('GET', '/auth/session')).status,
  ];
  const secret = { password: 'Banahaw-2170', password_confirmation: 'Banahaw-2170' };
  expect((await here('PUT', `${path}/password`, { current_password: 'a guess', ...secret })).status).toBe(
    422,
  );
  expect(await states()).toEqual([200, 200]);
  expect((await here('PUT', `${path}/password`, { current_password: demoPassword, ...secret })).status).toBe(
    200,
  );
  expect(await states()).toEqual([200, 401]);
  const asPrincipal = await school.signIn('principal');
  expect((await asPrincipal('POST', `/tavrel/accounts/${user_id}/reset-password`, secret)).status).toBe(200);
  expect(await states()).toEqual([401, 401]);
});

it("a teacher names the own subject areas beside the leadership's, and nobody else's", async () => {
  const { teacher_id } = await profileOf(asTeacher);
  const areas = `/tavrel/teacher-subject-areas/${teacher_id}`;
  // The order matters: the teacher's list comes second and lacks "english", which must stay all
  // the same, because the leadership has named it.
  await (await school.signIn('principal'))('PUT', areas, { areas: ['english'] });
  await asTeacher('PUT', areas, { areas: ['filipino'] });
  const known = (await profileOf(asTeacher)).subject_areas;
  expect(known).toContainEqual({ key: 'english', sources: ['head_teacher'] });
  expect(known).toContainEqual({ key: 'filipino', sources: ['self'] });
  expect((await asTeacher('PUT', '/tavrel/teacher-subject-areas/1', { areas: [] })).status).toBe(403);
});

it('counts the classes that the start page counts, without those of a former program', async () => {
  const { teacher_id } = await profileOf(asTeacher);
  const { db } = school.server;
  // All classes of a colleague: nothing of them is in the program under this name.
  db.run(
    `INSERT OR IGNORE INTO teaching_loads (section_id, subject_id, teacher_id)
     SELECT section_id, subject_id, :own FROM teaching_loads WHERE teacher_id <> :own`,
    { own: teacher_id },
  );
  const counted = async (of: string) => (await asTeacher('GET', of)).data.metrics.teaching_loads;
  // The loads copied above include whatever the colleagues teach. If only one of the two pages
  // left out classes of a former program, the counts would differ.
  expect(await counted(path)).toBe(await counted('/tavrel/dashboard'));
});

it('shows a teacher who acts as a parent the number that the families have on record', async () => {
  const adviser = await school.signIn('adviser');
  // The same session in another mode: this account has both a teacher's and a parent's record.
  const asParent = inMode(adviser, 'parent');
  const { db } = school.server;
  const numbers = () =>
    db.get(
      `SELECT p.contact_number AS parent, t.contact_number AS teacher FROM users u
       JOIN parents p ON p.id = u.parent_id JOIN teachers t ON t.id = u.teacher_id WHERE u.username = 'adviser'`,
    );
  // Changes the parent's record alone, so that the next read shows which of the two numbers the
  // profile takes.
  db.run(
    "UPDATE parents SET contact_number = '0900' WHERE id = (SELECT parent_id FROM users WHERE username = 'adviser')",
  );
  const before = await profileOf(asParent);
  expect(before.contact_number).toBe('0900');
  await asParent('PUT', path, { ...before, contact_number: '0911' });
  // One save writes the number to both records, or the school and the families would see different
  // ones.
  expect(numbers()).toEqual({ parent: '0911', teacher: '0911' });
});
