/*
 * Exercises the school directory over HTTP on a test school opened before each test, checking how
 * sections, learners, teachers, subjects and rooms are changed, removed and brought back. A
 * registrar signs in first and `send` carries that session; where a second person matters, another
 * role signs in to the same school. The database is used directly to prepare a state or to look
 * behind a reply. Much depends on the order of the calls: a record is read, somebody changes it,
 * and then the older copy or the same idempotency key is sent again.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { directoryOptionLists } from '../../src/directory/entityFields.ts';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

/**
 * Both are assigned anew before each test. The helpers below therefore read them when called; a
 * copy taken while the file loads would be undefined.
 */
let school: ReturnType<typeof openTestSchool>;
let send: Send;
beforeEach(async () => {
  school = openTestSchool();
  send = await school.signIn('registrar');
});
afterEach(() => school.server.close());

/**
 * The first `data` is the body of the reply, the second the rows within it. Many tests take the
 * first row, so they rely on the list not being empty.
 */
const list = async (path: string) => (await send('GET', path)).data.data;
/**
 * Sections refer to a grade by id, not by level. For a level that isn't offered, `find` gives
 * undefined and reading `.id` throws, so the test stops here.
 */
const gradeId = async (level: number) =>
  (await send('GET', '/tavrel/options')).data.grade_levels.find(
    (grade: { level: number }) => grade.level === level,
  ).id;

// Each row pairs a grade level with the curriculum code that the server is to fill in by itself;
// null means that the grade has none.
it.each([
  [7, null],
  [11, 'sshs'],
  [12, 'k12'],
])('a section of Grade %i that names no curriculum can be changed again', async (level, curriculum_code) => {
  const body = { section_name: 'Bagong Silang', grade_level_id: await gradeId(level) };
  const created = await send('POST', '/tavrel/sections', body);
  expect(created.data).toMatchObject({ curriculum_code });
  const path = `/tavrel/sections/${created.data.id}`;
  // The record goes back just as it was received, so the server has to accept the code that it
  // chose itself, null included.
  expect((await send('PUT', path, created.data)).status).toBe(200);
  // The body still carries the code of the former grade, such as 'k12' from Grade 12. After the
  // move to Grade 7 it must be gone rather than kept from the body.
  const moved = await send('PUT', path, { ...created.data, grade_level_id: await gradeId(7) });
  expect(moved.data).toMatchObject({ curriculum_code: null, curriculum: 'matatag' });
});

it('from the school year 2027 on, Grade 12 no longer follows the former curriculum', async () => {
  const { db } = school.server;
  // The present year gives up its mark before the next one is inserted with `is_current` 1, so
  // that only one year is current.
  db.run('UPDATE school_years SET is_current = 0');
  db.run(
    "INSERT INTO school_years (label, start_date, end_date, is_current) VALUES ('2027-2028', '2027-06-07', '2028-04-07', 1)",
  );
  const body = { section_name: 'Bagong Silang', grade_level_id: await gradeId(12) };
  // With the year that the test school opens with, the same request gives 'k12', as the test above
  // expects. Only the present year differs here.
  expect((await send('POST', '/tavrel/sections', body)).data).toMatchObject({ curriculum_code: 'sshs' });
});

it('a deleted section leaves its name and its learners to others', async () => {
  const [learner] = await list('/tavrel/students');
  // It has to be another class than the learner's own, because the last step enrols the learner
  // there.
  const other = (await list('/tavrel/sections')).find(({ id }: { id: number }) => id !== learner.section_id);
  const section = (await send('GET', `/tavrel/sections/${learner.section_id}`)).data;
  // The former count tells the server what the caller saw. A count of 0 contradicts a class that
  // holds at least this learner, so that removal is refused with 409 and the section stays for the
  // next attempt.
  const remove = (total_count: number) =>
    send('DELETE', `/tavrel/sections/${section.id}`, undefined, formerValues({ total_count }));
  // It was empty when the page was read.
  expect((await remove(0)).status).toBe(409);
  expect((await remove(section.total_count)).status).toBe(200);
  // The whole old record is posted again, name included. That succeeds only if the deleted section
  // no longer holds its name.
  expect((await send('POST', '/tavrel/sections', section)).status).toBe(200);
  // This passes only if the removal also ended the learner's place. The errors are compared along
  // with the status so that a failure shows the reason.
  const reply = await send('POST', `/tavrel/sections/${other.id}/learners`, { student_ids: [learner.id] });
  expect([reply.status, reply.errors]).toEqual([200, undefined]);
});

