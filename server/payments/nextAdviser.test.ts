/*
 * Checks whose bell holds a waiting receipt or payment notice after a class gets another adviser
 * or a learner changes class. Before each test a new school is opened, the registrar signs in, and
 * the ids of the learner, the present class and the next class are read. The tests then act
 * through requests as signed-in users and read the outcome from `notifications` by title. Some
 * steps write to the database directly to set up a state.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { portrait } from '../seed/portrait.ts';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let registrar: Send;
let present: number;
let next: number;
let child: number;

/**
 * The query has to name its column `id`. No row gives 0 instead of an error, so a misspelt name
 * shows up only later, as an id that matches nothing.
 */
const idOf = (sql: string) => school.server.db.get<{ id: number }>(sql)?.id ?? 0;

beforeEach(async () => {
  school = openTestSchool();
  registrar = await school.signIn('registrar');
  child = idOf("SELECT student_id AS id FROM users WHERE username = 'learner'");
  // Needs `child` first. It is read once, so after a move it still means the class that the
  // learner came from.
  present = idOf(`SELECT section_id AS id FROM stays_now WHERE learner_id = ${child}`);
  next = idOf("SELECT id FROM sections WHERE school_year_id = 2 AND section_name = 'Rosal'");
});
afterEach(() => school.server.close());

/**
 * Takes a username but sends that user's `teacher_id`, since a section refers to its adviser by
 * teacher and not by account.
 */
const nameAdviser = (section: number, username: string) =>
  dataOf(
    registrar('PUT', `/tavrel/sections/${section}`, {
      adviser_id: idOf(`SELECT teacher_id AS id FROM users WHERE username = '${username}'`),
    }),
  );

/**
 * Sends a receipt of one line as the parent, so the total of 20 equals that line. With `payments`
 * emptied first, nothing counts as paid before it.
 */
async function sendReceipt() {
  const { db } = school.server;
  db.run('DELETE FROM payments');
  const category = idOf("SELECT id FROM payment_categories WHERE title = 'School ID and lanyard'");
  const form = new FormData();
  const fields = {
    'lines[0][payment_category_id]': category,
    'lines[0][student_id]': child,
    'lines[0][amount]': 20,
    total_amount: 20,
    external_receipt_number: 'A-17',
    payment_date: '2026-10-05',
    payment_method: 'gcash',
  };
  for (const [name, value] of Object.entries(fields)) form.append(name, String(value));
  form.append('receipt_image', new File([portrait([0, 0, 0])], 'a.jpg', { type: 'image/jpeg' }));
  await dataOf((await school.signIn('parent'))('POST', '/payments/submissions', form));
}

/**
 * Counts read notices too and lists a user once per notice, so a second notice to the same person
 * shows as a repeated name.
 */
const everAsked = (title: string) =>
  school.server.db
    .all<{ username: string }>(
      `SELECT u.username FROM notifications n JOIN users u ON u.id = n.user_id WHERE n.title = ? ORDER BY u.username`,
      [title],
    )
    .map(({ username }) => username);

/**
 * Unread notices only: a user who has read theirs is missing here though the row still exists.
 */
const asked = (title: string) =>
  school.server.db
    .all<{ username: string }>(
      `SELECT u.username FROM notifications n JOIN users u ON u.id = n.user_id
       WHERE n.title = ? AND n.read_at IS NULL`,
      [title],
    )
    .map(({ username }) => username);

it.each<[string, () => Promise<unknown>]>([
  ['the class gets another adviser', () => nameAdviser(present, 'newteacher')],
  [
    'the learner changes class',
    async () => {
      // The next class needs its adviser before the move, since reviewers are looked up when the
      // receipt is passed on.
      await nameAdviser(next, 'newteacher');
      await dataOf(registrar('PUT', `/tavrel/students/${child}`, { section_id: next }));
    },
  ],
])('asks the next adviser to review a receipt when %s', async (_, change) => {
  await sendReceipt();
  expect(asked('Receipt to review')).toEqual(['adviser']);
  await change();
  // The former adviser's notice is deleted, not just marked as read, because `passOn` drops older
  // rows of users who weren't told again.
  expect(asked('Receipt to review')).toEqual(['newteacher']);
});

it.each(['before', 'after'])(
  'tells the next adviser, too, of a receipt sent %s a move is entered ahead',
  async (when) => {
    await nameAdviser(next, 'newteacher');
    if (when === 'before') await sendReceipt();
    // `tellNextReceiver` looks only at enrolments that start after today. It adds a notice and
    // removes none, so the present adviser keeps theirs.
    await dataOf(
      registrar('PUT', `/tavrel/students/${child}`, { section_id: next, enrollment_date: '2026-10-12' }),
    );
    if (when === 'after') await sendReceipt();
    expect(asked('Receipt to review')).toEqual(['adviser', 'newteacher']);
  },
);

