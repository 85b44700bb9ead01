/*
 * Takes registrations through the whole way, from the public form over the reviewer's list to the
 * decision, by requests to the routes and a look into the database where an answer doesn't show
 * the result. The tests share one school, apart from two that open their own because they close a
 * class or send dozens of requests. Requests, accounts and changed records of earlier tests
 * therefore stay, and the tests depend on their order. Several of them find their own request as
 * the last one of the list.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { formerValues } from '../../../src/app/http/formerValues.ts';
import { mailSettings, openMailFolder } from '../../testMail.ts';
import { openTestSchool } from '../../testSchool.ts';

const school = openTestSchool();
/**
 * Each call is expected to hand over only what has come since the call before; the test with two
 * mails relies on that.
 */
const newMail = openMailFolder();
const { db } = school.server;
afterAll(() => school.server.close());

const password = 'Guro-2026-bago';
/**
 * A complete form that passes all checks. Tests spread it and replace what they are about; whoever
 * needs a second person must change both the employee ID and the e-mail address.
 */
const teacher = {
  firstname: 'Hannah Mae',
  lastname: 'Bautista',
  email: 'hannah.bautista@morvad.example',
  employee_id: '4990017',
  position: 'Teacher I',
  designation: 'Subject Teacher',
  school_id: '1',
  password,
  password_confirmation: password,
  accept_privacy: true,
  // Typed before, on the page for learners.
  lrn: '108221200001',
};
/**
 * Picks a learner of school 1 who has a place in school year 2 and no account. Once a test has
 * approved a learner, the same condition finds somebody else. The condition goes into the SQL as
 * it is, so it has to be a literal of the test. The row can be spread into a form directly.
 */
const learnerOf = (condition: string) =>
  db.get<{ lrn: string; firstname: string; lastname: string; birthdate: string; section_id: number }>(
    `SELECT l.lrn, l.firstname, l.lastname, l.birthdate, e.section_id FROM learners l
     JOIN stays_now e ON e.learner_id = l.id AND e.school_year_id = 2 JOIN sections s ON s.id = e.section_id
     WHERE l.school_id = 1 AND NOT EXISTS (SELECT 1 FROM users u WHERE u.student_id = l.id) AND ${condition}`,
  );
/**
 * Counts as well as dates the places of this school year: no row means that the learner is in no
 * class, and two would mean being in it twice.
 */
const learnerPlaces = (lrn = '') =>
  db.all(
    'SELECT e.enrolled_on FROM stays_now e JOIN learners l ON l.id = e.learner_id WHERE e.school_year_id = 2 AND l.lrn = ?',
    [lrn],
  );
/**
 * Fills up a learner's form. What stands after the spread wins, so sex and school are the same for
 * everybody. The password is one that the learners' route has no field for.
 */
const asked = (learner: object) => ({
  ...learner,
  sex: 'F',
  school_id: '1',
  registration_type: 'continuing',
  accept_privacy: true,
  password: 'not for this page',
});

it('lets a new teacher in whom the office has accepted, with the password that only they know', async () => {
  const register = () => school.send('POST', '/registration/teacher', teacher);
  expect((await register()).status).toBe(200);
  // Pressed again after a lost reply; and someone else who would like to have this account.
  expect((await register()).status).toBe(200);
  // Same employee ID and address, but another password: the waiting request isn't theirs to
  // replace, so this is refused while the repetition above was not.
  const other = { ...teacher, password: 'Iba-2026-pasok', password_confirmation: 'Iba-2026-pasok' };
  expect((await school.send('POST', '/registration/teacher', other)).status).toBe(422);
  expect(JSON.stringify(db.all('SELECT * FROM registration_requests'))).not.toMatch(
    `${password}|108221200001`,
  );

  const adviser = await school.signIn('adviser');
  const principal = await school.signIn('principal');
  const notices = await principal('GET', '/notifications');
  expect(notices.data.items[0].message).toContain('Hannah Mae Bautista');
  const requests = (await principal('GET', '/tavrel/accounts')).data.registration_requests;
  // The list shows the employee ID of a teacher, or the LRN of a learner, as the username of the
  // request.
  const { id } = requests.find(({ username }: { username: string }) => username === teacher.employee_id);
  const decide = (send: typeof principal) =>
    send('POST', `/tavrel/accounts/registrations/${id}`, { decision: 'approved', review_note: null });
  // For the adviser a teacher's request doesn't exist, hence 404. The principal may decide, and
  // whoever comes after that gets 409, even the superadmin.
  expect((await decide(adviser)).status).toBe(404);
  expect((await decide(principal)).status).toBe(200);
  expect((await decide(await school.signIn('superadmin'))).status).toBe(409);

  // Signing in by the address with the password typed at registration shows that its hash went
  // over to the account. The designation has become the role, and a teacher's record is linked.
  const { data } = await school.send('POST', '/auth/login', { identifier: teacher.email, password });
  expect(data.user).toMatchObject({ role: 'subject_teacher', school_id: 1, teacher_id: expect.any(Number) });
});

