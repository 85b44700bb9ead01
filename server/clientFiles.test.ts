/*
 * Checks how the built client is served, on a small `dist` folder written to a temporary place.
 * One app is set up for the whole file and answers through `serveClient` alone; the test of
 * caching builds the school's full app on the same folder, and the one of compression goes through
 * a real server. The tests share the folder, so a file that one of them adds is there for those
 * after it.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Hono } from 'hono';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { listen } from '../tools/listen.ts';
import { createClosedSchool } from './app.ts';
import { serveClient } from './clientFiles.ts';

let folder: string;
let app: Hono;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'client-'));
  const root = join(folder, 'dist');
  mkdirSync(join(root, 'assets'), { recursive: true });
  mkdirSync(join(root, 'download'));
  writeFileSync(join(root, 'download', 'index.html'), 'download page');
  // Lies next to `dist` and not in it, for the request below that tries to climb out of the root.
  writeFileSync(join(folder, 'secret.txt'), 'secret');
  writeFileSync(join(root, 'index.html'), 'start page');
  writeFileSync(join(root, 'assets', 'main-a1b2.js'), 'script');
  app = new Hono().all('*', serveClient(root));
});
afterAll(() => rmSync(folder, { recursive: true }));

// In `/..%2fsecret.txt` the slash is decoded first, and normalizing `/../secret.txt` gives
// `/secret.txt`, which `dist` doesn't have. `/%E0%A4%A` can't be decoded and is taken as it
// stands; without an extension it counts as a route of the client.
it.each([
  ['/', 200, 'start page', 'text/html', 'no-cache'],
  ['/students/12?page=2', 200, 'start page', 'text/html', 'no-cache'],
  ['/assets/main-a1b2.js', 200, 'script', 'text/javascript', 'immutable'],
  ['/download/', 200, 'download page', 'text/html', 'no-cache'],
  ['/assets/main-gone.js', 404, 'does not exist', 'text/plain', ''],
  ['/..%2fsecret.txt', 404, 'does not exist', 'text/plain', ''],
  ['/%E0%A4%A', 200, 'start page', 'text/html', 'no-cache'],
])('answers %s with %i', async (path, status, content, type, caching) => {
  const reply = await app.request(path);
  expect(reply.status).toBe(status);
  expect(await reply.text()).toContain(content);
  expect(reply.headers.get('Content-Type')).toContain(type);
  expect(reply.headers.get('Cache-Control') ?? '').toContain(caching);
});

// The second path decodes to `//elsewhere.example/../download` once its backslashes are slashes,
// and normalizing makes `/download` of it. Otherwise the redirect would begin with two slashes,
// which browsers read as the name of another host.
it.each(['/download', '/%5celsewhere.example%5c..%5cdownload'])(
  'leads from %s to a page of its own',
  async (path) => {
    expect((await app.request(path)).headers.get('Location')).toBe('/download/');
  },
);

it('sends a file again only when it has changed', async () => {
  const root = join(folder, 'dist');
  const { fetch } = createClosedSchool('', root);
  const ask = async (known = '') =>
    fetch(new Request('http://school/seal.svg', { headers: { 'If-None-Match': known } }));
  writeFileSync(join(root, 'seal.svg'), 'seal');
  // The tag is a digest of the content, and the second request sends it back as the version
  // already known.
  const first = (await ask()).headers.get('ETag') ?? '';
  const second = await ask(first);
  expect([second.status, await second.text()]).toEqual([304, '']);
  // The file isn't under `/assets/`, so its name may get new content: a browser may keep it but
  // has to ask before using it again.
  expect(second.headers.get('Cache-Control')).toBe('no-cache');
  writeFileSync(join(root, 'seal.svg'), 'a new seal');
  expect(await (await ask(first)).text()).toBe('a new seal');
});

it('compresses scripts for those who can read that, the first time and later', async () => {
  // The web server's own kind of response may lose a header when the school's are added.
  const school = new Hono().use(async (context, next) => {
    await next();
    context.header('X-Frame-Options', 'DENY');
  });
  const { address, close } = await listen(school.route('/', app).fetch);
  const ask = (encoding: string) =>
    fetch(`${address}/assets/main-a1b2.js`, { headers: { 'Accept-Encoding': encoding } });
  // The first reply compresses the script, the second takes the kept copy from the map; both need
  // the same headers. `fetch` unpacks the body by itself, which is why the text is readable.
  for (const reply of [await ask('gzip, deflate, br'), await ask('gzip')]) {
    expect(reply.headers.get('Content-Encoding')).toBe('gzip');
    expect(reply.headers.get('Vary')).toBe('Accept-Encoding');
    expect(await reply.text()).toBe('script');
  }
  // A client that doesn't accept gzip must get the file as it is, even though a compressed copy is
  // kept by now.
  const plain = await ask('identity');
  expect(plain.headers.get('Content-Encoding')).toBeNull();
  expect(await plain.text()).toBe('script');
  close();
});
