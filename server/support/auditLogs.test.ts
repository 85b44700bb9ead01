/*
 * Runs requests against a fresh test school and reads back what the audit log and the
 * authorization decisions tell about them. Two rooms made before each test serve as known events,
 * and the further writes of a test add to them. The lists come newest first, so expected lists
 * stand in the reverse order of the writes. Several tests move the school's clock, because days,
 * times of day and late arrivals change what is told.
 */
import fs from 'node:fs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let asPrincipal: Send;
let asRegistrar: Send;

// Several tests count on exactly these two events: both are the registrar's, and Room 998 is the
// newer. The sign-ins come first and leave events of their own.
beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
  asRegistrar = await school.signIn('registrar');
  await asRegistrar('POST', '/tavrel/rooms', { room_name: 'Room 999' });
  await asRegistrar('POST', '/tavrel/rooms', { room_name: 'Room 998' });
});
afterEach(() => school.server.close());

/**
 * Gives the body alone, without the status, so a refused request shows up only as data that lacks
 * what a test expects.
 */
const logs = async (as: Send, query: string) => (await as('GET', `/tavrel/audit-logs?${query}`)).data;

it('shows managers one row for each account, and others only what they did', async () => {
  // Both rooms were made by the same account, so grouping leaves one row that stands for two
  // events, and the total counts accounts rather than events.
  const all = await logs(asPrincipal, 'grouped=1&include_actions=1&action=create_rooms');
  expect(all).toMatchObject({ manager_view: true, pagination: { total: 1 } });
  expect(all.items[0]).toMatchObject({ username: 'registrar', activity_count: 2, action: 'create_rooms' });
  // The choices stay, whatever is chosen.
  expect(all.actions.map(({ label }: { label: string }) => label)).toContain('sign_in');
  // Without grouping each event has its own row. The set reduces them to the accounts they belong
  // to, so a single event of the principal would fail this.
  const own = await logs(asRegistrar, 'grouped=0');
  expect(own.manager_view).toBe(false);
  expect(new Set(own.items.map(({ username }: { username: string }) => username))).toEqual(
    new Set(['registrar']),
  );
});

// Each word of a search has to be found, but not in the same place: "registrar" can match the
// account and "create" the event itself. One word without a match, as "nobody", leaves nothing.
// The last day asked for is included whole, since the query ends at the start of the following day
// in Manila; that is why from and to can both be October 6 and still find two events.
it.each([
  ['q=create room', 2],
  ['q=registrar create', 2],
  ['q=rooms nobody', 0],
  ['from=2026-10-06&to=2026-10-06&action=create_rooms', 2],
  ['from=2026-10-07', 0],
  ['to=2026-10-05', 0],
])('finds with %s %i events', async (query, count) => {
  expect((await logs(asPrincipal, query)).pagination.total).toBe(count);
});

it('tells who was let to a class or a class record, who was refused, and what linked them', async () => {
  const asAdviser = await school.signIn('adviser');
  // An adviser can have several sections over time; the one with the highest id is taken.
  const own = school.server.db.get<{ id: number }>(
    "SELECT s.id FROM sections s JOIN users u ON u.teacher_id = s.adviser_id WHERE u.username = 'adviser' ORDER BY s.id DESC",
  )?.id;
  await asAdviser('GET', `/tavrel/sections/${own}`);
  expect((await asAdviser('POST', '/tavrel/rooms', { room_name: 'Mine' })).status).toBe(403);
  const decisions = (await asPrincipal('GET', '/tavrel/authorization-decisions?per_page=15')).data.items;
  // Gives the newest decision for a route, as the list is sorted by time and then by id, both
  // descending.
  const of = (route: string) => decisions.find((one: { route: string }) => one.route === route);
  expect(of(`/tavrel/sections/${own}`)).toMatchObject({
    outcome: 'granted',
    section_id: own,
    relationship_evidence: { effective_on: '2026-10-06', advisory_section: true, authorized_section: true },
  });
  expect(of('/tavrel/rooms')).toMatchObject({ outcome: 'denied', response_status: 403 });
  // A refused upload has to leave a decision as well, though its body is a form with a file and
  // not JSON.
  const photo = new FormData();
  photo.set('photo', new Blob(['x']), 'x.png');
  expect(
    (await (await school.signIn('learner'))('POST', '/tavrel/students/1/school-photo', photo)).status,
  ).toBe(403);
  const [newest] = (await asPrincipal('GET', '/tavrel/authorization-decisions')).data.items;
  expect(newest).toMatchObject({ outcome: 'denied', route: '/tavrel/students/1/school-photo' });
  // The registrar gets only decisions about the registrar's own requests, so the adviser's look at
  // the section must be missing.
  const seen = (await asRegistrar('GET', '/tavrel/authorization-decisions')).data.items;
  expect(seen.some(({ route }: { route: string }) => route === `/tavrel/sections/${own}`)).toBe(false);
});

