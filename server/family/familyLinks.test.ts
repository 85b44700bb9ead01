/*
 * Checks over the HTTP routes what each kind of user sees of a family: the parent, the learner,
 * the office and a user without the permission. The first three tests share one school whose
 * father gets a fourth child by another mother, and later ones build on rows that earlier ones
 * add, so their order matters. The family tree cases open a school of their own, because they
 * delete links.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { PtaWorkspace } from '../../src/family/community/records.ts';
import { normalizeFamilyDirectory } from '../../src/family/familyDirectory.ts';
import { normalizeFamilyRecord } from '../../src/family/familyRecord.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

const school = openTestSchool();
const { db } = school.server;
const send: Record<string, Send> = {};
/** The parent of the demo has three children with the father. */
const own = Number(db.get<{ id: number }>("SELECT parent_id AS id FROM users WHERE username = 'parent'")?.id);
/** A learner with a mother alone, until the father of those three is found to be theirs too. */
const half = db.get<{ id: number; mother: number; name: string }>(
  `SELECT f.learner_id AS id, p.id AS mother, p.spoken_name AS name
   FROM family_links f JOIN parents p ON p.id = f.parent_id
   JOIN stays_now e ON e.learner_id = f.learner_id AND e.school_year_id = 2
   JOIN sections s ON s.id = e.section_id AND s.school_id = 1
   WHERE f.relationship = 'mother' GROUP BY p.id
   HAVING COUNT(*) = 1 AND (SELECT COUNT(*) FROM family_links o WHERE o.learner_id = f.learner_id) = 1`,
);

// The father is found as the other parent of learner 1, who is a child of the demo parent. After
// this he has four children: three with her and one with the mother in half.
beforeAll(async () => {
  db.run(
    `INSERT INTO family_links (parent_id, learner_id, relationship)
     SELECT parent_id, ?, 'father' FROM family_links WHERE learner_id = 1 AND parent_id <> ?`,
    [Number(half?.id), own],
  );
  for (const user of ['parent', 'learner', 'registrar', 'librarian']) send[user] = await school.signIn(user);
});
afterAll(() => school.server.close());

const get = async (user: string, path: string) => (send[user] as Send)('GET', `/family-links/parents${path}`);
/**
 * The normalizers of the client expect the answer two data levels deep, so the plain body is
 * wrapped again.
 */
const listOf = async (user: string, query = '') =>
  normalizeFamilyDirectory({ data: { data: (await get(user, query)).data } });

test('learners and parents find their own family alone, parents themselves first', async () => {
  const ofParent = await listOf('parent', '?per_page=50');
  // The father really has four children. The parent is shown three for him, so even the count
  // gives nothing away.
  expect(ofParent.parents.map(({ childrenCount }) => childrenCount)).toEqual([3, 3]);
  expect(ofParent.parents[0]?.id).toBe(own);
  expect((await listOf('learner')).parents).toHaveLength(2);
  // Without the permission the route itself refuses with 403, while a permitted user who asks for
  // a family out of reach gets 404 below.
  expect((await get('librarian', '')).status).toBe(403);
  const stranger = db.get<{ id: number }>(
    'SELECT id FROM parents WHERE id NOT IN (SELECT parent_id FROM family_links WHERE learner_id = 1)',
  );
  for (const user of ['parent', 'learner']) {
    expect((await get(user, `/${stranger?.id}`)).status, user).toBe(404);
  }
});