it('a learner whom a colleague has taken off the class is taken in by the same press again', async () => {
  const { id, section_id } = (await list('/tavrel/students'))[0];
  const path = `/tavrel/sections/${section_id}/learners`;
  const takeOff = async (who: Send) => (await who('DELETE', `${path}/${id}`)).status;
  // The key is the same at each call, so the server sees one press repeated, not several separate
  // requests.
  const press = async () =>
    (await send('POST', path, { student_ids: [id] }, { 'Idempotency-Key': 'press-1' })).status;
  // Asked of the database, because a reply of 200 could be a stored one and wouldn't prove that
  // the learner is in a class.
  const isHere = () =>
    school.server.db.get('SELECT 1 FROM stays_now WHERE learner_id = ?', [id]) !== undefined;
  // The elements of the array are awaited from left to right, so their order is the story: taken
  // off, taken in, and the same press repeated without harm.
  expect([await takeOff(send), await press(), await press()]).toEqual([200, 200, 200]);
  expect([await takeOff(await school.signIn('principal')), isHere()]).toEqual([200, false]);
  // The key was used before the principal's removal. Replaying the stored success would give 200
  // with `isHere()` false, so the request has to take effect again.
  expect([await press(), isHere()]).toEqual([200, true]);
});

// The second path ignores the section that it is given; there the class comes from `section_id` in
// the body.
it.each([
  ['on the class list', (section: number) => `/tavrel/sections/${section}/learners/manual`],
  ['in the directory', () => '/tavrel/students'],
])('a learner entered %s whom a colleague has taken off is not called enrolled again', async (_, pathIn) => {
  const { section_id } = (await list('/tavrel/students'))[0];
  const newcomer = {
    ...{ lrn: '108240990001', lastname: 'Bago', firstname: 'Ana', sex: 'Female', birthdate: '2013-09-01' },
    section_id,
  };
  const press = () => send('POST', pathIn(section_id), newcomer, { 'Idempotency-Key': 'press-1' });
  const first = await press();
  expect(first.status).toBe(200);
  // The replies are compared whole, so the repetition must name the same learner and not complain
  // that the `lrn` is taken.
  expect(await press()).toEqual(first);
  const asPrincipal = await school.signIn('principal');
  await asPrincipal('DELETE', `/tavrel/sections/${section_id}/learners/${first.data.id}`);
  // The stored success would now claim a place that has ended. The repeated press gets an error at
  // `lrn` instead, which tells where the learner stands.
  expect((await press()).errors?.lrn?.[0]).toMatch(/Ana Bago is on record, and in no class now/);
});

it('a learner taken off one class has the place that a colleague gave them from a later day on', async () => {
  const { id, section_id, lrn } = (await list('/tavrel/students'))[0];
  const [next] = (await list('/tavrel/sections')).filter((one: { id: number }) => one.id !== section_id);
  const pathOf = (section: number) => `/tavrel/sections/${section}/learners`;
  const add = (section: number, key: string, more = {}) =>
    send('POST', pathOf(section), { student_ids: [id], ...more }, { 'Idempotency-Key': key });
  // Taken off, added with 'press-1' and taken off again: this leaves a used key whose effect is
  // undone, which is what the later repetition needs.
  await send('DELETE', `${pathOf(section_id)}/${id}`);
  expect((await add(section_id, 'press-1')).status).toBe(200);
  await send('DELETE', `${pathOf(section_id)}/${id}`);
  // The day lies after the present day of the test school, 2026-10-06, so this place has yet to
  // begin.
  const fromMonday = () => add(next.id, 'press-2', { enrollment_date: '2026-10-12' });
  const placed = await fromMonday();
  expect(placed.status).toBe(200);
  // Here the old key must not bring back the first class, since the place to come would then clash
  // with it. `student_ids.0` points to the first id of the list sent.
  expect((await add(section_id, 'press-1')).errors).toEqual({
    'student_ids.0': [`Already enrolled in ${next.section_name}.`],
  });
  // The refused press has left the coming place alone, so its own key still gets the same reply.
  expect(await fromMonday()).toEqual(placed);
  // Even a search for the exact `lrn` doesn't offer the learner to the first class while the other
  // place stands.
  expect((await send('GET', `${pathOf(section_id)}?search=${lrn}`)).data.candidates).toEqual([]);
  // Until then, whoever wants to change that finds them in the class to come.
  const { roster } = (await send('GET', pathOf(next.id))).data;
  expect(roster.map((entry: { id: number }) => entry.id)).toContain(id);
  expect((await send('DELETE', `${pathOf(next.id)}/${id}`)).status).toBe(200);
  // A new key, and the coming place is cancelled: nothing stands in the way of the first class any
  // more.
  expect((await add(section_id, 'press-3')).status).toBe(200);
});

