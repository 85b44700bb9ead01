/*
 * Checks what the directory's routes for learners, teachers, sections, subjects and rooms show and
 * accept, depending on the role that signs in. Requests go through the function that signIn
 * resolves to, and the assertions read the status, the data or the errors of its reply. Where a
 * test needs a record of the second school, or a state that no request here sets up, it goes to
 * the database directly.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  // The tests write sections, subjects and tags, so a fresh school keeps one test's changes out of
  // the next one's counts.
  school = openTestSchool();
});
afterEach(() => school.server.close());

const names = (reply: { data: { data: { lastname: string }[] } }) =>
  reply.data.data.map(({ lastname }) => lastname);

it('lists learners only to those who are responsible for them', async () => {
  const everyone = await (await school.signIn('registrar'))('GET', '/tavrel/students');
  const ownClasses = await (await school.signIn('teacher'))('GET', '/tavrel/students');
  const children = await (await school.signIn('parent'))('GET', '/tavrel/students');
  const asLearner = await school.signIn('learner');
  const oneself = await asLearner('GET', '/tavrel/students');
  expect(oneself.data.data).toHaveLength(1);
  expect(children.data.data).toHaveLength(3);
  expect(names(ownClasses).length).toBeGreaterThan(3);
  expect(names(everyone).length).toBeGreaterThan(names(ownClasses).length);

  // Any learner but the signed-in one will do. The registrar's list supplies the id, since the
  // learner's own list has just that one row.
  const other = everyone.data.data.find(({ id }: { id: number }) => id !== oneself.data.data[0].id);
  expect((await asLearner('GET', `/tavrel/students/${other.id}`)).status).toBe(404);
  // The section is the learner's own, so the request is allowed, but its roster is cut down to one
  // row.
  const roster = await asLearner(
    'GET',
    `/tavrel/attendance/daily?section_id=${oneself.data.data[0].section_id}`,
  );
  expect(roster.data.students).toHaveLength(1);
});

it('tells families nothing private about teachers', async () => {
  const [teacher] = (await (await school.signIn('parent'))('GET', '/tavrel/teachers')).data.data;
  expect(teacher).toHaveProperty('position');
  expect(teacher).not.toHaveProperty('birthdate');
  expect(teacher).not.toHaveProperty('email');
});

it('searches for the text as it is typed, whatever it holds', async () => {
  const send = await school.signIn('registrar');
  const found = async (text: string) =>
    names(await send('GET', `/tavrel/teachers?search=${encodeURIComponent(text)}`)).length;
  expect(await found('reyes')).toBe(1);
  // In SQL's LIKE a bare % matches any text. If it weren't escaped, this search would find all
  // teachers instead of none.
  expect(await found('%')).toBe(0);
  expect(await found("' OR TRUE --")).toBe(0);
});

it('keeps a section from its creation to its removal', async () => {
  const send = await school.signIn('registrar');
  const body = { section_name: 'Luna (STEM)', grade_level_id: 1, adviser_id: 1 };
  const created = (await send('POST', '/tavrel/sections', body)).data;
  // The server splits the name itself: "Luna (STEM)" becomes the base name "Luna" and the
  // subsection "STEM".
  expect(created).toMatchObject({ base_name: 'Luna', subsection: 'STEM', total_count: 0, school_id: 1 });
  const path = `/tavrel/sections/${created.id}`;
  // Only the name is sent. The subsection is derived from it again and becomes null, while the
  // adviser, who isn't mentioned, stays.
  expect((await send('PUT', path, { section_name: 'Luna' })).data).toMatchObject({
    subsection: null,
    adviser_id: 1,
  });
  await send('DELETE', path);
  const listed = (await send('GET', '/tavrel/sections')).data.data;
  expect(listed.map(({ id }: { id: number }) => id)).not.toContain(created.id);
});

it('leaves the subjects of another school alone, also those of the same code', async () => {
  const send = await school.signIn('registrar');
  const own = (await send('GET', '/tavrel/subjects?search=SCI7')).data.data;
  expect(own).toHaveLength(1);
  const other = school.server.db.get<{ id: number }>(
    "SELECT id FROM subjects WHERE code = 'SCI7' AND school_id = 2",
  );
  // Both requests send the same body, so only the school of the subject can make the difference
  // between 200 and 404.
  expect((await send('PUT', `/tavrel/subjects/${own[0].id}`, { name: 'Agham 7' })).status).toBe(200);
  expect((await send('PUT', `/tavrel/subjects/${other?.id}`, { name: 'Agham 7' })).status).toBe(404);
});

it('refuses a write to a role that may only read, and a link to another school', async () => {
  const body = { section_name: 'Luna', grade_level_id: 1 };
  expect((await (await school.signIn('teacher'))('POST', '/tavrel/sections', body)).status).toBe(403);
  // This teacher exists, so the 422 below comes from the school they belong to and not from an
  // unknown id.
  const stranger = school.server.db.get<{ id: number }>('SELECT id FROM teachers WHERE school_id = 2');
  const reply = await (await school.signIn('registrar'))('POST', '/tavrel/sections', {
    ...body,
    adviser_id: stranger?.id,
  });
  expect(reply).toMatchObject({ status: 422, errors: { adviser_id: [expect.any(String)] } });
});

it('refuses a subsection in a room of another school', async () => {
  const { db } = school.server;
  const room = db.get<{ id: number }>('SELECT id FROM rooms WHERE school_id = 2');
  const send = await school.signIn('registrar');
  const { data } = (await send('GET', '/tavrel/sections?grade_level=11')).data;
  const add = (room_id: number) =>
    send('POST', `/tavrel/sections/${data[0].id}/subsections`, { subsection_name: 'Agham', room_id });
  expect(await add(Number(room?.id))).toMatchObject({
    status: 422,
    errors: { room_id: [expect.any(String)] },
  });
  // The section's own room passes with the same subsection name, which shows that the refusal
  // above was about the room alone.
  expect((await add(data[0].room_id)).status).toBe(200);
});

it('finds by what is private only the learners whose records the reader keeps', async () => {
  // With the tag on all learners, the filter itself leaves nobody out. What is missing from a
  // reply is missing because of who asks.
  school.server.db.run(`UPDATE learners SET learner_tags = '{"four_ps":true}'`);
  const sections = async (user: string) => {
    const { data } = (await (await school.signIn(user))('GET', '/tavrel/students?four_ps_status=yes')).data;
    // The set reduces the learners found to the names of their sections, so the number of learners
    // in a class doesn't matter.
    return new Set(data.map(({ section_name }: { section_name: string }) => section_name));
  };
  // The adviser teaches other classes as well.
  expect(await sections('adviser')).toEqual(new Set(['Sampaguita']));
  expect((await sections('registrar')).size).toBeGreaterThan(5);
});
