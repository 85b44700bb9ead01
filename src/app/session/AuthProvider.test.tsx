/*
 * Follows a session through its life in a browser page: restoring a saved token, signing in,
 * switching work modes, losing the session to the server or another tab, and signing out. Tests
 * set `server.answer`, act through what `useAuth` gives, then look at that value, both storages,
 * the token in use and the workspace store. These outlive a test, so they are emptied before each
 * one. Opening a second session on the same stores plays a reload, and a `StorageEvent` sent by
 * hand plays another tab.
 */
import { StrictMode, Suspense } from 'react';
import { BrowserRouter, Route, Routes, useLocation } from 'react-router';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { render, renderHook } from 'vitest-browser-react';
import { nowIso } from '@/app/dates/clock';
import { apiClient, getAuthToken, setAuthToken } from '@/app/http/apiClient';
import { alignScopeWithUser, currentScope, selectScope } from '@/app/http/schoolScope';
import { startTestServer } from '@/app/http/testServer';
import { getWorkMode, setWorkMode } from '@/app/http/workMode';
import { browserWorkspaceStore } from '@/app/offline/browserStore';
import { browserHoldsWork } from '@/app/offline/heldWork';
import { cachedOfflineUser, rememberOfflineUser } from '@/app/offline/identity';
import { appendOfflineOperation, buildOfflineOperation } from '@/app/offline/operations';
import { unreadableRecords } from '@/app/offline/unreadable';
import { lockWorkspace } from '@/app/offline/workspace';
import { farewell, isPageOfAnother } from '@/app/saving/farewell';
import { emptyOutbox } from '@/app/saving/testOutbox';
import { createTextKeeper, holdText } from '@/app/saving/unfinishedTexts';
import { AuthProvider } from './AuthProvider';
import { isOfEndedToken } from './endedTokens';
import { endSession } from './endSession';
import { loadAnew } from './loadAnew';
import { ProtectedRoute } from './ProtectedRoute';
import type { AuthSession } from './types';
import { useAuth } from './useAuth';
import './PendingApprovalPage';

/**
 * The first key is used in localStorage, for a token that outlasts the browser window, the second
 * in sessionStorage, for one that belongs to a single tab.
 */
const rememberedKey = 'nimbra.auth.remembered.token';
const sessionKey = 'nimbra.auth.session.token';
/**
 * Ana is account 5. Where a test needs somebody else on the same device, it is account 6.
 */
const user = { id: 5, name: 'Ana Reyes', active_work_mode: 'adviser' };

// The test would end with its page.
vi.mock('./loadAnew', () => ({ loadAnew: vi.fn(async () => undefined) }));

// No other tab has a token for us, so there is no need to wait for one.
vi.stubGlobal('BroadcastChannel', undefined);

let server: ReturnType<typeof startTestServer>;

beforeEach(async () => {
  // Clearing the two storages doesn't reach the workspace store, where cached users, unfinished
  // texts and notes of ended tokens would pass from one test to the next.
  await browserWorkspaceStore.removeAll(await browserWorkspaceStore.names());
  // On the sign-in page a 401 leaves the page where it is, and with it the test.
  history.replaceState(null, '', '/login');
  localStorage.clear();
  sessionStorage.clear();
  // The token and the work mode in use are held apart from the storages, so clearing those leaves
  // them set.
  setAuthToken(null);
  setWorkMode('');
  server = startTestServer();
});

async function openSession() {
  // StrictMode runs effects twice in development, so a provider that started its check in each run
  // would be caught asking the server twice.
  const wrapper = ({ children }: { children: React.ReactNode }) => (
    <StrictMode>
      <AuthProvider>{children}</AuthProvider>
    </StrictMode>
  );
  const { result } = await renderHook(() => useAuth(), { wrapper });
  // A start that fails ends with an error while `ready` stays false, so waiting for `ready` alone
  // would never end there.
  const settled = () => result.current.ready || result.current.initializationError !== '';
  await vi.waitFor(() => expect(settled()).toBe(true));
  return result;
}

/** A session of Ana, as if the page had been reloaded. */
async function openSignedIn() {
  // The token has to be stored before the provider mounts, because it is looked for at the start.
  localStorage.setItem(rememberedKey, 'token-1');
  server.answer = ({ url }) => (url === '/auth/session' ? { data: { data: { user } } } : undefined);
  return openSession();
}