it('tells the office whose record a registration opens, and what differs from it', async () => {
  // Somebody on record with an employee ID but without an account, so that a registration with
  // this ID would open the record.
  const colleague = db.get<{
    id: number;
    employee_id: string;
    lastname: string;
    firstname: string;
    email: string;
  }>(
    `SELECT * FROM teachers t WHERE school_id = 1 AND employee_id IS NOT NULL
       AND NOT EXISTS (SELECT 1 FROM users u WHERE u.teacher_id = t.id)`,
  );
  // Capital letters are put in on purpose: the comparison further down must not take them for
  // another address.
  db.run("UPDATE teachers SET email = 'Own.Address@morvad.example' WHERE employee_id = ?", [
    colleague?.employee_id ?? '',
  ]);
  const principal = await school.signIn('principal');
  // Sends one registration and returns what the reviewer reads of it. The row on record overrides
  // the sample form, and `person` overrides both. The request is rejected at once, so that the
  // next call finds none waiting.
  const opened = async (person: object) => {
    await school.send('POST', '/registration/teacher', { ...teacher, ...colleague, ...person });
    const { registration_requests } = (await principal('GET', '/tavrel/accounts')).data;
    const { id, request_data, opens, namesakes } = registration_requests.at(-1);
    const decision = { decision: 'rejected', review_note: null };
    await principal('POST', `/tavrel/accounts/registrations/${id}`, decision);
    return { ...opens, typed: request_data.email, namesakes };
  };
  // The ID leads to the colleague's record, but first name and address are a stranger's. The
  // reviewer sees the address on record beside the typed one, with both differences marked.
  expect(await opened({ firstname: 'Estranghera', email: 'stranger@morvad.example' })).toMatchObject({
    full_name: expect.stringContaining(colleague?.firstname ?? '?'),
    email: 'Own.Address@morvad.example',
    typed: 'stranger@morvad.example',
    other_firstname: true,
    other_email: true,
  });
  expect(await opened({ email: 'own.address@morvad.example' })).toMatchObject({
    other_firstname: false,
    other_email: false,
  });
  // With an ID that is on nobody's record, the registration opens no record by number. The
  // colleague of the same name is then shown as a namesake, so the reviewer can notice a mistyped
  // ID.
  expect(await opened({ email: 'own.address@morvad.example', employee_id: '4990055' })).toMatchObject({
    namesakes: [{ employee_id: colleague?.employee_id }],
  });
  db.run("UPDATE teachers SET firstname = 'Maria Teresa' WHERE employee_id = ?", [
    colleague?.employee_id ?? '',
  ]);
  // “Ma.” is a usual short form of “Maria”, so this must not be reported as a different first
  // name.
  const short = { firstname: 'Ma. Teresa', email: 'own.address@morvad.example' };
  expect(await opened(short)).toMatchObject({ other_firstname: false });
  // Whoever has left may come back.
  await principal('DELETE', `/tavrel/teachers/${colleague?.id}`);
  // The colleague has been deleted from the teachers before this and is still expected among the
  // namesakes.
  expect(await opened({ ...short, employee_id: '4990055' })).toMatchObject({
    namesakes: [{ employee_id: colleague?.employee_id }],
  });
});

it('gives nobody a record that was added after the reviewer had read of none', async () => {
  const ofNobody = { ...teacher, email: 'hannah.second@morvad.example', employee_id: '4990061' };
  await school.send('POST', '/registration/teacher', ofNobody);
  const principal = await school.signIn('principal');
  // Works in two halves: the outer one reads the list as a reviewer would, the inner one sends the
  // decision along with what was shown then. Keeping the inner function for a while imitates a
  // page that has gone stale.
  const approve = async () => {
    const [{ id, ...shown }] = (await principal('GET', '/tavrel/accounts')).data.registration_requests.slice(
      -1,
    );
    return () =>
      principal(
        'POST',
        `/tavrel/accounts/registrations/${id}`,
        { decision: 'approved', review_note: null },
        formerValues({ opens: shown.opens, namesakes: shown.namesakes }),
      );
  };
  const late = await approve();
  // The registrar enters a record with the same employee ID and last name, but for a Helen.
  // Approving now would open her record to somebody whose reviewer has read of none.
  const colleague = { ...ofNobody, firstname: 'Helen', email: null, employment_status: 'active' };
  await (await school.signIn('registrar'))('POST', '/tavrel/teachers', colleague);
  // The decision from the stale page is refused with 409. After reading the list again, the same
  // reviewer may approve the same request.
  expect((await late()).status).toBe(409);
  expect((await (await approve())()).status).toBe(200);
});