it('counts the same read of a day in one row, but each refusal and each look at a health record by itself', async () => {
  const { db } = school.server;
  const asAdviser = await school.signIn('adviser');
  const own = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
  const learner = db.get<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = ?', [
    own,
  ])?.id;
  // One entry for each stored row, oldest first, which shows both how many rows there are and how
  // many requests each stands for.
  const rowsOf = (path: string) =>
    db.all('SELECT requests FROM authorization_decisions WHERE route = ? ORDER BY id', [path]);
  const section = `/tavrel/sections/${own}`;
  const health = `/health/students/${learner}`;
  // The same three reads go to both paths. The section ends with one row that counts 3, the health
  // record with three rows that count 1 each.
  for (const path of [section, health]) {
    for (const _ of [1, 2, 3]) await asAdviser('GET', path);
  }
  expect(rowsOf(section)).toEqual([{ requests: 3 }]);
  expect(rowsOf(health)).toEqual([{ requests: 1 }, { requests: 1 }, { requests: 1 }]);
  const closed = '/tavrel/attendance-provenance';
  const asLearner = await school.signIn('learner');
  // The learner may not open this page. Refusals aren't merged, so two attempts on the same day
  // stay two rows.
  for (const _ of [1, 2]) expect((await asLearner('GET', closed)).status).toBe(403);
  expect(rowsOf(closed)).toEqual([{ requests: 1 }, { requests: 1 }]);

  // A minute later the same read raises the count from 3 to 4, and the text keeps the time of the
  // first one, 9:05. The row was stored before those of the health record and the refusals, so it
  // comes out on top by the time of its decision and not by its id.
  school.server.clock.set('2026-10-06T09:06:00+08:00');
  await asAdviser('GET', section);
  const [newest] = (await asPrincipal('GET', '/tavrel/authorization-decisions')).data.items;
  expect(newest).toMatchObject({
    route: section,
    reason: expect.stringMatching(/\. 4 requests on this day since 9:05/),
  });

  // The next day has its own row, and forgets a few of those that have had their time.
  db.run("UPDATE authorization_decisions SET kept_until = '2026-10-06' WHERE kept_until IS NOT NULL");
  const count = () => db.get<{ n: number }>('SELECT COUNT(*) AS n FROM authorization_decisions')?.n ?? 0;
  const before = count();
  school.server.clock.set('2026-10-07T09:05:00+08:00');
  await asAdviser('GET', section);
  // The read adds a row of its own, so a lower count proves that more rows were removed than
  // added. Staying below 10 shows that a single request clears only a few, not all that have
  // expired.
  expect(before - count()).toBeGreaterThan(0);
  expect(before - count()).toBeLessThan(10);
});

it('waits for the disk to note who read a health record, but not who read a roster', async () => {
  const asAdviser = await school.signIn('adviser');
  const own = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
  const roster = `/tavrel/attendance/daily?section_id=${own}&date=2026-10-06`;
  // This first roster read happens before the spy is set, so it can't count as a call.
  const learner = (await asAdviser('GET', roster)).data.students[0].id;
  // The day's first request also notes that the device is still in use.
  school.server.db.run("UPDATE tokens SET last_used_at = '2026-10-05T11:00:00.000Z'");
  school.server.db.get('PRAGMA synchronous = FULL');
  // Catches calls made through Node's fs object. The roster has to be read before the health
  // record, because the spy remembers its calls and one sync would spoil the check that there was
  // none.
  const sync = vi.spyOn(fs, 'fsyncSync');
  await asAdviser('GET', roster);
  expect(sync).not.toHaveBeenCalled();
  await asAdviser('GET', `/health/students/${learner}`);
  expect(sync).toHaveBeenCalled();
  // Without this the spy would stay on the shared fs object for the tests that follow.
  sync.mockRestore();
});