describe('a saved session', () => {
  test.each([
    ['remembered', localStorage, rememberedKey],
    ['of this tab', sessionStorage, sessionKey],
  ])('%s is confirmed once, and its renewed token stays there', async (_what, store, key) => {
    store.setItem(key, 'token-1');
    server.answer = ({ url }) =>
      url === '/auth/session' ? { data: { data: { access_token: 'token-2', user } } } : undefined;
    const session = await openSession();
    expect(session.current).toMatchObject({ authenticated: true, user, token: 'token-2' });
    // The two effect runs of StrictMode must share one request: a second one would send a token
    // that the first may already have renewed.
    expect(server.urls().filter((url) => url === '/auth/session')).toHaveLength(1);
    expect(getWorkMode()).toBe('adviser');
    expect(store.getItem(key)).toBe('token-2');
    // `&&` gives null as soon as one of the two is missing, so this holds only if the token isn't
    // in both storages. For the remembered one it is 'token-2' && null.
    expect(localStorage.getItem(rememberedKey) && sessionStorage.getItem(sessionKey)).toBeNull();
    // The person has to be noted under the renewed token, since that is the one a later start
    // without connection will hold.
    expect(await cachedOfflineUser('token-2')).toEqual(user);
  });

  // The last answer is a success without a user in it. It proves nothing about the session, so it
  // has to count like a server out of reach.
  test.each<[string, Awaited<ReturnType<typeof server.answer>>]>([
    ['without connection', 'unreachable'],
    ['while the server fails', { status: 500, data: { message: 'Unable to reach the Nimbra service.' } }],
    ['when something else answers', { data: {} }],
  ])('opens %s, but only for the person whose token it is', async (_when, answer) => {
    server.answer = () => answer;
    setAuthToken('token-1');
    await rememberOfflineUser(user, 'token-1');
    localStorage.setItem(rememberedKey, 'token-1');
    const own = await openSession();
    expect(own.current).toMatchObject({ authenticated: true, user, offline: true });
    expect(server.urls()).toEqual(['/auth/session']);

    // The workspace store is left alone here: Ana is still noted under 'token-1'. A start with
    // another token must not open her session from that note.
    setAuthToken(null);
    for (const storage of [localStorage, sessionStorage]) storage.clear();
    localStorage.setItem(rememberedKey, 'token-of-another');
    const other = await openSession();
    expect(other.current).toMatchObject({ authenticated: false, ready: false, user: null });
    expect(other.current.initializationError).toContain('Unable to reach the Nimbra service.');
    // The server hasn't refused this token, so it stays for the next try, which the retry below
    // makes.
    expect(localStorage.getItem(rememberedKey)).toBe('token-of-another');

    // The user stands one level higher in this reply than in that of `openSignedIn`; both forms
    // are read.
    server.answer = () => ({ data: { user: { id: 6 } } });
    other.current.retryInitialization();
    await vi.waitFor(() => expect(other.current.user).toEqual({ id: 6 }));
  });

  test('that could not be restored opens by itself once the school answers', async () => {
    localStorage.setItem(rememberedKey, 'token-1');
    server.answer = () => 'unreachable';
    const session = await openSession();
    expect(session.current.initializationError).toContain('Unable to reach');
    server.answer = () => ({ data: { user } });
    // Nobody presses retry here: the browser's `online` event alone has to start the second try.
    window.dispatchEvent(new Event('online'));
    await vi.waitFor(() => expect(session.current).toMatchObject({ authenticated: true, user }));
  });

  test('opens without connection in each tab of an account that has signed in twice', async () => {
    sessionStorage.setItem(sessionKey, 'token-1');
    server.answer = () => ({ data: { data: { user } } });
    await openSession();
    // Plays a second tab in which the same person signed in later. Noting her under 'token-2' must
    // not push out the note for 'token-1', which the first tab still holds.
    setAuthToken('token-2');
    await rememberOfflineUser(user, 'token-2');
    server.answer = () => 'unreachable';
    expect((await openSession()).current).toMatchObject({ user, token: 'token-1', offline: true });
  });

  test('that the server refuses is over', async () => {
    localStorage.setItem(rememberedKey, 'token-1');
    // Unlike a failing server, a 401 is an answer about the token itself. The start therefore ends
    // as ready and without an error, and the token is removed.
    server.answer = () => ({ status: 401 });
    const session = await openSession();
    expect(session.current).toMatchObject({ ready: true, authenticated: false, initializationError: '' });
    expect(localStorage.getItem(rememberedKey)).toBeNull();
  });
});