it('has the office alone say who is school head, whatever somebody who registers has chosen', async () => {
  // Claims to be school head in both ways that the form offers, by position and by designation.
  const claimed = { email: 'hannah.third@morvad.example', employee_id: '4990062', position: 'Principal I' };
  const designation = 'School Principal';
  await school.send('POST', '/registration/teacher', { ...teacher, ...claimed, designation });
  const office = await school.signIn('superadmin');
  // Reads the head from a monthly report, where the name would be printed, instead of looking at
  // the teachers' table.
  const head = async () => (await office('GET', '/tavrel/reports/sf4?month=2026-10')).data.school.principal;
  const { registration_requests } = (await office('GET', '/tavrel/accounts')).data;
  const decision = { decision: 'approved', review_note: null };
  const path = `/tavrel/accounts/registrations/${registration_requests.at(-1).id}`;
  // The approval goes through, but its message tells the office where a new head is really
  // entered.
  expect((await office('POST', path, decision)).message).toContain(
    'If this is the new School Principal, enter the designation under “Teachers”.',
  );
  const { id: registered, position } =
    db.get<{ id: number; position: string | null }>(
      'SELECT id, position FROM teachers WHERE employee_id = ?',
      [claimed.employee_id],
    ) ?? {};
  // While nobody is designated, a principal’s position would do.
  expect(position).toBeNull();
  // The former head still stands after the approval. Only the designation that the office enters
  // below makes the new teacher the head.
  expect((await head()).lastname).toBe('Villanueva');
  const designations = [{ key: 'school_principal', name: designation }];
  await office('PUT', `/tavrel/teacher-designations/${registered}`, { designations });
  expect((await head()).lastname).toBe('Bautista');
});

it('lets the adviser accept learners of the class, and the registrar who comes from another one', async () => {
  const adviser = await school.signIn('adviser');
  const registrar = await school.signIn('registrar');
  const own = learnerOf("s.section_name = 'Sampaguita'");
  const foreign = learnerOf("s.section_name = 'Narra'");
  // Right LRN and last name, wrong birthdate. The refusal counts as a failure for this LRN, yet a
  // single one doesn't make the real learner wait: the next request is accepted.
  const forged = { ...own, birthdate: '2001-01-01' };
  expect((await school.send('POST', '/registration/student', asked(forged))).status).toBe(422);
  expect((await school.send('POST', '/registration/student', asked({ ...own }))).status).toBe(200);
  // A learner of Narra asks for the class Sampaguita.
  const moving = { ...foreign, section_id: own?.section_id };
  expect((await school.send('POST', '/registration/student', asked(moving))).status).toBe(200);

  const lrnsFor = async (send: typeof adviser, year = 2) =>
    (await send('GET', `/tavrel/accounts?school_year_id=${year}`)).data.registration_requests.map(
      ({ username }: { username: string }) => username,
    );
  // The first LRN was waiting in the test school already. The adviser sees the learner of the own
  // class, but not the one who would come from another; the registrar sees all three.
  expect(await lrnsFor(adviser)).toEqual(['108234209917', own?.lrn]);
  // They wait also while the page shows last year.
  expect(await lrnsFor(adviser, 1)).toEqual(await lrnsFor(adviser));
  expect(await lrnsFor(registrar)).toEqual(['108234209917', own?.lrn, foreign?.lrn]);

  // The registrar approves whatever is pending, which includes the request that came with the test
  // school.
  for (const request of db.all<{ id: number }>(
    "SELECT id FROM registration_requests WHERE status = 'pending'",
  )) {
    const body = { decision: 'approved', review_note: null };
    expect((await registrar('POST', `/tavrel/accounts/registrations/${request.id}`, body)).status).toBe(200);
  }
  // Three rows mean that each of the three has an account and a place in Sampaguita, also the one
  // who was in Narra before.
  const places = db.all(
    `SELECT u.username FROM users u JOIN stays_now e ON e.learner_id = u.student_id AND e.section_id = ?
     WHERE u.username IN ('applicant', ?, ?)`,
    [own?.section_id ?? 0, own?.lrn ?? '', foreign?.lrn ?? ''],
  );
  expect(places).toHaveLength(3);
  const applicant = await school.signIn('applicant');
  expect((await applicant('GET', '/context')).data.tavrel.viewer_mode).toBe('student');
});