// Each word serves both as a part of the path and as the name of the table, so an added kind must
// be spelled alike in both.
it.each(['rooms', 'subjects', 'sections'])(
  'what a colleague has removed from the %s meanwhile isn’t saved, and goes only once',
  async (kind) => {
    const [opened] = await list(`/tavrel/${kind}`);
    const path = `/tavrel/${kind}/${opened.id}`;
    const stored = () => school.server.db.get(`SELECT * FROM ${kind} WHERE id = ?`, [opened.id]);
    expect((await send('DELETE', path)).status).toBe(200);
    const removed = stored();
    // Time moves on before the second removal. If that wrote a new time into the row, the
    // comparison with `removed` would show it.
    school.server.clock.set('2026-10-06T11:00:00+08:00');
    // `opened` was read before the removal, so this is the save of a page that is out of date.
    expect(await send('PUT', path, opened)).toMatchObject({
      status: 409,
      message: expect.stringContaining('has removed this record'),
    });
    expect((await send('DELETE', path)).status).toBe(200);
    expect(stored()).toEqual(removed);
  },
);

it('a deactivated learner leaves the class list and can come back', async () => {
  const [learner] = await list('/tavrel/students');
  const path = `/tavrel/sections/${learner.section_id}/learners`;
  await send('DELETE', `/tavrel/students/${learner.id}`);
  // Without the place, the learner moves from `roster` to `candidates`; the search by `lrn`
  // narrows the latter to this one person.
  const { roster, candidates } = (await send('GET', `${path}?search=${learner.lrn}`)).data;
  const ids = (rows: { id: number }[]) => rows.map(({ id }) => id);
  expect(ids(roster)).not.toContain(learner.id);
  expect(ids(candidates)).toEqual([learner.id]);
  await send('POST', path, { student_ids: [learner.id] });
  expect(ids(await list('/tavrel/students'))).toContain(learner.id);
});

it('a teacher who has left is offered no more, but stays where the records name them', async () => {
  // Sections without an adviser have null there and are passed over.
  const section = (await list('/tavrel/sections')).find(
    ({ adviser_id }: { adviser_id: number }) => adviser_id,
  );
  const path = `/tavrel/teachers/${section.adviser_id}`;
  await send('DELETE', path);
  const offered = async () =>
    (await list('/tavrel/teachers')).some(({ id }: { id: number }) => id === section.adviser_id);
  expect(await offered()).toBe(false);
  expect((await send('GET', path)).data).toMatchObject({ employment_status: 'resigned' });
  // The section still names the teacher who has left. Saving it unchanged must not fail because
  // that adviser is no longer offered.
  expect((await send('PUT', `/tavrel/sections/${section.id}`, section)).status).toBe(200);
  // Coming back also clears the day of leaving, which would contradict the active status.
  const { data } = await send('PUT', path, { employment_status: 'active' });
  expect(data).toMatchObject({ employment_status_date: null });
  expect(await offered()).toBe(true);
});

