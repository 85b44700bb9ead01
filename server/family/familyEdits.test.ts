/*
 * Changes statuses, contacts and guardians through the server's routes and reads the family record
 * back to see what came of it. Every test opens a school of its own, since the edits would
 * otherwise carry over into the next. People are looked up by name in the seeded data; an aunt is
 * inserted where a test needs a guardian. Most checks follow one path: sign in, send the edit,
 * compare the status, then normalize the record as the client does.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { normalizeFamilyRecord } from '../../src/family/familyRecord.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

/**
 * A placeholder can't stand for a table name, so the type limits it to two. A person who isn't
 * found gives NaN, not an error.
 */
const idOf = (table: 'parents' | 'learners', firstname: string, lastname: string) =>
  Number(
    school.server.db.get<{ id: number }>(`SELECT id FROM ${table} WHERE firstname = ? AND lastname = ?`, [
      firstname,
      lastname,
    ])?.id,
  );
/** The learner is in the adviser's class, the sister is not. */
const family = () => ({
  mother: idOf('parents', 'Marites', 'Dela Cruz'),
  father: idOf('parents', 'Rogelio', 'Dela Cruz'),
  learner: idOf('learners', 'Juan Carlos', 'Dela Cruz'),
  sister: idOf('learners', 'Maria Angelica', 'Dela Cruz'),
});
const recordFor = async (send: Send, parent: number) =>
  normalizeFamilyRecord({ data: (await send('GET', `/family-links/parents/${parent}`)).data });

// own is the answer for the mother and the learner in the adviser's class, other for an unrelated
// parent, sister for the child outside that class. With last year in the query the adviser is
// refused even for the own class.
test.each([
  { user: 'registrar', query: '', own: 200, other: 200, sister: 200 },
  { user: 'adviser', query: '', own: 200, other: 403, sister: 403 },
  { user: 'adviser', query: '?school_year_id=1', own: 403, other: 403, sister: 403 },
  { user: 'teacher', query: '', own: 403, other: 403, sister: 403 },
  { user: 'nurse', query: '', own: 403, other: 403, sister: 403 },
  { user: 'parent', query: '', own: 403, other: 403, sister: 403 },
  { user: 'learner', query: '', own: 403, other: 403, sister: 403 },
])('$user $query: only the families in their care can be changed', async ({ user, query, ...expected }) => {
  const { db } = school.server;
  const { mother, learner, sister } = family();
  const stranger = idOf('parents', 'Maria Lourdes', 'Reyes');
  const aunt = db.run(
    "INSERT INTO parents (school_id, firstname, lastname) VALUES (1, 'Ana', 'Bautista')",
  ).id;
  // Linked to the learner, the aunt already belongs to the family. Otherwise a request could fail
  // because of her and not because of who sends it.
  db.run("INSERT INTO family_links (parent_id, learner_id, relationship) VALUES (?, ?, 'guardian')", [
    aunt,
    learner,
  ]);
  // The section of this year had the same adviser in the last one.
  db.run('UPDATE sections SET adviser_id = (SELECT teacher_id FROM users WHERE username = ?)', ['adviser']);
  // The update before gave the adviser every section of every year. This one takes back those of
  // year 2 except the learner's, so the adviser keeps one class now and all of last year's. That
  // makes the row with school_year_id=1 a real test: having advised a class then must not open its
  // families.
  db.run(
    `UPDATE sections SET adviser_id = NULL WHERE school_year_id = 2
       AND id NOT IN (SELECT section_id FROM enrollments WHERE learner_id = ?)`,
    [learner],
  );
  const send = await school.signIn(user);
  const guardian = { parent_id: aunt, guardian_relationship: 'aunt' };
  const status = async (method: string, path: string, body: Record<string, unknown>) =>
    (await send(method, `${path}${query}`, body)).status;

  // The status and the contacts have separate routes, and both must draw the same line.
  for (const [parent, answer] of [
    [mother, expected.own],
    [stranger, expected.other],
  ]) {
    expect(await status('PUT', `/family-links/parents/${parent}/status`, { status: 'widowed' })).toBe(answer);
    expect(await status('PUT', `/community/parents/${parent}`, { email: 'new@mail.example' })).toBe(answer);
  }
  // The same guardian is sent for both children, so only the child decides between the two
  // answers.
  expect(await status('POST', `/family-links/students/${learner}/guardian`, guardian)).toBe(expected.own);
  expect(await status('POST', `/family-links/students/${sister}/guardian`, guardian)).toBe(expected.sister);
  // The page offers what the server accepts.
  const { data } = await send('GET', `/family-links/parents/${mother}${query}`);
  // A user who gets no record is offered nothing that could be compared.
  if (!data) return;
  const { parents, children, permissions } = normalizeFamilyRecord({ data });
  expect(permissions.canUpdateFamilyStatus).toBe(expected.own === 200);
  expect(parents.every(({ canEdit }) => canEdit === (expected.own === 200))).toBe(true);
  // The flag is kept per child: for the adviser the learner can be edited and the sister in the
  // same family can't.
  const inCare = children.filter(({ canEdit }) => canEdit).map(({ id }) => id);
  expect(inCare.includes(learner)).toBe(expected.own === 200);
  expect(inCare.includes(sister)).toBe(expected.sister === 200);
});

