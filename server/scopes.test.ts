/*
 * Signs one account in under changing roles, grades and sections, and checks what the server then
 * shows, counts and lets it change. At load, learners above Grade 7 get a marked last name, and
 * each readable route is turned into addresses for a Grade 7 and a Grade 9 class. signInAs then
 * writes the rights of a test into the account and hands back a function that sends requests with
 * its token. All tests share one database and that one account, so rows changed by a test stay
 * changed for those after it, and a new signInAs replaces the rights of the one before.
 */
import { afterAll, expect, test } from 'vitest';
import { createLearnerAccount } from './app/learnerAccounts.ts';
import { routes } from './app.ts';
import { isStanding } from './scheduling/standing.ts';
import { demoPassword, openTestSchool } from './testSchool.ts';

/** Learners outside of Grade 7 are named by their grade. An office for Grade 7 asks all that the server answers. */
const school = openTestSchool();
const { db } = school.server;
afterAll(() => school.server.close());

/**
 * The school year that the tests work in; year 1 stands for the year before it.
 */
const year = 2;
/**
 * A query without a row gives NaN and doesn't throw, so a missing fixture shows up only where the
 * id is used.
 */
const idOf = (sql: string, values: (string | number)[] = []) =>
  Number(db.get<{ id: number }>(sql, values)?.id);
/**
 * Tests speak of levels such as 7 or 9, while the tables and the grade scope hold row ids; this
 * turns the one into the other.
 */
const gradeId = (level: number) => idOf('SELECT id FROM grade_levels WHERE level = ?', [level]);

// A learner in Grade 9 gets the last name '~Grade 9~', so a leaked name can be found in any reply
// by a text search. Grade 7 keeps its names.
db.run(
  `UPDATE learners SET lastname = '~Grade ' || g.level || '~'
   FROM class_places e JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
   WHERE e.learner_id = learners.id AND e.school_year_id = ? AND s.school_id = 1 AND g.level > 7`,
  [year],
);
// Accounts keep their own copy of the name, so it needs the mark as well. This must follow the
// update of the learners, since it picks them by the leading tilde.
db.run(
  "UPDATE users SET lastname = l.lastname FROM learners l WHERE l.id = users.student_id AND l.lastname LIKE '~%'",
);

/** Who holds an office among the learners is known to the whole school. */
const known = ['/tavrel/sslg/organization-chart'];
/**
 * Taken from the route tables themselves, so a new GET route is checked without being listed here.
 * Keys of other methods become an empty list, which flatMap drops.
 */
const paths = routes
  .flatMap((table) => Object.keys(table))
  .flatMap((route) => (route.startsWith('GET ') ? route.slice('GET '.length) : []))
  .filter((path) => !known.includes(path));

/** All that can be asked of the school, and of a class of this grade. */
function addressesFor(level: number): string[] {
  const section = idOf(
    'SELECT id FROM sections WHERE school_id = 1 AND school_year_id = ? AND grade_level_id = ?',
    [year, gradeId(level)],
  );
  // The page of a family also names the brothers and sisters.
  const learner = idOf(
    `SELECT e.learner_id AS id FROM stays_now e JOIN family_links f ON f.learner_id = e.learner_id
     WHERE e.section_id = ? AND (SELECT COUNT(*) FROM family_links o WHERE o.parent_id = f.parent_id) = 1`,
    [section],
  );
  // Written straight into the table so that routes about a record have one to open for each grade.
  // The number ends in the id of the learner, which keeps the reports of the two grades apart.
  const report = db.run(
    `INSERT INTO anecdotal_records (school_id, school_year_id, section_id, report_no, incident_level, offense_category,
       observation_date, narrative_description, action_taken, evidence_selection, evidence_day, creator_context,
       reported_by, endorsed_to, created_at)
     VALUES (1, ?, ?, 'AR-' || ?, 'major', 'Fighting', '2026-10-05', '', '', '{"type":"none"}', '2026-10-05', 'principal',
       2, 2, '2026-10-05')`,
    [year, section, learner],
  ).id;
  // The values go in by position, so this depends on the order of the columns in the table.
  db.run('INSERT INTO anecdotal_learners VALUES (?, ?)', [report, learner]);
  /** What the name before a parameter asks for; any other parameter is the learner. */
  const named: Record<string, number> = {
    sections: section,
    records: report,
    parents: idOf('SELECT parent_id AS id FROM family_links WHERE learner_id = ?', [learner]),
    'class-records': idOf('SELECT id FROM teaching_loads WHERE section_id = ?', [section]),
    teachers: idOf('SELECT adviser_id AS id FROM sections WHERE id = ?', [section]),
  };
  // Names no class, so a route has to answer for as much as the account may see.
  const ofSchool = { school_year_id: String(year) };
  // One set of parameters serves all routes. The search word 'Grade' is part of the marked last
  // names, so a search by name can bring up learners of other grades if the scope doesn't hold.
  const ofClass = {
    ...ofSchool,
    section_id: String(section),
    student_id: String(learner),
    grade_id: String(level),
    date: '2026-10-05',
    start: '2026-10-05',
    end: '2026-10-05',
    month: '2026-09',
    period: '1',
    term: '1',
    form: 'sf9',
    q: 'Grade',
  };
  return paths.flatMap((path) => {
    // The word before a parameter picks the id: 'class-records/:id' gets a teaching load of the
    // section, and 'students/:id', which isn't in the table above, gets the learner. A new route
    // about another kind of record needs its own entry in named, or it is asked with the id of a
    // learner.
    const filled = path.replace(/([\w-]+)\/:\w+/g, (_, noun) => `${noun}/${named[noun] ?? learner}`);
    // A path that had nothing to fill in is asked twice, for the school and for the class. One
    // with an id already points at a single record, so it is asked once.
    const queries = filled === path ? [ofSchool, ofClass] : [ofClass];
    return queries.map((query) => `${filled}?${new URLSearchParams(query)}`);
  });
}