// `onDisk` is what localStorage holds after the restart: still the old token if the sign-out was
// lost, or nothing if the sign-in never got there.
test.each([
  { lost: 'the sign-out', onDisk: { [rememberedKey]: 'token-1' } },
  { lost: 'the sign-in', onDisk: {} },
])(
  'a sign-out without connection counts also when the battery dies before the browser has written $lost down',
  async ({ onDisk }) => {
    const session = await openSignedIn();
    // The server would still accept 'token-1', as it hasn't heard of the sign-out. Only what the
    // device itself has noted can keep the session closed.
    server.answer = ({ url }) => (url === '/auth/session' ? { data: { user } } : 'unreachable');
    await session.current.logout();
    localStorage.clear();
    Object.assign(localStorage, onDisk);
    // The note of the ended token is in the workspace store too, but it is nobody's unsaved work
    // and must not be counted as such.
    expect(await browserHoldsWork()).toBe(false);

    const next = await openSession();
    expect(next.current).toMatchObject({ ready: true, authenticated: false, initializationError: '' });
    expect(localStorage.getItem(rememberedKey)).toBeNull();

    // With the connection back, the token is reported to the server, and then its note can go.
    server.answer = () => ({});
    window.dispatchEvent(new Event('online'));
    const noted = async () => (await browserWorkspaceStore.names()).filter(isOfEndedToken);
    await expect.poll(noted).toEqual([]);
    expect(server.urls()).toContain('/auth/revoked-tokens');
  },
);

describe('signing in', () => {
  const reply = { data: { data: { token: 'token-7', user }, message: 'Welcome.' } };

  // The last column is the key under which the token must be found. `remember` decides it for a
  // password or a code; the two Google ways pass no choice and are remembered.
  test.each<[string, (session: AuthSession) => Promise<{ ok: boolean }>, string]>([
    [
      'with a password',
      (session) => session.login({ identifier: ' ana ', password: 'secret', remember: false }),
      sessionKey,
    ],
    [
      'with a code',
      (session) => session.completeMfa({ challenge: 'c-1', code: ' 123456 ', remember: true }),
      rememberedKey,
    ],
    ['with Google', (session) => session.loginWithGoogle('credential'), rememberedKey],
    [
      'as a new Google student',
      (session) => session.registerGoogleStudent({ lrn: '123456789012' }),
      rememberedKey,
    ],
  ])('%s opens the session and keeps who it is for a start without connection', async (_way, signIn, key) => {
    const session = await openSession();
    server.answer = () => reply;
    expect(await signIn(session.current)).toMatchObject({ ok: true });
    await vi.waitFor(() => expect(session.current).toMatchObject({ authenticated: true, user }));
    // Each key belongs to one storage. A token saved under it in both would read 'token-7token-7'
    // and fail.
    expect((localStorage.getItem(key) ?? '') + (sessionStorage.getItem(key) ?? '')).toBe('token-7');
    expect(await cachedOfflineUser('token-7')).toEqual(user);
  });

  test.each([
    ['ana@school.example', 'email'],
    ['123456789012', 'username'],
  ])('sends %s as %s', async (identifier, field) => {
    const session = await openSession();
    // No answer is set, and the outcome isn't looked at: only what was sent matters. Without a
    // saved token the start asks nothing, so the sign-in is the first request.
    await session.current.login({ identifier: `${identifier} `, password: 'secret', remember: false });
    expect(JSON.parse(server.requests[0]?.data ?? '')).toEqual({
      identifier,
      login: identifier,
      [field]: identifier,
      password: 'secret',
      device_name: 'Nimbra School Records',
    });
  });

  // The server may ask for a code in a success or in a 403. Both must come back as a gate with its
  // challenge, not as a wrong password.
  test.each([
    ['in the reply', 200],
    ['in a refusal', 403],
  ])('stops at a gate %s with nothing saved', async (_where, status) => {
    const session = await openSession();
    server.answer = () => ({
      status,
      data: { mfa_required: true, challenge: 'c-1', message: 'Code, please.' },
    });
    const result = await session.current.login({ identifier: 'ana', password: 'secret', remember: true });
    expect(result).toMatchObject({
      ok: false,
      message: 'Code, please.',
      gate: { type: 'mfa', challenge: 'c-1' },
    });
    expect(localStorage.getItem(rememberedKey)).toBeNull();
  });

  // A reason given by the server is shown as it is. Without one, the status decides: 422 speaks of
  // the password, 502 of the server, and 429 of the wait, where 90 seconds are rounded up to 2
  // minutes.
  test.each([
    ['without a token', { data: { user } }, 'The server did not issue an access token.'],
    ['without a user', { data: { token: 'token-7' } }, 'The server did not return the signed-in user.'],
    ['without a reason', { status: 422 }, 'The email or password is incorrect.'],
    [
      'by a proxy',
      { status: 502 },
      'The school server can’t sign you in at the moment. Try again in a few minutes.',
    ],
    ['by a server at rest', { status: 503, data: { message: 'Back at 13:00.' } }, 'Back at 13:00.'],
    ['with a pause', { status: 429, retryAfter: 90 }, 'Too many tries. Wait 2 minutes, then try again.'],
    [
      'with a pause and its reason',
      { status: 429, retryAfter: 5, data: { message: 'Your network must wait.' } },
      'Your network must wait.',
    ],
  ])('answered %s leaves nothing behind', async (_what, answer, message) => {
    const session = await openSession();
    server.answer = ({ url }) => (url === '/auth/login' ? answer : undefined);
    const result = await session.current.login({ identifier: 'ana', password: 'secret', remember: true });
    expect(result).toEqual({ ok: false, message });
    // Looks at the token in use as well as the saved one, because a half-finished sign-in could
    // leave either.
    expect([getAuthToken(), localStorage.getItem(rememberedKey)]).toEqual([null, null]);
  });

  test('for the first time sends no empty password', async () => {
    const session = await openSession();
    const consent = { challenge: 'c-1', password: '', passwordConfirmation: '', acceptPrivacy: true };
    server.answer = () => ({
      data: { token: 'token-7', user, credential_synchronization: { complete: true } },
    });
    expect(await session.current.completeFirstLogin({ ...consent, remember: false })).toEqual({
      ok: true,
      synchronization: { complete: true },
    });
    // The comparison is exact, so the password and its confirmation must be absent, not sent as
    // empty texts.
    expect(JSON.parse(server.requests[0]?.data ?? '')).toEqual({ challenge: 'c-1', accept_privacy: true });
  });
});

