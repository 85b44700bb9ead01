/*
 * Builds one test school and checks through its requests whose names and positions an anecdotal
 * record shows as signatories. Small helpers bring a record to the wanted point, and the tests
 * then change staff directly in the database and read the record again. Server, clock, sessions
 * and staff are shared, so a test has to undo its staff changes before the next one starts. The
 * last test doesn't: it moves the clock and the advisers, so a test added after it would start
 * from a different school.
 */
import { afterAll, expect, it } from 'vitest';
import { dataOf, openTestSchool, type Send } from '../../testSchool.ts';
import { keepFormerSignatories } from './formerSignatories.ts';

const school = openTestSchool();
const { db, clock } = school.server;
afterAll(() => school.server.close());

const as = {} as Record<'teacher' | 'adviser' | 'guidance' | 'principal', Send>;
for (const user of ['teacher', 'adviser', 'guidance', 'principal'] as const)
  as[user] = await school.signIn(user);

/**
 * A query that finds no row gives NaN here, not an error, so a wrong name shows only later, in the
 * request or the expectation.
 */
const idOf = (sql: string) => Number(db.get<{ id: number }>(sql)?.id);
/**
 * The teacher's id, not the account's: advisers, designations and chosen signatories refer to
 * teachers, while endorsements refer to accounts.
 */
const teacherOf = (username: string) =>
  idOf(`SELECT teacher_id AS id FROM users WHERE username = '${username}'`);
/**
 * The class has to be that of the signed-in adviser, because endorsed() acknowledges and endorses
 * through her session.
 */
const section = idOf(
  `SELECT id FROM sections WHERE school_year_id = 2 AND adviser_id = ${teacherOf('adviser')}`,
);
const counselor = idOf("SELECT id FROM users WHERE username = 'guidance'");
/**
 * The class under test is in Grade 7, so this teacher can appear on a record only by being chosen,
 * not as the coordinator of its grade.
 */
const gradeCoordinator = idOf(
  "SELECT teacher_id AS id FROM teacher_designations WHERE name = 'Grade 10 Coordinator'",
);

const attendance = { type: 'attendance', period: 'month', anchor_date: '2026-09-01' };
/**
 * Without a signatory, the guidance line is worked out from the endorsement and the present staff.
 */
const form = (signatory: number | '' = '') => ({
  section_id: section,
  student_ids: [idOf(`SELECT MIN(learner_id) AS id FROM stays_now WHERE section_id = ${section}`)],
  incident_level: 'major',
  offense_category: 'Fighting',
  observation_date: '2026-10-05',
  narrative_description: 'Two learners fought at the gate.',
  action_taken: 'Separated them.',
  evidence_selection: { ...attendance, signatory_teacher_id: signatory },
});

async function report(by: Send, signatory?: number): Promise<string> {
  const { id } = await dataOf(by('POST', '/anecdotal/records', form(signatory)));
  return `/anecdotal/records/${id}`;
}

async function endorsed(by: Send, signatory?: number): Promise<string> {
  const path = await report(by, signatory);
  // Endorsing expects a reviewed record, so a colleague's report is acknowledged first. The
  // comparison is by identity: pass as.adviser itself, not another session of hers.
  if (by !== as.adviser) await dataOf(as.adviser('POST', `${path}/acknowledge`));
  await dataOf(as.adviser('POST', `${path}/endorse`, { guidance_user_id: counselor }));
  return path;
}

/**
 * One line for each signatory in the order of signing, such as 'Katigbak, Guidance Counselor';
 * index 1 is the one for guidance.
 */
async function signing(path: string): Promise<string[]> {
  const { evidence } = await dataOf(as.principal('GET', path));
  return evidence.signatories.map(
    ({ name, position }: { name: { lastname: string }; position: string }) => `${name.lastname}, ${position}`,
  );
}

const headTeacher = teacherOf('headteacher');
/**
 * The word Guidance in the name is what makes this designation count for signing.
 */
const designate = `INSERT INTO teacher_designations (teacher_id, place, key, name)
  VALUES (${headTeacher}, 9, 'other', 'Guidance Designate')`;
/**
 * Fills the list of further roles and leaves the main role alone; an empty list takes them away
 * again.
 */
const counselBeside = (roles: string[]) =>
  db.run("UPDATE users SET roles = ? WHERE username = 'teacher'", [JSON.stringify(roles)]);
const appoint = (role: string) => db.run('UPDATE users SET role = ? WHERE id = ?', [role, counselor]);

it('names on an open record who has it now, and the school’s counselor before a teacher who is it too', async () => {
  const [open, unendorsed, chosen] = [
    await endorsed(as.teacher),
    await report(as.teacher),
    await endorsed(as.teacher, gradeCoordinator),
  ];
  // Reads the guidance line of the three records afresh, in the order endorsed, not endorsed, and
  // with a chosen teacher.
  const guidance = async () =>
    Promise.all([open, unendorsed, chosen].map(async (path) => (await signing(path))[1]));
  const ofGrade10 = 'Lacson, Grade 10 Coordinator';
  counselBeside(['guidance_counselor']);
  db.run(designate);
  // A chosen teacher is looked up without asking whether they still serve, so the third record
  // goes on naming her after she resigns.
  db.run("UPDATE teachers SET employment_status = 'resigned' WHERE id = ?", [gradeCoordinator]);
  expect(await guidance()).toEqual([
    'Katigbak, Guidance Counselor',
    'Dimaculangan, Guidance Designate',
    ofGrade10,
  ]);
  // Without a designate, the record not yet endorsed falls to the first counselor of the staff.
  // The teacher counsels too, but accounts whose main role is the receiving one are sorted first.
  db.run("DELETE FROM teacher_designations WHERE name = 'Guidance Designate'");
  expect(await guidance()).toEqual([
    'Katigbak, Guidance Counselor',
    'Katigbak, Guidance Counselor',
    ofGrade10,
  ]);
  expect((await dataOf(as.adviser('GET', '/anecdotal/options'))).guidance_staff[0].id).toBe(counselor);
  // Now nobody receives records as a counselor and no designate is left, so both records without a
  // choice end at the coordinator of Grade 7.
  appoint('registrar');
  counselBeside([]);
  expect(await guidance()).toEqual(['Reyes, Grade 7 Coordinator', 'Reyes, Grade 7 Coordinator', ofGrade10]);
  appoint('guidance_counselor');
  db.run("UPDATE teachers SET employment_status = 'active' WHERE id = ?", [gradeCoordinator]);
});

