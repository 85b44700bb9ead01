/*
 * Tests the LAC register through the routes of a test school: who sees which certificates, who
 * signs them, and which titles, approvals and dates they bear. Most tests read the register as
 * some user, change rows directly or through a route, and read it again. Some also compare it with
 * what the verification route tells about the same certificate. The last test calls the text
 * functions directly, without a request.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { LacItem } from '../../src/forms/certificates/records.ts';
import { openTestSchool } from '../testSchool.ts';
import { keepTitlesGiven } from './lacCertificates.ts';
import { facilitatorCitation, givenDate, participationCitation } from './lacTexts.ts';

/**
 * Opened anew before each test and closed after it, since the tests rewrite dates, designations
 * and certificates in its database.
 */
let school: ReturnType<typeof openTestSchool>;
const lac = '/tavrel/certificates/lac';

beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

/**
 * Signs in on each call and keeps only the data of the reply, so a refused role shows up as
 * undefined.
 */
const register = async (who: string, query = '') =>
  (await (await school.signIn(who))('GET', lac + query)).data;

it('shows the school head every certificate of the newest event, and teachers their own', async () => {
  const all = await register('principal');
  expect(all).toMatchObject({
    manager_view: true,
    can_override: true,
    event: { id: 12, recipient_count: 10 },
  });
  // Counts distinct teachers, because one teacher may have several certificates in the list.
  expect(new Set(all.items.map(({ id }: LacItem) => id)).size).toBeGreaterThan(8);
  const own = await register('teacher');
  expect(own).toMatchObject({ manager_view: false, can_override: false });
  expect(own.items.map(({ name }: LacItem) => name)).toEqual(['Jose Rafael I. Santiago']);
  expect(own.recipient_candidates).toBeUndefined();
  // A teacher's view names nobody else among those who completed a session.
  expect(own.sessions[0].completed_teacher_ids).toEqual([own.items[0].id]);
  expect((await register('principal', '?event_id=11')).event.title).toBe('LAC on Classroom Research');
  // The role is passed as the message, so a failure tells which of the three got a register.
  for (const who of ['learner', 'parent', 'registrar']) expect(await register(who), who).toBeUndefined();
});

it('lets those sign who were in office when the certificates were given', async () => {
  const signing = async (event: number) =>
    (await register('principal', `?event_id=${event}`)).signatories.map(({ name }: { name: string }) => name);
  // With no former holders on record, both events are signed by the same two people. This is the
  // baseline for the changes below.
  const [head, departmentHead] = await signing(12);
  expect(await signing(11)).toEqual([head, departmentHead]);

  const { db } = school.server;
  // Both earlier terms end on 2026-05-31. Event 11 must then take the former pair, while event 12
  // keeps the present one, so the choice follows the event's dates and not the day of reading.
  db.run("INSERT INTO former_heads (school_id, until, teacher_id) VALUES (1, '2026-05-31', 11)");
  db.run(`INSERT INTO teacher_designations (teacher_id, place, key, name, effective_end)
    VALUES (5, 99, 'department_head', 'Department Head', '2026-05-31')`);
  expect(await signing(11)).toEqual(['Corazon L. Del Rosario', 'Gemma O. Lacson']);
  expect(await signing(12)).toEqual([head, departmentHead]);

  // The next department head begins today.
  const asPrincipal = await school.signIn('principal');
  const designate = (teacher: number, designations: object[]) =>
    asPrincipal('PUT', `/tavrel/teacher-designations/${teacher}`, { designations });
  await designate(8, [{ key: 'department_head', name: 'Department Head' }]);
  await designate(2, []);
  // The designation has already passed from one teacher to another, yet the sessions held before
  // that keep their signatory.
  expect(await signing(12)).toEqual([head, departmentHead]);
  // Moving the sessions to 2026-10-06 puts them in the new holder's term, so the former one must
  // disappear.
  db.run("UPDATE lac_sessions SET session_date = '2026-10-06' WHERE event_id = 12");
  expect(await signing(12)).not.toContain(departmentHead);
});

