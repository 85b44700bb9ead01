/*
 * Exercises the routes for designations, subject areas, catalogues, class officers and employment
 * by sending requests as a signed-in principal, teacher or adviser. Each test gets a newly opened
 * school, saves something with PUT, POST or DELETE, and then reads it back by another request or
 * from the database. Within a test the order of requests matters, because later expectations rest
 * on what the earlier ones stored. The expected results fit a clock that stands at 6 October 2026,
 * so dates around that day decide what is in force.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { openTestSchool, type Send } from '../testSchool.ts';
import { principalOf } from './sectionDetails.ts';

let school: ReturnType<typeof openTestSchool>;
let asPrincipal: Send;

beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
});
afterEach(() => school.server.close());

/**
 * Reads through the list route, so the designations come in their stored order. An id that is not
 * in the list makes this throw instead of returning an empty list.
 */
const designationsOf = async (id: number) =>
  (await asPrincipal('GET', '/tavrel/teacher-designations')).data.teachers.find(
    (teacher: { id: number }) => teacher.id === id,
  ).designations;

it('keeps the period of designations that stay when only their list is sent', async () => {
  const path = '/tavrel/teacher-designations/3';
  const adviser = { key: 'class_adviser', name: 'Class Adviser' };
  const period = { effective_start: '2026-06-01', effective_end: '2027-03-31' };
  await asPrincipal('PUT', path, { designations: [adviser], ...period });
  const canteen = { key: 'other', name: 'Canteen Manager' };
  // Neither period key is in this body, which is different from sending them as null. The adviser
  // moves from first to second place and still keeps June to March, while the new designation
  // starts without dates.
  await asPrincipal('PUT', path, { designations: [canteen, adviser] });
  expect(await designationsOf(3)).toEqual([
    { ...canteen, effective_start: null, effective_end: null },
    { ...adviser, ...period },
  ]);
  // The teacher's record holds the same names as one text, joined in the order in which they were
  // sent.
  const teacher = (await asPrincipal('GET', '/tavrel/teachers/3')).data;
  expect(teacher.designation).toBe('Canteen Manager | Class Adviser');

  // The end lies one day before the start. The save is refused before the stored rows are
  // replaced, so both designations from above are still there.
  const backwards = { effective_start: '2027-01-01', effective_end: '2026-12-31' };
  expect((await asPrincipal('PUT', path, { designations: [adviser], ...backwards })).status).toBe(422);
  expect(await designationsOf(3)).toHaveLength(2);
  const asTeacher = await school.signIn('teacher');
  expect((await asTeacher('PUT', path, { designations: [] })).status).toBe(403);
});

it('gives the other designations no period when that of the first one is left alone', async () => {
  const path = '/tavrel/teacher-designations/3';
  const named = (name: string) => ({ key: 'other', name });
  const period = { effective_start: null, effective_end: '2026-11-30' };
  // Here the period belongs to the only designation there is. The next save puts another one
  // before it without sending a period.
  await asPrincipal('PUT', path, { designations: [named('Canteen Manager')], ...period });
  await asPrincipal('PUT', path, { designations: [named('Librarian'), named('Canteen Manager')] });
  const open = { effective_start: null, effective_end: null };
  const designations = ['Librarian', 'Canteen Manager', 'Band Master'].map(named);
  // The form sends back what it showed for Librarian, now the first: no start and no end. As that
  // is no change, the nulls must not wipe out the 2026-11-30 of Canteen Manager, nor does the new
  // Band Master get a date.
  await asPrincipal('PUT', path, { designations, ...open });
  expect(await designationsOf(3)).toMatchObject([open, period, open]);
});