it('keeps on a settled record who signs it, also one of a release that kept nothing', async () => {
  const path = await endorsed(as.teacher);
  await dataOf(as.guidance('PUT', `${path}/status`, { status: 'resolved', summary: 'They made peace.' }));
  const signed = await signing(path);
  expect(signed).toEqual([
    'Santiago, Subject Teacher',
    'Katigbak, Guidance Counselor',
    'Reyes, Class Adviser',
  ]);
  // From here on the designate, the inactive counselor and the reporter's new role could each
  // alter a fresh answer, so equal lines show that the settled record doesn't follow the staff.
  db.run(designate);
  db.run('UPDATE users SET is_active = 0 WHERE id = ?', [counselor]);
  db.run("UPDATE users SET role = 'librarian' WHERE username = 'teacher'");
  expect(await signing(path)).toEqual(signed);
  // Empties what was kept, as on a record settled before signatories were stored, so that
  // keepFormerSignatories has to fill it in.
  db.run('UPDATE anecdotal_records SET signatories = NULL');
  keepFormerSignatories(db);
  expect(await signing(path)).toEqual(signed);
  // Another update leaves it as it is.
  appoint('registrar');
  // Working it out anew would now give Kalaw, so the old name shows that a filled record is left
  // untouched by a second run.
  db.run('UPDATE users SET lastname = ? WHERE id = ?', ['Kalaw', counselor]);
  keepFormerSignatories(db);
  expect(await signing(path)).toEqual(signed);
  db.run("DELETE FROM teacher_designations WHERE name = 'Guidance Designate'");
  db.run("UPDATE users SET role = 'guidance_counselor', lastname = 'Katigbak', is_active = 1 WHERE id = ?", [
    counselor,
  ]);
  db.run("UPDATE users SET role = 'subject_teacher' WHERE username = 'teacher'");
});

it('is signed by whoever settles it once its counselor has left', async () => {
  const path = await endorsed(as.teacher);
  // Both counsel now, and the nurse comes first.
  db.run("UPDATE users SET role = 'guidance_counselor' WHERE username IN ('nurse', 'librarian')");
  // The endorsed account is no longer among the staff, so the choice passes to whoever settles the
  // record. The librarian is expected, although the nurse would be the first of the staff.
  db.run('UPDATE users SET is_active = 0 WHERE id = ?', [counselor]);
  const settling = await school.signIn('librarian');
  await dataOf(settling('PUT', `${path}/status`, { status: 'resolved', summary: 'They made peace.' }));
  const { lastname } = db.get("SELECT lastname FROM users WHERE username = 'librarian'") ?? {};
  expect((await signing(path))[1]).toBe(`${lastname}, Guidance Counselor`);
  // Both usernames are the same as the original roles, so one statement restores the two accounts.
  db.run("UPDATE users SET role = username WHERE username IN ('nurse', 'librarian')");
  db.run('UPDATE users SET is_active = 1 WHERE id = ?', [counselor]);
});

it('names the adviser of the day of the report once, also when the attached days are corrected later', async () => {
  const path = await report(as.adviser);
  const signed = await signing(path);
  // She reports as the adviser herself, so the third line goes to the school head and she isn't
  // named twice.
  expect(signed.map((line) => line.split(', ')[1])).toEqual([
    'Class Adviser',
    'Guidance Counselor',
    'School Head',
  ]);
  clock.set('2026-10-08T09:05:00+08:00');
  // The new adviser starts after the day of the report, so the report still belongs to the former
  // one.
  const next = { adviser_id: headTeacher, adviser_since: '2026-10-07' };
  const stored = await dataOf(as.principal('GET', `/tavrel/sections/${section}`));
  await dataOf(as.principal('PUT', `/tavrel/sections/${section}`, { ...(stored.item ?? stored), ...next }));
  const evidence_selection = { ...attendance, anchor_date: '2026-10-01' };
  await dataOf(as.adviser('PUT', path, { ...form(), evidence_selection }));
  expect(await signing(path)).toEqual(signed);
  // She advises no class any more, and then another one.
  const other = idOf(`SELECT MIN(id) AS id FROM sections WHERE school_year_id = 2 AND id <> ${section}`);
  db.run('UPDATE sections SET adviser_id = ? WHERE id = ?', [teacherOf('adviser'), other]);
  // She reports on a class she no longer advises, and her advisory function is then shown as that
  // of a subject teacher.
  expect((await signing(await report(as.adviser)))[0]).toBe('Reyes, Subject Teacher');
});
