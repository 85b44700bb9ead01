/*
 * Finds out which private fields each role can read by searching the text of the server's replies.
 * While the module loads, marks such as `~child:health~` are written into the database and an
 * address is built for every GET route and each of four learners. `marksFor` then signs in as one
 * account, fetches all these addresses and gathers the marks that come back. The tests share one
 * school, so what one of them changes is there for the next.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { routes } from './app.ts';
import { demoPassword, openTestSchool } from './testSchool.ts';

/**
 * The private fields of some people hold marks. Each account asks all that the server answers about them, and must get
 * the marks that the table allows, and no others. A new route is asked without a change here.
 */
const school = openTestSchool();
const { db } = school.server;
afterAll(() => school.server.close());

/**
 * Takes the first row of a query that names its column `id`. Without a row the result is NaN and
 * not an error.
 */
const idOf = (sql: string, values: (string | number)[] = []) =>
  Number(db.get<{ id: number }>(sql, values)?.id);
/**
 * Left open at its end: each use adds the section in parentheses.
 */
const enrolledIn = 'SELECT learner_id AS id FROM enrollments WHERE is_active = 1 AND section_id =';

/** By the school year in which they are asked for. */
const learners: Record<string, { id: number; year: number }> = {
  // In the class of the adviser, the teacher and the beadle.
  child: { id: idOf("SELECT student_id AS id FROM users WHERE username = 'learner'"), year: 2 },
  // In no class of theirs.
  stranger: {
    id: idOf(`${enrolledIn} (SELECT id FROM sections WHERE section_name = 'Bonifacio (ICT)')`),
    year: 2,
  },
  // In the adviser's class of last year.
  former: {
    id: idOf(
      `${enrolledIn} (SELECT id FROM sections WHERE section_name = 'Sampaguita' AND school_year_id = 1)`,
    ),
    year: 1,
  },
  // At another school.
  foreigner: { id: idOf(`${enrolledIn} (SELECT MAX(id) FROM sections WHERE school_id = 2)`), year: 2 },
};
const colleague = idOf("SELECT id FROM teachers WHERE lastname = 'Lacson'");
const day = '2026-10-05';
/**
 * The foreigner's medicine has to come from the second school, so that the transaction below
 * belongs there like the learner.
 */
const medicineElsewhere = db.run(
  "INSERT INTO medicines (school_id, medicine_name, unit) VALUES (2, 'Paracetamol', 'tablet')",
).id;

/**
 * The columns are set through named parameters, but the table and the condition go into the SQL as
 * they are, so they are written in this module alone.
 */
function mark(table: string, where: string, marks: Record<string, string>): void {
  const changes = Object.keys(marks).map((column) => `${column} = :${column}`);
  db.run(`UPDATE ${table} SET ${changes.join(', ')} WHERE ${where}`, marks);
}

/** The guidance record of each. */
const reports: Record<string, number> = {};

