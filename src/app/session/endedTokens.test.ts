/*
 * Follows an ended token from sign-out until the server has heard of it, against a test server and
 * a localStorage made from a map. The tests look at the requests sent and at what is left in that
 * map. The last ones make the offline store hang, to show that nobody waits for it without end.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { browserWorkspaceStore } from '@/app/offline/browserStore';
import { isEndedToken, recallEndedTokens, reportEndedTokens } from './endedTokens';
import { clearSession, signOut } from './signOut';

/** The SHA-256 digest of "token-5". */
const digest = '6fcb1cf1b113a341db0fa49dc95fcb841140e6ef6e05ac4cf9b0a5b22a0f056c';

const values = new Map<string, string>();

beforeEach(() => {
  values.clear();
  const localStorage = {
    getItem: (key: string) => values.get(key) ?? null,
    setItem: (key: string, value: string) => void values.set(key, value),
    removeItem: (key: string) => void values.delete(key),
  };
  vi.stubGlobal('window', Object.assign(new EventTarget(), { localStorage }));
  // Without onLine, reportEndedTokens would return before it sends anything.
  vi.stubGlobal('navigator', { onLine: true });
});

test('a sign-out that the server could not hear is reported later, by its digest alone', async () => {
  const server = startTestServer(() => 'unreachable');
  setAuthToken('token-5');
  await signOut();
  // The sign-out goes on to report the digest by itself; that fails as well, so the digest stays
  // in the list.
  await vi.waitFor(() => expect(server.urls()).toEqual(['/auth/logout', '/auth/revoked-tokens']));
  expect([...values.values()].join()).not.toContain('token-5');
  expect(await isEndedToken('token-5')).toBe(true);

  server.answer = () => ({});
  await reportEndedTokens();
  expect(server.requests.at(-1)).toMatchObject({
    url: '/auth/revoked-tokens',
    data: JSON.stringify({ digests: [digest] }),
  });
  // The digest stands in the body, and the request carries no token.
  expect(server.header('Authorization').at(-1)).toBeUndefined();
  await reportEndedTokens();
  // Logout, the failed report and the successful one make three. The last call finds an empty list
  // and sends nothing.
  expect(server.requests).toHaveLength(3);
  expect(values.size).toBe(0);
});

test('one that it has heard is not reported again', async () => {
  const server = startTestServer();
  setAuthToken('token-5');
  await signOut();
  // An emptied list is removed together with its key, so the map ends at size 0.
  await vi.waitFor(() => expect(values.size).toBe(0));
  expect(server.urls()).toEqual(['/auth/logout']);
});

test.each([
  { what: 'start', act: recallEndedTokens },
  { what: 'end of a session', act: () => clearSession('token-5') },
])('a store that stays silent holds up no $what', async ({ act }) => {
  // Never settles, so only a time limit in the code under test can end the wait.
  const silent = new Promise<never>(() => {});
  vi.spyOn(browserWorkspaceStore, 'list').mockReturnValue(silent);
  vi.spyOn(browserWorkspaceStore, 'get').mockReturnValue(silent);
  // The faked clock jumps to the next timer by itself, so that limit passes without real waiting.
  vi.useFakeTimers().setTimerTickMode('nextTimerAsync');
  await act();
  vi.useRealTimers();
});