test('a parent learns nothing of the other one’s family elsewhere', async () => {
  // The parent's own entry comes first in the list, so the second one is the father.
  const [, father] = (await listOf('parent')).parents;
  const seenBy = async (user: string) =>
    normalizeFamilyRecord({ data: { data: (await get(user, `/${father?.id}`)).data } });
  const known = await seenBy('parent');
  expect(known.children.map(({ id }) => id)).not.toContain(half?.id);
  expect(known.parents.map(({ id }) => id)).not.toContain(half?.mother);
  expect(known.children[0]?.relationship.label).toBe('Father');
  // Nor on the chart of the parents' association, should he have an office there.
  db.run("UPDATE officers SET person_id = ? WHERE body = 'gpta' AND position = 'secretary'", [
    Number(father?.id),
  ]);
  // The chart gives the learners of an officer as one string joined by commas, which is split here
  // to count them.
  const learnersOnChart = async (user: string) => {
    const { officers } = (await (send[user] as Send)('GET', '/community/pta')).data as PtaWorkspace;
    return officers.find(({ position }) => position === 'secretary')?.learner?.split(', ');
  };
  expect(await learnersOnChart('registrar')).toHaveLength(4);
  expect(await learnersOnChart('parent')).toHaveLength(3);
  // A child of his knows its brothers and sisters.
  expect(await learnersOnChart('learner')).toHaveLength(4);
  // A guardian of one child makes no household of its own.
  db.run(
    `INSERT INTO family_links (parent_id, learner_id, relationship)
     SELECT MAX(id), 1, 'guardian' FROM parents WHERE school_id = 1`,
    [],
  );
  // Four children fall into two households: three with the demo parent and the father, one with
  // the father and the other mother. Learner 1 now has a guardian as well, but has a mother and
  // father on record, so no third household appears.
  const whole = await seenBy('registrar');
  expect(whole.children).toHaveLength(4);
  expect(whole.branches.map(({ studentIds }) => studentIds.length).sort()).toEqual([1, 3]);
});

test('the office searches by name, relationship and section', async () => {
  const all = await listOf('registrar');
  // The name is sent in capitals to show that the search ignores case.
  const found = await listOf('registrar', `?relationship=mother&q=${half?.name.toUpperCase()}`);
  expect(found.parents.map(({ id }) => id)).toContain(half?.mother);
  expect(all.pagination.total).toBeGreaterThan(found.pagination.total);
  const section = found.parents[0]?.sections[0]?.id;
  const ofSection = await listOf('registrar', `?section_id=${section}&per_page=100`);
  // With a section chosen, the sections listed for a parent are narrowed to it too, not just the
  // parents.
  expect(ofSection.parents.every(({ sections }) => sections.every(({ id }) => id === section))).toBe(true);
});

// In the first case both children have a mother or father on record and share neither, so the
// common adult doesn't count: 0 siblings. In the second neither has one, so the shared guardian
// decides: 1.
test.each([
  ['a cousin, whose father is the guardian', 'father', true, 0],
  ['a child who has the same guardian, as long as no parent of one is known', 'guardian', false, 1],
])('the family tree of a learner: %s', async (_, uncleIs, hasMother, siblings) => {
  const other = openTestSchool();
  const asRegistrar = await other.signIn('registrar');
  const [one, cousin] = [1, 2];
  const adults = other.server.db.all<{ id: number }>('SELECT id FROM parents WHERE school_id = 1 LIMIT 2');
  const [mother = 0, uncle = 0] = adults.map(({ id }) => id);
  // Clears all links of the two learners and the two adults, so that the links made below are the
  // only ones that can decide the result.
  other.server.db.run('DELETE FROM family_links WHERE learner_id IN (?, ?) OR parent_id IN (?, ?)', [
    ...[one, cousin],
    ...[mother, uncle],
  ]);
  const link = (parent: number, learner: number, relationship: string) =>
    other.server.db.run('INSERT INTO family_links (parent_id, learner_id, relationship) VALUES (?, ?, ?)', [
      ...[parent, learner],
      relationship,
    ]);
  if (hasMother) link(mother, one, 'mother');
  link(uncle, one, 'guardian');
  link(uncle, cousin, uncleIs);
  const { data } = await asRegistrar('GET', `/family-links/students/${one}`);
  expect(data.siblings).toHaveLength(siblings);
  other.server.close();
});
