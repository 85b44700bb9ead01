/*
 * Checks accounts that hold several roles: which roles must be used one at a time, which function
 * a request counts for, and what the server says when another function would be needed. giveRoles
 * changes an account through the accounts page, and inMode wraps a sender so that its requests
 * name a function; the bare sender names none. The tests then compare the answers of the same
 * account in different functions.
 */
import { afterEach, beforeEach, expect, it, test } from 'vitest';
import { dataOf, inMode, openTestSchool } from '../testSchool.ts';
import { notifyStaff } from './staffNotices.ts';
import { countApart } from './standing.ts';

// True means that the account has to act in one of the two functions at a time. False means that
// both count together and there is nothing to choose.
test.each([
  [['subject_teacher', 'librarian'], true],
  [['nurse', 'class_adviser'], true],
  [['registrar', 'parent'], true],
  [['glc', 'class_adviser'], true],
  [['principal', 'psds'], true],
  [['head_teacher', 'subject_teacher'], false],
  [['principal', 'class_adviser'], false],
  [['librarian', 'property_custodian'], false],
  [['class_adviser', 'subject_teacher'], false],
])('whether the roles %s count one at a time: %s', (roles, apart) => {
  expect(countApart(roles)).toBe(apart);
});

let school: ReturnType<typeof openTestSchool>;
// Each test gets a new school, because the tests change roles, advisers and attendance that the
// next one would otherwise inherit.
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

/**
 * A query that finds nothing gives 0, so a misspelt section name isn't reported here but travels
 * on as an id.
 */
const idOf = (sql: string) => school.server.db.get<{ id: number }>(sql)?.id ?? 0;

/** As the principal does on the accounts page. */
async function giveRoles(username: string, roles: string[]) {
  const principal = await school.signIn('principal');
  const { items } = (await principal('GET', `/tavrel/accounts?q=${username}`)).data;
  // The search may return other accounts too, so the exact username is picked out of the results.
  const account = items.find((one: { username: string }) => one.username === username);
  // The account goes back as it was read, with only the roles replaced. The first of them becomes
  // the main role.
  await dataOf(principal('PUT', `/tavrel/accounts/${account.id}`, { ...account, role: roles[0], roles }));
}

it('a teacher who is librarian too acts in one function at a time, first in that with classes', async () => {
  const teacher = await school.signIn('teacher');
  await giveRoles('teacher', ['librarian', 'teacher']);
  const { user } = await dataOf(teacher('GET', '/auth/session'));
  // Librarian was given first, yet the teaching function opens first, so the order of the roles
  // doesn't decide.
  expect(user.active_work_mode).toBe('subject_teacher');
  expect(user.work_modes.map(({ label }: { label: string }) => label)).toEqual([
    'Subject Teacher',
    'Librarian',
  ]);

  const notices = async () =>
    (await teacher('GET', '/notifications')).data.items.filter(({ message }: { message: string }) =>
      message.includes('Subject Teacher, Librarian'),
    );
  // Two readings find exactly one notice each: reading neither uses it up nor adds another.
  expect([await notices(), await notices()]).toEqual([[expect.anything()], [expect.anything()]]);

  const refusal = async (path: string) => (await inMode(teacher, 'librarian')('GET', path)).message;
  // The teaching function may open the certificates, so the refusal points to it. Enrollment is
  // open to neither function, and the refusal gives no such hint.
  expect(await refusal('/tavrel/certificates/lac')).toContain('Another of your functions');
  expect(await refusal('/tavrel/enrollment')).toContain('Your account may not');

  const section = idOf("SELECT id FROM sections WHERE section_name = 'Sampaguita' AND school_year_id = 2");
  const roster = (send: typeof teacher) =>
    dataOf(send('GET', `/tavrel/attendance/daily?section_id=${section}`));
  expect(await roster(inMode(teacher, 'librarian'))).toMatchObject({ taken_in_other_function: true });
  expect(await roster(teacher)).toMatchObject({ taken_in_other_function: false });

  // One request as librarian is enough for the next login to start in that function.
  await dataOf(inMode(teacher, 'librarian')('GET', '/auth/me'));
  const { data } = await school.send('POST', '/auth/login', {
    identifier: 'teacher',
    password: 'Paaralan-2026',
  });
  expect(data.user.active_work_mode).toBe('librarian');

  // The office is taken away again, and the devices still name a function.
  await giveRoles('teacher', ['teacher']);
  // With a single role left there is no function to choose. The name of the one that remains is
  // accepted and the mode reads null, while the one taken away is refused with a code of its own.
  expect((await inMode(teacher, 'subject_teacher')('GET', '/context')).data.active_work_mode).toBe(null);
  const refused = { status: 403, code: 'function_lost' };
  expect(await inMode(teacher, 'librarian')('GET', '/context')).toMatchObject(refused);
});