it('puts nobody into a class that was closed since, and gives an account to who is in another one', async () => {
  // A school of its own, as closing Rosal would disturb the tests that use this class later.
  const full = openTestSchool();
  const principal = await full.signIn('principal');
  const learner = await full.signIn('learner');
  const closing = full.server.db.get<{ id: number }>(
    "SELECT id FROM sections WHERE section_name = 'Rosal' AND school_year_id = 2",
  )?.id;
  // Comes from the shared school, while the requests go to the new one. This works as long as both
  // are filled with the same learners and class ids.
  const placed = learnerOf("s.section_name = 'Sampaguita'");
  const newcomer = { lrn: '108299000001', firstname: 'Bea', lastname: 'Uy', birthdate: '2013-05-04' };
  // Together with the two forms below, three kinds of request wait for the same class: a change of
  // class, a learner with a place elsewhere, and a newcomer.
  await learner('PUT', '/tavrel/profile/enrollment', { section_id: closing });
  for (const one of [placed, newcomer]) {
    const form = asked({ ...one, section_id: closing });
    expect((await full.send('POST', '/registration/student', form)).status).toBe(200);
  }
  // The class is closed while all three wait, which doesn't hinder the closing.
  expect((await principal('DELETE', `/tavrel/sections/${closing}`)).status).toBe(200);

  const { registration_requests } = (await principal('GET', '/tavrel/accounts')).data;
  const outcomes: [string, number][] = [];
  for (const { id, section_name, display_type } of registration_requests.slice(-3)) {
    expect(section_name).toMatch(/ \(closed\)$/);
    const path = `/tavrel/accounts/registrations/${id}`;
    const { status, message } = await principal('POST', path, { decision: 'approved' });
    outcomes.push([display_type, status]);
    if (status === 422) expect(message).toMatch(/^Grade 7 .* was closed\. Decline the request, and name/);
  }
  // Where the closed class is the whole point, approval fails with 422. The learner with a place
  // in Sampaguita gets the account all the same and stays there, as the query below confirms.
  expect(outcomes).toEqual([
    ['Section change', 422],
    ['Learner registration', 200],
    ['New learner registration', 422],
  ]);
  const place = full.server.db.get(
    `SELECT e.section_id FROM stays_now e JOIN users u ON u.student_id = e.learner_id
     WHERE u.username = ? AND e.school_year_id = 2`,
    [placed?.lrn ?? ''],
  );
  expect(place).toEqual({ section_id: placed?.section_id });
  full.server.close();
});

it('leaves a newcomer in the class in which the office has entered her since, and never calls that a section change', async () => {
  const registrar = await school.signIn('registrar');
  // One learner of each class serves only to find the ids of the two classes.
  const [wanted, given] = ['Sampaguita', 'Rosal'].map(
    (name) => learnerOf(`s.section_name = '${name}'`)?.section_id,
  );
  const newcomer = { lrn: '108299000003', firstname: 'Lea', lastname: 'Uy', birthdate: '2013-05-04' };
  await school.send('POST', '/registration/student', asked({ ...newcomer, section_id: wanted }));
  // The office enters the same LRN into Rosal while the request for Sampaguita still waits. The
  // request must then be read in the light of the new record.
  const entered = { ...newcomer, sex: 'Female', section_id: given, grade_level: 7 };
  expect((await registrar('POST', '/tavrel/students', entered)).status).toBe(200);
  const shown = (await registrar('GET', '/tavrel/accounts')).data.registration_requests.at(-1);
  // Neither a new learner nor a change of class any more: the reviewer reads where she is and that
  // she stays there.
  expect(shown).toMatchObject({
    display_type: 'Learner registration',
    from_section_name: 'Grade 7 Rosal',
    stays_in_class: true,
  });
  const path = `/tavrel/accounts/registrations/${shown.id}`;
  const { message } = await registrar('POST', path, { decision: 'approved' });
  expect(message).toMatch(/^Lea Uy is enrolled\. Set a first password/);
  // A single row shows both that approval has added no second enrollment and that the class given
  // by the office has won over the one asked for.
  expect(
    db.all('SELECT e.section_id FROM enrollments e JOIN learners l ON l.id = e.learner_id WHERE l.lrn = ?', [
      newcomer.lrn,
    ]),
  ).toEqual([{ section_id: given }]);
});

