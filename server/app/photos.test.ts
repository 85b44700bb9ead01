/*
 * Runs the photo routes against a test school that is opened before each test and closed after it:
 * saving, refusing, showing and replacing. Uploads are strings whose characters stand for bytes,
 * with just enough of a picture's head for the server to judge them. The tests on who sees a photo
 * first give everyone the same file, so that a 404 there comes from the rule on readers, unless
 * the test itself has deleted photos. Several tests change rows directly to set up a move to
 * another school or year.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { demoPassword, openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

const image = '/tavrel/profile/image';
/**
 * In latin1, each character below 256 becomes one byte, so that 0x89 stays the single byte that
 * opens a PNG; UTF-8 would make two of it. The declared type is image/jpeg whatever the content
 * is.
 */
const form = (content: string, name = 'photo.jpg') => {
  const sent = new FormData();
  sent.append('photo', new Blob([Buffer.from(content, 'latin1')], { type: 'image/jpeg' }), name);
  return sent;
};
/** The head of a PNG with a side that two bytes can name. */
const pngOf = (side: number) => {
  // A PNG states each side in four bytes, the highest first. The upper two stay zero: 512 gives 0,
  // 0, 2, 0 and 20,000 gives 0, 0, 78, 32. A side above 65,535 would not fit.
  const length = `\0\0${String.fromCharCode(side >> 8, side & 255)}`;
  // The signature, then the length and name of the first chunk, then the same four bytes as width
  // and height: 24 bytes in all, with no pixels after them.
  return `\x89PNG\r\n\x1a\n\0\0\0\rIHDR${length}${length}`;
};
const png = pngOf(512);

it('gives a saved photo back under its own type, as a download', async () => {
  const { data } = await school.send('POST', '/auth/login', {
    identifier: 'teacher',
    password: 'Paaralan-2026',
  });
  const send = school.sendAs(data.access_token);
  const before = school.server.db.all('SELECT 1 FROM files').length;
  // This earlier photo is there to be replaced: two uploads must leave only one more row in files,
  // which shows that the former bytes are deleted.
  await send('POST', image, form(`${png} of last year`));
  expect((await send('POST', image, form(png, "Peña's.html"))).data.profile_photo_ready).toBe(true);
  const reply = await school.server.fetch(
    new Request(`http://school.test/api/v1${image}`, {
      headers: { Authorization: `Bearer ${data.access_token}` },
    }),
  );
  expect(Buffer.from(await reply.arrayBuffer()).toString('latin1')).toBe(png);
  // The name ends in html and the upload called itself a JPEG, yet the type follows the bytes. The
  // apostrophe must be escaped too, since apostrophes separate the parts of this header value.
  expect(Object.fromEntries(reply.headers)).toMatchObject({
    'content-type': 'image/png',
    'content-disposition': "attachment; filename*=UTF-8''Pe%C3%B1a%27s.html",
    'x-content-type-options': 'nosniff',
  });
  expect(school.server.db.all('SELECT 1 FROM files')).toHaveLength(before + 1);
});

// Content that is no acceptable picture gets 422, too large a body 413, the wrong kind of caller
// 403. The sides of 20,000 make 400 megapixels out of 24 bytes; the cut at 18 bytes falls in the
// middle of the width; 5,300,000 dots exceed 5 megabytes even at 1,048,576 bytes each.
it.each([
  ['a page that calls itself a photo', 'teacher', () => form('<script>alert(1)</script>'), 422],
  ['a document', 'teacher', () => form('%PDF-1.7'), 422],
  ['no file', 'teacher', () => new FormData(), 422],
  ['a small file that fills the memory of whoever sees it', 'teacher', () => form(pngOf(20_000)), 422],
  ['a picture that breaks off before its size', 'teacher', () => form(png.slice(0, 18)), 422],
  ['more than 5 MB', 'teacher', () => form(png + '.'.repeat(5_300_000)), 413],
  ["a learner's own picture", 'learner', () => form(png), 403],
])('refuses %s', async (_case, who, sent, status) => {
  expect((await (await school.signIn(who))('POST', image, sent())).status).toBe(status);
});

/** Gives everyone a photo, and tells with which status someone's requests for photos are answered. */
function photographEveryone() {
  const { db } = school.server;
  // One file of a single byte serves for all photos, since only the statuses of the replies are
  // compared.
  db.run(`INSERT INTO files VALUES (100, 'photo.png', 'image/png', x'89', '')`);
  const kinds = { teacher: 'teachers', student: 'learners', parent: 'parents', account: 'users' };
  for (const [kind, table] of Object.entries(kinds)) {
    db.run(`INSERT OR REPLACE INTO photos SELECT ?, id, 100, '' FROM ${table}`, [kind]);
  }
  return async (identifier: string, paths: string[]) => {
    const { data } = await school.send('POST', '/auth/login', { identifier, password: demoPassword });
    const headers = { Authorization: `Bearer ${data.access_token}` };
    const ask = (path: string) =>
      school.server.fetch(new Request(`http://school.test/api/v1${path}/photo`, { headers }));
    // Promise.all keeps the order of the paths, so the expected statuses can be listed in that
    // order.
    return Promise.all(paths.map(async (path) => (await ask(path)).status));
  };
}

