/*
 * Asks for the pages around a learner as different users and compares what each gets. One school
 * serves all tests, and what they write stays: the library assignment, the corrected mark and the
 * photo are there for whatever runs later. The requests go through `get`, which uses the sign-ins
 * made before the first test.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { normalizeFamilyRecord } from '../../src/family/familyRecord.ts';
import { portrait } from '../seed/portrait.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

const school = openTestSchool();
const { db } = school.server;
const send: Record<string, Send> = {};
beforeAll(async () => {
  for (const user of ['adviser', 'teacher', 'parent', 'learner', 'nurse', 'librarian', 'registrar']) {
    send[user] = await school.signIn(user);
  }
});
afterAll(() => school.server.close());

/** Juan Carlos Dela Cruz is in the adviser's class and in the subject teacher's; the other is in neither. */
const own = 1;
/**
 * Without such a learner this becomes NaN, and the pages would be asked for nobody.
 */
const stranger = Number(
  db.get<{ id: number }>(
    `SELECT e.learner_id AS id FROM enrollments e JOIN sections s ON s.id = e.section_id
     WHERE s.section_name = 'Bonifacio (ICT)' AND e.school_year_id = 2 AND e.is_active = 1`,
  )?.id,
);
/**
 * Tests pick from this list by position: the first is the profile, and the second to fifth are
 * those of the status table. A new page belongs at the end.
 */
const pages = [
  '/tavrel/students/$',
  '/health/students/$',
  '/family-links/students/$',
  '/inventory/people/student/$',
  '/tavrel/audit-logs?student_id=$',
  '/tavrel/data-quality?student_id=$',
  '/tavrel/students/$/other-information',
];
const get = (user: string, page: string, learner = own) =>
  (send[user] as Send)('GET', page.replace('$', String(learner)));

test.each(pages)('teachers learn nothing of learners outside their sections from %s', async (page) => {
  for (const user of ['adviser', 'teacher']) {
    const reply = await get(user, page, stranger);
    expect(reply.data, user).toBeUndefined();
    // The same reply as for an id that no learner has, so that a refusal doesn't tell that the
    // learner exists.
    expect(reply, user).toEqual(await get(user, page, 987_654));
  }
});

test('library lists hold only what the reader may know', async () => {
  db.run(
    `INSERT INTO library_assignments (book_id, learner_id, school_year_id, assigned_date, status)
     VALUES (1, ?, 2, '2026-06-15', 'assigned')`,
    [stranger],
  );
  const held = async (user: string, learner: number) =>
    (await get(user, '/library/assignments?student_id=$', learner)).data.items.length;
  // The adviser gets an empty list, not an error. The librarian's one item shows that the row is
  // there, without which the 0 would prove nothing.
  expect([await held('adviser', own), await held('adviser', stranger)]).toEqual([4, 0]);
  expect(await held('librarian', stranger)).toBe(1);
  const items = (await get('parent', '/library/assignments')).data.items as { student_id: number }[];
  // Counts learners, not books: a child with four books is one.
  expect(new Set(items.map(({ student_id }) => student_id)).size).toBeLessThanOrEqual(3);
});

test.each([
  ['adviser', [200, 200, 200, 200]],
  // The teacher keeps the laboratory, from which this learner has borrowed.
  ['teacher', [403, 200, 200, 200]],
  ['parent', [200, 200, 200, 403]],
  ['learner', [200, 200, 200, 403]],
  ['nurse', [200, 200, 200, 200]],
  ['librarian', [403, 403, 200, 200]],
])('the %s opens health, family, inventory and audit log: %s', async (user, expected) => {
  // Positions 1 to 4, in the order of the expected statuses.
  const asked = await Promise.all(pages.slice(1, 5).map((page) => get(user, page)));
  expect(asked.map(({ status }) => status)).toEqual(expected);
});

test('class records lead to the other information only whom it is open to', async () => {
  const record = db.get<{ id: number }>(
    `SELECT r.id FROM class_records r JOIN sections s ON s.id = r.section_id JOIN subjects b ON b.id = r.subject_id
     WHERE s.section_name = 'Sampaguita' AND b.name = 'Science 7'`,
  );
  for (const [user, isOpen] of [
    ['adviser', true],
    ['teacher', false],
  ] as const) {
    const { data } = await get(user, `/tavrel/class-records/${record?.id}?period=1`);
    const { status } = await get(user, '/tavrel/students/$/other-information');
    // The flag in the class record and the page itself must agree, or the link would lead to a
    // refusal.
    expect([data.can_view_other_information, status === 200], user).toEqual([isOpen, isOpen]);
  }
});

test('a family record is one that the client accepts, with each child once', async () => {
  const { data } = await get('adviser', '/family-links/students/$');
  const family = normalizeFamilyRecord({ data: { data } });
  expect(family.parents.map(({ relationshipLabels }) => relationshipLabels)).toEqual([
    ['Mother'],
    ['Father'],
  ]);
  // `toMatchObject` also compares the length of an array, so a child listed once for each parent
  // would fail here.
  expect(family.children).toMatchObject([{ id: own, section: { name: 'Sampaguita' } }]);
  expect(family.siblings.map(({ siblingType }) => siblingType)).toEqual(['Older brother', 'Older sister']);
});

test('payments and completion are for those who keep the record', async () => {
  const known = (await get('adviser', pages[0] ?? '')).data;
  expect(known.payment_profile.categories.length).toBeGreaterThan(0);
  expect(known).toMatchObject({ other_info_completed: true, family_profile_badge: true });
  const { data } = await get('teacher', pages[0] ?? '');
  for (const field of ['payment_profile', 'other_info_completed', 'family_profile_badge']) {
    // The keys must be missing altogether; null would not do.
    expect(data).not.toHaveProperty(field);
  }
});

test('a corrected mark is in the learner’s history', async () => {
  const marks = db.get<{ id: number }>(
    "SELECT id FROM attendance_marks WHERE learner_id = ? AND date = '2026-10-05' AND status IS NOT NULL",
    [own],
  );
  await send.adviser?.('DELETE', `/tavrel/attendance/records/${marks?.id}`);
  const { items } = (await get('adviser', '/tavrel/audit-logs?student_id=$')).data;
  // Exactly one entry is expected, so an earlier test that leaves one for this learner would break
  // this.
  expect(items).toMatchObject([{ action: 'correct_attendance', username: 'adviser' }]);
});

test('the school’s photo shows in lists and leaves the one that attendance is compared with', async () => {
  // Builds a new form for each request, so that none depends on a body already sent.
  const form = () => {
    const sent = new FormData();
    sent.append('photo', new File([portrait([10, 20, 30])], 'photo.png', { type: 'image/png' }));
    return sent;
  };
  const path = `/tavrel/students/${own}/school-photo`;
  expect((await send.teacher?.('POST', path, form()))?.status).toBe(403);
  expect((await send.parent?.('POST', path, form()))?.status).toBe(403);
  const saved = await send.adviser?.('POST', path, form());
  const { data } = await get('adviser', pages[0] ?? '');
  expect(data.school_photo_updated_at).toBe(saved?.data.school_photo_updated_at);
  // Other kinds of owner may have the same number as the learner, so further rows are allowed.
  // What matters is that saving the school's photo added a row and didn't replace the `student`
  // one.
  expect(db.all('SELECT owner_type FROM photos WHERE owner_id = ? ORDER BY 1', [own])).toEqual(
    expect.arrayContaining([{ owner_type: 'school_photo' }, { owner_type: 'student' }]),
  );
});