it('a registrar makes no principal leave, and corrects the rest of that record', async () => {
  const { db } = school.server;
  const { id } = db.get<{ id: number }>(
    "SELECT teacher_id AS id FROM users WHERE username = 'principal'",
  ) ?? { id: 0 };
  const path = `/tavrel/teachers/${id}`;
  const asPrincipal = await school.signIn('principal');
  const retired = { employment_status: 'retired', employment_status_date: '2026-10-01' };
  // Three ways to end somebody's employment; closing only one or two of them would leave the rule
  // open to a detour.
  const attempts = [
    ['DELETE', path, {}],
    ['PUT', path, retired],
    ['PUT', `/tavrel/teacher-designations/${id}`, { designations: [], ...retired }],
  ] as const;
  for (const [method, to, body] of attempts) {
    // Method and path stand on both sides only so that a failure names the attempt.
    expect([method, to, (await send(method, to, body)).status]).toEqual([method, to, 403]);
  }
  expect((await asPrincipal('GET', path)).data).toMatchObject({ is_active: 1, employment_status: 'active' });
  const corrected = { employment_status: 'active', contact_number: '0917 555 0101' };
  // The status is sent but equals the stored one, so it doesn't count as making the principal
  // leave, and the phone number is saved.
  expect((await send('PUT', path, corrected)).data).toMatchObject(corrected);
  // Planned by somebody who may, the day stays as it is, too.
  await dataOf(asPrincipal('PUT', path, { ...retired, employment_status_date: '2026-11-30' }));
  // Bringing the planned day forward from 2026-11-30 is refused too, although the body names no
  // status.
  expect((await send('PUT', path, { employment_status_date: '2026-10-01' })).status).toBe(403);
  expect((await send('DELETE', path)).status).toBe(403);
});

it('a teacher who has left is entered once, however often that is pressed', async () => {
  const retired = { lastname: 'Bago', firstname: 'Eva', employee_id: 'E-1', employment_status: 'retired' };
  const press = () => send('POST', '/tavrel/teachers', retired, { 'Idempotency-Key': 'press-1' });
  const first = await press();
  expect(first.status).toBe(200);
  // A second record would have another id, so equal replies show that the teacher was entered
  // once.
  expect(await press()).toEqual(first);
});

it('a teacher who is to leave later can be made to leave today', async () => {
  const [{ id }] = await list('/tavrel/teachers');
  const path = `/tavrel/teachers/${id}`;
  await send('PUT', path, { employment_status: 'retired', employment_status_date: '2026-11-30' });
  await send('DELETE', path);
  // The removal brings the day forward from 2026-11-30 to the present one but keeps 'retired'. A
  // teacher with no leaving planned becomes 'resigned' instead, as tested above.
  const left = { employment_status: 'retired', employment_status_date: '2026-10-06' };
  expect((await send('GET', path)).data).toMatchObject(left);
});

it('a section whose track is known by its strand keeps it without one', async () => {
  const section = (await list('/tavrel/sections')).find(({ strand_id }: { strand_id: number }) => strand_id);
  // Were the track null from the start, the last expectation would hold without anything having
  // been kept.
  expect(section.track_id).not.toBeNull();
  const path = `/tavrel/sections/${section.id}`;
  const { data } = await send('PUT', path, { ...section, strand_id: null }, formerValues(section));
  expect(data).toMatchObject({ strand_id: null, track_id: section.track_id });
});

it('every subject area that the form of a teacher offers can be assigned', async () => {
  const asPrincipal = await school.signIn('principal');
  await asPrincipal('POST', '/tavrel/teacher-catalogs', { type: 'subject_areas', name: 'Robotics' });
  const { subject_areas } = (await send('GET', '/tavrel/teacher-catalogs')).data;
  // The standard areas and the one just added.
  expect(subject_areas).toHaveLength(directoryOptionLists.subject_area.length + 1);
  // One area at a time, with the key in the comparison, so that a refusal tells which one it was.
  for (const { key } of subject_areas) {
    const reply = await asPrincipal('PUT', '/tavrel/teacher-subject-areas/3', { areas: [key] });
    expect([key, reply.status]).toEqual([key, 200]);
  }
  const { areas } = (await send('GET', '/tavrel/teacher-subject-areas/3')).data;
  expect(areas).toContainEqual({ key: 'robotics', name: 'Robotics', sources: ['head_teacher'] });
  const people = async () => {
    const { subject_area_charts } = (await send('GET', '/tavrel/school-organization')).data;
    const chart = subject_area_charts.find(({ name }: { name: string }) => name === 'Robotics');
    return chart.tiers.flatMap((tier: { people: { id: number }[] }) => tier.people.map(({ id }) => id));
  };
  expect(await people()).toEqual([3]);

  // Who teaches a subject belongs to its area, as in the standard ones.
  const { db } = school.server;
  // Somebody other than teacher 3, who is in the chart already by assignment and would prove
  // nothing.
  const load = db.get<{ subject_id: number; teacher_id: number }>(
    'SELECT * FROM teaching_loads WHERE teacher_id <> 3',
  );
  // The new name is all that changes between the two looks at the chart, so the teacher can only
  // have come in through the subject.
  db.run("UPDATE subjects SET name = 'Robotics 7' WHERE id = ?", [Number(load?.subject_id)]);
  expect(await people()).toContain(load?.teacher_id);
});