test('a tab is the new user’s as soon as it has their token, also if it is loaded anew before the session opens', async () => {
  // The marks that account 6 left when it signed out: the device's turn and this tab are both
  // still theirs.
  Object.assign(localStorage, { 'nimbra.auth.turn': '6' });
  Object.assign(sessionStorage, { 'nimbra.auth.tab-user': '6', 'nimbra.auth.signed-out': '1' });
  const session = await openSession();
  server.answer = () => ({ data: { token: 'token-7', user } });
  let release = () => {};
  const busy = new Promise<void>((resolve) => {
    release = resolve;
  });
  // Holds the workspace lock, so the sign-in gets as far as saving its token and then has to wait
  // before the session opens.
  void lockWorkspace(() => busy);
  const entering = session.current.login({ identifier: 'ana', password: 'secret', remember: false });
  await vi.waitFor(() => expect(sessionStorage.getItem(sessionKey)).toBe('token-7'));
  // A reload at this very moment would start with 'token-7'. If the tab were still marked as that
  // of account 6, it would take its own new user for a stranger.
  expect(sessionStorage.getItem('nimbra.auth.tab-user')).toBe('5');
  release();
  await entering;
});

test('a page in which somebody has worked ends before it has the token of the next one, and leaves what their start needs', async () => {
  const session = await openSignedIn();
  // Ana's session has been open in this page, so what she had on screen may still be in its memory
  // when the next person signs in.
  await session.current.logout();
  server.answer = () => ({ data: { token: 'token-6', text_key: 'key-6', user: { id: 6 } } });
  // The mock is shared by the whole file, so calls from earlier tests would be counted.
  vi.mocked(loadAnew).mockClear();
  await session.current.login({ identifier: 'ben', password: 'secret', remember: false });
  expect(loadAnew).toHaveBeenCalledOnce();
  // The old page never gets the new token for its requests. Token and text key wait in
  // sessionStorage for the page that is loaded next.
  expect(getAuthToken()).toBeNull();
  expect(sessionStorage).toMatchObject({ [sessionKey]: 'token-6', [`${sessionKey}.text-key`]: 'key-6' });
});

test('on a device whose store is full, the next person can sign in', async () => {
  localStorage.setItem('nimbra.auth.turn', '6');
  const session = await openSession();
  server.answer = () => ({ data: { token: 'token-7', user } });
  // Replaced on the prototype, so localStorage and sessionStorage both refuse to write. Reading
  // and removing still work.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError');
  });
  await session.current.login({ identifier: 'ana', password: 'secret', remember: false });
  await vi.waitFor(() => expect(session.current.authenticated).toBe(true));
  // Waits a frame, so that an effect which sees the old turn has had its chance to close the
  // session again.
  await new Promise((resolve) => requestAnimationFrame(resolve));
  full.mockRestore();
  expect(session.current).toMatchObject({ authenticated: true, user });
  // Other tabs hear that the former name is gone, and don't put their own there.
  window.dispatchEvent(new StorageEvent('storage', { key: 'nimbra.auth.turn', newValue: null }));
  // The name of account 6 can't be overwritten in a full store, but it can be removed. Left there,
  // it would say that the device is somebody else's.
  expect(localStorage.getItem('nimbra.auth.turn')).toBeNull();
});

