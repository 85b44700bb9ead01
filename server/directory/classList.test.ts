/*
 * Tests how learners enter, leave and change classes, and what advisers, registrars, teachers and
 * learners may see or do along the way. Before each test a school is opened and the adviser signs
 * in; `section` is the first advisory class in that adviser's context. Requests change the
 * records, and rosters, SF2, daily attendance or the database itself show the outcome. Within a
 * test the later steps build on what the earlier ones left behind, so their order matters.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { draftOf, movementOf } from '../../src/directory/roster/movement.ts';
import { movementsOf } from '../forms/schoolMovement.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let asAdviser: Send;
let section: number;

beforeEach(async () => {
  school = openTestSchool();
  asAdviser = await school.signIn('adviser');
  // Several tests lean on the seed here: this class is Sampaguita, and `section + 1` is a class
  // that the adviser cannot open but the registrar can.
  section = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
});
afterEach(() => school.server.close());

const classList = (id = section) => `/tavrel/sections/${id}/learners`;
const roster = async () => (await asAdviser('GET', classList())).data.roster as { id: number; lrn: string }[];
const newcomer = {
  lrn: '108240990001',
  lastname: 'Peña',
  firstname: 'Ñora',
  sex: 'Female',
  birthdate: '2013-09-01',
};

it('enrolls a new learner once, with a login, and takes a wrong tag away again', async () => {
  const enrolled = await asAdviser('POST', `${classList()}/manual`, newcomer);
  expect(enrolled.status).toBe(200);
  const { id } = enrolled.data;
  expect((await roster()).map((learner) => learner.id)).toContain(id);
  // The login comes with the enrollment: its username is the LRN, so the learner can be looked up
  // by that number at once.
  expect(school.server.db.get('SELECT role FROM users WHERE username = ?', [newcomer.lrn])).toEqual({
    role: 'student',
  });
  expect(await asAdviser('POST', `${classList()}/manual`, newcomer)).toMatchObject({
    status: 422,
    errors: { lrn: [expect.any(String)] },
  });

  expect((await asAdviser('DELETE', `${classList()}/${id}`)).status).toBe(200);
  const { candidates } = (await asAdviser('GET', `${classList()}?search=peña`)).data;
  // Taking the learner off the list removes the place in the class but not the learner, who turns
  // up again as a candidate under the same id.
  expect(candidates.map((learner: { id: number }) => learner.id)).toEqual([id]);
  expect((await asAdviser('POST', classList(), { student_ids: [id] })).status).toBe(200);
  // Errors are keyed by the position in the list that was sent, so the form can point at the one
  // learner it could not add.
  expect(await asAdviser('POST', classList(), { student_ids: [id] })).toMatchObject({
    status: 422,
    errors: { 'student_ids.0': ['Already enrolled in Sampaguita.'] },
  });
});

it('asks for one day when most of the learners to add need it and nobody is late by it, and otherwise names who does', async () => {
  const asRegistrar = await school.signIn('registrar');
  // All four are enrolled as of 5 October, so that day can be marked for them in the wrong class
  // before they are taken out of it again.
  const enrolled = async (lrn: string) =>
    (await asAdviser('POST', `${classList()}/manual`, { ...newcomer, lrn, enrollment_date: '2026-10-05' }))
      .data.id as number;
  const [seen, friend, other, sick] = [
    await enrolled('108240990001'),
    await enrolled('108240990002'),
    await enrolled('108240990003'),
    await enrolled('108240990004'),
  ];
  const day = { section_id: section, date: '2026-10-05' };
  const mark = (pattern: string, student_ids: number[]) =>
    asAdviser('PUT', '/tavrel/attendance/day-pattern', { ...day, pattern, student_ids });
  // Two are marked present and one absent; `other` gets no mark. These marks decide below who
  // needs a day of enrollment.
  await mark('day', [seen, friend]);
  await mark('absent', [sick]);
  for (const id of [seen, friend, other, sick]) await asAdviser('DELETE', `${classList()}/${id}`);
  const add = (...student_ids: number[]) => asRegistrar('POST', classList(section + 1), { student_ids });
  expect((await add(seen)).errors).toHaveProperty('enrollment_date');
  // Two of these three were seen in the wrong class, which is most of them, so one day is asked
  // for the whole list, as it is for `seen` alone.
  expect((await add(other, seen, friend)).errors).toHaveProperty('enrollment_date');
  // Who was never seen in the wrong class has been in the right one since then.
  expect(Object.keys((await add(sick, seen, friend)).errors ?? {})).toEqual([
    'student_ids.1',
    'student_ids.2',
  ]);
  // One of two is not most. The learner who needs a day is named by position, and the other can be
  // added without them in the next step.
  expect((await add(other, seen)).errors).toEqual({
    'student_ids.1': [expect.stringMatching(/marked the learner present on Oct 5.* add them afterwards\.$/)],
  });
  expect((await add(other)).status).toBe(200);
});

it('tells an adviser who sends the numbers of all learners no name, and no class but the own ones', async () => {
  const { db } = school.server;
  // Everyone who has a seat in the present year is sent, the adviser's own learners included, so
  // that each kind of refusal comes up.
  const student_ids = db
    .all<{ id: number }>(
      'SELECT e.learner_id AS id FROM stays_now e JOIN learners l ON l.id = e.learner_id WHERE e.school_year_id = 2 AND l.school_id = 1',
    )
    .map(({ id }) => id);
  const { status, errors = {} } = await asAdviser('POST', classList(), { student_ids });
  expect([status, Object.keys(errors).length]).toEqual([422, student_ids.length]);
  const own = (await asAdviser('GET', '/tavrel/attendance/options')).data.sections;
  const texts = ['another class', ...own.map((known: { section_name: string }) => known.section_name)];
  // Sets are compared, so a message with the name of any further class would fail the test, and so
  // would an own class that is missing from the answers.
  expect(new Set(Object.values(errors).flat())).toEqual(
    new Set(texts.map((name) => `Already enrolled in ${name}.`)),
  );
});

it('says of an LRN that is taken whose it is, as far as the adviser may know, and who moves that learner', async () => {
  // Grouping by section leaves one learner for each class that has any; SQLite takes the ungrouped
  // columns from a row of the group.
  const holders = school.server.db.all<{ lrn: string; name: string; section_id: number; section: string }>(
    `SELECT l.lrn, l.spoken_name AS name, s.id AS section_id, s.section_name AS section
     FROM stays_now e JOIN learners l ON l.id = e.learner_id JOIN sections s ON s.id = e.section_id
     WHERE e.school_year_id = 2 GROUP BY s.id`,
  );
  const known = (await asAdviser('GET', '/tavrel/attendance/options')).data.sections;
  const isKnown = (id: number) => known.some((own: { id: number }) => own.id === id);
  const ifRight = ' If it is right, ask the registrar, who can move learners of this school.';
  const told = async (path: string, lrn: string) =>
    (await asAdviser('POST', path, { ...newcomer, lrn, section_id: section })).errors?.lrn?.[0];
  for (const { lrn, name, section_id, section: of } of holders) {
    const who = isKnown(section_id)
      ? `${name} has this LRN, and is in ${of}.`
      : 'Another learner has this LRN.';
    // In the adviser's own class there is nothing to move, so the hint about the registrar is left
    // out and only the number is to be checked.
    const text = `${who} Check the number.${section_id === section ? '' : ifRight}`;
    for (const path of [`${classList()}/manual`, '/tavrel/students'])
      expect(await told(path, lrn)).toBe(text);
  }
  const kinds = new Set(holders.map(({ section_id: id }) => (id === section ? 'own' : isKnown(id))));
  // Makes sure that the seed has brought up all three cases: the class itself, another one the
  // adviser knows, and one they do not. Without this the loop could pass with a case untried.
  expect(kinds).toEqual(new Set(['own', true, false]));
});

it('lets a dropout count up to the last day, in attendance and in SF2', async () => {
  const [learner] = await roster();
  const dropped = {
    attendance_start_date: '2026-06-01',
    entry_type: 'regular',
    attendance_end_date: '2026-10-02',
    exit_type: 'dropped_out',
  };
  const scope = `${classList()}/${learner?.id}/attendance-scope`;
  // Dropping out needs a reason: the same dates are refused without a code and accepted with one.
  expect((await asAdviser('PUT', scope, dropped)).status).toBe(422);
  expect((await asAdviser('PUT', scope, { ...dropped, exit_reason_code: 'b.1' })).status).toBe(200);
  const { data } = await asAdviser(
    'GET',
    `/tavrel/attendance/sf2?section_id=${section}&month=2026-10&cumulative=0`,
  );
  const row = data.students.find(({ id }: { id: number }) => id === learner?.id);
  // The last day, 2 October, still counts, so the exclusion begins on the 3rd. That is a Saturday:
  // the list goes by calendar days, not class days.
  expect(row.excluded_dates[0]).toBe('2026-10-03');
  const today = (await asAdviser('GET', `/tavrel/attendance/daily?section_id=${section}&date=2026-10-06`))
    .data;
  // After the last day the learner stays on the daily list but is marked as outside the scope, so
  // the row does not vanish.
  expect(today.students.find(({ id }: { id: number }) => id === learner?.id)).toMatchObject({
    in_attendance_scope: false,
    exit_type: 'dropped_out',
  });
});

it('takes back a move that is still to come when the last day here is cleared', async () => {
  const office = await school.signIn('registrar');
  const { id } = (await office('GET', classList(14))).data.roster.at(-1);
  // The 12th is still ahead, as it is the 6th in the test school. The place in section 15
  // therefore waits while the learner still sits in section 14.
  const toMove = { section_id: 15, enrollment_date: '2026-10-12' };
  const shown = draftOf((await office('PUT', `/tavrel/students/${id}`, toMove)).data);
  const path = `${classList(14)}/${id}/attendance-scope`;
  // The values the form opened with go along with each save, so the server can tell a field that
  // was changed from one that was only sent back.
  const save = async (draft: typeof shown) =>
    (await office('PUT', path, movementOf(draft), formerValues(movementOf(shown)))).status;
  const isComing = () =>
    school.server.db.get('SELECT 1 FROM enrollments WHERE learner_id = ? AND section_id = 15', [id]) !==
    undefined;
  expect([await save(shown), isComing()]).toEqual([200, true]);
  // Saving the form as shown left the move alone; emptying the last day means that the learner
  // stays, and the waiting place in section 15 goes.
  expect([await save({ ...shown, attendance_end_date: '' }), isComing()]).toEqual([200, false]);
});

it('counts a transferee once, whose dates were set in this class and in the next one', async () => {
  const office = await school.signIn('registrar');
  const [first, second] = [14, 15];
  const rosterOf = async (of: number) => (await office('GET', classList(of))).data.roster;
  const { id } = (await rosterOf(first)).at(-1);
  await office('PUT', `/tavrel/students/${id}`, { enrollment_status: 'transferred_in' });
  // The roster is read anew on each call, because the learner has a row of their own in each class
  // and the form must start from the one it changes.
  const setDates = async (of: number) => {
    const shown = draftOf((await rosterOf(of)).find((learner: { id: number }) => learner.id === id));
    const path = `${classList(of)}/${id}/attendance-scope`;
    const body = { ...movementOf(shown), attendance_end_date: '2027-03-01' };
    expect((await office('PUT', path, body, formerValues(shown))).status).toBe(200);
  };
  // Both classes are asked together, so a second arrival in the next class would show up as
  // another entry.
  const arrivals = () =>
    movementsOf(school.server.db, [first, second]).filter(({ learner_id }) => learner_id === id);
  await setDates(first);
  expect(arrivals()).toMatchObject([{ kind: 'transferred_in', section_id: first }]);
  await office('PUT', `/tavrel/students/${id}`, { section_id: second });
  await setDates(second);
  // Changing class within the school is no new arrival: the transfer still belongs to the first
  // class, even after dates were set in the second.
  expect(arrivals()).toMatchObject([{ kind: 'transferred_in', section_id: first }]);
});

// Both learners get the same status, `transferred_in`, but the entry type that leaves the record
// as it was differs by grade.
it.each([
  [7, 'moved_in'],
  [8, 'transferred_in'],
])('a movement form of Grade %i that is saved as it opened changes nothing', async (grade, entry) => {
  const { db } = school.server;
  const office = await school.signIn('registrar');
  const place = db.get<{ section: number; learner: number }>(
    `SELECT e.section_id AS section, e.learner_id AS learner FROM stays_now e
     JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE s.school_year_id = 2 AND g.level = ?`,
    [grade],
  );
  const { section: of = 0, learner: id = 0 } = place ?? {};
  await office('PUT', `/tavrel/students/${id}`, { enrollment_status: 'transferred_in' });
  const { roster: listed } = (await office('GET', classList(of))).data;
  const shown = draftOf(listed.find((learner: { id: number }) => learner.id === id));
  // The whole row is compared, so a save that touched any column, even one the form does not show,
  // would be noticed.
  const stay = () => db.get('SELECT * FROM enrollments WHERE learner_id = ? AND school_year_id = 2', [id]);
  const before = stay();
  const save = (entry_type: string) =>
    office('PUT', `${classList(of)}/${id}/attendance-scope`, movementOf({ ...shown, entry_type }));
  expect((await save(entry)).status).toBe(200);
  expect(stay()).toEqual(before);

  const arrivals = () => movementsOf(db, [of]).filter(({ learner_id }) => learner_id === id).length;
  expect(arrivals()).toBe(1);
  await save('regular');
  // A regular entry takes the arrival out of the movements, and saving the former type brings it
  // back once, not twice.
  expect(arrivals()).toBe(0);
  await save(entry);
  expect(arrivals()).toBe(1);
});

it('moves a learner today, and the former class keeps the days before', async () => {
  const asRegistrar = await school.signIn('registrar');
  const [learner] = await roster();
  const path = `/tavrel/students/${learner?.id}`;
  const [other, third] = (await asRegistrar('GET', '/tavrel/sections')).data.data
    .map(({ id }: { id: number }) => id)
    .filter((id: number) => id !== section);
  // Undefined when the class does not list the learner in that month; otherwise whether there are
  // marks, and whether some days are excluded.
  const daysIn = async (id: number, month: string) => {
    const { data } = await asRegistrar('GET', `/tavrel/attendance/sf2?section_id=${id}&month=${month}`);
    const row = data.students.find((entry: { id: number }) => entry.id === learner?.id);
    return row && [Object.keys(row.days).length > 0, row.excluded_dates.length > 0];
  };
  // Kept from before the move, since the whole record is sent back further down to undo it.
  const opened = (await asRegistrar('GET', path)).data;
  expect(await daysIn(section, '2026-09')).toEqual([true, false]);

  expect((await asRegistrar('PUT', path, { ...opened, section_id: other, grade_level: null })).status).toBe(
    200,
  );
  expect(await daysIn(section, '2026-09')).toEqual([true, false]);
  // October is split: the former class keeps the marks from before today, and the days from the
  // move on are excluded.
  expect(await daysIn(section, '2026-10')).toEqual([true, true]);
  expect(await daysIn(other, '2026-09')).toBeUndefined();
  expect((await roster()).map(({ id }) => id)).not.toContain(learner?.id);

  await asRegistrar('PUT', path, { section_id: third, grade_level: null });
  expect(await daysIn(third, '2026-10')).toBeDefined();
  // The learner moved on within the same day, so the class in between has no day to keep and does
  // not list them at all.
  expect(await daysIn(other, '2026-10')).toBeUndefined();

  // It was a mistake.
  await asRegistrar('PUT', path, { ...opened, section_id: section });
  // Back in the first class, the stay runs on as if there had been no move: the marks are there
  // and no day is excluded.
  expect(await daysIn(section, '2026-10')).toEqual([true, false]);
  expect(await daysIn(other, '2026-10')).toBeUndefined();
  await asRegistrar('DELETE', `${classList()}/${learner?.id}`);
  // Unlike the newcomer above who had no marks, this learner has attended here. Removal therefore
  // ends the stay and leaves the row with its days; adding them again reopens it.
  expect(await daysIn(section, '2026-10')).toEqual([true, true]);
  await asRegistrar('POST', classList(), { student_ids: [learner?.id] });
  expect(await daysIn(section, '2026-10')).toEqual([true, false]);
});

it('keeps on record when a learner had left who comes back to another class', async () => {
  const asRegistrar = await school.signIn('registrar');
  const [learner] = await roster();
  const left = { attendance_end_date: '2026-09-01', exit_type: 'transferred_out' };
  const saved = await asAdviser('PUT', `${classList()}/${learner?.id}/attendance-scope`, {
    attendance_start_date: '2026-06-01',
    entry_type: 'regular',
    ...left,
  });
  // The last day is set to 1 September although the learner was marked in October, so the answer
  // warns of a mark that falls after it.
  expect(saved.message).toMatch(/^They were marked present on Oct \d, 2026, which no longer counts\./);
  await asRegistrar('PUT', `/tavrel/students/${learner?.id}`, { section_id: section + 1 });
  const { data } = await asAdviser('GET', `/tavrel/attendance/sf2?section_id=${section}&month=2026-09`);
  // The new enrollment must not write over the old one: the September form of the first class
  // still gives the last day and the kind of exit.
  expect(data.students.find(({ id }: { id: number }) => id === learner?.id)).toMatchObject(left);
});

it('offers a learner who had left to the class that takes them in again', async () => {
  const asRegistrar = await school.signIn('registrar');
  const [learner] = await roster();
  const next = classList(section + 1);
  const add = () => asRegistrar('POST', next, { student_ids: [learner?.id] });
  const found = async () =>
    (await asRegistrar('GET', `${next}?search=${learner?.lrn}`)).data.candidates.map(
      ({ id }: { id: number }) => id,
    );
  // As long as the learner has a seat elsewhere, the search does not offer them and adding them by
  // id is refused as well.
  expect([await found(), (await add()).status]).toEqual([[], 422]);
  await asAdviser('PUT', `${classList()}/${learner?.id}/attendance-scope`, {
    attendance_start_date: '2026-06-01',
    entry_type: 'regular',
    attendance_end_date: '2026-09-01',
    exit_type: 'transferred_out',
  });
  const again = await asRegistrar('POST', `${next}/manual`, { ...newcomer, lrn: learner?.lrn });
  // Typing the LRN in by hand must not make a second record of someone the school already has, so
  // the answer points to the search.
  expect(again.errors?.lrn?.[0]).toMatch(/Search existing learners/);
  expect(await found()).toEqual([learner?.id]);
  expect((await add()).status).toBe(200);
  expect((await asRegistrar('GET', `/tavrel/students/${learner?.id}`)).data).toMatchObject({
    section_id: section + 1,
    has_left: false,
  });
});

it('leaves who had left another class to the offices that answer for it', async () => {
  const { db } = school.server;
  // A class of Grade 8 with learners in it. The test rests on `section` being of another grade, as
  // the scope below is taken from that one.
  const [other] = db.all<{ id: number }>(
    `SELECT s.id FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE g.level = 8 AND s.school_year_id = 2 AND EXISTS (SELECT 1 FROM class_lists e WHERE e.section_id = s.id)`,
  );
  const left = db.get<{ id: number; lrn: string }>(
    'SELECT l.id, l.lrn FROM class_lists e JOIN learners l ON l.id = e.learner_id WHERE e.section_id = ?',
    [other?.id ?? 0],
  );
  db.run(
    "UPDATE enrollments SET exit_date = '2026-09-01', exit_type = 'transferred_out' WHERE learner_id = ?",
    [left?.id ?? 0],
  );
  // Turns this account into a registrar whose scope holds a single grade, that of `section`. It is
  // done before `tried` signs in with it.
  db.run(
    `UPDATE users SET role = 'registrar', roles = '[]', grade_scope = json_array(
       (SELECT grade_level_id FROM sections WHERE id = ?)) WHERE username = 'headteacher'`,
    [section],
  );
  const tried = async (who: string) => {
    const send = await school.signIn(who);
    const { data } = await send('GET', `${classList()}?search=${left?.lrn}`);
    return [data.candidates.length, (await send('POST', classList(), { student_ids: [left?.id] })).status];
  };
  expect(await tried('headteacher')).toEqual([0, 422]);
  // The registrar without that limit has to come second: this request enrolls the learner, and a
  // later try would be refused for that reason instead.
  expect(await tried('registrar')).toEqual([1, 200]);
});

it('keeps every class list to its adviser and the registrar', async () => {
  const other = section + 1;
  // The adviser gets 404 for a class of someone else, as if there were none, while the teacher
  // account is refused with 403 for this one.
  expect((await asAdviser('GET', classList(other))).status).toBe(404);
  expect((await asAdviser('POST', `${classList(other)}/manual`, newcomer)).status).toBe(404);
  expect((await (await school.signIn('teacher'))('GET', classList())).status).toBe(403);
  expect((await (await school.signIn('registrar'))('GET', classList(other))).status).toBe(200);
});

it('tells personal data to those who work with them', async () => {
  const asTeacher = await school.signIn('teacher');
  const of = async (send: Send) =>
    (await send('GET', '/tavrel/students')).data.data.find(
      ({ section_id }: { section_id: number }) => section_id === section,
    );
  expect(await of(asAdviser)).toMatchObject({ birthdate: expect.any(String), can_edit: true });
  const known = await of(asTeacher);
  expect(known).toMatchObject({ lrn: expect.any(String), can_edit: false });
  for (const field of ['birthdate', 'contact_number', 'email', 'learner_tags', 'is_4ps', 'account_active']) {
    // The field has to be absent, not just empty: a null would still tell the reader that there is
    // something to know.
    expect(known).not.toHaveProperty(field);
  }
  expect((await asTeacher('PUT', `/tavrel/students/${known.id}`, { lastname: 'X' })).status).toBe(403);
});

it('ticks what a learner is entitled to, one box at a time', async () => {
  const [learner] = await roster();
  const path = `/tavrel/students/${learner?.id}/other-information`;
  const before = (await asAdviser('GET', path)).data;
  const saved = (await asAdviser('PUT', path, { is_sned_recipient: !before.is_sned_recipient })).data;
  // A request with one box changes that box alone; the others come back as they were, though they
  // were not sent.
  expect(saved).toEqual({ ...before, is_sned_recipient: !before.is_sned_recipient });
  expect((await (await school.signIn('teacher'))('GET', path)).status).toBe(403);

  // The whole form, as someone opened it before, leaves that box as it is now.
  const { completed: _, ...shown } = before;
  const form = { ...shown, is_ip_learner: !shown.is_ip_learner };
  // The form carries the old value of `is_sned_recipient`. It equals the former value sent along,
  // so it does not count as a change, and the newer tick stays while `is_ip_learner` is switched.
  expect((await asAdviser('PUT', path, form, formerValues(shown))).data).toEqual({
    ...form,
    is_sned_recipient: !before.is_sned_recipient,
    completed: true,
  });
});

it('makes a subsection beside the others, with the adviser and year of the section', async () => {
  const asRegistrar = await school.signIn('registrar');
  const senior = school.server.db.get<{ id: number }>(
    "SELECT id FROM sections WHERE section_name = 'Bonifacio (ICT)' AND school_year_id = 2",
  );
  const path = `/tavrel/sections/${senior?.id}/subsections`;
  const created = await asRegistrar('POST', path, { subsection_name: 'ABM' });
  // The new name takes the place of the one in brackets: from 'Bonifacio (ICT)' and 'ABM' comes
  // 'Bonifacio (ABM)', with the same base name.
  expect(created.data).toMatchObject({
    section_name: 'Bonifacio (ABM)',
    base_name: 'Bonifacio',
    grade_level: 12,
  });
  // Names are compared without regard to case, so 'abm' counts as taken.
  expect((await asRegistrar('POST', path, { subsection_name: 'abm' })).status).toBe(422);
  expect(
    (await asAdviser('POST', `/tavrel/sections/${section}/subsections`, { subsection_name: 'A' })).status,
  ).toBe(422);
});

it('resets a password for the class adviser alone, and ends the sessions it had opened', async () => {
  const learner = school.server.db.get<{ id: number }>(
    "SELECT student_id AS id FROM users WHERE username = 'learner'",
  );
  const path = `/tavrel/students/${learner?.id}/reset-password`;
  const asLearner = await school.signIn('learner');
  const secret = 'Pansamantala-2026';
  const body = { password: secret, password_confirmation: secret };
  expect((await (await school.signIn('teacher'))('POST', path, body)).status).toBe(403);
  expect((await asAdviser('POST', path, { ...body, password_confirmation: 'another one' })).status).toBe(422);
  // This school has set no first password.
  expect(await asAdviser('POST', path, { reset_to_initial: true })).toMatchObject({
    status: 422,
    errors: { password: [expect.stringContaining('Type a temporary one')] },
  });
  // The refused attempts above must not have ended the learner's session; it closes only once the
  // reset goes through.
  expect((await asLearner('GET', '/auth/session')).status).toBe(200);
  const done = await asAdviser('POST', path, body);
  expect(done).toMatchObject({ status: 200, message: expect.stringContaining('Password reset') });
  expect(JSON.stringify(done)).not.toContain(secret);
  expect((await asLearner('GET', '/auth/session')).status).toBe(401);
  // The temporary password may stand neither in the answer nor in the audit trail, whichever
  // column would hold it.
  expect(JSON.stringify(school.server.db.all('SELECT * FROM audit_events'))).not.toContain(secret);
});

it('leaves the class of last year to the office, with the accounts of its learners', async () => {
  // A learner from last year's class of the same adviser, so the refusals below come from the year
  // being over and not from the class being someone else's.
  const former = school.server.db.get<{ id: number; section: number }>(
    `SELECT e.learner_id AS id, e.section_id AS section FROM enrollments e JOIN sections s ON s.id = e.section_id
     WHERE s.school_year_id = 1 AND s.adviser_id = (SELECT teacher_id FROM users WHERE username = 'adviser')`,
  );
  const write = async (send: Send, path: string) =>
    (await send('PATCH', `${path}?school_year_id=1`, { firstname: 'Ana', lastname: 'Cruz' })).status;
  const name = `/tavrel/students/${former?.id}/name`;
  expect(await write(asAdviser, name)).toBe(404);
  expect(await write(await school.signIn('registrar'), name)).toBe(200);
  const list = `/tavrel/sections/${former?.section}/learners?school_year_id=1`;
  expect((await asAdviser('GET', list)).status).toBe(404);
});

it('keeps one submission of a family at a time, and none without members', async () => {
  const learner = school.server.db.get<{ id: number }>(
    "SELECT student_id AS id FROM users WHERE username = 'learner'",
  );
  const asLearner = await school.signIn('learner');
  const path = `/family-profile/students/${learner?.id}`;
  const members = [
    { relationship: 'guardian', firstname: 'Luz', lastname: 'Cruz', guardian_relationship: 'Aunt' },
  ];
  const { relationships, mother } = (await asLearner('GET', path)).data;
  expect(relationships).toContain('mother');
  expect((await asLearner('POST', path, { members: [] })).status).toBe(422);
  // A parent id that is not the one on this learner's record is refused, so a family cannot attach
  // its changes to another person.
  const ofOthers = { ...mother, relationship: 'mother', parent_id: mother.id + 1 };
  expect((await asLearner('POST', path, { members: [ofOthers] })).status).toBe(422);
  expect((await asLearner('POST', path, { members })).status).toBe(200);
  // The first submission is still pending, so the same one is refused now, though it was accepted
  // a moment ago.
  expect((await asLearner('POST', path, { members })).status).toBe(422);
  expect((await asAdviser('GET', path)).data.request.status).toBe('pending');
  expect((await (await school.signIn('beadle'))('GET', path)).status).toBe(404);
});