it('has a department head who is officer in charge for two weeks stay department head', async () => {
  const path = '/tavrel/teacher-designations/2';
  const open = { effective_start: null, effective_end: null };
  const department = { key: 'department_head', name: 'Department Head' };
  // The order matters: the form shows the period of the first entry, but the dates sent here are
  // meant for the second.
  const designations = [department, { key: 'other', name: 'OIC School Principal' }];
  // The form then shows the period of the first one, and the other is prolonged.
  for (const effective_end of ['2026-10-19', '2026-10-26']) {
    // In the first round the period goes to the newly added designation, in the second only its
    // end moves from 19 to 26 October. The department head must stay without dates both times.
    const period = { effective_start: '2026-10-06', effective_end };
    await asPrincipal('PUT', path, { designations, ...period });
    expect(await designationsOf(2)).toMatchObject([open, period]);
  }
  const [, inCharge] = await designationsOf(2);
  // The stored entry is spread, so the new name travels with its own dates. The period beside the
  // list is the open one of the department head, and the renamed entry must not lose its dates to
  // it.
  const renamed = { ...inCharge, name: 'Officer-in-Charge, School Principal' };
  await asPrincipal('PUT', path, { designations: [department, renamed], ...open });
  expect(await designationsOf(2)).toMatchObject([open, renamed]);
});

it.each([
  ['who has an order without an end', { effective_start: '2024-06-03', effective_end: null }],
  ['who is something else until March', { effective_start: '2026-06-01', effective_end: '2027-03-31' }],
])('prolongs only what the form means, of a teacher %s', async (_, other) => {
  const path = '/tavrel/teacher-designations/2';
  const period = { effective_start: '2026-10-06', effective_end: '2026-10-19' };
  const inCharge = { key: 'other', name: 'OIC School Principal' };
  const head = { key: 'department_head', name: 'Department Head' };
  // Decides which designation comes first and therefore whose period the form shows: the one with
  // the later end is second in the case until March, and the one without an end is first in the
  // other.
  const hasEnd = other.effective_end !== null;
  // The form shows the period of the first one.
  const designations = hasEnd ? [inCharge, head] : [head, inCharge];
  // The head designation is saved alone first, so that its period is already on record when the
  // second one arrives with different dates.
  await asPrincipal('PUT', path, { designations: [head], ...other });
  await asPrincipal('PUT', path, { designations, ...period });
  // In the open-ended case the form shows 2024-06-03 without an end, and only the end is changed
  // to 2026-10-26. That must prolong the officer in charge, who keeps the start 2026-10-06, and
  // leave the order of 2024 open. In the other case the shown period is already that of the
  // officer in charge.
  const shown = hasEnd ? period : other;
  await asPrincipal('PUT', path, { designations, ...shown, effective_end: '2026-10-26' });
  // Looked up by name, because the two cases store the designations in opposite orders.
  expect(
    Object.fromEntries((await designationsOf(2)).map(({ name, ...held }: { name: string }) => [name, held])),
  ).toMatchObject({
    [head.name]: other,
    [inCharge.name]: { ...period, effective_end: '2026-10-26' },
  });
});

it('lets a coordinator plan the classes of a grade only as long as the authority lasts', async () => {
  const asAdviser = await school.signIn('adviser');
  const coordinator = { key: 'grade_7_coordinator', name: 'Grade 7 Coordinator' };
  // Saves the period for teacher 3 and then asks as the adviser, whose sections to plan follow
  // from it. The result is only their number.
  const planned = async (effective_start: string | null, effective_end: string | null) => {
    const body = { designations: [coordinator], effective_start, effective_end };
    await asPrincipal('PUT', '/tavrel/teacher-designations/3', body);
    return (await asAdviser('GET', '/tavrel/class-program/options')).data.coordinator_section_ids.length;
  };
  // The last day still counts: an end on 6 October gives both sections, an end on the 5th gives
  // none, and a start on the 7th gives none yet.
  expect(await planned(null, '2026-10-06')).toBe(2);
  expect(await planned(null, '2026-10-05')).toBe(0);
  expect(await planned('2026-10-07', null)).toBe(0);
});

it('has a principal who retires next month sign until then', async () => {
  // A function and not a value, since the signatory has to be looked up again after each save.
  const signs = () => principalOf(school.server.db, 1)?.lastname;
  const principal = { key: 'school_principal', name: 'School Principal' };
  const retire = (employment_status_date: string) =>
    asPrincipal('PUT', '/tavrel/teacher-designations/1', {
      designations: [principal],
      employment_status: 'retired',
      employment_status_date,
    });
  // The designation is sent along both times, so only the date of retirement can make the
  // difference. With 3 November ahead the principal still signs; from 6 October on, the day itself
  // included, nobody does.
  expect((await retire('2026-11-03')).status).toBe(200);
  expect(signs()).toBe('Villanueva');
  await retire('2026-10-06');
  expect(signs()).toBeUndefined();
});