/**
 * Built once at load, after the renaming, because each call also inserts a report.
 */
const own = addressesFor(7);
const other = addressesFor(9);

/**
 * Grades are levels and sections are row ids. Empty lists for both mean no limit. A teacher of
 * null cuts the link to the classes taught, while leaving it out keeps the head teacher's own.
 */
type Rights = {
  role: string;
  roles?: string[];
  grades?: number[];
  sections?: number[];
  teacher?: number | null;
};
/**
 * Read before any sign-in, since signInAs overwrites this column and later calls need the first
 * value as their default.
 */
const headTeacher = idOf("SELECT teacher_id AS id FROM users WHERE username = 'headteacher'");

/** As the head teacher with other rights. */
async function signInAs({ role, roles = [], grades = [], sections = [], teacher = headTeacher }: Rights) {
  // The same row is written on each call, so a function from an earlier call doesn't keep its
  // earlier rights. Sign in again before asking under other rights.
  db.run(
    `UPDATE users SET role = ?, roles = ?, grade_scope = ?, section_scope = ?, teacher_id = ? WHERE username = 'headteacher'`,
    [role, JSON.stringify(roles), JSON.stringify(grades.map(gradeId)), JSON.stringify(sections), teacher],
  );
  const identifier = 'headteacher';
  const { data } = await school.send('POST', '/auth/login', { identifier, password: demoPassword });
  const headers = { Authorization: `Bearer ${data.access_token}` };
  return async (address: string, method = 'GET', sent?: object) => {
    // Stays undefined when nothing is sent, because a GET request with a body makes the Request
    // constructor throw.
    const body = sent && JSON.stringify(sent);
    // The constructor needs a full address, but the request goes straight to the fetch of the
    // server. Callers leave out the /api/v1 prefix.
    const request = new Request(`http://school.test/api/v1${address}`, {
      method,
      headers: { ...headers, 'Content-Type': 'application/json' },
      body,
    });
    const reply = await school.server.fetch(request);
    // Kept as raw text so that names can be searched for anywhere in the reply; callers that need
    // fields parse it themselves.
    return { status: reply.status, text: await reply.text() };
  };
}

test.each([
  ['head_teacher', []],
  // Whom the parents of the whole school may elect is for whoever heads all of it.
  ['principal', ['/community/pta/officers/candidates']],
])(
  'a %s for Grade 7 learns of no learner of another grade, and opens all of the own one',
  async (role, ofWholeSchool) => {
    // The tildes tell a marked learner from a plain label such as 'Grade 9', which a reply may
    // well contain.
    const namesOthers = ({ text }: { text: string }) => /~Grade \d+~/.test(text);
    const ask = async (grades: number[], addresses: string[]) => {
      // Without a teacher, so that classes taught in other grades don't widen what the office
      // alone opens.
      const send = await signInAs({ role, grades, teacher: null });
      const replies = [];
      for (const address of addresses) replies.push({ address, ...(await send(address)) });
      return replies;
    };
    // The same addresses without a limit give the measure for the rest. If few replies held marked
    // names here, finding none under the limit would prove nothing.
    const everyone = await ask([], own);
    expect(everyone.filter(namesOthers).length).toBeGreaterThan(20);
    const scoped = await ask([7], own);
    // The own addresses are searched too, because a list for the whole school can name others
    // without being asked for them.
    expect([...scoped, ...(await ask([7], other))].filter(namesOthers).map(({ address }) => address)).toEqual(
      [],
    );
    // Replies are compared by position, which works because both runs ask the same list in the
    // same order. A route that fails for everyone alike is not counted as refused.
    const refused = scoped.filter(({ status }, at) => status !== everyone[at]?.status);
    // Without the query, the two questions to one path count as one.
    expect([...new Set(refused.map(({ address }) => address.split('?')[0]))]).toEqual(ofWholeSchool);
  },
);