it('tells in a child’s history what was changed and by whom, each reader only of pages that are open to them', async () => {
  const { db } = school.server;
  const asAdviser = await school.signIn('adviser');
  const section_id = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
  db.run('DELETE FROM payment_evidence_lines');
  db.run('DELETE FROM payments');
  // The learner must have a family link, because the payment below is sent with a parent.
  const { id, name, parent_id } = db.get<{ id: number; name: string; parent_id: number }>(
    `SELECT l.id, l.list_name AS name, f.parent_id FROM stays_now e JOIN learners l ON l.id = e.learner_id
     JOIN family_links f ON f.learner_id = l.id WHERE e.section_id = ?`,
    [section_id],
  ) as { id: number; name: string; parent_id: number };
  // Checks every write at once, so a step that fails is reported here and not as a missing line in
  // the history.
  const done = async (write: ReturnType<Send>) => expect(await write).toMatchObject({ status: 200 });
  await done(
    asRegistrar('PUT', `/tavrel/students/${id}`, { birthdate: '2013-01-09', email: 'ana@x.example' }),
  );
  await done(
    asAdviser('PUT', '/tavrel/attendance/sf2/remark', {
      section_id,
      student_id: id,
      month: '2026-09',
      reason_code: 'b.1',
    }),
  );
  const paid = { student_id: id, parent_id, payment_date: '2026-10-05', payment_method: 'cash' };
  const payment = await asAdviser('POST', '/payments/1/collections', { ...paid, amount_paid: 100 });
  await done(asAdviser('PUT', `/payments/collections/${payment.data.id}`, { ...paid, amount_paid: 80 }));
  const list = `/tavrel/sections/${section_id}/learners`;
  // Taking the child out of the class and putting it back makes two events, which are the two
  // newest of the history.
  await done(asRegistrar('DELETE', `${list}/${id}`));
  await done(asRegistrar('POST', list, { student_ids: [id] }));

  // Puts the username before the details, so one comparison covers both who did it and what was
  // done. A year is passed with its leading "&", as it is added to the end of the query.
  const historyFor = async (as: Send, year = '') =>
    (await logs(as, `student_id=${id}&per_page=100${year}`)).items.map(
      ({ username, details }: Record<string, string>) => `${username}: ${details}`,
    );
  // The six writes above from last to first. A string given to stringMatching becomes a regular
  // expression: the number after "PAY-" may be anything. The positions matter further down, where
  // 0, 1 and 5 pick the registrar's own events.
  const all = [
    `registrar: ${name}: no class → Sampaguita`,
    `registrar: ${name}: Sampaguita → no class`,
    expect.stringMatching(`^adviser: ${name}: PAY-.*: ₱100.00 corrected to ₱80.00$`),
    expect.stringMatching(`^adviser: ${name}: PAY-.*: ₱100.00$`),
    `adviser: ${name}: Remark on School Form 2, September 2026`,
    `registrar: ${name}: Birthdate, Email`,
  ];
  expect(await historyFor(asPrincipal)).toEqual(all);
  expect(await historyFor(asAdviser)).toEqual(all);
  // In that year the child was at no class of the school.
  expect(await historyFor(asPrincipal, '&school_year_id=1')).toEqual(all);
  // The payments and the remark were the adviser's work, so the registrar reads just the two moves
  // and the changed personal data.
  expect(await historyFor(asRegistrar)).toEqual([all[0], all[1], all[5]]);
  // Guidance did nothing to this child and gets an empty list, not a refusal.
  expect(await historyFor(await school.signIn('guidance'))).toEqual([]);
});

it('tells from which class to which a learner has moved, also when the form of the record did it', async () => {
  const { db } = school.server;
  // Several sections can bear the same name; the highest id is used for each.
  const [from, to] = ['Sampaguita', 'Rosal'].map(
    (name) => db.get<{ id: number }>('SELECT MAX(id) AS id FROM sections WHERE section_name = ?', [name])?.id,
  );
  const learner = db.get<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = ?', [
    from ?? 0,
  ])?.id;
  school.server.clock.set('2026-10-07T06:30:00+08:00');
  // Sends one change and returns the whole history of the learner, with the name up to the first
  // ": " cut off, so that only the change is compared.
  const told = async (changes: object) => {
    expect(await asRegistrar('PUT', `/tavrel/students/${learner}`, { ...changes })).toMatchObject({
      status: 200,
    });
    const { items } = await logs(asPrincipal, `student_id=${learner}`);
    return items.map(({ details }: { details: string }) => details.replace(/^[^:]+: /, ''));
  };
  expect(await told({ section_id: to })).toEqual(['Sampaguita → Rosal']);
  // The second change adds one line on top and leaves the move as it was told before.
  expect(await told({ email: 'ana@x.example' })).toEqual(['Email', 'Sampaguita → Rosal']);
});