test('a device shows the secrets of its accounts at the next sign-in, also after a sign-out', async () => {
  const session = await openSession();
  // Returns the secrets that this sign-in sent, not the one it received, so each expectation below
  // shows what the earlier rounds left behind.
  const signIn = async (device_secret: string, id = user.id) => {
    server.answer = ({ url }) =>
      url === '/auth/login'
        ? { data: { token: 'token-7', device_secret, user: { ...user, id } } }
        : undefined;
    await session.current.login({ identifier: 'ana', password: 'secret', remember: false });
    await session.current.logout();
    const sent = server.requests.findLast(({ url }) => url === '/auth/login');
    return JSON.parse(sent?.data ?? '').device_secrets;
  };
  expect(await signIn('first')).toBeUndefined();
  expect(await signIn('of Ben', 6)).toEqual(['first']);
  expect(await signIn('second')).toEqual(['first', 'of Ben']);
  // Ana's 'second' has replaced her 'first' and moved to the end, behind Ben's: one secret for
  // each account, the newest last.
  expect(await signIn('third')).toEqual(['of Ben', 'second']);
});

test('what was typed before the browser had a key for it is locked as soon as the server gives one', async () => {
  const text = (id: string, narrative: string) => ({
    ...{ id, actor_id: user.id, school_id: null, school_year_id: null, form: 'record 4' },
    ...{ typed_at: nowIso(), text: JSON.stringify({ typed: { narrative }, writes: [] }) },
  });
  // Written straight into the store in readable form, as a text from a time without a key would
  // lie there.
  await browserWorkspaceStore.set('unfinished:former', text('former', 'Of the former release'));
  localStorage.setItem(rememberedKey, 'token-1');
  setAuthToken('token-1');
  await rememberOfflineUser(user, 'token-1');
  server.answer = () => 'unreachable';
  const session = await openSession();
  // The key comes from the server, so a start without connection has none, and what is typed now
  // is kept readable too.
  expect(session.current.offline).toBe(true);
  alignScopeWithUser(user);
  const form = createTextKeeper('record 4');
  const closeForm = holdText(form);
  form.keep({ narrative: 'Typed without signal' });
  const kept = async () => JSON.stringify(await browserWorkspaceStore.list('unfinished:'));
  // The store may list the two texts in either order, so both are allowed.
  await expect.poll(kept).toMatch(/Of the former release.*Typed without signal|Typed.*Of the former/);

  server.answer = ({ url }) => (url === '/auth/session' ? { data: { user, text_key: 'key-5' } } : undefined);
  window.dispatchEvent(new Event('online'));
  // Both texts must become unreadable in the store, the one from before as well as the one just
  // typed.
  await expect.poll(kept).not.toMatch(/former release|Typed/);
  // The cached user lies in the same store as the locked texts, so a key written there would open
  // them.
  expect(JSON.stringify(await cachedOfflineUser('token-1'))).not.toContain('key-5');

  closeForm();
  const again = createTextKeeper('record 4');
  // A new keeper has nothing in memory and must read from the store: the text was locked, not
  // lost.
  await expect.poll(async () => (await again.find())?.text).toContain('Typed without signal');
  await session.current.logout();
  expect(JSON.stringify([{ ...localStorage }, { ...sessionStorage }])).not.toContain('key-5');
  // The number of an account that was removed may be given again.
  server.answer = () => ({ data: { token: 'token-8', user, text_key: 'key-8' } });
  // The account number is the same as before but the key is another, so the number alone must not
  // lead to the former texts. They are not reported as unreadable records either.
  await session.current.login({ identifier: 'ben', password: 'secret', remember: false });
  alignScopeWithUser(user);
  expect(await createTextKeeper('record 4').find()).toBeNull();
  expect(unreadableRecords()).toBe(0);
});

