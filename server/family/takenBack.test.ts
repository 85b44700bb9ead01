/*
 * Tests what approving a family submission and taking the approval back does to parents' accounts,
 * going through the server's routes and looking into the database where needed. Each test starts
 * from a fresh school with an adviser, a principal and two learners without family links. approve
 * returns the path that takeBack needs; addAccount makes an account that use then signs in to, and
 * childrenSeenBy shows what its owner can reach. The order of approvals, accounts and sign-ins is
 * what the tests vary, so moving a step changes the case.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { AccountRecord } from '../../src/home/accounts/records.ts';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let adviser: Send;
let principal: Send;
type Child = { id: number; lrn: string };
/**
 * Start values only, so that the type needs no undefined. beforeEach puts in real learners before
 * a test reads them.
 */
let [ana, ben]: [Child, Child] = [
  { id: 0, lrn: '' },
  { id: 0, lrn: '' },
];
// Picks the two learners with the highest ids in the adviser's own class, ana's being the higher.
// Their family links are deleted so that only the test's own approvals decide who belongs to them.
beforeEach(async () => {
  school = openTestSchool();
  adviser = await school.signIn('adviser');
  principal = await school.signIn('principal');
  [ana, ben] = db().all<Child>(
    `SELECT l.id, l.lrn FROM stays_now e JOIN learners l ON l.id = e.learner_id
     JOIN sections s ON s.id = e.section_id JOIN users u ON u.teacher_id = s.adviser_id
     WHERE u.username = 'adviser' AND s.school_year_id = 2 ORDER BY l.id DESC LIMIT 2`,
  ) as [Child, Child];
  // As if newly enrolled.
  db().run('DELETE FROM family_links WHERE learner_id IN (?, ?)', [ana.id, ben.id]);
});
afterEach(() => school.server.close());

/**
 * A function and not a constant, because school is another one in each test.
 */
const db = () => school.server.db;

type Person = Record<string, string | boolean>;
const luz = { relationship: 'mother', firstname: 'Luz', lastname: 'Cruz', contact_number: '0917 555 0199' };
const jose = { relationship: 'father', firstname: 'Jose', lastname: 'Cruz', contact_number: '0917 555 0177' };
const pedro = { relationship: 'father', firstname: 'Pedro', lastname: 'Ramos' };

/** Answers where the approval can be taken back. */
async function approve(child: Child, ...members: Person[]): Promise<string> {
  // The submission is approved at once by the same adviser. Its id is read as the highest in
  // family_requests, which holds as long as nothing else is submitted in between.
  await dataOf(adviser('POST', `/family-profile/students/${child.id}`, { members }));
  const { id } = db().get<{ id: number }>('SELECT MAX(id) AS id FROM family_requests') ?? {};
  await dataOf(adviser('POST', `/family-profile/requests/${id}/review`, { decision: 'approved' }));
  return `/family-profile/requests/${id}/review`;
}
/**
 * Goes to the same path as the approval; takes_back marks it as the undoing of one.
 */
const takeBack = (path: string) =>
  dataOf(adviser('POST', path, { decision: 'rejected', takes_back: true, note: 'Who is he?' }));

const first = 'Unang-salita-2026';
/**
 * Usernames matter here: the tests give a mother "M" and a father "F" followed by the learner's
 * LRN. With such a name an account can reach the learner without an email address.
 */
const addAccount = (username: string, { firstname, lastname }: Person, email: string | null = null) =>
  dataOf(
    principal('POST', '/tavrel/accounts', {
      ...{ username, firstname, lastname, email, role: 'parent', roles: ['parent'], school_id: 1 },
      ...{ is_active: true, password: first, password_confirmation: first },
    }),
  );

/** The first sign-in, and the requests that its owner sends from then on. */
async function use(identifier: string, password = 'Sariling-salita-2026'): Promise<Send> {
  // Signing in with the first password gives a challenge, which is traded for a token along with
  // the owner's new password. It works once for an account, and again only after its password is
  // reset to the first one.
  const { challenge } = await dataOf(school.send('POST', '/auth/login', { identifier, password: first }));
  const own = { challenge, accept_privacy: true, password, password_confirmation: password };
  return school.sendAs((await dataOf(school.send('POST', '/auth/first-login', own))).access_token);
}