it('tells who has recorded a learner as dropped out, and who took that back', async () => {
  const { learner, section } = school.server.db.get<{ learner: number; section: number }>(
    'SELECT learner_id AS learner, section_id AS section FROM stays_now',
  ) ?? { learner: 0, section: 0 };
  const scope = { attendance_start_date: '2026-06-01', entry_type: 'regular' };
  const left = { attendance_end_date: '2026-10-02', exit_type: 'dropped_out', exit_reason_code: 'e.1' };
  // The same form goes out twice: first with a leaving date and reason, then without them, which
  // takes the leaving back. The newer event therefore reads "still enrolled" and the older one
  // "dropped out".
  for (const sent of [{ ...scope, ...left }, scope]) {
    const path = `/tavrel/sections/${section}/learners/${learner}/attendance-scope`;
    expect(await asRegistrar('PUT', path, sent)).toMatchObject({ status: 200 });
  }
  const { items } = await logs(asPrincipal, `student_id=${learner}`);
  expect(items.map(({ details }: { details: string }) => details.split(' · ')[1])).toEqual([
    'still enrolled',
    'dropped out',
  ]);
});

it('finds whoever was given another name under both, whichever form it was typed into', async () => {
  const asTeacher = await school.signIn('teacher');
  const { items } = (await asPrincipal('GET', '/tavrel/accounts?q=teacher')).data;
  // The id goes into the path, the rest of the account goes back as the body with only the name
  // replaced.
  const { id, ...account } = items.find(({ username }: { username: string }) => username === 'teacher');
  const renamed = (firstname: string, lastname: string) => ({ firstname, middlename: null, lastname });
  // Three forms rename the same person in turn: the account, the teacher's record and the person's
  // own profile. Each new name becomes the old one of the next event, so the order of these
  // requests can't change.
  await asPrincipal('PUT', `/tavrel/accounts/${id}`, { ...account, ...renamed('Jose', 'Lim') });
  await asPrincipal('PUT', `/tavrel/teachers/${account.photo_id}`, renamed('Fe', 'Uy'));
  await asTeacher('PUT', '/tavrel/profile', renamed('Gil', 'Yap'));
  const found = async (q: string) =>
    (await logs(asPrincipal, `q=${q}`)).items.map(({ details }: { details: string }) => details);
  // The first search has a word that only the first event holds. The other two each join a word of
  // the old name with one of the new, which only a single event holds together.
  expect(await found('Santiago')).toEqual([expect.stringMatching(/ Santiago → Jose Lim$/)]);
  expect(await found('Lim Uy')).toEqual(['Jose Lim → Fe Uy']);
  expect(await found('Fe Yap')).toEqual([expect.stringMatching(/^Fe Uy → Gil Yap/)]);
});

it('says when something was done that has waited on a device', async () => {
  // The device says it was done on October 6 at 17:00, while the clock stands at October 8, 7:30.
  // The details then add the time it was done; Room 998, sent without these headers, has no such
  // addition.
  const waited = { 'X-Offline-Recorded-At': '2026-10-06T17:00:00+08:00', 'X-Offline-Reconcile': '1' };
  school.server.clock.set('2026-10-08T07:30:00+08:00');
  await asRegistrar('POST', '/tavrel/rooms', { room_name: 'Room 997' }, waited);
  const [newest, before] = (await logs(asPrincipal, 'action=create_rooms')).items;
  expect([newest.details, before.details]).toEqual([
    'Room 997 · done Oct 6, 2026, 5:00 PM, arrived later',
    'Room 998',
  ]);
});

