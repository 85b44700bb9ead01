/*
 * Exercises the client against a test server that records each request and replies with whatever
 * `server.answer` returns. Token, scope, work mode and clock live in modules and so outlast a
 * test, which is why they are set again before each one or put back at its end. Most tests send
 * requests in a fixed order and then compare the recorded headers, addresses or number of
 * requests, so an added request shifts the positions that they read.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { setClock } from '@/app/dates/clock';
import { apiClient, cachedGet, type RequestScope, setAuthToken, setUnauthorizedHandler } from './apiClient';
import { clearScope, selectScope } from './schoolScope';
import { startTestServer } from './testServer';
import { isUnderWay } from './underWay';
import { setWorkMode } from './workMode';

const assign = vi.fn();
/**
 * The way back after a sign-in is made from these parts: `/sections` and `?grade=7` become
 * `%2Fsections%3Fgrade%3D7`.
 */
const page = { pathname: '/sections', search: '?grade=7', hash: '', assign };
vi.stubGlobal('window', { location: page });

let server: ReturnType<typeof startTestServer>;

beforeEach(() => {
  assign.mockClear();
  page.pathname = '/sections';
  clearScope();
  // Setting a work mode drops the shared replies even when the mode stays the same, so no test is
  // served a reply kept by the one before.
  setWorkMode('');
  setAuthToken('token-1');
  setUnauthorizedHandler(() => setAuthToken(null));
  server = startTestServer();
});

describe('what a request carries', () => {
  const selected = { school_id: 9, school_year_id: 3 };

  // The caller always passes school 4. A selected school replaces it for the first and third path
  // but not for chess or `/auth/me`, and a scope given with the request wins over the selection.
  test.each<[string, Parameters<typeof selectScope>[0], RequestScope | undefined, object]>([
    ['/tavrel/sections', selected, undefined, { school_id: 9, school_year_id: 3 }],
    ['/tavrel/sections', {}, undefined, { school_id: 4 }],
    ['/games/scrabble/stats', { school_id: 9 }, undefined, { school_id: 9 }],
    ['/games/chess/stats', selected, undefined, { school_id: 4 }],
    ['/auth/me', selected, undefined, { school_id: 4 }],
    ['/tavrel/sections', selected, { school_id: 7, school_year_id: 2 }, { school_id: 7, school_year_id: 2 }],
  ])('%s under %j and the scope of its own %j', async (path, choice, scope, expected) => {
    selectScope(choice);
    const params = { school_id: 4 };
    await apiClient.get(path, { params, scope });
    expect(server.requests[0]?.params).toEqual(expected);
    // The caller's own object must come out unchanged, since callers may use it again.
    expect(params).toEqual({ school_id: 4 });
  });

  // The token goes only to the API's own host. An address that begins with two slashes looks like
  // a path, yet names another host.
  test.each([
    ['/auth/me', 'Bearer token-1'],
    ['http://localhost/api/v1/issuances/3.pdf', 'Bearer token-1'],
    ['https://elsewhere.example/api/v1/auth/me', undefined],
    ['//elsewhere.example/auth/me', undefined],
  ])('%s gets the authorization %s', async (path, expected) => {
    await apiClient.get(path);
    expect(server.header('Authorization')[0]).toBe(expected);
  });

  test('the work mode, unless the request was made under another one', async () => {
    setWorkMode('adviser');
    await apiClient.get('/context');
    await apiClient.get('/context', { scope: { work_mode: 'librarian' } });
    // An empty mode counts as a choice: the header is left out instead of falling back to
    // `adviser`.
    await apiClient.get('/context', { scope: { work_mode: '' } });
    expect(server.header('X-Nimbra-Work-Mode')).toEqual(['adviser', 'librarian', undefined]);
  });
});