it('takes no learner born this year, and tells who approves one what to do', async () => {
  const { section_id } = learnerOf("s.section_name = 'Rosal'") ?? {};
  // Born on 6 October 2018, she turns 8 on 6 October 2026, the day that the test school takes for
  // today. This is just old enough for an approval.
  const newcomer = { lrn: '108299000002', firstname: 'Lea', lastname: 'Uy', birthdate: '2018-10-06' };
  const register = (form: object) =>
    school.send('POST', '/registration/student', asked({ ...newcomer, section_id, ...form }));
  expect((await register({ birthdate: '2026-01-15' })).errors).toHaveProperty('birthdate');
  expect((await register({})).status).toBe(200);

  const where = 'WHERE identifier = ?';
  // The form refuses such a date, as seen above, so it is written into the stored details
  // directly. This way the check at approval is tested by itself.
  db.run(
    `UPDATE registration_requests SET details = json_set(details, '$.birthdate', '2026-01-15') ${where}`,
    [newcomer.lrn],
  );
  const { id } =
    db.get<{ id: number }>(`SELECT id FROM registration_requests ${where}`, [newcomer.lrn]) ?? {};
  const principal = await school.signIn('principal');
  const decide = (decision: string) =>
    principal('POST', `/tavrel/accounts/registrations/${id}`, { decision });
  // The approval fails and says what to do instead. Declining has to work in spite of the bad
  // date, or the request would wait forever.
  expect((await decide('approved')).errors?.decision?.[0]).toMatch(/younger than 8\. Decline the request/);
  expect((await decide('rejected')).status).toBe(200);
});

it('takes a learner who had left back into the class once the reviewer has read of it', async () => {
  const back = learnerOf("s.section_name = 'Sampaguita'");
  expect((await school.send('POST', '/registration/student', asked({ ...back }))).status).toBe(200);
  const adviser = await school.signIn('adviser');
  const shown = async () =>
    (await adviser('GET', '/tavrel/accounts')).data.registration_requests.find(
      ({ username }: { username: string }) => username === back?.lrn,
    );
  // Sends along whether the page has shown that approval enrolls the learner again, so the server
  // can compare this with the present state.
  const approve = ({ id, enrolls_again }: { id: number; enrolls_again: boolean }) =>
    adviser(
      'POST',
      `/tavrel/accounts/registrations/${id}`,
      { decision: 'approved', review_note: null },
      formerValues({ enrolls_again }),
    );
  const before = await shown();
  // The learner leaves after the reviewer has opened the page. What was a mere account has thus
  // become a return to the class.
  db.run(
    `UPDATE enrollments SET exit_type = 'dropped_out', exit_date = '2026-09-04'
     WHERE school_year_id = 2 AND learner_id = (SELECT id FROM learners WHERE lrn = ?)`,
    [back?.lrn ?? ''],
  );
  // Refused at first, as the page said nothing of a return. With the fresh page the same decision
  // passes, and the learner has one place that begins on the day of approval.
  expect((await approve(before)).status).toBe(409);
  const after = await shown();
  expect([before.enrolls_again, after.enrolls_again]).toEqual([false, true]);
  expect((await approve(after)).status).toBe(200);
  expect(learnerPlaces(back?.lrn)).toEqual([{ enrolled_on: '2026-10-06' }]);
});

it('lets nobody in under an address by which someone else signs in', async () => {
  const principal = await school.signIn('principal');
  const email = 'liza.manalo@morvad.example';
  // Two people use the same address with different employee IDs. The second one has a password of
  // their own, so neither request counts as a correction of the other.
  const ask = (employee_id: string, secret = password) =>
    school.send('POST', '/registration/teacher', {
      ...teacher,
      lastname: 'Manalo',
      email,
      employee_id,
      password: secret,
      password_confirmation: secret,
    });
  const approve = async (username: string) => {
    const { registration_requests } = (await principal('GET', '/tavrel/accounts')).data;
    const { id } = registration_requests.find(
      (request: { username: string }) => request.username === username,
    );
    return principal('POST', `/tavrel/accounts/registrations/${id}`, {
      decision: 'approved',
      review_note: null,
    });
  };
  // Both may wait, since no account has the address yet. The first approval takes it, and the
  // second one fails.
  expect((await ask('4990018')).status).toBe(200);
  expect((await ask('4990019', 'Ibang-tao-2026')).status).toBe(200);
  expect((await approve('4990018')).status).toBe(200);
  expect((await approve('4990019')).status).toBe(422);
  // The failed approval must leave no teacher's record behind, as it would belong to nobody who
  // can sign in.
  expect(db.get("SELECT 1 FROM teachers WHERE employee_id = '4990019'")).toBeUndefined();

  // A learner enters the principal's address. The approval isn't refused here; the account is
  // made, but the address remains the principal's alone.
  const learner = learnerOf("s.section_name = 'Sampaguita' AND l.email IS NULL");
  const form = asked({ ...learner, email: 'principal@school.example' });
  expect((await school.send('POST', '/registration/student', form)).status).toBe(200);
  expect((await approve(learner?.lrn ?? '')).status).toBe(200);
  expect(db.all("SELECT username FROM users WHERE email = 'principal@school.example'")).toEqual([
    { username: 'principal' },
  ]);
});