it('lets the same of two department heads sign on the day and after it', async () => {
  const { db } = school.server;
  // This second department head has no end date and serves beside the one already there, so either
  // could sign on both days.
  db.run(`INSERT INTO teacher_designations (teacher_id, place, key, name, effective_start)
    VALUES (11, 99, 'department_head', 'Department Head', '2024-06-03')`);
  const signing = async (day: string) => {
    db.run('UPDATE lac_sessions SET session_date = ? WHERE event_id = 12', [day]);
    // The second signatory is the department head; the first is the school head.
    return (await register('principal', '?event_id=12')).signatories[1];
  };
  expect(await signing('2026-10-06')).toEqual(await signing('2026-10-05'));
});

it('names what a teacher was and taught when the certificate was given', async () => {
  const { db } = school.server;
  // Reads the designation from the register and from the verification route and requires them to
  // agree, then returns the three values that the test follows.
  const own = async () => {
    const [{ certificate, ...item }] = (await register('teacher')).items as [LacItem];
    const { data } = await school.send('GET', `/certificates/lac/verify/${certificate?.serial_number}`);
    expect(data.designation).toBe(item.designation);
    return [item.designation, item.subject_areas?.[0], item.major_specialization];
  };
  // One designation ended before the certificate was given and the other began after it, so
  // neither may appear and the plain “Subject Teacher” remains.
  db.run(`INSERT INTO teacher_designations (teacher_id, place, key, name, effective_start, effective_end) VALUES
    (4, 98, 'ict_coordinator', 'ICT Coordinator', NULL, '2026-05-31'),
    (4, 99, 'property_custodian', 'Property Custodian', '2026-10-01', NULL)`);
  // Clears the designations kept with the certificates, so that the answer has to be worked out
  // from the dated rows above.
  db.run('UPDATE lac_certificates SET designations = NULL');
  expect(await own()).toEqual(['Subject Teacher', 'Science', null]);
  db.run("UPDATE teachers SET subject_area = NULL, major_specialization = 'Physics' WHERE id = 4");
  expect(await own()).toEqual(['Subject Teacher', 'Science', 'Physics']);
  // A row in teacher_subject_areas goes before the subject shown until now: Science becomes
  // Mathematics, while the specialization stays Physics.
  db.run("INSERT INTO teacher_subject_areas VALUES (4, 'mathematics', 'head_teacher')");
  expect(await own()).toEqual(['Subject Teacher', 'Mathematics', 'Physics']);
  db.run(
    "INSERT INTO staff_catalog_items (school_id, type, name) VALUES (1, 'subject_areas', 'ICT and Robotics')",
  );
  // The key has to lead back to the school's own catalog name, with its capitals: “ICT and
  // Robotics”.
  db.run("UPDATE teacher_subject_areas SET key = 'ict_and_robotics' WHERE teacher_id = 4");
  expect(await own()).toEqual(['Subject Teacher', 'ICT and Robotics', 'Physics']);
});

it('keeps what a teacher was when the certificate was earned, also of those given by earlier releases', async () => {
  const { db } = school.server;
  const asPrincipal = await school.signIn('principal');
  const own = async () => {
    const [{ certificate, position, designation }] = (await register('teacher')).items as [LacItem];
    const { data } = await school.send('GET', `/certificates/lac/verify/${certificate?.serial_number}`);
    expect([data.position, data.designation]).toEqual([position, designation]);
    return [position, designation];
  };
  // Changes position and designations through the routes, as a principal would, and not by writing
  // to the tables.
  const become = async (position: string, designations: string[]) => {
    await asPrincipal('PUT', '/tavrel/teachers/4', { position });
    const named = designations.map((name) => ({ key: 'other', name }));
    await asPrincipal('PUT', '/tavrel/teacher-designations/4', { designations: named });
  };
  expect(await own()).toEqual(['Teacher II', 'Subject Teacher']);
  await become('Teacher III', []);
  // The teacher is Teacher III by now, but the certificate was earned as Teacher II and must go on
  // saying so.
  expect(await own()).toEqual(['Teacher II', 'Subject Teacher']);

  db.run('UPDATE lac_certificates SET position = NULL, designations = NULL');
  keepTitlesGiven(db);
  await become('Master Teacher I', ['Band Master']);
  keepTitlesGiven(db);
  expect(await own()).toEqual(['Teacher III', null]);
});