it('lets nobody undo unawares what someone else has saved meanwhile', async () => {
  const path = '/tavrel/teacher-designations/3';
  const { teachers } = (await asPrincipal('GET', '/tavrel/teacher-designations')).data;
  // The version as a form would hold it that was opened before any of the saves below.
  const { governance_version } = teachers.find((teacher: { id: number }) => teacher.id === 3);
  const retired = { designations: [], employment_status: 'retired', employment_status_date: '2026-10-01' };
  const first = await asPrincipal('PUT', path, { ...retired, governance_version });
  expect(first.status).toBe(200);

  // Built on the version from before the retirement, this would make the teacher active again. The
  // read after the 409 shows that nothing of the refused save stays.
  const stale = { designations: [], employment_status: 'active', governance_version };
  expect((await asPrincipal('PUT', path, stale)).status).toBe(409);
  expect((await asPrincipal('GET', '/tavrel/teachers/3')).data.employment_status).toBe('retired');
  // The same once more, since its reply was lost; and a change of what is stored now.
  expect((await asPrincipal('PUT', path, { ...retired, governance_version })).status).toBe(200);
  // The first save returned the version it left behind. With that one the same change to active is
  // accepted, because it now starts from what is stored.
  const next = { ...stale, governance_version: first.data.governance_version };
  expect((await asPrincipal('PUT', path, next)).status).toBe(200);
});

it('keeps the designations that a colleague has given since a form was opened', async () => {
  const path = '/tavrel/teacher-designations/3';
  const named = (...names: string[]) => ({ designations: names.map((name) => ({ key: 'other', name })) });
  await asPrincipal('PUT', path, named('Librarian'));
  // What the form displayed when it was opened, sent along with the later saves so that the server
  // can tell an untouched field from an edited one.
  const shown = formerValues({ designation: 'Librarian' });
  await asPrincipal('PUT', path, named('Librarian', 'Canteen Manager'));
  // Librarian is what the form showed, so the field counts as untouched and Canteen Manager
  // survives. Band Master is a real edit of a text that has changed in the meantime, which is a
  // conflict.
  expect((await asPrincipal('PUT', path, named('Librarian'), shown)).status).toBe(200);
  expect((await asPrincipal('PUT', path, named('Band Master'), shown)).status).toBe(409);
  expect(await designationsOf(3)).toHaveLength(2);
});

it('tells where a subject area comes from, and keeps only the assigned ones', async () => {
  const path = '/tavrel/teacher-subject-areas/3';
  await asPrincipal('PUT', path, { areas: ['filipino'] });
  const { areas } = (await asPrincipal('GET', path)).data;
  // English was not among the areas sent and is listed all the same, because the profile and the
  // class program are sources of their own. Saving replaces only the areas assigned here.
  expect(areas).toContainEqual({ key: 'filipino', name: 'Filipino', sources: ['head_teacher'] });
  expect(areas).toContainEqual({
    key: 'english',
    name: 'English',
    sources: ['teacher_profile', 'class_program'],
  });
  expect((await asPrincipal('PUT', path, { areas: ['alchemy'] })).status).toBe(422);
});

it('leaves a teacher the subject area that the school has taken off its list, until it is unticked', async () => {
  const path = '/tavrel/teacher-subject-areas/3';
  const item = { type: 'subject_areas', name: 'Sign Language' };
  const added = await asPrincipal('POST', '/tavrel/teacher-catalogs', item);
  await asPrincipal('PUT', path, { areas: ['sign_language'] });
  // The new item is the last of its list. It is deleted only after the teacher has been given it,
  // which is the situation under test.
  await asPrincipal('DELETE', `/tavrel/teacher-catalogs/${added.data.subject_areas.at(-1).id}`);
  const { catalog, areas } = (await asPrincipal('GET', path)).data;
  expect(catalog).toContainEqual({ key: 'sign_language', name: 'Sign Language' });
  expect(areas).toContainEqual(expect.objectContaining({ key: 'sign_language', name: 'Sign Language' }));
  // Sending the removed area again is accepted as long as the teacher holds it. Once an empty list
  // has been saved, the same key is as unknown as any other and gets 422.
  expect((await asPrincipal('PUT', path, { areas: ['sign_language', 'filipino'] })).status).toBe(200);
  await asPrincipal('PUT', path, { areas: [] });
  expect((await asPrincipal('PUT', path, { areas: ['sign_language'] })).status).toBe(422);
});