describe('a signed-in session', () => {
  test('has the work mode of its account, not one that the last person left behind', async () => {
    setWorkMode('librarian');
    localStorage.setItem(rememberedKey, 'token-1');
    // `null` means that the account has no work mode. It must empty the one left behind, not be
    // passed over as a missing value.
    server.answer = () => ({ data: { user: { id: 6, active_work_mode: null } } });
    const session = await openSession();
    expect([session.current.user?.id, getWorkMode()]).toEqual([6, '']);
  });

  test('takes the work mode back that the server refuses', async () => {
    const session = await openSignedIn();
    server.answer = () => ({ status: 403, data: { message: 'Not your function.' } });
    const result = await session.current.switchWorkMode('librarian');
    expect(result).toEqual({ ok: false, message: 'Not your function.' });
    // The request already carries the new mode in its header, before the server has agreed. That
    // is why a refusal has to put the old one back.
    expect(server.requests.at(-1)?.headers.get('X-Nimbra-Work-Mode')).toBe('librarian');
    expect(getWorkMode()).toBe('adviser');
  });

  test('goes on in another function when its own was taken away', async () => {
    const session = await openSignedIn();
    // Only the session's address still answers. The code in the refusal tells a lost function from
    // an ordinary 403 and makes the page ask who the user is now.
    server.answer = ({ url }) =>
      url === '/auth/session'
        ? { data: { user: { ...user, active_work_mode: 'librarian' } } }
        : { status: 403, data: { message: 'Not your function.', code: 'function_lost' } };
    // The request that met the refusal still fails for its caller; the session catches up
    // afterwards, which is why the next line waits.
    await expect(apiClient.get('/notifications')).rejects.toThrow();
    await vi.waitFor(() => expect(session.current.user?.active_work_mode).toBe('librarian'), 5_000);
    expect(getWorkMode()).toBe('librarian');
  });

  test('switches without connection to a function that the device has seen, and to none that was taken away', async () => {
    // Read anew at each request, so a later assignment changes what the server says from then on.
    let held = ['adviser', 'librarian', 'nurse'];
    const session = await openSignedIn();
    server.answer = ({ headers }) => {
      const active_work_mode = headers.get('X-Nimbra-Work-Mode');
      return {
        data: { user: { ...user, active_work_mode, work_modes: held.map((key) => ({ key, label: key })) } },
      };
    };
    // Goes through all three with connection, so that the device has seen each of them. The last
    // one, librarian, is then the mode in use.
    for (const mode of ['adviser', 'nurse', 'librarian']) await session.current.switchWorkMode(mode);
    held = ['adviser', 'librarian'];
    // The device learns here that nurse was taken away. Having seen it once is then no longer
    // enough to switch to it without connection.
    await session.current.refreshPendingApproval();

    server.answer = () => 'unreachable';
    expect(await session.current.switchWorkMode('nurse')).toMatchObject({ ok: false });
    expect(getWorkMode()).toBe('librarian');
    expect(await session.current.switchWorkMode('adviser')).toMatchObject({ ok: true });
    expect(getWorkMode()).toBe('adviser');
    const shown = { active_work_mode: 'adviser', work_modes: held.map((key) => ({ key, label: key })) };
    await vi.waitFor(() => expect(session.current.user).toMatchObject(shown));
    // The cached user has to take the switch along, or a reload without connection would open in
    // the former function.
    expect(await cachedOfflineUser('token-1')).toMatchObject(shown);
  });

  test('keeps the last of two work modes, whichever answer comes last', async () => {
    const session = await openSignedIn();
    let answerLate = () => {};
    const late = new Promise<{ data: object }>((resolve) => {
      // In this test the reply is the user itself, without a `user` around it.
      answerLate = () => resolve({ data: { ...user, active_work_mode: 'nurse' } });
    });
    server.answer = ({ headers }) =>
      headers.get('X-Nimbra-Work-Mode') === 'nurse'
        ? late
        : { data: { ...user, active_work_mode: 'librarian' } };
    const first = session.current.switchWorkMode('nurse');
    // Waits until the first request has left. Only then does the second switch overtake one that
    // is under way.
    await vi.waitFor(() => expect(server.header('X-Nimbra-Work-Mode')).toContain('nurse'));
    await session.current.switchWorkMode('librarian');
    answerLate();
    // The late answer is a success for the server, but its caller hears that the switch didn't
    // take place, and neither the user nor the mode changes.
    expect(await first).toMatchObject({ ok: false });
    await vi.waitFor(() => expect(session.current.user?.active_work_mode).toBe('librarian'));
    expect(getWorkMode()).toBe('librarian');
  });

  test('that the server ends late takes no session along that another tab has opened since', async () => {
    const session = await openSignedIn();
    // Another tab has saved its token under the shared key. The 401 is about 'token-1', so only
    // that one may be removed.
    localStorage.setItem(rememberedKey, 'token-2');
    server.answer = () => ({ status: 401 });
    await apiClient.get('/notifications').catch(() => undefined);
    await vi.waitFor(() => expect(session.current.authenticated).toBe(false));
    expect(localStorage.getItem(rememberedKey)).toBe('token-2');
  });

  test('that the server ends leads the next person to no page that was opened meanwhile', async () => {
    // Not awaited yet: the address changes while the session is ending, and the page opened in
    // between must still count as Ana's when account 6 comes.
    const ending = endSession('token-1', user.id);
    history.replaceState(null, '', '/sections');
    await ending;
    expect(isPageOfAnother('/sections', 6)).toBe(true);
  });

  test('makes way for who signs in at another tab: it tells what has to stay, and spares what is theirs', async () => {
    const session = await openSignedIn();
    // The change can't be delivered, so it is still waiting when the tab makes way, and the
    // farewell has to count it.
    server.answer = ({ url }) => (url === '/tavrel/attendance/daily' ? { status: 500 } : undefined);
    const write = { endpoint: '/tavrel/attendance/daily', description: 'Attendance' };
    await appendOfflineOperation(buildOfflineOperation({ actorId: user.id, ...write }));
    // What a sign-in at another tab leaves in the localStorage that all tabs share: the turn, the
    // token and the work mode of account 6.
    const ofNext = {
      'nimbra.auth.turn': '6',
      [rememberedKey]: 'token-6',
      'nimbra:tavrel:work-mode:v1': 'librarian',
    };
    Object.assign(localStorage, ofNext);
    // A browser sends this event only to the other tabs, never to the one that wrote, so the test
    // has to send it.
    window.dispatchEvent(new StorageEvent('storage', { key: 'nimbra.auth.turn', newValue: '6' }));
    await vi.waitFor(() => expect(session.current).toMatchObject({ left: true, authenticated: false }));
    expect(farewell()).toMatch(/another account has signed in.* 1 change waits on this device for you/);
    expect(localStorage).toMatchObject(ofNext);
    // This tab gives up its own token and mode, while those of the next person, checked just
    // above, stay in localStorage.
    expect([getAuthToken(), getWorkMode()]).toEqual([null, '']);
    await vi.waitFor(() => expect(server.urls()).toContain('/auth/revoked-tokens'));
    await emptyOutbox(user.id);
  });

  test('makes way at its start, too, where the tab has yet to learn whose it is', async () => {
    // The token is there without a mark of whose tab it is. Only the server's reply tells that it
    // is Ana's, and only then can it be compared with the turn of account 6.
    sessionStorage.setItem(sessionKey, 'token-1');
    const ofNext = { 'nimbra.auth.turn': '6', 'nimbra:tavrel:work-mode:v1': 'librarian' };
    Object.assign(localStorage, ofNext);
    server.answer = () => ({ data: { data: { user } } });
    const session = await openSession();
    await vi.waitFor(() => expect(session.current).toMatchObject({ left: true, authenticated: false }));
    expect(farewell()).toMatch(/another account has signed in/);
    expect(localStorage).toMatchObject(ofNext);
  });

  test('a sign-out on a slow line doesn’t end the session of who has signed in at another tab meanwhile', async () => {
    const session = await openSignedIn();
    const ofNext = { 'nimbra.auth.turn': '6', [rememberedKey]: 'token-6' };
    Object.assign(localStorage, ofNext);
    window.dispatchEvent(new StorageEvent('storage', { key: 'nimbra.auth.turn', newValue: '6' }));
    await vi.waitFor(() => expect(session.current.authenticated).toBe(false));
    // By now the saved token is that of account 6. A sign-out pressed in Ana's tab must not remove
    // it, neither while that tab is closing nor, as in the second call, once it has left.
    await session.current.logout();
    await vi.waitFor(() => expect(session.current.left).toBe(true));
    await session.current.logout();
    expect(localStorage).toMatchObject(ofNext);
  });

  test('stays closed when a check is still being noted down on the device', async () => {
    const session = await openSignedIn();
    let release = () => {};
    const storeBusy = new Promise<void>((resolve) => {
      release = resolve;
    });
    // Goes on only when the lock is really held; otherwise the check below might get it first and
    // finish too early.
    await new Promise<void>((locked) => {
      void lockWorkspace(() => {
        locked();
        return storeBusy;
      });
    });
    const check = session.current.refreshPendingApproval();
    // The first of the two requests came from the start. The second has been sent, and noting down
    // its answer needs the lock that is held here.
    await vi.waitFor(() => expect(server.urls().filter((url) => url === '/auth/session')).toHaveLength(2));
    const leaving = session.current.logout();
    release();
    await leaving;
    // The check was waiting for the lock before the sign-out, so it could note Ana down again.
    // Nothing of her may be left once the sign-out is done.
    expect(await cachedOfflineUser('token-1')).toBeNull();
    expect(await check).toMatchObject({ ok: false });
    await vi.waitFor(() => expect(session.current).toMatchObject({ authenticated: false, user: null }));
  });

  test('ends with nothing of the person in the page, also when an answer is still on its way', async () => {
    const session = await openSignedIn();
    selectScope({ school_id: 9 });
    let answerLate = () => {};
    const late = new Promise<{ data: object }>((resolve) => {
      // The late answer brings a renewed token, which would bring the session back if it were
      // still taken up.
      answerLate = () => resolve({ data: { access_token: 'token-2', user } });
    });
    server.answer = ({ url }) => (url === '/auth/session' ? late : 'unreachable');
    const check = session.current.refreshPendingApproval();
    const leaving = session.current.logout();
    // The answer is let go only after the sign-out has been sent, so it arrives in the middle of
    // it.
    await vi.waitFor(() => expect(server.urls()).toContain('/auth/logout'));
    answerLate();
    await leaving;
    await check;
    const signOut = server.requests.find(({ url }) => url === '/auth/logout');
    // The server has to be told which session ends, so the request still carries the old token
    // although the page is giving it up.
    expect(signOut?.headers.get('Authorization')).toBe('Bearer token-1');
    await vi.waitFor(() =>
      expect(session.current).toMatchObject({ authenticated: false, ready: true, user: null }),
    );
    expect([getAuthToken(), getWorkMode(), currentScope()]).toEqual([null, '', {}]);
    const traces = JSON.stringify([{ ...localStorage }, { ...sessionStorage }]);
    // Searches keys and values of both storages at once: no token, no name and no work mode may be
    // left under any key.
    expect(traces).not.toMatch(/token-|Reyes|adviser/);
  });
});