it('tells those of all schools of a registration at a school without an office', async () => {
  // A person of their own, so the request doesn't meet those that earlier tests have left.
  const newcomer = { ...teacher, email: 'ben.uy@morvad.example', employee_id: '4990020', firstname: 'Ben' };
  expect((await school.send('POST', '/registration/teacher', { ...newcomer, school_id: '2' })).status).toBe(
    200,
  );
  const newest = async (username: string) =>
    (await (await school.signIn(username))('GET', '/notifications')).data.items[0].message;
  // School 2 has nobody to review, so the notice goes to the superadmin. The principal of school 1
  // must not read the name.
  expect(await newest('superadmin')).toContain('Ben Bautista');
  expect(await newest('principal')).not.toContain('Ben Bautista');
});

it('takes a class behind one address at once, then one by one, and tells the office once', async () => {
  const full = openTestSchool();
  const section = full.server.db.get<{ id: number }>(
    'SELECT id FROM sections WHERE school_id = 1 AND school_year_id = 2 AND is_active = 1',
  );
  // Builds the request by hand, as the sender's network address has to be set, which is what the
  // limit goes by. `at` makes a different LRN of 12 digits for each learner, from 108290000000 on.
  const register = async (remoteAddress: string, at: number) => {
    const learner = {
      ...{ lrn: String(108290000000 + at), firstname: 'Bea', lastname: 'Uy', birthdate: '2013-05-04' },
      section_id: section?.id,
    };
    const request = new Request('http://school.test/api/v1/registration/student', {
      method: 'POST',
      body: JSON.stringify(asked(learner)),
    });
    return (await full.server.fetch(request, { incoming: { socket: { remoteAddress } } })).status;
  };
  const statuses: number[] = [];
  for (let at = 0; at < 70; at += 1) statuses.push(await register('203.0.113.5', at));
  // Of 70 requests 61 pass and nine are refused, the last one among them. Another address has a
  // count of its own and gets through right after.
  expect(statuses.filter((status) => status === 200)).toHaveLength(61);
  expect(statuses.at(-1)).toBe(429);
  expect(await register('203.0.113.6', 100)).toBe(200);

  const principal = await full.signIn('principal');
  const unread = async () =>
    (await principal('GET', '/notifications?status=unread')).data.items
      .map(({ title }: { title: string }) => title)
      .filter((title: string) => title.startsWith('New registration'));
  // The 61 registrations have left one unread notice, worded in the plural, and not 61 of them.
  expect(await unread()).toEqual(['New registrations']);
  // A learner who asks for another section waits on, and has a notice of their own.
  const { id: move } = full.server.db.run(
    `INSERT INTO registration_requests (request_type, identifier, school_id, section_id, details, created_at)
     VALUES ('student', '1', 1, ?, '{}', '2026-10-06')`,
    [section?.id ?? 0],
  );
  const { registration_requests } = (await principal('GET', '/tavrel/accounts')).data;
  // Declines everything but the change of class that was inserted above.
  for (const { id } of registration_requests.filter((request: { id: number }) => request.id !== move)) {
    const decision = { decision: 'rejected', review_note: null };
    expect((await principal('POST', `/tavrel/accounts/registrations/${id}`, decision)).status).toBe(200);
  }
  // With the last registration decided, the notice no longer counts as unread. The change of class
  // that still waits must not hold it back.
  expect(await unread()).toEqual([]);
  full.server.close();
});

