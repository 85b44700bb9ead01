/*
 * Checks when an approval joins a submitted relative to a parent who is on record with another
 * child, when it makes a new record, and what taking it back undoes. The learner submits and the
 * adviser reads and decides through the real routes, while the other family is written straight
 * into the database. Each test starts with a new school and a learner without family links, so
 * whatever is on record afterwards came from the test's own steps.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { FamilyProfileRequest } from '../../src/home/notifications/records.ts';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let learner: Send;
let adviser: Send;
let own: { id: number; lrn: string };
beforeEach(async () => {
  school = openTestSchool();
  learner = await school.signIn('learner');
  adviser = await school.signIn('adviser');
  own = one(
    "SELECT l.id, l.lrn FROM learners l JOIN users u ON u.student_id = l.id WHERE u.username = 'learner'",
  );
  // As if newly enrolled.
  db().run('DELETE FROM family_links WHERE learner_id = ?', [own.id]);
});
afterEach(() => school.server.close());

/**
 * A function, because beforeEach replaces the school and a stored database would belong to a
 * closed one.
 */
const db = () => school.server.db;
// biome-ignore lint/suspicious/noExplicitAny: a test reads whatever the row holds
const one = (sql: string, values: (string | number)[] = []) => db().get<any>(sql, values);

type Person = Record<string, string>;
/**
 * Hands back the reply unchecked, so that a test can also expect a refusal. Wrap it in dataOf
 * where it has to succeed.
 */
const submit = (...members: Person[]) => learner('POST', `/family-profile/students/${own.id}`, { members });

/** The submission that waits, as the adviser reads it. */
async function waiting(): Promise<FamilyProfileRequest & { path: string }> {
  // Takes the newest submission whatever its status, so call this after submitting and before
  // another is sent.
  const { id } = one('SELECT MAX(id) AS id FROM family_requests');
  const path = `/family-profile/requests/${id}`;
  return { ...(await dataOf(adviser('GET', path))), path };
}

/**
 * One key for each submission: sending an approval again with it counts as the same press.
 */
const pressed = (path: string) => ({ 'Idempotency-Key': path });

/**
 * Reads before it approves, as the page does, and sends the version it was shown. The path it
 * returns serves to take the approval back later.
 */
async function approve(...members: Person[]) {
  await dataOf(submit(...members));
  const { path, version } = await waiting();
  await dataOf(adviser('POST', `${path}/review`, { decision: 'approved', version }, pressed(path)));
  return path;
}

/**
 * Sorted by link, hence in the order in which people were put on record. The tests compare by
 * position.
 */
const onRecord = () =>
  db().all<{ id: number; name: string; relationship: string; contact_number: string | null }>(
    `SELECT p.id, p.firstname || ' ' || p.lastname AS name, f.relationship, p.contact_number
     FROM family_links f JOIN parents p ON p.id = f.parent_id WHERE f.learner_id = ? ORDER BY f.id`,
    [own.id],
  );

/** Parents of another learner of the school. */
function family(...parents: Person[]) {
  const child = one(
    'SELECT id, spoken_name AS name FROM learners WHERE school_id = 1 AND id <> ? ORDER BY id DESC LIMIT 1',
    [own.id],
  );
  // The borrowed learner may have parents already, and those would count as family beside the ones
  // given here.
  db().run('DELETE FROM family_links WHERE learner_id = ?', [child.id]);
  // The relationship belongs to the link and not to the parent, so it is taken out of the details
  // before they fill the defaults.
  const ids = parents.map(({ relationship = '', ...details }) => {
    const { id } = db().run(
      `INSERT INTO parents (school_id, firstname, middlename, lastname, contact_number, occupation)
       VALUES (1, :firstname, :middlename, :lastname, :contact_number, :occupation)`,
      { firstname: '', middlename: null, lastname: '', contact_number: null, occupation: null, ...details },
    );
    db().run('INSERT INTO family_links (parent_id, learner_id, relationship) VALUES (?, ?, ?)', [
      id,
      child.id,
      relationship,
    ]);
    return id;
  });
  return { child: child.name as string, ids };
}

const luz = { relationship: 'mother', firstname: 'Luz', lastname: 'Cruz' };
const jose = { relationship: 'father', firstname: 'Jose', lastname: 'Cruz' };