test('a contact that the request leaves out stays, and null clears it', async () => {
  const { mother } = family();
  const send = await school.signIn('registrar');
  // Sends the fields, then returns the mother's contacts as a fresh read shows them, phone before
  // e-mail.
  const contactsAfter = async (body: Record<string, unknown>) => {
    expect((await send('PUT', `/community/parents/${mother}`, { school_year_id: 2, ...body })).status).toBe(
      200,
    );
    const { parents } = await recordFor(send, mother);
    return parents.find(({ id }) => id === mother)?.contacts.map(({ value }) => value);
  };
  // A request without any contact field gives the starting value, and shows that leaving both out
  // clears neither.
  const [phone] = (await contactsAfter({})) ?? [];
  expect(phone).toMatch(/^0900/);
  expect(await contactsAfter({ email: 'marites@mail.example' })).toEqual([phone, 'marites@mail.example']);
  // The refused address must not replace the stored one; the next check still finds the old
  // e-mail.
  expect(await send('PUT', `/community/parents/${mother}`, { email: 'nonsense' })).toMatchObject({
    status: 422,
    errors: { email: [expect.any(String)] },
  });
  // null removes the number, while the e-mail, left out here, stays.
  expect(await contactsAfter({ contact_number: null })).toEqual(['marites@mail.example']);
});

test('a status is the parent’s own, and stands between the two whom it concerns', async () => {
  const { mother, father } = family();
  const send = await school.signIn('registrar');
  // Sets the status of either parent but reads the mother's record each time. The result is the
  // parent's life status, the parent's family status, and the unions in that record.
  const after = async (parent: number, status: string, related_parent_id: number | null = null) => {
    const path = `/family-links/parents/${parent}/status`;
    expect((await send('PUT', path, { status, related_parent_id })).status).toBe(200);
    const { parents, unions } = await recordFor(send, mother);
    const profile = parents.find(({ id }) => id === parent)?.profile;
    return [profile?.status, profile?.familyStatus, unions.map((union) => union.status)];
  };
  expect(await after(mother, 'separated', father)).toEqual(['Living', 'separated', ['separated']]);
  // Death goes into the life status and leaves the family status null. The father names nobody
  // here, so the union from the mother's request stays.
  expect(await after(father, 'deceased')).toEqual(['Deceased', null, ['separated']]);
  // Taking the status back with the mother named makes him living again and removes the union
  // between them.
  expect(await after(father, 'none', mother)).toEqual(['Living', null, []]);
  await after(mother, 'annulled', father);
  // The mother's new status names no partner, so her earlier union with the father goes while the
  // status itself is kept.
  expect(await after(mother, 'separated')).toEqual(['Living', 'separated', []]);
  const stranger = idOf('parents', 'Maria Lourdes', 'Reyes');
  const refused = await send('PUT', `/family-links/parents/${mother}/status`, {
    status: 'widowed',
    related_parent_id: stranger,
  });
  // The related parent has to be of the same family. The refusal comes before anything is saved:
  // the status is still separated, not widowed.
  expect(refused.status).toBe(422);
  expect((await recordFor(send, mother)).parents[0]?.profile?.familyStatus).toBe('separated');
});

test('a guardian is an adult of the family who is neither mother nor father of the learner', async () => {
  const { db } = school.server;
  const { mother, learner, sister } = family();
  const send = await school.signIn('registrar');
  const aunt = db.run(
    "INSERT INTO parents (school_id, firstname, lastname) VALUES (1, 'Ana', 'Bautista')",
  ).id;
  // Returns the message of a refusal, or undefined when the server accepts the guardian.
  const name = async (parent_id: number, guardian_relationship = 'aunt') =>
    (await send('POST', `/family-links/students/${learner}/guardian`, { parent_id, guardian_relationship }))
      .message;
  expect(await name(mother)).toBe('A mother or father cannot be marked as guardian.');
  // The aunt has no link to this family yet, so the server asks to verify first. The link to the
  // sister below is what makes her acceptable.
  expect(await name(aunt)).toContain('verify');
  db.run("INSERT INTO family_links (parent_id, learner_id, relationship) VALUES (?, ?, 'guardian')", [
    aunt,
    sister,
  ]);
  expect(await name(aunt)).toBeUndefined();
  expect(await name(aunt, 'legal guardian')).toBeUndefined();
  const { children } = await recordFor(send, aunt);
  // The sister's link was inserted without further words, so its label is plain. For the learner
  // the second request replaced "aunt" and added no second entry.
  expect(children.map(({ id, relationship }) => [id, relationship.label])).toEqual([
    [sister, 'Guardian'],
    [learner, 'Guardian (legal guardian)'],
  ]);
});