it('tells whoever knows the password how their registration stands, and writes to them why', async () => {
  const principal = await school.signIn('principal');
  const email = 'rosa.lim@morvad.example';
  const signIn = async (secret: string) =>
    (await school.send('POST', '/auth/login', { identifier: email, password: secret })).message;
  // The answer to an address that nobody has registered. Later answers are compared with it.
  const unknown = await signIn(password);
  const register = () =>
    school.send('POST', '/registration/teacher', { ...teacher, email, employee_id: '4990031' });
  // Hides the helper of the same name within this test and reads the newest request afresh at each
  // call, as its id changes when the person registers again.
  const asked = async () => (await principal('GET', '/tavrel/accounts')).data.registration_requests.at(-1);
  const decide = async (decision: string, review_note: string | null) => {
    const path = `/tavrel/accounts/registrations/${(await asked()).id}`;
    return (await principal('POST', path, { decision, review_note })).message;
  };

  await register();
  db.run('DELETE FROM email_settings');
  // Without e-mail settings, the note to an approval reaches nobody, while the reason for a
  // refusal can still be read when signing in. With settings, both are read.
  expect((await asked()).reads_note).toEqual({ approved: false, rejected: true });
  await principal('PUT', '/tavrel/settings/smtp', mailSettings);
  expect((await asked()).reads_note).toEqual({ approved: true, rejected: true });
  expect(await signIn(password)).toMatch(/waits for approval/);
  // A wrong password gets the very answer of an unknown address, so it doesn't reveal that
  // somebody has registered. The same holds below, after the refusal.
  expect(await signIn('Ibang-salita-9')).toBe(unknown);
  expect(await decide('rejected', 'Bring your <appointment> first.')).toContain('They get an e-mail');
  // The note contains angle brackets: the mail must carry them escaped, while the answer at
  // sign-in gives them as they were typed.
  expect(newMail()).toMatchObject([{ to: email, text: expect.stringContaining('Bring your &#60;appoint') }]);
  expect(await signIn(password)).toContain('Bring your <appointment> first.');
  expect(await signIn('Ibang-salita-9')).toBe(unknown);

  // After a refusal the same form is taken again as a new request, and signing in reports the
  // waiting one instead of the old refusal.
  await register();
  expect(await signIn(password)).toMatch(/waits for approval/);
  await decide('approved', null);
  expect(newMail()).toMatchObject([{ to: email, text: expect.stringContaining('was approved') }]);
  // Two requests have been decided under this ID. DISTINCT leaves a single null, so neither of
  // them has kept a hash.
  expect(
    db.all("SELECT DISTINCT password_hash FROM registration_requests WHERE identifier = '4990031'"),
  ).toEqual([{ password_hash: null }]);
});

it('tells a learner by the first password of the school, but not the reason', async () => {
  // Has to be set before the learner registers, as the hash is stored with the request at that
  // moment.
  vi.stubEnv('LEARNER_FIRST_PASSWORD', 'Unang-araw-2026');
  const learner = learnerOf("s.section_name = 'Sampaguita' AND l.email IS NULL");
  const signIn = async (secret: string) =>
    (await school.send('POST', '/auth/login', { identifier: learner?.lrn, password: secret })).message;
  await school.send('POST', '/registration/student', asked({ ...learner }));
  expect(await signIn('Unang-araw-2026')).toMatch(/waits for approval/);
  const adviser = await school.signIn('adviser');
  const { id } = (await adviser('GET', '/tavrel/accounts')).data.registration_requests.at(-1);
  const decision = { decision: 'rejected', review_note: 'Not of this class.' };
  // The learner has no e-mail address, on record or in the form, so the reviewer is told that
  // nothing was sent.
  const { message } = await adviser('POST', `/tavrel/accounts/registrations/${id}`, decision);
  expect(message).toContain('No e-mail was sent: there is no e-mail address');
  // All learners of the school know the first password. The refusal may therefore be told, but the
  // reviewer's note is left out, and the learner is sent to ask.
  expect(await signIn('Unang-araw-2026')).toMatch(/declined your registration. Ask there why/);
  expect(await signIn('Ibang-salita-9')).toMatch(/incorrect/);
});

it('names the learner on record to who approves a sister with the same LRN', async () => {
  const adviser = await school.signIn('adviser');
  const known = learnerOf("s.section_name = 'Sampaguita'");
  const { lrn = '', firstname = '' } = known ?? {};
  // Changes the name on record directly, so that one learner serves for all the comparisons below.
  // The last line of the test puts the old name back for those that follow.
  const rename = (name: string) => db.run('UPDATE learners SET firstname = ? WHERE lrn = ?', [name, lrn]);
  // Registers with the learner's own LRN, last name and birthdate but another first name, and
  // returns the name that the reviewer is warned with, if there is one. Declining it clears the
  // way for the next name.
  const named = async (typed: string) => {
    await school.send('POST', '/registration/student', asked({ ...known, firstname: typed }));
    const { id, opens } = (await adviser('GET', '/tavrel/accounts')).data.registration_requests.at(-1);
    await adviser('POST', `/tavrel/accounts/registrations/${id}`, { decision: 'rejected' });
    return opens?.full_name;
  };
  rename('Ana Marié');
  // A part of the name, capitals without the accent, and one more name are all taken for the same
  // person.
  for (const own of ['Ana', 'ANA MARIE', 'Ana Marie Luz']) expect(await named(own)).toBeUndefined();
  // “Anabel” begins with the same letters as “Ana” but is another name, so comparing the
  // beginnings wouldn't do. Here the reviewer must see who is on record.
  for (const other of ['Anabel', 'Bea']) expect(await named(other)).toMatch(/^Ana Mari/);
  rename(firstname);
});