/**
 * The default sort compares ids as text, so 9 and 10 come out as 10, 9. Whatever this is compared
 * with has to be sorted the same way.
 */
const sectionsOf = async (send: Awaited<ReturnType<typeof signInAs>>) => {
  const { data } = JSON.parse((await send('/tavrel/attendance/options')).text);
  return data.sections.map(({ id }: { id: number }) => id).sort();
};

test('a head teacher for Grade 7 who also teaches keeps the own classes, and the records of no colleague there', async () => {
  // Classes above Grade 7 in which the head teacher has schedule entries, each with one teaching
  // load there that belongs to somebody else.
  const taught = db.all<{ id: number; colleague: number }>(
    `SELECT s.id, (SELECT MIN(o.id) FROM teaching_loads o WHERE o.section_id = s.id AND o.teacher_id <> :teacher) AS colleague
     FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE s.school_year_id = :year AND g.level > 7 AND s.id IN (
       SELECT section_id FROM schedule_entries WHERE teacher_id = :teacher)`,
    { year, teacher: headTeacher },
  );
  expect(taught.length).toBeGreaterThan(0);
  // What the grade alone opens, measured with the teacher link cut; the sign-ins below restore it.
  const alone = await sectionsOf(await signInAs({ role: 'head_teacher', grades: [7], teacher: null }));
  for (const roles of [[], ['subject_teacher']]) {
    const send = await signInAs({ role: 'head_teacher', roles, grades: [7] });
    // The taught classes are all above Grade 7, so adding them to those of the grade gives no id
    // twice.
    expect(await sectionsOf(send)).toEqual([...alone, ...taught.map(({ id }) => id)].sort());
    // Teaching in a class opens the class, but not the record that a colleague keeps for it.
    expect((await send(`/tavrel/class-records/${taught[0]?.colleague}`)).status).toBe(404);
  }
});

test('figures of the whole school count the scope, and say so', async () => {
  // The teacher link stays in place here, so the figures must come to Grade 7 alone although this
  // teacher also has classes in higher grades.
  const send = await signInAs({ role: 'principal', grades: [7] });
  const read = async (path: string) => JSON.parse((await send(path)).text).data;
  // Counted directly in the database, as the one number that the report, statistics, enrollment
  // and dashboard must all agree with.
  const here = db.get<{ n: number }>(
    `SELECT COUNT(*) AS n FROM stays_now e JOIN sections s ON s.id = e.section_id
     WHERE s.school_id = 1 AND s.school_year_id = ? AND s.grade_level_id = ?`,
    [year, gradeId(7)],
  )?.n;
  const form = await read('/tavrel/reports/sf4?month=2026-10');
  expect(form.school.school_name).toMatch(/ · Grade 7$/);
  expect(form.total.registered.total).toBe(here);
  const statistics = await read('/tavrel/statistics');
  expect(statistics).toMatchObject({ scope_label: 'Grade 7', scope_grades: [7] });
  expect(statistics.current.selected_total).toBe(here);
  expect((await read('/tavrel/enrollment')).summary.enrolled).toBe(here);
  const { metrics } = await read('/tavrel/dashboard');
  expect(metrics.learners).toBe(here);
  expect(metrics.rooms).toBeGreaterThan(0);
  expect((await read('/context')).scope_label).toBe('Grade 7');
});