// Several columns share one mark where the same readers are expected for them, such as phone and
// email as `contact`. The name of the person in the mark tells whose data came through, also in
// replies that list many people.
for (const [who, { id, year }] of Object.entries(learners)) {
  const of = (what: string) => `~${who}:${what}~`;
  mark('learners', `id = ${id}`, {
    birthdate: of('birthdate'),
    contact_number: of('contact'),
    email: of('contact'),
    learner_tags: JSON.stringify({ four_ps: of('support') }),
  });
  mark('parents', `id IN (SELECT parent_id FROM family_links WHERE learner_id = ${id})`, {
    contact_number: of('contact'),
    email: of('contact'),
    address: of('household'),
    monthly_income: of('household'),
    family_status: of('household'),
  });
  mark('enrollments', `learner_id = ${id}`, { exit_reason_note: of('exit') });
  // Marks all attendance rows of the learner as absent, so that each has an absence for which the
  // remark is the reason.
  mark('attendance_marks', `learner_id = ${id}`, { status: 'absent', remarks: of('absence') });
  db.run(
    `INSERT OR REPLACE INTO health_services (learner_id, school_year_id, category_id, service_date, result, findings)
     VALUES (?, ?, 1, ?, 'with_findings', ?)`,
    [id, year, day, of('health')],
  );
  db.run(
    `INSERT INTO health_measurements (learner_id, school_year_id, term, measurement_date, height_cm, weight_kg,
       remarks, review_status) VALUES (?, ?, 2, ?, 150, 42, ?, 'approved')`,
    [id, year, day, of('health')],
  );
  // The section and the school come from the learner's own place in that year, so the record lies
  // where the staff of that class would look for it. Both the story and the action taken hold the
  // guidance mark.
  reports[who] = db.run(
    `INSERT INTO anecdotal_records (school_id, school_year_id, section_id, report_no, incident_level, offense_category,
       observation_date, narrative_description, action_taken, evidence_selection, evidence_day, creator_context,
       reported_by, created_at)
     SELECT s.school_id, s.school_year_id, s.id, 'AR-' || :learner, 'major', 'Fighting', :day, :story, :story,
       '{"type":"none"}', :day, 'principal', 2, :day
     FROM class_places e JOIN sections s ON s.id = e.section_id
     WHERE e.learner_id = :learner AND e.school_year_id = :year`,
    { learner: id, year, day, story: of('guidance') },
  ).id;
  // The record alone names no learner; this row ties it to the one concerned.
  db.run('INSERT INTO anecdotal_learners VALUES (?, ?)', [reports[who], id]);
  db.run(
    `INSERT INTO medicine_transactions (medicine_id, school_year_id, transaction_type, quantity, learner_id,
       transaction_at, complaint_reason, dosage_instructions) VALUES (?, ?, 'dispensed', 1, ?, ?, ?, ?)`,
    [who === 'foreigner' ? medicineElsewhere : 1, year, id, day, of('clinic'), of('health')],
  );
}
mark('teachers', `id = ${colleague}`, {
  birthdate: '~colleague:file~',
  civil_status: '~colleague:file~',
  contact_number: '~colleague:file~',
  employment_status_reason: '~colleague:file~',
});

/**
 * Reads the routes from the server's own tables, where a key such as "GET /path" holds method and
 * path. Other methods are left out, since the accounts only read here.
 */
const paths = routes
  .flatMap((table) => Object.keys(table))
  .flatMap((route) => (route.startsWith('GET ') ? route.slice('GET '.length) : []));

const addresses = Object.entries(learners).flatMap(([who, { id: learner, year }]) => {
  const section = idOf(
    'SELECT section_id AS id FROM enrollments WHERE learner_id = ? AND school_year_id = ? AND is_active = 1',
    [learner, year],
  );
  /** What the name before a parameter asks for; any other parameter is the learner. */
  const named: Record<string, number> = {
    sections: section,
    teachers: colleague,
    parents: idOf('SELECT parent_id AS id FROM family_links WHERE learner_id = ?', [learner]),
    records: reports[who] ?? 0,
    'class-records': idOf('SELECT id FROM teaching_loads WHERE section_id = ?', [section]),
  };
  // Each address gets the same query, so routes that find their learner, class or day through it
  // are led to the marked data as well.
  const query = new URLSearchParams({
    school_year_id: String(year),
    section_id: String(section),
    student_id: String(learner),
    date: day,
    start: day,
    end: day,
    month: day.slice(0, 7),
    form: 'sf9',
  });
  // The word before the parameter chooses the id: after `sections/` comes the learner's section,
  // after `teachers/` the colleague, and after `students/`, which isn't in the table, the learner.
  return paths.map(
    (path) => `${path.replace(/([\w-]+)\/:\w+/, (_, noun) => `${noun}/${named[noun] ?? learner}`)}?${query}`,
  );
});