it('takes those off the record whom an approval has put there, and nobody else', async () => {
  const mother = await approve(luz);
  const guardian = await approve({
    ...luz,
    relationship: 'guardian',
    firstname: 'Pia',
    guardian_relationship: 'Aunt',
  });
  const review = (path: string, body: object) =>
    adviser('POST', `${path}/review`, { note: 'Who is she?', ...body });
  // From a page that still shows it as waiting.
  expect((await review(guardian, { decision: 'rejected' })).status).toBe(409);
  expect(onRecord()).toHaveLength(2);
  const takeBack = { decision: 'rejected', takes_back: true };
  expect((await review(guardian, takeBack)).status).toBe(200);
  expect(onRecord()).toMatchObject([{ name: 'Luz Cruz' }]);
  // The first take-back left the status at rejected, so there is no approval to take back any
  // more.
  expect((await review(guardian, takeBack)).status).toBe(409);
  // The reply to the approval was lost.
  const late = await adviser('POST', `${guardian}/review`, { decision: 'approved' }, pressed(guardian));
  // It carries the key of the approval that succeeded, yet must not be answered with that success,
  // since the approval no longer stands.
  expect(late.status).toBe(409);
  expect((await dataOf(learner('GET', `/family-profile/students/${own.id}`))).relationships).toEqual([
    'mother',
  ]);

  // From before approvals kept whom they were about.
  db().run('UPDATE family_requests SET put_on_record = NULL');
  // Without the stored list, she has to be found by the name that was submitted. Under another
  // surname she isn't, and the take-back is refused until the name is restored.
  db().run("UPDATE parents SET lastname = 'Reyes' WHERE id = ?", [onRecord()[0]?.id ?? 0]);
  expect((await review(mother, takeBack)).status).toBe(409);
  db().run("UPDATE parents SET lastname = 'Cruz' WHERE id = ?", [onRecord()[0]?.id ?? 0]);
  expect((await review(mother, takeBack)).status).toBe(200);
  expect(onRecord()).toEqual([]);
});

// Each row gives the parents of another child, the people submitted, and for each of these whether
// they are joined. A couple with full names is joined because each one's namesake shares a child
// with the other's. With a middle name missing from one of them, that isn't enough. In the last
// row Luz is found by her number, but Jose is submitted as guardian and is the other child's
// father, so their common child doesn't count for him.
it.each<[string, Person[], Person[], boolean[]]>([
  [
    'the number',
    [{ ...luz, contact_number: '0917 555 0199' }],
    [{ ...luz, contact_number: '+639175550199' }],
    [true],
  ],
  [
    'the number, with “Ma.” for Maria',
    [{ ...luz, firstname: 'Maria Teresa', contact_number: '0917 555 0199' }],
    [{ ...luz, firstname: 'Ma. Teresa', contact_number: '0917 555 0199' }],
    [true],
  ],
  [
    'a made-up number',
    [{ ...luz, contact_number: '09123456789' }],
    [{ ...luz, contact_number: '09123456789' }],
    [false],
  ],
  ['the name alone', [{ ...luz, middlename: 'Reyes' }], [{ ...luz, middlename: 'Reyes' }], [false]],
  [
    'the number, but another middle name',
    [{ ...luz, middlename: 'Reyes', contact_number: '0917 555 0199' }],
    [{ ...luz, middlename: 'Santos', contact_number: '0917 555 0199' }],
    [false],
  ],
  [
    'the full names of a couple',
    [
      { ...luz, middlename: 'Reyes' },
      { ...jose, middlename: 'Santos' },
    ],
    [
      { ...luz, middlename: 'Reyes' },
      { ...jose, middlename: 'Santos' },
    ],
    [true, true],
  ],
  [
    'the full name of one of a couple',
    [{ ...luz, middlename: 'Reyes' }, jose],
    [{ ...luz, middlename: 'Reyes' }, jose],
    [false, false],
  ],
  [
    'the full name beside the other parent’s number',
    [
      { ...luz, middlename: 'Reyes' },
      { ...jose, contact_number: '0917 555 0199' },
    ],
    [
      { ...luz, middlename: 'Reyes' },
      { ...jose, contact_number: '0917 555 0199' },
    ],
    [true, true],
  ],
  [
    'a child in common with who has the same number',
    [luz, { ...jose, contact_number: '0917 555 0199' }],
    [luz, { ...jose, contact_number: '0917 555 0199' }],
    [true, true],
  ],
  [
    'such a child, but as another relative',
    [jose, { ...luz, contact_number: '0917 555 0199' }],
    [
      { ...luz, contact_number: '0917 555 0199' },
      { ...jose, relationship: 'guardian', guardian_relationship: 'Grandfather' },
    ],
    [true, false],
  ],
])('joins a parent on record by %s, or doesn’t', async (_, known, named, joined) => {
  const { child, ids } = family(...known);
  await dataOf(submit(...named));
  const { members, path } = await waiting();
  // The adviser sees the other child's name where a match was found, and no parent_of at all where
  // none was.
  expect(members.map(({ parent_of }) => parent_of)).toEqual(joined.map((is) => (is ? [child] : undefined)));
  await dataOf(adviser('POST', `${path}/review`, { decision: 'approved' }));
  // Somebody who wasn't joined has a new record, whose id is not among those of the other family.
  expect(onRecord().map(({ id }) => ids.includes(id))).toEqual(joined);
});