it('shows photos of teachers and accounts within their school only', async () => {
  const { db } = school.server;
  const statusFor = photographEveryone();
  const paths = ['/tavrel/teachers/1', '/tavrel/accounts/1'];
  expect(await statusFor('registrar', paths)).toEqual([200, 200]);
  expect(await statusFor('learner', paths)).toEqual([200, 404]);
  // Only the school changes, so the registrar's two 404s below can come from nothing else.
  for (const table of ['teachers', 'users']) db.run(`UPDATE ${table} SET school_id = 2 WHERE id = 1`);
  expect(await statusFor('registrar', paths)).toEqual([404, 404]);
  // Wherever the reader may choose the other school, its people have faces before that, too.
  expect(await statusFor('superadmin', paths)).toEqual([200, 200]);
});

it('shows the photo of a parent to whoever may open the family, and no other colleague', async () => {
  const { db } = school.server;
  const statusFor = photographEveryone();
  // The parents of learners in a section where the schedule has the adviser teach.
  const taughtByAdviser = `SELECT f.parent_id FROM family_links f
    JOIN enrollments e ON e.learner_id = f.learner_id JOIN schedule_entries c ON c.section_id = e.section_id
    JOIN users u ON u.teacher_id = c.teacher_id AND u.username = 'adviser'`;
  // The first path leads to a parent from that set, the second to one of the same school outside
  // it.
  const paths = ['IN', 'NOT IN'].map((is) => {
    const parents = `SELECT MAX(id) AS id FROM parents WHERE school_id = 1 AND id ${is} (${taughtByAdviser})`;
    return `/family-links/parents/${db.get<{ id: number }>(parents)?.id}`;
  });
  expect(await statusFor('registrar', paths)).toEqual([200, 200]);
  expect(await statusFor('adviser', paths)).toEqual([200, 404]);
  expect(await statusFor('librarian', paths)).toEqual([404, 404]);
  // The list of accounts shows the same photo.
  const account = db.get<{ id: number }>("SELECT id FROM users WHERE username = 'treasurer'")?.id;
  expect(await statusFor('principal', [`/tavrel/accounts/${account}`])).toEqual([200]);
  expect(await statusFor('librarian', [`/tavrel/accounts/${account}`])).toEqual([404]);
});

it('shows a learner of a past year to the family and the office, not to a stranger', async () => {
  const { db } = school.server;
  const statusFor = photographEveryone();
  const learner = db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")?.id;
  // Year and section move together, so that the learner's enrollment names a section of its own
  // year.
  db.run('UPDATE enrollments SET school_year_id = 1, section_id = ? WHERE learner_id = ?', [
    Number(db.get<{ id: number }>('SELECT MIN(id) AS id FROM sections WHERE school_year_id = 1')?.id),
    Number(learner),
  ]);
  const paths = [`/tavrel/students/${learner}`];
  expect(await statusFor('parent', paths)).toEqual([200]);
  expect(await statusFor('registrar', paths)).toEqual([200]);
  expect(await statusFor('treasurer', paths)).toEqual([404]);
});

it("shows a teacher's photo for the teacher's account too, and says where there is none", async () => {
  const { db } = school.server;
  const statusFor = photographEveryone();
  // Without these rows, the teacher's 200 can only come from the photo under the teacher's own
  // record.
  db.run("DELETE FROM photos WHERE owner_type = 'account'");
  const librarian = await school.signIn('librarian');
  for (const [username, status] of [
    ['teacher', 200],
    ['nurse', 404],
  ] as const) {
    const id = db.get<{ id: number }>('SELECT id FROM users WHERE username = ?', [username])?.id;
    expect(await statusFor('librarian', [`/tavrel/accounts/${id}`])).toEqual([status]);
    const { identity } = (await librarian('GET', `/inventory/people/user/${id}`)).data;
    expect(identity.profile_photo_ready).toBe(status === 200);
  }
});

it("replaces a learner's live selfie once every seven days, and takes a resent one for what it is", async () => {
  const asLearner = await school.signIn('learner');
  const selfie = (content: string, capture_method = 'live_camera') => {
    const sent = form(content);
    sent.append('capture_method', capture_method);
    return asLearner('POST', '/tavrel/profile/photo', sent);
  };
  // The capture method is checked before anything is kept, so this refusal doesn't start the seven
  // days and the next selfie still passes.
  expect((await selfie(png, 'upload')).status).toBe(422);
  const first = await selfie(png);
  expect(first.data.profile_photo_change).toMatchObject({ can_change: false });
  // Equal data means that the resent picture kept its first date instead of starting the wait
  // again.
  expect((await selfie(png)).data).toEqual(first.data);
  expect((await selfie(`${png} of someone else`)).status).toBe(403);
  expect((await (await school.signIn('teacher'))('POST', '/tavrel/profile/photo', form(png))).status).toBe(
    403,
  );
});