it("takes only the school's own items off its catalogues", async () => {
  const path = '/tavrel/teacher-catalogs';
  const added = await asPrincipal('POST', path, { type: 'committees', name: 'Alumni Committee' });
  const item = added.data.committees.at(-1);
  expect(item).toMatchObject({ name: 'Alumni Committee', custom: true });
  // Names are compared without regard to upper and lower case, so this is a duplicate.
  expect((await asPrincipal('POST', path, { type: 'committees', name: 'alumni committee' })).status).toBe(
    422,
  );
  expect((await asPrincipal('DELETE', `${path}/${item.id}`)).status).toBe(200);
  // The item is gone after the first request, so repeating it finds nothing.
  expect((await asPrincipal('DELETE', `${path}/${item.id}`)).status).toBe(404);
});

it('gives each class officer one position, and each position one holder', async () => {
  const asAdviser = await school.signIn('adviser');
  const section = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
  const path = `/tavrel/sections/${section}/officers`;
  // Its subsections elect together.
  school.server.db.run("UPDATE sections SET section_name = 'Sampaguita A' WHERE id = ?", [section]);
  const { students, officers } = (await asAdviser('GET', path)).data;
  expect(officers).toHaveLength(7);
  const [first, second] = students;
  const president = { position: 'president', student_id: first.id };
  // The list replaces all officers. Only the president is sent, so the other positions become
  // vacant, and the reply contains just that one.
  const saved = await asAdviser('PUT', path, { officers: [president] });
  expect(saved.data.officers).toEqual([president]);
  const { items } = (await asPrincipal('GET', '/tavrel/audit-logs?q=adviser president')).data;
  // Each changed position is logged with its former and its new holder, and an emptied one ends in
  // the word vacant.
  expect(items[0].details).toContain(`; President: Dela Cruz, Juan Carlos Bautista → ${first.name}; `);
  expect(items[0].details).toMatch(/^Sampaguita; .*Vice President: .+ → vacant$/);
  // One student in two positions, one position with two students, and a student who is not in the
  // class: each alone is enough for a refusal.
  for (const wrong of [
    [president, { position: 'secretary', student_id: first.id }],
    [president, { position: 'president', student_id: second.id }],
    [{ position: 'president', student_id: 1_000_000 }],
  ]) {
    expect((await asAdviser('PUT', path, { officers: wrong })).status).toBe(422);
  }
  // Another section than the adviser's own is answered as not found, not as forbidden.
  expect((await asAdviser('GET', `/tavrel/sections/${section + 1}/officers`)).status).toBe(404);
});

it('keeps the only one who manages accounts from closing the own one by the personnel record', async () => {
  const { db } = school.server;
  // The route takes the id of the teacher, not that of the user account, so it is looked up by the
  // username.
  const own = db.get<{ id: number }>("SELECT teacher_id AS id FROM users WHERE username = 'principal'")?.id;
  const retired = { employment_status: 'retired', employment_status_date: '2026-10-06' };
  const retire = async () => (await asPrincipal('PUT', `/tavrel/teachers/${own}`, retired)).status;
  // Leaves the principal's account as the only active one. Retiring as of 6 October would close it
  // and leave nobody to manage accounts; once a second manager is active again, the same request
  // passes.
  db.run("UPDATE users SET is_active = 0 WHERE username <> 'principal'");
  expect(await retire()).toBe(403);
  db.run("UPDATE users SET is_active = 1 WHERE username = 'superadmin'");
  expect(await retire()).toBe(200);
});
