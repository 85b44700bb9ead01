import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

const image = '/tavrel/profile/image';
const form = (content: string, name = 'photo.jpg') => {
  const sent = new FormData();
  sent.append('photo', new Blob([Buffer.from(content, 'latin1')], { type: 'image/jpeg' }), name);
  return sent;
};
const png = '\x89PNG\r\n\x1a\n picture';

it('gives a saved photo back under its own type, as a download', async () => {
  const { data } = await school.send('POST', '/auth/login', {
    identifier: 'teacher',
    password: 'Paaralan-2026',
  });
  const send = school.sendAs(data.access_token);
  const before = school.server.db.all('SELECT 1 FROM files').length;
  await send('POST', image, form(`${png} of last year`));
  expect((await send('POST', image, form(png, "Peña's.html"))).data.profile_photo_ready).toBe(true);
  const reply = await school.server.fetch(
    new Request(`http://school.test/api/v1${image}`, {
      headers: { Authorization: `Bearer ${data.access_token}` },
    }),
  );
  expect(Buffer.from(await reply.arrayBuffer()).toString('latin1')).toBe(png);
  expect(Object.fromEntries(reply.headers)).toMatchObject({
    'content-type': 'image/png',
    'content-disposition': "attachment; filename*=UTF-8''Pe%C3%B1a%27s.html",
    'x-content-type-options': 'nosniff',
  });
  expect(school.server.db.all('SELECT 1 FROM files')).toHaveLength(before + 1);
});

it.each([
  ['a page that calls itself a photo', 'teacher', () => form('<script>alert(1)</script>'), 422],
  ['a document', 'teacher', () => form('%PDF-1.7'), 422],
  ['no file', 'teacher', () => new FormData(), 422],
  ['more than 5 MB', 'teacher', () => form(png + '.'.repeat(5_300_000)), 413],
  ["a learner's own picture", 'learner', () => form(png), 403],
])('refuses %s', async (_case, who, sent, status) => {
  expect((await (await school.signIn(who))('POST', image, sent())).status).toBe(status);
});

it('shows photos of teachers, parents and accounts within their school only', async () => {
  const { db } = school.server;
  db.run(`INSERT INTO files VALUES (100, 'photo.png', 'image/png', x'89', '')`);
  const photographed = `INSERT OR REPLACE INTO photos SELECT ?, id, 100, '' FROM`;
  db.run(`${photographed} teachers`, ['teacher']);
  db.run(`${photographed} parents`, ['parent']);
  db.run(`${photographed} users`, ['account']);
  const statusFor = async (who: string) => {
    const { data } = await school.send('POST', '/auth/login', {
      identifier: who,
      password: 'Paaralan-2026',
    });
    const paths = ['/tavrel/teachers/1/photo', '/family-links/parents/1/photo', '/tavrel/accounts/1/photo'];
    const headers = { Authorization: `Bearer ${data.access_token}` };
    return Promise.all(
      paths.map(
        async (path) =>
          (await school.server.fetch(new Request(`http://school.test/api/v1${path}`, { headers }))).status,
      ),
    );
  };
  expect(await statusFor('registrar')).toEqual([200, 200, 200]);
  expect(await statusFor('learner')).toEqual([200, 404, 404]);
  for (const table of ['teachers', 'parents', 'users']) {
    db.run(`UPDATE ${table} SET school_id = 2 WHERE id = 1`);
  }
  expect(await statusFor('registrar')).toEqual([404, 404, 404]);
});