it('what names no function counts for the first one that may send it', async () => {
  const { db } = school.server;
  const section = idOf("SELECT id FROM sections WHERE section_name = 'Narra' AND school_year_id = 2");
  const coordinator = await school.signIn('headteacher');
  await giveRoles('headteacher', ['glc']);
  const own = idOf("SELECT teacher_id AS id FROM users WHERE username = 'headteacher'");
  // Gives the coordinator a class to advise, so the account now has two functions that count
  // apart.
  db.run('UPDATE sections SET adviser_id = ? WHERE id = ?', [own, section]);
  const daily = '/tavrel/attendance/daily';
  const asked = `${daily}?section_id=${section}&date=2026-10-05`;
  const { schedules, students } = await dataOf(coordinator('GET', asked));
  // A class that somebody else teaches, so the right to mark it can't come from teaching it.
  const colleagues = schedules.find(({ teacher_id }: { teacher_id: number }) => teacher_id !== own);
  const mark = {
    section_id: section,
    date: '2026-10-05',
    class_schedule_id: colleagues.class_schedule_id,
    records: [{ student_id: students[0].id, status: 'late' }],
  };
  // The same mark is refused when it names the coordinator's function and stored when it names
  // none: the server then goes on to the adviser's function, which may send it.
  expect((await inMode(coordinator, 'glc')('PUT', daily, mark)).status).toBe(422);
  expect((await coordinator('PUT', daily, mark)).data.stored).toBe(1);

  // A colleague has the class by now; the device still names the function of its adviser.
  db.run('UPDATE sections SET adviser_id = NULL WHERE id = ?', [section]);
  // Losing the class is milder than losing a role: the outdated name is passed over here, where a
  // lost office gives 403.
  expect((await inMode(coordinator, 'class_adviser')('GET', '/context')).status).toBe(200);
});

it('tells an adviser who is librarian too of nothing that takes both functions to see', async () => {
  const { db, clock } = school.server;
  await giveRoles('adviser', ['adviser', 'librarian']);
  const told = (title: string) =>
    db.all(`SELECT username FROM notifications JOIN users u ON u.id = user_id WHERE title = ?`, [title]);
  // The third argument is asked about a viewer, and whoever passes is told. The cast is there
  // because only db and now are handed over, not a whole call.
  const tell = (title: string, may: Parameters<typeof notifyStaff>[2]) =>
    notifyStaff({ db, now: clock.now() } as Parameters<typeof notifyStaff>[0], 1, may, {
      title,
      body: '',
      path: '',
    });
  const isAdviser = { username: 'adviser' };
  tell('of the class', ({ reach }) => reach.has('advisory'));
  expect(told('of the class')).toContainEqual(isAdviser);
  tell('of the library', ({ capabilities }) => capabilities.has('inventory.borrowing.release_return'));
  expect(told('of the library')).toContainEqual(isAdviser);
  // The account has the advisory as adviser and the whole school as librarian, but never both in
  // one function. Testing the functions merged would wrongly tell it.
  tell('of both', ({ reach }) => reach.has('advisory') && reach.has('school'));
  expect(told('of both')).toEqual([]);
});

it('tells a teacher in which function to read of the absence of an own child', async () => {
  // The adviser's account is linked to a parent as well, which gives it a child of its own with a
  // current stay in year 2.
  const child = school.server.db.get<{ id: number; section_id: number }>(
    `SELECT e.learner_id AS id, e.section_id FROM users u JOIN family_links f ON f.parent_id = u.parent_id
     JOIN stays_now e ON e.learner_id = f.learner_id AND e.school_year_id = 2 WHERE u.username = 'adviser'`,
  );
  const principal = await school.signIn('principal');
  const day = { section_id: child?.section_id, date: '2026-10-05' };
  const absence = { ...day, pattern: 'absent', student_ids: [child?.id] };
  await dataOf(principal('PUT', '/tavrel/attendance/day-pattern', absence));
  // The highest id belongs to the alert that the absence has just raised.
  const path = `/tavrel/attendance-alerts/${idOf('SELECT MAX(id) AS id FROM attendance_alerts')}`;
  const adviser = await school.signIn('adviser');
  const readAs = (mode: string) => inMode(adviser, mode)('GET', path);
  expect((await readAs('class_adviser')).message).toContain('Another of your functions');
  expect((await readAs('parent')).data.student_id).toBe(child?.id);
  // An account with no function that reaches the alert gets 404, without the hint that the adviser
  // gets.
  expect((await (await school.signIn('treasurer'))('GET', path)).status).toBe(404);
});