it('fills what a joined record lacks, and says where somebody may be on record twice', async () => {
  const { ids } = family({ ...luz, contact_number: '0917 555 0199' });
  await dataOf(submit(luz));
  const alone = await waiting();
  // Her name matches but she gave no number, so the adviser gets a hint and no join.
  expect(alone.members).toMatchObject([{ has_namesake: true }]);
  await dataOf(adviser('POST', `${alone.path}/review`, { decision: 'rejected', note: 'Her number?' }));

  // The same number without spaces now matches, and the occupation is something her record lacks.
  await dataOf(submit({ ...luz, contact_number: '09175550199', occupation: 'Baker' }));
  const { path, version } = await waiting();
  // Another record of hers has gone meanwhile.
  db().run('UPDATE parents SET is_active = 0 WHERE id = ?', ids);
  const approval = { decision: 'approved', version };
  // With her record inactive there is no match, so the version worked out now differs from the one
  // that was read. Once she is active again the same body goes through.
  expect((await adviser('POST', `${path}/review`, approval)).status).toBe(409);
  db().run('UPDATE parents SET is_active = 1 WHERE id = ?', ids);
  await dataOf(adviser('POST', `${path}/review`, approval));
  // The number keeps the spelling it had on record. An approval fills the empty occupation and
  // overwrites nothing here.
  expect(one('SELECT id, contact_number, occupation FROM parents WHERE id = ?', ids)).toEqual({
    id: ids[0],
    contact_number: '0917 555 0199',
    occupation: 'Baker',
  });
  expect(onRecord()).toMatchObject([{ id: ids[0] }]);

  const takeBack = { decision: 'rejected', takes_back: true, note: 'That is your grandmother.' };
  await dataOf(adviser('POST', `${path}/review`, takeBack));
  // Taking back empties the occupation that this approval filled. The number was there before and
  // stays, as does the record, which still belongs to the other child's family.
  expect(one('SELECT contact_number, occupation FROM parents WHERE id = ?', ids)).toEqual({
    contact_number: '0917 555 0199',
    occupation: null,
  });
});

it('keeps a grandfather apart from the father, and asks for a mother once', async () => {
  const guardian = { ...jose, relationship: 'guardian', guardian_relationship: 'Grandfather' };
  const number = { contact_number: '0917 555 0199' };
  // Same name and same number, but a grandfather is taken for another man than the father, so they
  // are neither refused as one person nor joined.
  await approve({ ...guardian, ...number }, { ...jose, ...number });
  expect(onRecord()).toHaveLength(2);

  // Neither Luz has a middle name, so nothing tells this guardian from the mother.
  const again = { ...luz, ...number, relationship: 'guardian', guardian_relationship: 'Mother' };
  const refused = await submit(luz, again);
  expect([refused.status, refused.message]).toEqual([
    422,
    'Luz Cruz is named as mother already. Leave the guardian out, and enter her number with the mother. If she is on record, tell your adviser the number.',
  ]);
  await approve(luz);
  // This time the mother isn't in the submission. She is found on the learner's record instead.
  expect((await submit(again)).status).toBe(422);
  // A full middle name that the mother's record lacks makes this another person: two named Jose
  // and two named Luz are on record now.
  await approve({ ...again, middlename: 'Santos', guardian_relationship: 'Aunt' });
  expect(onRecord()).toHaveLength(4);
  // Sent before that was refused.
  await dataOf(submit({ ...again, firstname: 'Pia' }));
  // As Pia the guardian passes the check on sending. Changing the stored text afterwards leaves a
  // pending submission that names the mother twice, which the approval has to catch itself.
  db().run("UPDATE family_requests SET members = replace(members, 'Pia', 'Luz') WHERE status = 'pending'");
  const { path } = await waiting();
  expect((await adviser('POST', `${path}/review`, { decision: 'approved' })).status).toBe(422);
});

it('opens the account that was made for a mother before she was on record, and closes it with her', async () => {
  const principal = await school.signIn('principal');
  // Nothing else in the account's details points to the learner.
  const username = `M${own.lrn}`;
  const secret = { password: 'Unang-salita-2026', password_confirmation: 'Unang-salita-2026' };
  const account = {
    ...luz,
    username,
    role: 'parent',
    roles: ['parent'],
    school_id: 1,
    is_active: true,
    ...secret,
  };
  const { text } = await dataOf(principal('POST', '/tavrel/accounts', account));
  expect(text).toContain('No mother is on record for ');
  // The record that the account opens, or null while it opens none.
  const opened = () => one('SELECT parent_id AS id FROM users WHERE username = ?', [username]).id;

  // By mistake, she is taken for the mother of somebody else.
  const number = { contact_number: '0917 555 0199' };
  const { ids } = family({ ...luz, ...number });
  const path = await approve({ ...luz, ...number });
  // The number joined her to the other child's mother, so the account opens that record for now.
  expect(opened()).toBe(ids[0]);
  const takeBack = { decision: 'rejected', takes_back: true, note: 'That is her neighbour’s number.' };
  await dataOf(adviser('POST', `${path}/review`, takeBack));
  // The record itself remains with the other family, so the account has to be detached from it.
  expect(opened()).toBe(null);
  // Sent without the number this time: the name alone doesn't join her, so she gets a record of
  // her own, and the account opens that one.
  await approve(luz);
  expect(opened()).toBe(onRecord()[0]?.id);
  expect(ids).not.toContain(opened());
});