test('whoever was limited to a class of last year reaches nothing until the office takes the limit away', async () => {
  const last = idOf('SELECT id FROM sections WHERE school_id = 1 AND school_year_id = 1');
  const send = await signInAs({ role: 'head_teacher', sections: [last], teacher: null });
  // The stored limit is not empty but matches no class of this year. It must not be taken for an
  // empty one, which would open the whole school.
  expect(await sectionsOf(send)).toEqual([]);
  const principal = await school.signIn('principal');
  // This function takes the method first and then the path, the other way round from the one that
  // signInAs returns.
  const { data } = await principal('GET', '/tavrel/accounts?q=headteacher');
  const [{ id, ...account }] = data.items;
  // The office must still be offered the old class, or it couldn't see which limit it is taking
  // away.
  expect(data.sections.map((section: { id: number }) => section.id)).toContain(last);
  expect(account.section_ids).toEqual([last]);
  expect((await principal('PUT', `/tavrel/accounts/${id}`, { ...account, section_ids: [] })).status).toBe(
    200,
  );
  // The same token as before the change, without a new sign-in: rights have to follow the account
  // as it stands at each request.
  expect((await sectionsOf(send)).length).toBeGreaterThan(10);
});

test('a head teacher for Grade 7 plans, moves and ends no class of another grade', async () => {
  const send = await signInAs({ role: 'head_teacher', grades: [7], teacher: null });
  // isStanding is a piece of SQL set into the query as text, not a bound value. The entry is
  // looked up anew for each try, so it is one that stands at that moment.
  const entryOf = (level: number) =>
    idOf(
      `SELECT e.id FROM schedule_entries e JOIN sections s ON s.id = e.section_id
       WHERE s.school_id = 1 AND s.school_year_id = ? AND s.grade_level_id = ? AND ${isStanding} AND e.term = 3`,
      [year, gradeId(level)],
    );
  const path = '/tavrel/class-program/schedules';
  const move = (entry: number) => send(`${path}/location`, 'PATCH', { schedule_ids: [entry], room: 'Gym' });
  expect([(await move(entryOf(9))).status, (await move(entryOf(7))).status]).toEqual([403, 200]);
  const end = async (entry: number) => (await send(`${path}/${entry}`, 'DELETE')).status;
  // Moving a class of another grade is refused with 403, while ending one answers 404, as if there
  // were no such entry.
  expect([await end(entryOf(9)), await end(entryOf(7))]).toEqual([404, 200]);
});

async function accountOf(send: Awaited<ReturnType<typeof signInAs>>, username: string) {
  const { items } = JSON.parse((await send(`/tavrel/accounts?q=${username}`)).text).data;
  // The search may return several accounts, so the exact username decides; without a match the
  // result is undefined.
  return items.find((account: { username: string }) => account.username === username);
}

test('a principal for Grade 7 enters, changes and deletes events of that grade alone', async () => {
  const classOf = (level: number) =>
    idOf('SELECT id FROM sections WHERE school_id = 1 AND school_year_id = ? AND grade_level_id = ?', [
      year,
      gradeId(level),
    ]);
  // An inactive section of Grade 7, used below to check that it doesn't take an event out of the
  // hands of this principal.
  const closed = db.run(
    `INSERT INTO sections (school_id, school_year_id, grade_level_id, section_name, base_name, is_active)
     VALUES (1, ?, ?, 'Closed', 'Closed', 0)`,
    [year, gradeId(7)],
  ).id;
  const trip = { event_date: '2026-10-08', title: 'Field trip', event_type: 'no_class' };
  const path = '/tavrel/calendar';
  // One event for the whole school, as its list of sections is empty, and one shared by Grades 7
  // and 9. They are inserted directly because this account may enter neither.
  const ofSchool = [[], [classOf(7), classOf(9)]].map(
    (section_ids) =>
      db.run(
        `INSERT INTO calendar_events (school_id, school_year_id, event_date, title, event_type, class_session, notes, section_ids)
         VALUES (1, ?, '2026-10-09', 'Typhoon', 'suspension', 'none', '', ?)`,
        [year, JSON.stringify(section_ids)],
      ).id,
  );
  const send = await signInAs({ role: 'principal', grades: [7], teacher: null });
  const enter = (section_ids: number[]) => send(path, 'POST', { ...trip, section_ids });
  expect((await enter([])).text).toContain('Select the sections. Your account enters no school-wide events.');
  expect((await enter([classOf(7), classOf(9)])).status).toBe(422);
  const own = JSON.parse((await enter([classOf(7)])).text).data.id;
  // The event now also lists the closed section, which is still of Grade 7, so it must remain open
  // to changes.
  db.run('UPDATE calendar_events SET section_ids = ? WHERE id = ?', [
    JSON.stringify([classOf(7), closed]),
    own,
  ]);
  const { events } = JSON.parse((await send(path)).text).data;
  const readOnly = (id: number) => events.find((event: { id: number }) => event.id === id).read_only;
  expect([...ofSchool, own].map(readOnly)).toEqual([true, true, false]);
  for (const id of ofSchool) {
    // The new list alone would be allowed. The refusal must come from the sections the event has
    // now, or an event of the whole school could be taken over by narrowing it.
    const narrowed = { ...trip, section_ids: [classOf(7)] };
    expect((await send(`${path}/${id}`, 'PUT', narrowed)).status).toBe(403);
    expect((await send(`${path}/${id}`, 'DELETE')).status).toBe(403);
  }
  // An empty list would turn an own event into one for the whole school.
  expect((await send(`${path}/${own}`, 'PUT', { ...trip, section_ids: [] })).status).toBe(422);
  expect((await send(`${path}/${own}`, 'DELETE')).status).toBe(200);
});