it('leaves a receipt to the office whose learner was taken off the class list before the first class', async () => {
  await sendReceipt();
  const { db } = school.server;
  const [{ id, category }] = db.all<{ id: number; category: number }>(
    'SELECT claim_id AS id, category_id AS category FROM payment_claim_lines',
  ) as [{ id: number; category: number }];
  // Leaves the learner without attendance or scores in the class before the removal is asked for.
  for (const table of ['attendance_marks', 'grade_scores'])
    db.run(`DELETE FROM ${table} WHERE learner_id = ?`, [child]);
  db.run("UPDATE enrollments SET enrolled_on = '2026-10-05' WHERE learner_id = ? AND school_year_id = 2", [
    child,
  ]);
  await dataOf(registrar('DELETE', `/tavrel/sections/${present}/learners/${child}`));
  // Without a class the receipt's sections are `[null]`, which match no adviser, so the notice
  // falls to the office.
  expect(asked('Receipt to review')).toContain('principal');
  expect(asked('Receipt to review')).not.toContain('adviser');
  const office = await school.signIn('principal');
  // A notice isn't archived before its receipts are seen to.
  expect((await office('DELETE', `/payments/${category}`)).status).toBe(422);
  const decide = (decision: string) => office('POST', `/payments/submissions/${id}/review`, { decision });
  // The refused approval leaves the receipt pending, so it can still be rejected next.
  expect((await decide('approve')).message).toContain('On no class list now');
  expect((await dataOf(decide('reject'))).status).toBe('rejected');
  const told = db.get<{ body: string }>(
    "SELECT n.body FROM notifications n JOIN users u ON u.id = n.user_id WHERE u.username = 'parent' ORDER BY n.id DESC",
  );
  expect(told?.body).toContain('On no class list now');
  // The same request got 422 while the receipt was waiting.
  await dataOf(office('DELETE', `/payments/${category}`));
});

it('asks the next adviser to approve what a colleague asks the class for', async () => {
  const teacher = await school.signIn('teacher');
  const subject_id = idOf("SELECT id FROM subjects WHERE name LIKE 'Science%' AND grade_level_id = 1");
  await dataOf(
    teacher('POST', '/payments', {
      ...{ title: 'Science kit', category_type: 'classroom_project', subject_id, amount: 50 },
      ...{ due_date: '2026-10-30', section_ids: [present] },
    }),
  );
  expect(asked('Payment notice to approve')).toEqual(['adviser']);
  await nameAdviser(present, 'newteacher');
  expect(asked('Payment notice to approve')).toEqual(['newteacher']);
});

it('asks nobody again for whom a change of class or adviser changes nothing', async () => {
  const { db } = school.server;
  // A collector may review as well, so two people are asked: one whose part changes below and one
  // whose part doesn't.
  db.run("INSERT INTO payment_collectors SELECT school_id, 2, id FROM users WHERE username = 'teacher'");
  await sendReceipt();
  db.run("UPDATE notifications SET read_at = created_at WHERE title = 'Receipt to review'");
  await nameAdviser(next, 'adviser');
  await dataOf(registrar('PUT', `/tavrel/students/${child}`, { section_id: next }));
  // Both have read their notice and are asked no second time: `passOn` deletes the new row where
  // an older one exists.
  expect(everAsked('Receipt to review')).toEqual(['adviser', 'teacher']);
  await nameAdviser(next, 'newteacher');
  expect(everAsked('Receipt to review')).toEqual(['newteacher', 'teacher']);
  await nameAdviser(next, 'adviser');
  // The adviser's old notice went when newteacher took over, so this one is new and unread. The
  // collector still has the one already read and isn't listed.
  expect(asked('Receipt to review')).toEqual(['adviser']);
});

it('asks the next adviser once to approve a package', async () => {
  const teacher = await school.signIn('teacher');
  const subject_id = idOf("SELECT id FROM subjects WHERE name LIKE 'Science%' AND grade_level_id = 1");
  await dataOf(
    teacher('POST', '/payments/packages', {
      ...{ package_title: 'Science fair', category_type: 'classroom_project', subject_id },
      ...{ due_date: '2026-10-30', section_ids: [present] },
      items: [
        { title: 'Board', amount: 50 },
        { title: 'Lights', amount: 20 },
      ],
    }),
  );
  await nameAdviser(present, 'newteacher');
  // A notice for each item would list newteacher twice.
  expect(everAsked('Payment notice to approve')).toEqual(['newteacher']);
});