it('tells nothing of a learner of another school who has got the LRN since', async () => {
  const principal = await school.signIn('principal');
  const section_id = learnerOf("s.section_name = 'Sampaguita'")?.section_id;
  const name = { firstname: 'Bea', lastname: 'Uy', birthdate: '2013-04-05' };
  // At this moment nobody has the LRN, so the form is accepted as that of a newcomer.
  await school.send('POST', '/registration/student', asked({ ...name, section_id, lrn: '108999000123' }));
  const other = db.get<{ id: number; lrn: string }>('SELECT id, lrn FROM learners WHERE school_id = 2');
  const setLrn = (lrn = '') => db.run('UPDATE learners SET lrn = ? WHERE id = ?', [lrn, other?.id ?? 0]);
  // Now a learner of school 2 gets the number, which the check at registration could not foresee.
  setLrn('108999000123');
  const request = (await principal('GET', '/tavrel/accounts')).data.registration_requests.at(-1);
  // The principal of school 1 reads neither an id nor a name of that learner.
  expect(request).toMatchObject({ username: '108999000123', student_id: null, opens: null });
  const decide = (decision: string) =>
    principal('POST', `/tavrel/accounts/registrations/${request.id}`, { decision });
  // The approval fails because the LRN is taken, without saying by whom. Declining still works,
  // and afterwards the learner gets the old number back.
  expect((await decide('approved')).errors?.lrn).toEqual([expect.stringContaining('Another learner')]);
  expect((await decide('rejected')).status).toBe(200);
  setLrn(other?.lrn);
});

it('asks which learner it is whose LRN is not on record, so that nobody is in the class twice', async () => {
  const adviser = await school.signIn('adviser');
  const known = learnerOf("s.section_name = 'Sampaguita'");
  const other = learnerOf("s.section_name = 'Narra'");
  // Counts the learners with this last name and birthdate. An approval that made a second record
  // for the same person would raise it by one.
  const namesakes = () =>
    db.all('SELECT lrn FROM learners WHERE birthdate = ? AND lastname = ?', [
      known?.birthdate ?? '',
      known?.lastname ?? '',
    ]).length;
  const before = namesakes();
  const request = async (learner: object) => {
    expect((await school.send('POST', '/registration/student', asked(learner))).status).toBe(200);
    return (await adviser('GET', '/tavrel/accounts')).data.registration_requests.at(-1);
  };
  const approve = (id: number, learner?: string) =>
    adviser('POST', `/tavrel/accounts/registrations/${id}`, { decision: 'approved', learner });

  // Everything is true but the LRN. The number leads to no record, so name and birthdate have to
  // point to the likely learner.
  const { id, likely_learners } = await request({ ...known, lrn: '108999000077' });
  expect(likely_learners).toMatchObject([{ lrn: known?.lrn }]);
  // Without an answer to the question who it is, nothing is approved. With the id of the learner
  // on record, the message names the LRN that is valid there.
  expect((await approve(id)).errors).toHaveProperty('learner');
  expect((await approve(id, String(likely_learners[0].id))).message).toContain(known?.lrn);
  expect(namesakes()).toBe(before);
  // The account goes by the LRN on record and not by the one typed, and the learner keeps a single
  // place in the class.
  expect(db.get('SELECT 1 FROM users WHERE username = ?', [known?.lrn ?? ''])).toBeDefined();
  expect(learnerPlaces(known?.lrn)).toHaveLength(1);

  // Of another class: the adviser neither reads the number nor takes the learner over.
  const foreign = await request({ ...other, lrn: '108999000078', section_id: known?.section_id });
  expect(foreign.likely_learners).toMatchObject([{ lrn: null }]);
  // Picking a learner of another class is beyond the adviser's rights. The answer 'new' is
  // allowed, as it takes over nobody's record.
  expect((await approve(foreign.id, String(foreign.likely_learners[0].id))).status).toBe(403);
  expect((await approve(foreign.id, 'new')).status).toBe(200);
});