test('a principal for Grade 7 gives a teacher no class of another grade', async () => {
  const send = await signInAs({ role: 'principal', grades: [7], teacher: null });
  const { id, ...account } = await accountOf(send, 'teacher');
  // The account goes back as it was read, with only the grades replaced, so the answer depends on
  // the grade.
  const give = async (level: number) =>
    (await send(`/tavrel/accounts/${id}`, 'PUT', { ...account, grade_level_ids: [gradeId(level)] })).status;
  expect([await give(9), await give(7)]).toEqual([422, 200]);
});

test('a principal for Grade 7 hands out no office for the whole school, and signs in to none', async () => {
  const secret = { password: 'Unang-salita-2026', password_confirmation: 'Unang-salita-2026' };
  const tryAs = async (grades: number[]) => {
    const send = await signInAs({ role: 'principal', grades, teacher: null });
    const { id, ...account } = await accountOf(send, 'teacher');
    const nurse = await accountOf(send, 'nurse');
    // No grades means an office for the whole school, which is more than a principal for one grade
    // holds.
    const office = { ...account, role: 'registrar', roles: ['registrar'], grade_level_ids: [] };
    return [
      (await send(`/tavrel/accounts/${id}`, 'PUT', office)).status,
      (await send(`/tavrel/accounts/${nurse.id}/reset-password`, 'POST', secret)).status,
    ];
  };
  // The limited try has to come first, because the one without a limit really does make the
  // teacher a registrar.
  expect([await tryAs([7]), await tryAs([])]).toEqual([
    [422, 403],
    [200, 200],
  ]);
});

test('a principal for Grade 7 doesn’t change by which server the links to choose a password go', async () => {
  const settings = {
    smtp_host: 'smtp.example.com',
    smtp_port: 587,
    smtp_encryption: 'tls',
    smtp_from_email: 'records@example.com',
    smtp_from_name: 'Records',
  };
  // The inner await yields the sending function and the outer one its reply.
  const save = async (grades: number[]) =>
    (
      await (
        await signInAs({ role: 'principal', grades, teacher: null })
      )('/tavrel/settings/smtp', 'PUT', settings)
    ).status;
  expect([await save([7]), await save([])]).toEqual([403, 200]);
});