async function marksFor(user: string): Promise<Record<string, string>> {
  // Nobody gets the key of another account, whatever is told of that.
  db.run("UPDATE users SET text_key = iif(username = ?, 'own', '~account:key~')", [user]);
  const { data } = await school.send('POST', '/auth/login', { identifier: user, password: demoPassword });
  const headers = { Authorization: `Bearer ${data.access_token}` };
  const found = new Set<string>();
  for (const address of addresses) {
    const reply = await school.server.fetch(new Request(`http://school.test/api/v1${address}`, { headers }));
    // The status isn't looked at: a refusal is simply a reply without marks. The tildes are
    // matched but not taken, which leaves `child:health`, and the set counts a mark once however
    // many replies have it.
    for (const [mark] of (await reply.text()).matchAll(/(?<=~)\w+:\w+(?=~)/g)) found.add(mark);
  }
  const marks: Record<string, string> = {};
  // Sorting puts the kinds in alphabetical order, so `child:health` and `child:absence` become `{
  // child: 'absence health' }`. The lists below must be written in the same order to be equal.
  for (const entry of [...found].sort()) {
    const [who = '', what] = entry.split(':');
    marks[who] = marks[who] ? `${marks[who]} ${what}` : `${what}`;
  }
  return marks;
}

const everything = 'absence birthdate contact exit guidance health household support';
/** The clinic's own log also says why someone came. */
const office = 'absence birthdate clinic contact exit guidance health household support';
const enrollment = 'birthdate contact exit household support';
const family = 'absence birthdate contact guidance health support';

// biome-ignore format: a table
test.each<[string, Record<string, string>]>([
  ['principal',   { child: office, stranger: office, former: 'birthdate clinic contact exit guidance health household', colleague: 'file' }],
  ['registrar',   { child: enrollment, stranger: enrollment, former: 'birthdate contact exit household', colleague: 'file' }],
  // The report cards of last year's class name the birthdate.
  ['adviser',     { child: everything, former: 'birthdate' }],
  ['teacher',     {}],
  ['headteacher', { child: 'contact', stranger: 'contact', former: 'contact' }],
  ['nurse',       { child: 'clinic contact health', stranger: 'clinic contact health', former: 'clinic contact health' }],
  ['guidance',    { child: 'absence contact', stranger: 'absence contact', former: 'contact' }],
  ['librarian',   {}],
  ['learner',     { child: family }],
  ['parent',      { child: family }],
  ['beadle',      {}],
  ['treasurer',   {}],
])('the %s learns what the role needs of whom, from all replies together', async (user, expected) => {
  // Equality works both ways: a mark too many fails, and so does one that the role should get.
  // People whom a row doesn't name must not appear at all, and the foreigner is in none of the
  // rows.
  expect(await marksFor(user)).toEqual(expected);
});

test('a new field is closed until somebody says who may read it', async () => {
  // Kept before the spy takes its place; calling `db.all` from within the mock would call the mock
  // again without end.
  const read = db.all.bind(db);
  const withNewField = vi.spyOn(db, 'all').mockImplementation((sql, values) => {
    // Recognizes the queries for people by their text, the table followed by the alias `r`. Only
    // their rows get the extra field, as if the table had one more column.
    const isOfPeople = /FROM (learners|teachers) r\b/.test(sql);
    return read<object>(sql, values).map((row) =>
      isOfPeople ? { ...row, new_field: 'new' } : row,
    ) as never[];
  });
  const readers: Record<string, string[]> = {};
  for (const path of ['/tavrel/students', `/tavrel/teachers/${colleague}`]) {
    readers[path] = [];
    for (const user of ['principal', 'adviser', 'teacher', 'librarian']) {
      const { data } = await (await school.signIn(user))('GET', path);
      // Makes sure that the reply tells of people at all. A refusal or an empty list would lack
      // the new field too and prove nothing.
      expect(JSON.stringify(data)).toContain('lastname');
      if (JSON.stringify(data).includes('new_field')) readers[path].push(user);
    }
  }
  // The spy sits on the shared database, so it is taken off again before the results are compared.
  withNewField.mockRestore();
  // Whoever keeps the staff's records has the whole of them.
  expect(Object.values(readers)).toEqual([[], ['principal']]);
});