it('names what was changed, also once that is gone', async () => {
  const { db } = school.server;
  const trip = { event_date: '2026-10-09', title: 'Field trip', event_type: 'activity', section_ids: [] };
  const event = (await asPrincipal('POST', '/tavrel/calendar', { ...trip, is_class_day: true })).data.id;
  // The details of a change give the state before and after it, so the title and date appear on
  // both sides of the arrow.
  await asPrincipal('PUT', `/tavrel/calendar/${event}`, { ...trip, class_session: 'none' });
  await asPrincipal('DELETE', `/tavrel/calendar/${event}`);
  const section = db.get<{ id: number }>(
    "SELECT MAX(id) AS id FROM sections WHERE section_name = 'Rosal'",
  )?.id;
  await asPrincipal('PUT', `/tavrel/sections/${section}`, { adviser_id: null });
  // Removed after the section has lost its adviser; the details still name the subject, the class
  // and the time of the lesson.
  const lesson = db.get<{ id: number }>(
    `SELECT id FROM schedule_entries WHERE section_id = ? AND term = 3 AND day = 'Monday' ORDER BY time_start`,
    [section ?? 0],
  )?.id;
  await asPrincipal('DELETE', `/tavrel/class-program/schedules/${lesson}`);
  const account = db.get<{ id: number }>("SELECT id FROM users WHERE username = 'nurse'")?.id;
  await asPrincipal('DELETE', `/tavrel/accounts/${account}`);
  const designations = [{ key: 'grade_level_coordinator', name: 'Grade 7 Coordinator' }];
  const colleague = db.get<{ id: number }>("SELECT id FROM teachers WHERE lastname = 'Lacson'")?.id;
  const leaves = { employment_status: 'resigned', employment_status_date: '2026-10-06' };
  await asPrincipal('PUT', `/tavrel/teacher-designations/${colleague}`, { designations, ...leaves });
  const parent = db.get<{ id: number }>("SELECT parent_id AS id FROM users WHERE username = 'parent'")?.id;
  await asRegistrar('PUT', `/community/parents/${parent}`, { contact_number: '0917 123 4567' });
  // Takes an item whose whole quantity is available.
  const item = db.get<{ id: number; name: string }>(
    'SELECT id, name FROM inventory_items WHERE is_active = 1 AND quantity = available_qty',
  );
  await asPrincipal('POST', `/inventory/items/${item?.id}/deactivate`);
  // Nine writes were made above, so nine rows hold just these. The one by the registrar is among
  // them, as the principal reads what anyone in the school did.
  const { items } = await logs(asPrincipal, 'per_page=9');
  expect(items.map(({ details }: { details: string }) => details)).toEqual([
    item?.name,
    'Marites B. Dela Cruz',
    expect.stringMatching(
      /^Lacson, Gemma .+: Class Adviser \| .+ \| active → Grade 7 Coordinator \| resigned$/,
    ),
    'Cherry D. Gatchalian',
    expect.stringMatching(/^[\w ]+ 7, Grade 7 Rosal: Monday \d.+$/),
    'Rosal: adviser',
    expect.stringMatching(/^Field trip, Oct 9, 2026: no classes · \d+ accounts told$/),
    expect.stringMatching(
      /^Field trip, Oct 9, 2026: whole day classes → Field trip, Oct 9, 2026: no classes · \d+ accounts told$/,
    ),
    'Field trip, Oct 9, 2026: whole day classes',
  ]);
});

it('finds who was given an office, a right or a thing to keep, and who has lost it, by the person’s name', async () => {
  const { db } = school.server;
  const { id, teacher_id } = db.get<{ id: number; teacher_id: number }>(
    "SELECT id, teacher_id FROM users WHERE username = 'newteacher'",
  ) as { id: number; teacher_id: number };
  const [account] = (await asPrincipal('GET', '/tavrel/accounts?q=newteacher')).data.items;
  // The roles the account has are sent along with the new one, and the event tells the list before
  // and after.
  const roles = [...account.roles, 'property_custodian'];
  await asPrincipal('PUT', `/tavrel/accounts/${id}`, { ...account, roles });
  // One person, one seat.
  db.run("DELETE FROM officers WHERE body = 'gpta_faculty'");
  const seat = { type: 'gpta', position: 'treasurer', candidate_type: 'teacher', teacher_id };
  const officer = await asPrincipal('POST', '/community/pta/officers', seat);
  await asPrincipal('DELETE', `/community/pta/officers/${officer.data.id}`);
  const officers = [{ position: 'president', teacher_id }];
  await asPrincipal('PUT', '/tavrel/faculty-association/officers', { officers });
  await asPrincipal('PUT', '/payments/collectors', { user_ids: [id] });
  const place = { user_ids: [id], location_id: 1, assignment_type: 'room' };
  const custody = await asPrincipal('POST', '/inventory/custodians', place);
  await asPrincipal('POST', `/inventory/custodians/${custody.data.ids[0]}/end`);
  const room = db.get<{ name: string }>('SELECT name FROM inventory_locations WHERE id = 1')?.name;
  // The words are matched one by one, so the family name may come first. This account does nothing
  // itself here: the events are found by what they say about the person, whether the middle name
  // is an initial or written out.
  const { items } = await logs(asPrincipal, 'q=magbanua kristine');
  const name = 'Kristine Joy V. Magbanua';
  // Seven events, one for each request above. The line for the collectors must end with the name,
  // as only one was sent, while the one for the officers may go on after it.
  expect(items.map(({ details }: { details: string }) => details)).toEqual([
    `${name}: ${room}, ended`,
    `${name}: ${room}`,
    expect.stringMatching(/ → Magbanua, Kristine Joy Valdez$/),
    expect.stringContaining(' → Magbanua, Kristine Joy Valdez'),
    `GPTA Treasurer Designate: ${name} → vacant`,
    expect.stringMatching(`^GPTA Treasurer Designate: .+ → ${name}$`),
    `${name} (newteacher): Subject Teacher → Subject Teacher, Property Custodian`,
  ]);
});