describe('the key by which a write is done once', () => {
  const path = '/tavrel/calendar';
  const event = { title: 'Foundation day' };
  const keys = () => server.header('Idempotency-Key');
  // A failed press is swallowed so that a test can press again; the server has recorded its key by
  // then.
  const press = (data: object = event, options = {}) =>
    apiClient.post(path, data, options).catch(() => undefined);

  test('stays until the same write has been answered', async () => {
    server.answer = () => 'unreachable';
    await press();
    await press({ title: 'Sports day' });
    server.answer = () => ({ status: 503 });
    await press();
    server.answer = () => undefined;
    await press();
    await press();
    // Neither a lost connection nor a 503 settles a write, so presses one, three and four share a
    // key. The fourth is answered, so the fifth gets a new one, and other data had its own all
    // along: three different keys.
    const [first, other, again, answered, next] = keys();
    expect([again, answered]).toEqual([first, first]);
    expect(new Set([first, other, next]).size).toBe(3);
  });

  test('is a new one after a refusal, and for what was removed meanwhile', async () => {
    server.answer = () => ({ status: 422 });
    await press();
    server.answer = () => 'unreachable';
    await press();
    server.answer = () => undefined;
    await apiClient.delete(`${path}/9`);
    await press();
    // The gap skips the key of the delete, which is the third request. The 422 used up the first
    // key, and the delete ended the second although its write was never answered.
    const [refused, lost, , anew] = keys();
    expect(new Set([refused, lost, anew]).size).toBe(3);
  });

  test('of a form stays, whatever else was removed meanwhile', async () => {
    const pay = () => press({ amount: 50 }, { about: 'the cash in the form', anywhere: true });
    server.answer = () => 'unreachable';
    await pay();
    server.answer = () => undefined;
    await apiClient.delete(`${path}/9`);
    await pay();
    // Position 1 belongs to the delete, so 0 and 2 are the two payments.
    expect(keys()[2]).toBe(keys()[0]);
  });

  // The last column tells whether the write without `about` gets a new key. It keeps its key for
  // 14 minutes but not for 16, and loses it early only when the same item, 7, is restored.
  test.each([
    ['a quarter of an hour later', '2026-10-06T01:16:00Z', null, true],
    ['a few minutes later', '2026-10-06T01:14:00Z', null, false],
    ['once the same record was restored', '2026-10-06T01:01:00Z', '/inventory/items/7/restore', true],
    ['once another one was restored', '2026-10-06T01:01:00Z', '/inventory/items/8/restore', false],
  ])('pressed %s, only what says what it is about is still the same', async (_, time, done, isAnew) => {
    const moment = { now: '2026-10-06T01:00:00Z' };
    const realClock = setClock(() => new Date(moment.now));
    const deactivate = '/inventory/items/7/deactivate';
    const pressBoth = async () => {
      await apiClient.post(deactivate).catch(() => undefined);
      await press(event, { about: 'the new event' });
    };
    // Only the restore is answered. Both presses stay open, so a changed key can't come from an
    // answer.
    server.answer = ({ url }) => (url === done ? undefined : 'unreachable');
    await pressBoth();
    moment.now = time;
    if (done) await apiClient.post(done);
    await pressBoth();
    // A restore adds a key in the middle, so the second pair of presses is counted from the end.
    const sent = keys();
    expect([sent[0] !== sent.at(-2), sent[1] !== sent.at(-1)]).toEqual([isAnew, false]);
    realClock();
  });

  test('is left to whoever brings one, and out of sign-ins, passwords and uploads', async () => {
    await apiClient.post('/auth/login', {});
    await apiClient.post('/tavrel/students/4/reset-password', {});
    await press(new FormData());
    await press(event, { headers: { 'Idempotency-Key': 'own' } });
    await apiClient.put(path, event);
    // Sign-in, password reset, upload and `put` go without a key, and one brought along is passed
    // on as it is. An upload gets one once it says what it is about.
    expect(keys()).toEqual([undefined, undefined, undefined, 'own', undefined]);
    await press(new FormData(), { about: 'a receipt' });
    expect(keys().at(-1)).toBeTruthy();
  });
});

test.each([
  ['/games/scrabble/7/actions', true],
  ['/games/scrabble/7/draft', false],
])('a sign-out that waits for what was pressed waits for %s: %s', async (path, waits) => {
  // Writes of earlier tests may still be running and would count here.
  await vi.waitFor(() => expect(isUnderWay()).toBe(false));
  const sending = apiClient.post(path);
  // Read before anything is awaited: a write has to count from the moment it is called.
  expect(isUnderWay()).toBe(waits);
  await sending;
});