/**
 * Answers the ids, or the status when the request fails, so one expectation covers both. The sort
 * compares ids as text, 10 before 9, which is why expected lists of two are sorted the same way
 * and not written out in order.
 */
async function childrenSeenBy(parent: Send): Promise<number[] | number> {
  const { status, data } = await parent('GET', '/family/children');
  return status === 200 ? data.children.map(({ id }: Child) => id).sort() : status;
}

// The mother is on both learners' records when the first approval is taken back, so she loses ana
// and keeps ben. The second round repeats this with another father, when her account is older than
// the approval.
it('leaves a mother her later child when the father beside her was a wrong one, each time', async () => {
  const together = await approve(ana, luz, jose);
  await addAccount(`M${ana.lrn}`, luz);
  const mother = await use(`M${ana.lrn}`);
  expect(await childrenSeenBy(mother)).toEqual([ana.id]);
  await approve(ben, luz);
  await takeBack(together);
  expect(await childrenSeenBy(mother)).toEqual([ben.id]);
  const again = await approve(ana, luz, { ...pedro, firstname: 'Tino' });
  expect(await childrenSeenBy(mother)).toEqual([ana.id, ben.id].sort());
  await takeBack(again);
  expect(await childrenSeenBy(mother)).toEqual([ben.id]);
});

// With no email the account finds ana by its username; with one it is called "luz" and finds her
// record by the address.
it.each([
  ['its name', null],
  ['its address', 'luz@example.com'],
])('closes an account that came to somebody’s record by %s and a wrong approval', async (_, email) => {
  // Luz is on ben's record before there is any account. The account reaches that record only
  // through the approval for ana, so isOwner is false, and taking it back must close ben to the
  // stranger as well.
  await approve(ben, luz);
  const username = email ? 'luz' : `M${ana.lrn}`;
  await addAccount(username, luz, email);
  const stranger = await use(username);
  const wrong = await approve(ana, email ? { ...luz, email } : luz);
  expect(await childrenSeenBy(stranger)).toEqual([ana.id, ben.id].sort());
  await takeBack(wrong);
  expect(await childrenSeenBy(stranger)).toBe(404);
});

// While joined to Luz's record the stranger changes its email and number. The second approval for
// ana names those same details, and they must not lead the account back to the record that ben's
// mother has: it sees ana alone.
it('joins nobody anew by what a stranger has entered on the record of another parent', async () => {
  await approve(ben, luz);
  await addAccount(`M${ana.lrn}`, luz);
  const stranger = await use(`M${ana.lrn}`);
  const wrong = await approve(ana, luz);
  const own = { email: 'other.luz@example.com', contact_number: '0918 222 4680' };
  await dataOf(stranger('PUT', '/tavrel/profile', own));
  await takeBack(wrong);
  await approve(ana, { ...luz, ...own });
  expect(await childrenSeenBy(stranger)).toEqual([ana.id]);
});

// Here the account belongs to Luz's record through ben before ana is approved, so it has to
// outlast the taking back.
it('leaves a mother the account from before an approval, also of a former release', async () => {
  const email = 'luz@example.com';
  await approve(ben, { ...luz, email });
  await addAccount('luz', luz, email);
  const mother = await use('luz');
  const path = await approve(ana, luz);
  // Renames the key in the stored JSON, so that takeOffRecord finds isOwner undefined, which must
  // not be treated like false.
  db().run(
    `UPDATE family_requests SET put_on_record = replace(put_on_record, '"isOwner":true', '"former":true')`,
  );
  await takeBack(path);
  expect(await childrenSeenBy(mother)).toEqual([ben.id]);
});