it('approves certificates in spite of an incomplete profile, and takes the approval back', async () => {
  const asPrincipal = await school.signIn('principal');
  const pending = (await register('principal')).items.find(({ can_download }: LacItem) => !can_download);
  // Takes the signed-in sender as an argument, so the same request can be tried by a teacher, who
  // gets 403, and by the principal.
  const save = (send: typeof asPrincipal, enabled: boolean) =>
    send('POST', `${lac}/events/12/overrides`, {
      enabled,
      certificates: [
        {
          certificate_type: pending.certificate_type,
          teacher_id: pending.id,
          session_id: pending.session_id,
        },
      ],
    });
  const standing = (reply: { data: { items: LacItem[] } }) => {
    // Looks the certificate up by its serial number, so the test doesn't depend on the order of
    // the list.
    const item = reply.data.items.find(
      ({ certificate }) => certificate?.serial_number === pending.certificate.serial_number,
    );
    return [item?.can_download, item?.eligibility_overridden];
  };
  const verify = () => school.send('GET', `/certificates/lac/verify/${pending.certificate.serial_number}`);
  expect((await save(await school.signIn('teacher'), true)).status).toBe(403);
  expect(standing(await save(asPrincipal, true))).toEqual([true, true]);
  expect((await verify()).status).toBe(200);
  // Taking the approval back must undo both flags, as the profile is still incomplete.
  expect(standing(await save(asPrincipal, false))).toEqual([false, false]);
  // Whoever has the paper must not take it for a forged one.
  expect(await verify()).toMatchObject({ status: 404, message: expect.stringContaining('is pending') });
});

it('issues a certificate once the teacher has completed the profile', async () => {
  expect((await register('adviser')).items[0].can_download).toBe(false);
  const { db } = school.server;
  const adviser = db.get<{ teacher_id: number }>("SELECT teacher_id FROM users WHERE username = 'adviser'");
  // The photo is all that the adviser's profile lacks. Which file it points to doesn't matter, so
  // the lowest id is taken.
  db.run("INSERT INTO photos SELECT 'teacher', ?, MIN(id), '' FROM files", [adviser?.teacher_id ?? 0]);
  expect((await register('adviser')).items[0]).toMatchObject({
    can_download: true,
    eligibility_overridden: false,
  });
  // The certificate is also announced: the first notification leads the adviser to event 12.
  const { data } = await (await school.signIn('adviser'))('GET', '/notifications');
  expect(data.items[0]).toMatchObject({ link: '/certificates/attendance?view=lac&event_id=12' });
});

it('writes citations and dates as the certificate prints them', () => {
  const event = { title: 'LAC Week', body: 'for a week of work.', began_on: '2026-10-02' };
  // Without sessions the event's own text is the whole citation; with them, their topics are
  // joined by commas and a final “and”.
  expect(participationCitation(event, [])).toBe('for a week of work.');
  expect(participationCitation(event, ['A', 'B', 'C'])).toContain('the sessions on **A**, **B** and **C**.');
  const of = { event_title: 'LAC Week', topic: 'Tests', session_date: '2026-10-02' };
  // Placeholders with a known value are filled in, and {other}, which has none, stays as written.
  expect(facilitatorCitation('for {topic} at {event_title}, {session_date}, {other}', of)).toBe(
    'for Tests at LAC Week, October 2, 2026, {other}',
  );
  // Covers the endings that differ: 1 takes “st” but 11 takes “th”, 22 takes “nd” and 30 takes
  // “th”.
  expect(['2026-10-01', '2026-10-11', '2026-10-22', '2026-10-30'].map(givenDate)).toEqual([
    '1st day of October 2026',
    '11th day of October 2026',
    '22nd day of October 2026',
    '30th day of October 2026',
  ]);
});