test('a guardian who was marked at the wrong child is taken off there, and keeps the account and the sister', async () => {
  const { db } = school.server;
  const { mother, learner, sister } = family();
  const aunt = db.run(
    "INSERT INTO parents (school_id, firstname, lastname) VALUES (1, 'Ana', 'Bautista')",
  ).id;
  db.run("INSERT INTO family_links (parent_id, learner_id, relationship) VALUES (?, ?, 'guardian')", [
    aunt,
    sister,
  ]);
  // The treasurer's login becomes the aunt's, which lets the test see the children and
  // notifications as she does.
  db.run("UPDATE users SET parent_id = ? WHERE username = 'treasurer'", [aunt]);
  const asAunt = await school.signIn('treasurer');
  // sort() without a comparer orders numbers as text, 10 before 9. The expected lists are sorted
  // the same way, so they still match.
  const childrenOfAunt = async () =>
    (await asAunt('GET', '/family/children')).data.children.map(({ id }: { id: number }) => id).sort();
  const send = await school.signIn('registrar');
  const name = async (child: number, guardian_relationship: string, by = send) =>
    (
      await by('POST', `/family-links/students/${child}/guardian`, {
        parent_id: aunt,
        guardian_relationship,
      })
    ).status;
  // The children from whom the aunt can be taken off, as the mother's record offers it to the
  // registrar.
  const mayLeave = async () =>
    (await recordFor(send, mother)).parents.find(({ id }) => id === aunt)?.mayLeave?.sort();

  // The sister is her one child so far. Taking her off there would leave her without a family, so
  // it is neither offered nor accepted.
  expect(await mayLeave()).toEqual([]);
  expect(await name(sister, 'none')).toBe(422);
  expect(await name(learner, 'aunt')).toBe(200);
  // With two children either link may go, as the other one remains.
  expect(await mayLeave()).toEqual([learner, sister].sort());
  expect(await childrenOfAunt()).toEqual([learner, sister].sort());
  expect(await name(learner, 'none')).toBe(200);
  // A colleague had the form open, too.
  expect(await name(learner, 'none', await school.signIn('principal'))).toBe(200);
  expect(await childrenOfAunt()).toEqual([sister]);
  // The newest notification of the parent's account. The aunt has to find the same text at the top
  // of hers.
  const told = db.all<{ body: string }>(
    `SELECT body FROM notifications n JOIN users u ON u.id = n.user_id WHERE u.username = 'parent' ORDER BY n.id DESC LIMIT 1`,
  );
  expect(told[0]?.body).toMatch(/^Ana Bautista is no longer on record as a guardian of Juan Carlos/);
  const { items } = (await asAunt('GET', '/notifications')).data;
  expect(items[0]).toMatchObject({ message: told[0]?.body });
  // The same words count again, as they were taken back.
  expect(await name(learner, 'aunt')).toBe(200);
  expect(await childrenOfAunt()).toEqual([learner, sister].sort());
  // No page shows the family of a deactivated sister, and nobody could mark her aunt again.
  db.run('UPDATE learners SET is_active = 0 WHERE id = ?', [sister]);
  // Her link to the sister still exists but no longer counts, so the learner is the last child and
  // can't be taken off.
  expect(await mayLeave()).toEqual([]);
});

test('families and subject teachers don’t learn how a household lives', async () => {
  const { mother, father } = family();
  const office = await school.signIn('registrar');
  // Something has to be on record first, or the search for it in the replies would prove nothing.
  await office('PUT', `/family-links/parents/${mother}/status`, {
    status: 'separated',
    related_parent_id: father,
  });
  for (const user of ['parent', 'learner', 'teacher']) {
    const { status, data } = await (await school.signIn(user))('GET', `/family-links/parents/${mother}`);
    expect(status, user).toBe(200);
    // Searches the raw reply, as the normalizer might drop a field that had still been sent.
    expect(JSON.stringify(data), user).not.toMatch(/separated|Rizal Street|"occupation"/);
  }
});

test('who left the school stays in the family', async () => {
  const { db } = school.server;
  const { mother, learner, sister } = family();
  // The two children leave in different ways: the sister has no enrollment this year at all, the
  // learner has one with an exit.
  db.run('DELETE FROM enrollments WHERE learner_id = ? AND school_year_id = 2', [sister]);
  db.run(
    "UPDATE enrollments SET exit_type = ?, exit_date = '2026-10-05' WHERE learner_id = ? AND school_year_id = 2",
    ['transferred_out', learner],
  );
  const { children } = await recordFor(await school.signIn('registrar'), mother);
  // Keyed by id, each child can be matched without regard to the order or to other siblings.
  const standing = children.map(({ id, isActive, enrollmentStatus, schoolYear }) => ({
    [id]: [isActive, enrollmentStatus, schoolYear?.id],
  }));
  // Without an enrollment in year 2 the sister is shown with her last one, of year 1, and no
  // status. The learner stays in year 2 with the reason for leaving.
  expect(standing).toContainEqual({ [sister]: [false, null, 1] });
  expect(standing).toContainEqual({ [learner]: [false, 'Transferred out', 2] });
});