it('records the death of a parent who is on record with another child, until that is taken back', async () => {
  await approve(ben, luz);
  // Reads the flag by way of ben, though the death is reported for ana: both learners are linked
  // to one parents row.
  const isDeceased = () =>
    db().get<{ is: number }>(
      `SELECT p.is_deceased AS "is" FROM parents p JOIN family_links f ON f.parent_id = p.id WHERE f.learner_id = ?`,
      [ben.id],
    )?.is;
  const path = await approve(ana, { ...luz, is_deceased: true });
  expect(isDeceased()).toBe(1);
  await takeBack(path);
  expect(isDeceased()).toBe(0);
  // Now the record says deceased before the approval. recordDeath changes no row, died stays
  // false, and taking the approval back leaves the 1 in place.
  db().run('UPDATE parents SET is_deceased = 1');
  await takeBack(await approve(ana, { ...luz, is_deceased: true }));
  expect(isDeceased()).toBe(1);
});

/**
 * The PUT carries the whole account, so the present values are fetched first and sent back with
 * the new name. The username stays unless another is given. The account's id is returned beside
 * the response.
 */
async function rename(username: string, { firstname, lastname, username: next = username }: Person) {
  const { items } = await dataOf(principal('GET', `/tavrel/accounts?q=${username}&status=all`));
  const { id, email, middlename, suffix, role, roles, school_id, is_active, position } =
    items[0] as AccountRecord;
  const rights = { role, roles, school_id, is_active, position, grade_level_ids: [], section_ids: [] };
  const body = { username: next, email, middlename, suffix, ...rights, firstname, lastname };
  return { id, ...(await principal('PUT', `/tavrel/accounts/${id}`, body)) };
}

// The account was the wrong father's and is renamed for the right one, either before pedro is
// approved or after it.
it.each(['before', 'after'])(
  'shuts out a wrong father whose account gets the right one’s name %s the approval',
  async (when) => {
    const path = await approve(ana, jose);
    const username = `F${ana.lrn}`;
    await addAccount(username, jose, 'jose@example.com');
    const wrong = await use(username);
    expect(await childrenSeenBy(wrong)).toEqual([ana.id]);
    await takeBack(path);
    if (when === 'after') await approve(ana, pedro);
    const { id, data: opened } = await rename(username, pedro);
    // opens is true only if pedro is on ana's record by the time of the renaming. The request for
    // a new password comes in both cases.
    expect(opened).toEqual({ opens: when === 'after', text: expect.stringContaining('Set a new password') });
    if (when === 'before') await approve(ana, pedro);

    // The old session has ended, not merely lost the child: 401 here, where an account without
    // children gets 404. The password he chose is refused too.
    expect(await childrenSeenBy(wrong)).toBe(401);
    const signIn = (password: string) =>
      school.send('POST', '/auth/login', { identifier: username, password });
    expect((await signIn('Sariling-salita-2026')).status).toBe(422);
    const reset = { password: first, password_confirmation: first };
    const { message } = await principal('POST', `/tavrel/accounts/${id}/reset-password`, reset);
    // The wrong father's address must not turn up in the answer to the reset.
    expect(message).not.toContain('jose@example.com');
    // The reset brought back the first password, so the right father can go through a first
    // sign-in of his own.
    const right = await use(username, 'Ibang-salita-2026');
    expect(await childrenSeenBy(right)).toEqual([ana.id]);
    // The name is only corrected.
    expect((await rename(username, { ...pedro, lastname: 'Ramos-Tan' })).data).toBe(null);
    expect(await childrenSeenBy(right)).toEqual([ana.id]);
  },
);

// The counterpart of the case before: the address on the account is also on her record, so it
// stays. She is signed out all the same and needs a new password.
it('leaves a mother whose name was misspelt the address that is on her record', async () => {
  const email = 'luz@example.com';
  await approve(ana, { ...luz, email });
  await addAccount(`M${ana.lrn}`, { ...luz, firstname: 'Lus' }, email);
  const mother = await use(`M${ana.lrn}`);
  const { data } = await rename(`M${ana.lrn}`, luz);
  // The pattern allows one sentence after "Set a new password:" and nothing behind it, so a
  // further remark would fail the test.
  expect(data.text).toMatch(/^It opens the records .* Set a new password: [^.]*\.$/);
  expect(await childrenSeenBy(mother)).toBe(401);
  expect(db().get('SELECT email FROM users WHERE username = ?', [`M${ana.lrn}`])).toEqual({ email });
});

