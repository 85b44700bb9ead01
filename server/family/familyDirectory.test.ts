/*
 * Asks the family directory and its options over the test server's routes, and reads the replies
 * with the normalizers that the client code has for them. All tests share one school and the
 * sessions opened before them. They must run in the order written: the last one moves learners out
 * and doesn't put them back, while the search test before it still counts on three children who
 * are here.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { normalizeFamilyDirectory, normalizeFamilyLinkOptions } from '../../src/family/familyDirectory.ts';
import { normalizeFamilyRecord } from '../../src/family/familyRecord.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

const school = openTestSchool();
const { db } = school.server;
const send: Record<string, Send> = {};
beforeAll(async () => {
  for (const user of ['superadmin', 'registrar', 'adviser', 'teacher', 'parent', 'librarian']) {
    send[user] = await school.signIn(user);
  }
});
afterAll(() => school.server.close());

async function get(user: string, path: string) {
  // The normalizers expect the payload two levels deep, so the bare data is wrapped again.
  const { status, data } = await (send[user] as Send)('GET', `/family-links/${path}`);
  return { status, reply: { data: { data } } };
}

// A school outside the registrar's reach answers 403, a year that doesn't exist 404. The
// superadmin gets 200 for the same school 2.
test.each([
  ['superadmin', 2, 1, 200],
  ['registrar', 1, 1, 200],
  ['registrar', 2, 2, 403],
  ['registrar', 1, 99, 404],
  ['parent', 2, 2, 403],
  ['librarian', 1, 2, 403],
])('%s asks for the families of school %i in year %i: %i', async (user, schoolId, yearId, expected) => {
  const scope = `school_id=${schoolId}&school_year_id=${yearId}`;
  const options = await get(user, `options?${scope}`);
  const list = await get(user, `parents?${scope}`);
  // Both routes have to agree on the scope, or the page could offer a choice that its list then
  // refuses.
  expect([options.status, list.status]).toEqual([expected, expected]);
  if (expected !== 200) return;
  for (const reply of [normalizeFamilyLinkOptions(options.reply), normalizeFamilyDirectory(list.reply)]) {
    expect(reply.scope).toMatchObject({ school: { id: schoolId }, schoolYear: { id: yearId } });
  }
});

test('teachers narrow the directory to their own classes only', async () => {
  const { sections } = normalizeFamilyLinkOptions((await get('adviser', 'options')).reply);
  expect(sections.map(({ name }) => name)).toEqual(['Sampaguita', 'Narra', 'Mabini']);
  // A section of the same year that the adviser has no learners in. It gets the 404 of an unknown
  // id, so the answer doesn't tell that the section exists.
  const other = db.get<{ id: number }>(
    "SELECT id FROM sections WHERE school_year_id = 2 AND base_name = 'Rosal'",
  );
  expect((await get('adviser', `parents?section_id=${sections[0]?.id}`)).status).toBe(200);
  expect((await get('adviser', `parents?section_id=${other?.id}`)).status).toBe(404);
});

test.each([
  ['registrar', 'Narra', true],
  ['adviser', 'Sampaguita', true],
  ['adviser', 'Narra', false],
  ['teacher', 'Sampaguita', false],
])('%s sees how to reach a mother of %s: %s', async (user, section, shown) => {
  // The mother has a single family link, as a second child in another section could open her
  // contacts to the adviser by that way. Her number is not empty, or there would be no phone to
  // show or hide.
  const mother = db.get<{ id: number }>(
    `SELECT p.id FROM parents p JOIN family_links f ON f.parent_id = p.id AND f.relationship = 'mother'
     JOIN enrollments e ON e.learner_id = f.learner_id AND e.school_year_id = 2
     JOIN sections s ON s.id = e.section_id AND s.base_name = ?
     WHERE p.contact_number <> '' AND 1 = (SELECT COUNT(*) FROM family_links WHERE parent_id = p.id)`,
    [section],
  );
  const { data } = await (send[user] as Send)('GET', `/family-links/parents/${mother?.id}`);
  expect(normalizeFamilyRecord({ data: { data } }).permissions.canViewContacts).toBe(shown);
  // What isn't meant for the reader doesn't leave the server.
  expect(JSON.stringify(data).includes('"phone"')).toBe(shown);
});

test('a parent is found by the names of one child, in any order, and still has all of them', async () => {
  const child = db.get<{ firstname: string; lastname: string }>(
    `SELECT l.firstname, l.lastname FROM users u JOIN family_links f ON f.parent_id = u.parent_id
     JOIN learners l ON l.id = f.learner_id WHERE u.username = 'parent'`,
  );
  // Surname first, with a comma and in capitals, which is not how the names are stored.
  const q = encodeURIComponent(`${child?.lastname}, ${child?.firstname}`.toUpperCase());
  const { parents } = normalizeFamilyDirectory((await get('registrar', `parents?q=${q}`)).reply);
  // Both parents match by the one child, yet each keeps the count of three, since the words are
  // compared after the rows are grouped by parent.
  expect(parents.map(({ childrenCount }) => childrenCount)).toEqual([3, 3]);
});

test('staff look up the families of those who are here; a family keeps its own record', async () => {
  const self = db.get<{ id: number }>("SELECT parent_id AS id FROM users WHERE username = 'parent'")?.id ?? 0;
  // Gives the count on the parent's own entry, or undefined when the entry is not listed. The
  // large page keeps other families of that name from pushing it to a later one.
  const listed = async (user: string) =>
    normalizeFamilyDirectory((await get(user, `parents?per_page=100&q=Dela%20Cruz`)).reply).parents.find(
      ({ id }) => id === self,
    )?.childrenCount;
  const children = db.all<{ id: number }>('SELECT learner_id AS id FROM family_links WHERE parent_id = ?', [
    self,
  ]);
  // Each round checks first and then transfers one more child, so left is the number already gone:
  // the registrar counts 3, 2 and 1, the parent 3 each time.
  for (const [left, { id }] of children.entries()) {
    expect([await listed('registrar'), await listed('parent')]).toEqual([3 - left, 3]);
    db.run(
      `UPDATE enrollments SET exit_type = 'transferred_out', exit_date = '2026-10-01'
       WHERE learner_id = ? AND school_year_id = 2`,
      [id],
    );
  }
  // As the office takes learners off a class list.
  db.run('UPDATE enrollments SET is_active = 0 WHERE learner_id = ?', [children[0]?.id ?? 0]);
  // With no child left here the parent drops out of the registrar's list. Her own list still has
  // three, also with one enrollment inactive.
  expect([await listed('registrar'), await listed('parent')]).toEqual([undefined, 3]);
});
