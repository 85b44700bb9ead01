import { beforeEach, expect, test, vi } from 'vitest';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { cachedOfflineUser, rememberOfflineUser } from '@/app/offline/identity';
import {
  appendOfflineOperation,
  buildOfflineOperation,
  listOfflineOperations,
} from '@/app/offline/operations';
import { readSnapshot, saveSnapshot } from '@/app/offline/snapshots';
import { scheduleAttendanceReminders } from '@/app/push/nativePush';
import { emptyOutbox } from '@/app/saving/testOutbox';
import { installPlugins } from '@/plugins/install';
import { createStandInBridge } from '@/plugins/stand-in/bridge';
import { clearSession, signOut } from './signOut';
import { readStoredToken, saveStoredToken } from './tokenStore';

vi.mock('@/app/config/config', async (original) => ({
  ...(await original<typeof import('@/app/config/config')>()),
  isNativeShell: true,
}));

const values = new Map<string, string>();

beforeEach(async () => {
  values.clear();
  const bridge = createStandInBridge({
    getItem: (key) => values.get(key) ?? null,
    setItem: (key, value) => void values.set(key, value),
    removeItem: (key) => void values.delete(key),
  });
  vi.stubGlobal('window', Object.assign(new EventTarget(), { nimbraShell: bridge }));
  vi.stubGlobal('navigator', { platform: 'Linux armv8l', onLine: true });
  installPlugins(bridge);
  await emptyOutbox(5);
});

test.each([
  ['the server answers', undefined],
  ['there is no connection', 'unreachable' as const],
])('a shared phone keeps only unsent writes when %s', async (_when, answer) => {
  const server = startTestServer(() => answer);
  await saveStoredToken('token-5', true);
  setAuthToken('token-5');
  await rememberOfflineUser({ id: 5, name: 'Ana Reyes' }, 'token-5');
  await saveSnapshot('attendance', 5, '1:9:3', { learner: 'Ben Cruz' });
  await scheduleAttendanceReminders([{ subject: 'Music', teacher: 'Lea Cruz' }]);
  const write = { endpoint: '/tavrel/attendance/daily', description: 'Attendance' };
  await appendOfflineOperation(buildOfflineOperation({ actorId: 5, ...write }));

  await Promise.all([signOut(), signOut()]);

  expect(server.urls().slice(0, 2)).toEqual(['/notifications/device-tokens', '/auth/logout']);
  expect(server.header('Authorization').slice(0, 2)).toEqual(['Bearer token-5', 'Bearer token-5']);
  expect(await readStoredToken()).toBeNull();
  expect(await cachedOfflineUser('token-5')).toBeNull();
  expect(await readSnapshot('attendance', 5, '1:9:3')).toBeNull();
  expect(await listOfflineOperations(5)).toMatchObject([write]);
  expect([...values.values()].join()).not.toMatch(/Reyes|Cruz/);
});

test('a session that was ended elsewhere leaves no reminders on the phone', async () => {
  startTestServer();
  await scheduleAttendanceReminders([{ subject: 'Music', teacher: 'Lea Cruz' }]);
  await clearSession('token-5');
  expect([...values.values()].join()).not.toContain('Lea Cruz');
});

test('a push service that never answers keeps nobody signed in', async () => {
  const server = startTestServer();
  const bridge = window.nimbraShell;
  const answer = bridge?.exec;
  if (!bridge || !answer) throw new Error('The shell is missing.');
  bridge.exec = (service, ...call) => service !== 'NimbraNotifications' && answer(service, ...call);
  await saveStoredToken('token-5', true);
  setAuthToken('token-5');
  vi.useFakeTimers().setTimerTickMode('nextTimerAsync');
  await signOut();
  vi.useRealTimers();
  expect(server.urls()).toEqual(['/auth/logout']);
  expect(await readStoredToken()).toBeNull();
});