// The renaming succeeds and data is null, as it is for a name that is only corrected.
it('asks for no new password of a learner who has none yet', async () => {
  db().run("UPDATE users SET password_hash = '' WHERE username = 'learner'");
  const { status, data } = await rename('learner', { firstname: 'Ana', lastname: 'Cruz' });
  expect([status, data]).toEqual([200, null]);
});

// He changes the name in his own profile and not through the principal. The session goes on, so
// the answer is 404 and not 401, but pedro's approval doesn't give him ana.
it('opens no child to a wrong father who takes the right one’s name himself', async () => {
  const path = await approve(ana, jose);
  await addAccount(`F${ana.lrn}`, jose);
  const wrong = await use(`F${ana.lrn}`);
  const { firstname, lastname } = pedro;
  await dataOf(wrong('PUT', '/tavrel/profile', { firstname, lastname }));
  await takeBack(path);
  await approve(ana, pedro);
  expect(await childrenSeenBy(wrong)).toBe(404);
});

// Jose is rightly ben's father, so his account can't be handed to pedro by renaming it.
it('leaves a wrong father with a child of his own the account, and the right one gets another', async () => {
  const path = await approve(ana, jose);
  await addAccount(`F${ana.lrn}`, jose);
  const wrong = await use(`F${ana.lrn}`);
  await approve(ben, jose);
  await takeBack(path);
  await approve(ana, pedro);
  const { errors } = await rename(`F${ana.lrn}`, pedro);
  expect(errors?.username).toEqual([expect.stringContaining('Somebody else gets a new account.')]);
  // Moving jose to the username with ben's LRN frees the one with ana's for pedro's new account.
  // His session from before still works, as the last line shows.
  await rename(`F${ana.lrn}`, { ...jose, username: `F${ben.lrn}` });
  await addAccount(`F${ana.lrn}`, pedro);
  expect(await childrenSeenBy(await use(`F${ana.lrn}`))).toEqual([ana.id]);
  expect(await childrenSeenBy(wrong)).toEqual([ben.id]);
});

// Both learners are marked absent on one day. Jose, on both records, has two notices, and Luz has
// one for ana. Taking an approval back hides ana's notice from that parent only, so jose is left
// with ben's.
it('shows a wrong father no notice of the child any more, and the mother hers, also once her name is corrected', async () => {
  const ofFather = await approve(ana, jose);
  const ofMother = await approve(ana, luz);
  await approve(ben, jose);
  await addAccount(`F${ana.lrn}`, jose);
  await addAccount(`M${ana.lrn}`, luz);
  const [wrong, mother] = [await use(`F${ana.lrn}`), await use(`M${ana.lrn}`)];
  const section = db().get('SELECT section_id FROM stays_now WHERE learner_id = ?', [ana.id]);
  const absent = { ...section, date: '2026-10-05', pattern: 'absent', student_ids: [ana.id, ben.id] };
  await dataOf(adviser('PUT', '/tavrel/attendance/day-pattern', absent));
  // Checks that the list and the count agree, so a notice can't be hidden in one and still be
  // counted in the other.
  const unread = async (parent: Send) => {
    const { unread_count, items } = await dataOf(parent('GET', '/notifications?status=unread'));
    expect(items).toHaveLength(unread_count);
    return unread_count;
  };
  expect([await unread(wrong), await unread(mother)]).toEqual([2, 1]);
  await takeBack(ofFather);
  expect([await unread(wrong), await unread(mother)]).toEqual([1, 1]);
  await takeBack(ofMother);
  expect(await unread(mother)).toBe(0);
  // She can't have read what she wasn't shown.
  await dataOf(mother('POST', '/notifications/read-all'));
  // Luz is approved for ana again after marking everything read while the notice was hidden. It
  // comes back unread, so read-all must have passed over it.
  await approve(ana, luz);
  expect(await unread(mother)).toBe(1);
});