it('a subject of the junior curriculum keeps the term that its form names', async () => {
  const [subject] = await list('/tavrel/subjects?curriculum=matatag');
  const path = `/tavrel/subjects/${subject.id}`;
  const inTerm = (await send('PUT', path, { ...subject, semester: 2 })).data;
  expect(inTerm).toMatchObject({ semester: 2, offered_terms: [2] });
  // Without a term of its own, the subject is offered in all three.
  expect((await send('PUT', path, { ...inTerm, semester: null })).data.offered_terms).toEqual([1, 2, 3]);
});

it('a subject of which nobody states the weekly hours has none', async () => {
  const body = { code: 'ROB7', name: 'Robotics', curriculum: 'matatag', hours_per_week: null };
  const added = (await send('POST', '/tavrel/subjects', body)).data;
  expect(added.hours_per_week).toBeNull();
  const path = `/tavrel/subjects/${added.id}`;
  expect((await send('PUT', path, { hours_per_week: 3.75 })).data.hours_per_week).toBe(3.75);
  // A field left out keeps its value, while an explicit null, as in the next request, clears it.
  expect((await send('PUT', path, { name: 'Robotics 7' })).data.hours_per_week).toBe(3.75);
  expect((await send('PUT', path, { hours_per_week: null })).data.hours_per_week).toBeNull();
});

it('the list tells who keeps it how a learner left, and others not', async () => {
  const [learner] = await list('/tavrel/students');
  await send('PUT', `/tavrel/sections/${learner.section_id}/learners/${learner.id}/attendance-scope`, {
    attendance_start_date: '2026-06-01',
    entry_type: 'regular',
    attendance_end_date: '2026-09-01',
    exit_type: 'dropped_out',
    exit_reason_code: 'a.4',
  });
  const exit = { exit_type: 'dropped_out', exit_reason_code: 'a.4', attendance_end_date: '2026-09-01' };
  expect((await list('/tavrel/students'))[0]).toMatchObject(exit);
  const opened = (await send('GET', `/tavrel/students/${learner.id}`)).data;
  // The opened record goes back whole, and that must be accepted for a learner who has dropped out
  // as well.
  expect((await send('PUT', `/tavrel/students/${learner.id}`, opened)).status).toBe(200);
  const asNurse = await school.signIn('nurse');
  const seen = (await asNurse('GET', `/tavrel/students/${learner.id}`)).data;
  // The nurse may open the record, but the reason is missing from it altogether rather than sent
  // as null.
  expect(seen).not.toHaveProperty('exit_reason_code');
});

it('the classes of a room follow its new name', async () => {
  const rooms = await list('/tavrel/rooms');
  const use = async (id: number) =>
    (await send('GET', `/tavrel/rooms/${id}/occupancy`)).data.schedule_entries;
  const room = rooms.find(({ room_name }: { room_name: string }) => room_name === 'Computer Laboratory');
  const former = await use(room.id);
  // Two empty lists would be equal as well, so the room has to be in use for the last comparison
  // to mean something.
  expect(former.length).toBeGreaterThan(0);
  await send('PUT', `/tavrel/rooms/${room.id}`, { room_name: 'ICT Laboratory' });
  expect(await use(room.id)).toEqual(former);
});