/**
 * Shows the address that `ProtectedRoute` hands over in the router's state, so a test can read
 * where the sign-in would lead.
 */
function SignInStandIn() {
  return <p>Sign in, then go to {useLocation().state?.from ?? 'your own start page'}</p>;
}

describe('the pages', () => {
  function open(path: string) {
    // The router reads the address when it mounts, so it has to be set before.
    history.replaceState(null, '', path);
    return render(
      <BrowserRouter>
        <AuthProvider>
          <Suspense>
            <Routes>
              <Route path="/login" element={<SignInStandIn />} />
              <Route
                path="*"
                element={
                  <ProtectedRoute>
                    <p>Class record</p>
                  </ProtectedRoute>
                }
              />
            </Routes>
          </Suspense>
        </AuthProvider>
      </BrowserRouter>,
    );
  }

  test('lead a visitor through the sign-in', async () => {
    // The query and the part after # have to come along, or the visitor would land on another
    // period or place of the page.
    const path = '/class-records/3?period=2#scores';
    const screen = await open(path);
    await expect.element(screen.getByText(`Sign in, then go to ${path}`)).toBeVisible();
  });

  test('open for a Google student once the adviser approves', async () => {
    localStorage.setItem(rememberedKey, 'token-1');
    // Read at each request, so changing it later plays the adviser's approval between two checks.
    let access_state = 'pending_approval';
    server.answer = () => ({ data: { user: { ...user, access_state } } });
    const screen = await open('/class-records/3');
    await screen.getByRole('button', { name: 'Check approval status' }).click();
    await expect.element(screen.getByText('Still awaiting adviser approval.')).toBeVisible();
    access_state = 'active';
    await screen.getByRole('button', { name: 'Check approval status' }).click();
    await expect.element(screen.getByText('Class record')).toBeVisible();
  });

  test('that a waiting student leaves are not opened for the next person', async () => {
    localStorage.setItem(rememberedKey, 'token-1');
    server.answer = () => ({ data: { user: { ...user, access_state: 'pending_approval' } } });
    const screen = await open('/class-records/3');
    await screen.getByRole('button', { name: 'Sign out' }).click();
    // The start page instead of '/class-records/3': whoever signs in next may be another person,
    // so a chosen sign-out passes no address on.
    await expect.element(screen.getByText('Sign in, then go to your own start page')).toBeVisible();
  });
});