describe('shared replies', () => {
  test('serve everyone for 15 seconds', async () => {
    let time = 0;
    const realClock = setClock(() => new Date(time));
    // Both calls start before either is answered, and `toBe` asks for the very same reply, so they
    // share one request.
    const [first, second] = await Promise.all([cachedGet('/context'), cachedGet('/context')]);
    expect(second).toBe(first);
    time = 14_999;
    await cachedGet('/context');
    expect(server.requests).toHaveLength(1);
    time = 15_000;
    await cachedGet('/context');
    expect(server.requests).toHaveLength(2);
    realClock();
  });

  // The number counts all requests for `/context`: 1 means that the second read was served from
  // the kept reply, 2 that it was dropped. Even a refused write drops it.
  test.each([
    ['another token', () => setAuthToken('token-2'), 2],
    ['the same token', () => setAuthToken('token-1'), 1],
    ['the choice of a school', () => selectScope({ school_id: 2 }), 2],
    ['a work mode', () => setWorkMode(''), 2],
    ['a refused write', () => apiClient.put('/refused').catch(() => undefined), 2],
    ['another read', () => apiClient.get('/notifications'), 1],
  ])('after %s', async (_what, happens, expected) => {
    server.answer = ({ url }) => ({ status: url === '/refused' ? 422 : 200 });
    await cachedGet('/context');
    await happens();
    await cachedGet('/context');
    expect(server.urls().filter((url) => url === '/context')).toHaveLength(expected);
  });

  test('that were read while a write was under way are not kept', async () => {
    let settle = () => {};
    const written = new Promise<undefined>((resolve) => {
      settle = () => resolve(undefined);
    });
    // Each read is answered with the number of requests so far, which shows when a reply was made.
    server.answer = ({ method }) => (method === 'put' ? written : { data: server.requests.length });
    const write = apiClient.put('/tavrel/sections/1', {});
    // The write must have reached the server before the read begins, or the two wouldn't overlap.
    await vi.waitFor(() => expect(server.requests).toHaveLength(1));
    await cachedGet('/tavrel/sections');
    settle();
    await write;
    // The write was request 1 and the first read request 2. A kept reply would still say 2; 3
    // proves that the server was asked again.
    expect(await cachedGet('/tavrel/sections')).toMatchObject({ data: 3 });
  });

  test('never serve a failure, nor the end of one caller to the others', async () => {
    server.answer = () => 'unreachable';
    await expect(cachedGet('/context')).rejects.toThrow();
    server.answer = () => ({ data: 'here' });
    const left = new AbortController();
    const first = cachedGet('/context', { signal: left.signal });
    // The first caller leaves while the request is shared. The second must still get its reply,
    // and the first promise must not fail either.
    left.abort();
    expect(await cachedGet('/context')).toMatchObject({ data: 'here' });
    await first;
  });

  test('make room for the 41st by dropping the one that was asked for first', async () => {
    const ask = (number: number) => cachedGet('/tavrel/students', { params: { page: number } });
    for (let number = 1; number <= 41; number++) await ask(number);
    // Page 2 is asked for before page 1: it is still kept, so the count stays at 41. Page 1 made
    // room for page 41 and has to be fetched again, which makes 42.
    await ask(2);
    expect(server.requests).toHaveLength(41);
    await ask(1);
    expect(server.requests).toHaveLength(42);
  });
});

describe('a 401', () => {
  beforeEach(() => {
    server.answer = () => ({ status: 401 });
  });

  test('signs out once for a burst, and leads back to the page after the next sign-in', async () => {
    // The clean-up drops the token and then fails; the way to the sign-in page must be taken all
    // the same.
    const cleanUp = vi.fn(async () => {
      setAuthToken(null);
      throw new Error('The store is gone.');
    });
    setUnauthorizedHandler(cleanUp);
    const answers = await Promise.allSettled([apiClient.get('/context'), apiClient.get('/notifications')]);
    expect(answers.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
    // The requests are rejected without waiting for the clean-up, so the change of page may come
    // later.
    await vi.waitFor(() => expect(assign).toHaveBeenCalledWith('/login?from=%2Fsections%3Fgrade%3D7'));
    expect(cleanUp).toHaveBeenCalledOnce();
    expect(assign).toHaveBeenCalledOnce();
  });

  test('for an earlier token leaves the new session alone', async () => {
    const cleanUp = vi.fn();
    setUnauthorizedHandler(cleanUp);
    // The token changes while the request is on its way, so the 401 speaks of `token-1`, which is
    // no longer in use.
    server.answer = () => {
      setAuthToken('token-2');
      return { status: 401 };
    };
    await expect(apiClient.get('/context')).rejects.toThrow();
    expect(cleanUp).not.toHaveBeenCalled();
  });

  test('on the sign-in page cleans up and stays there', async () => {
    page.pathname = '/login';
    const cleanUp = vi.fn(() => setAuthToken(null));
    setUnauthorizedHandler(cleanUp);
    await expect(apiClient.get('/auth/session')).rejects.toThrow();
    // Lets whatever is still pending run first; otherwise a late change of page would go
    // unnoticed.
    await new Promise((resolve) => setTimeout(resolve));
    expect(cleanUp).toHaveBeenCalledOnce();
    expect(assign).not.toHaveBeenCalled();
  });
});

test('a file that was changed since it was chosen is named, and not the connection', async () => {
  const file = new File(['a'], 'SF1 Rosal.xlsx');
  // Reading the chosen file fails as it does in a browser once the file has changed on disk. The
  // server is unreachable too, so the message must come from looking at the file and not from the
  // failed connection.
  const slice = vi.spyOn(Blob.prototype, 'slice').mockReturnValue({
    arrayBuffer: () => Promise.reject(new DOMException('', 'NotReadableError')),
  } as Blob);
  server.answer = () => 'unreachable';
  const form = new FormData();
  form.append('file', file);
  await expect(apiClient.post('/tavrel/enrollment/import-sf1', form)).rejects.toThrow(
    '“SF1 Rosal.xlsx” was changed or moved since you chose it.',
  );
  // The replaced method belongs to every `Blob`, so it has to be put back.
  slice.mockRestore();
});