test('a principal for Grade 7 adds accounts for the learners and parents of Grade 7 alone', async () => {
  const send = await signInAs({ role: 'principal', grades: [7], teacher: null });
  const secret = { password: 'Unang-salita-2026', password_confirmation: 'Unang-salita-2026' };
  const add = async (account: object, role: string) => {
    const sent = { ...account, ...secret, role, roles: [role], school_id: 1, is_active: true };
    const { status, text } = await send('/tavrel/accounts', 'POST', sent);
    return { status, text };
  };
  const nameOf = 'firstname, middlename, lastname, suffix';
  const personsOf = (level: number) => {
    // The columns are named like the fields of an account, so the row can be sent as it is. Only a
    // learner without an account will do, since the one of Grade 7 must be accepted.
    const [learner = {}] = db.all(
      `SELECT lrn AS username, ${nameOf} FROM learners l WHERE school_id = 1
         AND NOT EXISTS (SELECT 1 FROM users u WHERE u.student_id = l.id) AND EXISTS (
           SELECT 1 FROM stays_now e JOIN sections s ON s.id = e.section_id
           WHERE e.learner_id = l.id AND e.school_year_id = ? AND s.grade_level_id = ?)`,
      [year, gradeId(level)],
    );
    // A mother with one linked child and no account yet. Her username is an M before the number of
    // the child, so 999999999999 would give M999999999999. A second child in another grade would
    // blur which grade she belongs to.
    const [parent = {}] = db.all(
      `SELECT 'M' || l.lrn AS username, p.firstname, p.middlename, p.lastname, p.suffix
       FROM family_links f JOIN parents p ON p.id = f.parent_id JOIN learners l ON l.id = f.learner_id
       JOIN stays_now e ON e.learner_id = l.id AND e.school_year_id = ? JOIN sections s ON s.id = e.section_id
       WHERE f.relationship = 'mother' AND s.grade_level_id = ?
         AND (SELECT COUNT(*) FROM family_links o WHERE o.parent_id = p.id) = 1
         AND NOT EXISTS (SELECT 1 FROM users u WHERE u.parent_id = p.id)`,
      [year, gradeId(level)],
    );
    return { learner, parent };
  };
  const [own, other] = [personsOf(7), personsOf(9)];
  for (const [role, mine, theirs] of [
    ['student', own.learner, other.learner],
    ['parent', own.parent, other.parent],
  ] as const) {
    const refused = await add(theirs, role);
    // The role is in both lists so that a failure shows which of the two rounds it was.
    expect([role, refused.status]).toEqual([role, 422]);
    // Nobody is named, nor is it said whether there is such a person.
    expect(refused.text).toBe((await add({ ...theirs, username: '999999999999' }, role)).text);
    expect([role, (await add(mine, role)).status]).toEqual([role, 200]);
  }
});

test('a principal for Grade 7 who looks at last year still gives no password to those who are in Grade 8 now', async () => {
  const send = await signInAs({ role: 'principal', grades: [7], teacher: null });
  // In Grade 8 this year and without an enrollment last year, so that the row added below is the
  // learner's only one for that year.
  const risen = idOf(
    `SELECT e.learner_id AS id FROM stays_now e JOIN sections s ON s.id = e.section_id
     WHERE e.school_year_id = ? AND s.grade_level_id = ?
       AND NOT EXISTS (SELECT 1 FROM enrollments f WHERE f.learner_id = e.learner_id AND f.school_year_id = 1)`,
    [year, gradeId(8)],
  );
  createLearnerAccount(db, risen);
  db.run(
    `INSERT INTO enrollments (learner_id, school_year_id, section_id, enrollment_status, enrolled_on)
     SELECT ?, 1, id, 'enrolled', '2025-06-02' FROM sections WHERE school_year_id = 1 AND grade_level_id = ? LIMIT 1`,
    [risen, gradeId(7)],
  );
  const secret = { password: 'Unang-salita-2026', password_confirmation: 'Unang-salita-2026' };
  const account = idOf('SELECT id FROM users WHERE student_id = ?', [risen]);
  for (const path of [`/tavrel/students/${risen}`, `/tavrel/accounts/${account}`]) {
    // Seen from year 1 the learner is in Grade 7, but a password works in the present, so the
    // grade of now must decide. Both ways to the same password are tried, by learner and by
    // account.
    const { status } = await send(`${path}/reset-password?school_year_id=1`, 'POST', secret);
    expect([path, status]).toEqual([path, 404]);
  }
});

test.each([
  [[7], 403],
  [[], 200],
])('a principal for the grades %j names the school head: %s', async (grades, status) => {
  const send = await signInAs({ role: 'principal', grades, teacher: null });
  const save = (name: string, period = {}) =>
    send('/tavrel/teacher-designations/15', 'PUT', { designations: [{ key: 'other', name }], ...period });
  // An ordinary designation passes under both scopes, which shows that the refusals below come
  // from the title and not from the route.
  expect((await save('Canteen Manager')).status).toBe(200);
  expect((await save('OIC School Principal', { effective_start: '2026-10-07' })).status).toBe(status);
  expect((await save('School Principal')).status).toBe(status);
  // The same title can also come in as the position of a teacher, on an existing record or with a
  // new account.
  const position = 'Principal I';
  expect((await send('/tavrel/teachers/15', 'PUT', { position })).status).toBe(status);
  const name = { firstname: 'Rogelio', middlename: 'Santos', lastname: 'Abad', username: 'abad' };
  // Role and roles say no more than teacher, so the position alone has to cause the refusal.
  const account = { ...name, role: 'teacher', roles: ['teacher'], school_id: 1, is_active: true, position };
  const secret = { password: 'Unang-salita-2026', password_confirmation: 'Unang-salita-2026' };
  expect((await send('/tavrel/accounts', 'POST', { ...account, ...secret })).status).toBe(status);
});
