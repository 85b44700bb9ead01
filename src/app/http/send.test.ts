/*
 * Runs `send` against an HTTP server on this machine, so that headers, redirects and unfinished
 * bodies pass through a real `fetch`. Each of these tests sets `answer`, which the one server
 * calls for whatever arrives, and sends its request through `ask`. The group about the school's
 * mark adds a local storage, in which the mark is remembered from one request to the next. The
 * last test replaces `fetch` instead, to see which requests ask to outlive their page.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { RequestError, send } from './send';

let answer: (request: IncomingMessage, reply: ServerResponse, body: string) => void;

const server = createServer(async (request, reply) => {
  const parts = await request.toArray();
  answer(request, reply, Buffer.concat(parts).toString());
});
let api = '';

beforeAll(async () => {
  // Port 0 lets the system choose a free port, so the address can only be put together once the
  // server listens.
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  api = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());

const ask = (request: Partial<Parameters<typeof send>[0]> = {}) =>
  send({ method: 'get', url: `${api}/sections`, params: {}, timeout: 60_000, ...request });

const json = { 'content-type': 'application/json; charset=UTF-8' };

test('sends a record and reads one', async () => {
  answer = ({ method, url, headers }, reply, body) => {
    const seen = [method, url, headers['content-type'], headers['idempotency-key'], body];
    reply.writeHead(200, json).end(JSON.stringify({ data: seen }));
  };
  const written = await ask({
    method: 'delete',
    params: { search: 'Peña & co', page: 0, grade: undefined },
    headers: { 'Idempotency-Key': 'key-1' },
    data: { id: 3 },
  });
  // Page 0 is sent, as only null and undefined are left out. In the query a space becomes + and
  // the & of the value %26.
  const path = '/sections?search=Pe%C3%B1a+%26+co&page=0';
  expect(written.data).toEqual({ data: ['DELETE', path, 'application/json', 'key-1', '{"id":3}'] });
  // The nulls are headers that were not sent: JSON writes an undefined array item as null.
  expect((await ask()).data).toEqual({ data: ['GET', '/sections', null, null, ''] });

  const form = new FormData();
  form.set('reason', 'moved');
  const { data } = (await ask({ method: 'post', data: form })).data as { data: string[] };
  // `send` sets no content type for a form: `fetch` has to write it, with the boundary that it
  // chose for the body.
  expect(data[2]).toContain('multipart/form-data; boundary=');
  expect(data[4]).toContain('moved');
});

const html = { 'content-type': 'text/html' };
const portal = '<h1>Free Wi-Fi</h1>';

// The last column tells whether the reply counts as the school's. A write needs more than a read:
// `{"id":7}` passes for its id, while `{"captive":true}` has neither data, message nor id.
test.each<[string, Partial<Parameters<typeof send>[0]>, number, Record<string, string>, string, boolean]>([
  ['a refusal', { method: 'put' }, 422, json, '{"message":"No."}', true],
  ['an ended session', {}, 401, json, '{"message":"Sign in."}', true],
  ['a refused file', { responseType: 'blob' }, 403, json, '{"message":"No."}', true],
  ['a bare record', {}, 200, json, '{"sections":[]}', true],
  ['a bare list', {}, 200, json, '[]', true],
  ['a new record', { method: 'post' }, 200, json, '{"id":7}', true],
  ['a file', { responseType: 'arraybuffer' }, 200, { 'content-type': 'image/png' }, 'PNG', true],
  ['a page where the caller looks at the bytes', { responseType: 'raw' }, 200, html, portal, true],
  ['a sign-in page of the network', { method: 'put' }, 200, html, portal, false],
  ['such a page in place of a file', { responseType: 'blob' }, 200, html, portal, false],
  ['such a page behind a redirect', {}, 302, { location: '/sign-in' }, '', false],
  ['a page that asks for a password', {}, 401, html, portal, false],
  ["a host's notice during a release", { method: 'put' }, 404, html, portal, false],
  ['a record of another system', { method: 'put' }, 200, json, '{"captive":true}', false],
  ['a refusal by another system', {}, 403, json, '{"error":"blocked"}', false],
  ['nothing', { method: 'put' }, 200, json, '', false],
  ['an empty file', { responseType: 'blob' }, 200, { 'content-type': 'image/png' }, '', false],
])('knows whose reply it is: %s', async (_what, request, status, headers, body, own) => {
  answer = ({ url }, reply) => {
    // This reply would count if the redirect were followed, so the row holds only because `send`
    // makes `fetch` fail on redirects.
    if (url === '/sign-in') reply.writeHead(200, json).end('{"data":[]}');
    else reply.writeHead(status, headers).end(body);
  };
  // A refusal is thrown with the reply inside, so a 422 is compared by its status just as a 200
  // is. A foreign reply leaves no response, and the error itself remains.
  const outcome = await ask(request).catch((error) => error.response ?? error);
  if (own) expect(outcome).toMatchObject({ status });
  else expect(outcome).toBeInstanceOf(RequestError);
});

describe('once the school has marked a reply', () => {
  const marked = { ...json, 'x-nimbra-school': new Date().toISOString() };
  // A read without `Authorization` is public and passes unmarked, so the reads below must carry
  // it. A write is never public.
  const signedIn = { headers: { Authorization: 'Bearer token-1' } };
  const stored = new Map<string, string>();

  beforeEach(async () => {
    stored.clear();
    const localStorage = {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: (key: string, text: string) => void stored.set(key, text),
      removeItem: (key: string) => void stored.delete(key),
    };
    vi.stubGlobal('window', { localStorage });
    answer = (_request, reply) => void reply.writeHead(200, marked).end('{"data":1}');
    // This marked reply is what stores that a mark is expected. It is repeated before each test,
    // since a test may end that expectation.
    await ask();
  });
  afterEach(() => vi.unstubAllGlobals());

  const answerWith = (status: number, body: string, headers: Record<string, string> = json) => {
    answer = (_request, reply) => void reply.writeHead(status, headers).end(body);
  };
  const outcome = (request: Parameters<typeof ask>[0]) =>
    ask(request).catch((failure: RequestError) => failure.response ?? 'not reached');

  test.each<[string, Parameters<typeof ask>[0], number, string]>([
    ['{}', signedIn, 200, '{}'],
    ['a message', { method: 'post' }, 200, '{"message":"Welcome to Free Wi-Fi"}'],
    ['a refusal', { method: 'put', ...signedIn }, 403, '{"message":"Log in first."}'],
    ['an end of the session', signedIn, 401, '{"message":"Log in first."}'],
  ])('%s without the mark is not its reply', async (_what, request, status, body) => {
    answerWith(status, body);
    expect(await outcome(request)).toBe('not reached');
    // Same status and body, now marked: it was the missing mark alone that made the reply foreign.
    answerWith(status, body, marked);
    if (body !== '{}') expect(await outcome(request)).toMatchObject({ status });
  });

  test('a public page opens without it, and so does all else after a reply that can only be the school’s', async () => {
    answerWith(200, '{"data":{"user":{"id":5}}}');
    expect(await outcome({})).toMatchObject({ status: 200 });
    expect(await outcome(signedIn)).toBe('not reached');
    expect(await outcome({ ...signedIn, isSchools: () => false })).toBe('not reached');
    // The order counts here: accepting this body removes the stored mark, so the next line passes
    // with the very request that failed two steps earlier.
    expect(await outcome({ ...signedIn, isSchools: () => true })).toMatchObject({ status: 200 });
    expect(await outcome(signedIn)).toMatchObject({ status: 200 });
  });
});

test('gives up on a reply that stops half-way, and when its caller has left', async () => {
  // The headers arrive but the body never ends, so `fetch` resolves and the reading hangs until
  // something aborts it.
  answer = (_request, reply) => void reply.writeHead(200, json).write('{"data":');
  await expect(ask({ timeout: 50 })).rejects.toThrow(RequestError);
  const left = new AbortController();
  setTimeout(() => left.abort(), 50);
  await expect(ask({ signal: left.signal })).rejects.toThrow(RequestError);
  // This signal was aborted before the call and fires no second event. Only the check of `aborted`
  // in `send` ends the request ahead of its 60 seconds.
  await expect(ask({ signal: left.signal })).rejects.toThrow(RequestError);
});

test('lets small writes outlive their page, as far as the browser allows all of them together', async () => {
  vi.stubGlobal('location', new URL('/attendance', api));
  const open: ((reply: Response) => void)[] = [];
  const lasting: (boolean | undefined)[] = [];
  vi.stubGlobal('fetch', (_address: URL, { keepalive }: RequestInit) => {
    lasting.push(keepalive);
    return new Promise((resolve) => {
      open.push(resolve);
    });
  });
  const write = (size: number) =>
    ask({ url: '/marks', method: 'put', data: { marks: 'ñ'.repeat(size / 2) } });
  // The JSON around the marks and the one byte added make 13 more. So 40,013 fits into 64,000, a
  // second such write would reach 80,026 and is refused, and 20,013 more makes 60,026 and fits.
  // The last request is a read, which never lasts.
  const first = [write(40_000), write(40_000), write(20_000), ask({ url: '/marks' })];
  // `send` calls `fetch` before it first waits, so all four requests are in `open` by now.
  for (const answerIt of open) answerIt(Response.json({ data: null }));
  await Promise.all(first);
  // The answered writes have given their bytes back, so this one fits again. Nothing answers it,
  // hence no await.
  void write(40_000);
  vi.unstubAllGlobals();
  expect(lasting).toEqual([true, false, true, false, true]);
});