it('a room gets no name that another one has, and two that share one from before can still be changed', async () => {
  const add = (room_name: string) => send('POST', '/tavrel/rooms', { room_name });
  const { id } = (await add('Music Room')).data;
  // Case and outer spaces don't make a different name.
  expect((await add(' music room ')).status).toBe(422);
  const other = (await add('Dance Room')).data;
  expect((await send('PUT', `/tavrel/rooms/${other.id}`, { room_name: 'Music Room' })).status).toBe(422);
  // A room doesn't clash with itself, so changing only the case of its own name is allowed.
  expect((await send('PUT', `/tavrel/rooms/${id}`, { room_name: 'Music room' })).status).toBe(200);
  // Written straight into the database, because the route has just refused to let two rooms share
  // a name.
  school.server.db.run("UPDATE rooms SET room_name = 'Music room' WHERE id = ?", [other.id]);
  const kept = { room_name: 'Music room', capacity: 30 };
  expect((await send('PUT', `/tavrel/rooms/${other.id}`, kept)).data).toMatchObject(kept);
  // Both rooms hold the name by now, so both have to go before it is free again.
  await send('DELETE', `/tavrel/rooms/${id}`);
  await send('DELETE', `/tavrel/rooms/${other.id}`);
  expect((await add('Music Room')).status).toBe(200);
});

it('of all years, the list names the latest class of a learner first', async () => {
  const present = new Map(
    (await list('/tavrel/students')).map((row: Record<string, unknown>) => [row.id, row.section_id]),
  );
  const ever = await list('/tavrel/students?history=true');
  expect(ever.length).toBeGreaterThan(present.size);
  // A Map keeps the last value set for a key. With the rows reversed, that is the one listed
  // first: for A then B of one learner, B is set and then replaced by A.
  const first = new Map(ever.toReversed().map((row: Record<string, unknown>) => [row.id, row.section_id]));
  for (const [id, section] of present) expect([id, first.get(id)]).toEqual([id, section]);
});

it('the office mends the record of a learner who has left school, and may put them into a class again', async () => {
  const present = new Set((await list('/tavrel/students')).map(({ id }: { id: number }) => id));
  // Somebody listed in the history but not among the present learners.
  const former = (await list('/tavrel/students?history=true')).find(
    ({ id }: { id: number }) => !present.has(id),
  );
  const path = `/tavrel/students/${former.id}`;
  const shown = formerValues(former);
  // The status says 'enrolled' though no class is named. The reply must still have `section_id`
  // null, so the status alone puts nobody into a class.
  const mended = { ...former, lastname: 'Mercado', birthdate: '2008-02-29', enrollment_status: 'enrolled' };
  expect((await send('PUT', path, mended, shown)).data).toMatchObject({
    lastname: 'Mercado',
    birthdate: '2008-02-29',
    section_id: null,
  });
  const name = { ...former, suffix: 'Jr.' };
  expect((await send('PATCH', `${path}/name`, name)).status).toBe(200);
  // The adviser gets 404 and not 403, so the answer doesn't reveal that the record exists.
  expect((await (await school.signIn('adviser'))('PATCH', `${path}/name`, name)).status).toBe(404);
  const [section] = await list('/tavrel/sections');
  expect((await send('PUT', path, { section_id: section.id })).data.section_id).toBe(section.id);
});

it('whoever has gone to another school is renamed there alone', async () => {
  const present = new Set((await list('/tavrel/students')).map(({ id }: { id: number }) => id));
  const former = (await list('/tavrel/students?history=true')).find(
    ({ id }: { id: number }) => !present.has(id),
  );
  // Moved in the database, so that the learner belongs to another school than the registrar who
  // asks.
  school.server.db.run('UPDATE learners SET school_id = 2 WHERE id = ?', [former.id]);
  const { status } = await send('PATCH', `/tavrel/students/${former.id}/name`, { ...former, suffix: 'Jr.' });
  expect(status).toBe(404);
});

it('the advisers of a school year are those of its sections', async () => {
  const years = school.server.db.all<{ id: number }>('SELECT id FROM school_years');
  expect(years.length).toBeGreaterThan(1);
  for (const { id } of years) {
    const sections = await list(`/tavrel/sections?school_year_id=${id}`);
    // Teachers who have left are asked for too, since a section may still name them as its
    // adviser.
    const asked = `advisers_only=true&include_inactive=true&school_year_id=${id}`;
    const teachers = await list(`/tavrel/teachers?${asked}`);
    // `flatMap` drops the empty list that stands for no adviser, and the set merges repeats: 4,
    // null, 4 becomes just 4.
    const advisers = new Set(sections.flatMap((row: { adviser_id: number | null }) => row.adviser_id ?? []));
    expect(new Set(teachers.map((row: { id: number }) => row.id))).toEqual(advisers);
  }
});
