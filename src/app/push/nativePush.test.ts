import { beforeEach, expect, test, vi } from 'vitest';
import { describeRequestError } from '@/app/http/reply';
import { createStandInBridge, type StandInBridge } from '@/plugins/stand-in/bridge';
import { addDeviceToken, removeDeviceToken } from './api';
import {
  readPendingNativeRoute,
  registerNativePush,
  removeNativePushToken,
  renewNativePush,
  scheduleAttendanceReminders,
} from './nativePush';
import { disablePush, enablePush, getPushStatus } from './push';

vi.mock('./api', () => ({ addDeviceToken: vi.fn(), removeDeviceToken: vi.fn() }));
vi.mock('@/app/config/config', async (original) => ({
  ...(await original<typeof import('@/app/config/config')>()),
  isNativeShell: true,
}));

const values = new Map<string, string>();
const remember = (name: string, value: string) => values.set(`nimbra-shell-stand-in:${name}`, value);
let shell: StandInBridge;

beforeEach(() => {
  vi.clearAllMocks();
  values.clear();
  const localStorage = {
    getItem: (key: string) => values.get(key) ?? null,
    setItem: (key: string, value: string) => void values.set(key, value),
    removeItem: (key: string) => void values.delete(key),
  };
  shell = createStandInBridge(localStorage);
  vi.stubGlobal('window', { nimbraShell: shell, localStorage });
  vi.stubGlobal('navigator', { platform: 'Linux armv8l' });
});

const actions = () => shell.calls.map(({ action }) => action);

test('registers the device token with the running version', async () => {
  expect(await registerNativePush()).toEqual({ supported: true, enabled: true, permission: 'granted' });
  expect(addDeviceToken).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ token: 'stand-in-device-token', platform: 'android', version_code: 280 }),
  );
  expect(actions()).toEqual(['request', 'token', 'schedule']);
});

test('sends nothing without the permission, and says so when the user asked for push', async () => {
  remember('permission', 'denied');
  expect(await registerNativePush()).toMatchObject({ supported: true, enabled: false, permission: 'denied' });
  const shown = await enablePush().catch((failure) => describeRequestError(failure));
  expect(shown).toBe('Notification permission was not granted.');
  expect(addDeviceToken).not.toHaveBeenCalled();
});

test('notifications that were switched off stay off when the app starts again', async () => {
  await enablePush();
  expect(await getPushStatus()).toMatchObject({ enabled: true });
  await disablePush();
  await renewNativePush();
  expect(await getPushStatus()).toMatchObject({ enabled: false, permission: 'granted' });
  expect(addDeviceToken).toHaveBeenCalledOnce();
  await enablePush();
  expect(await getPushStatus()).toMatchObject({ enabled: true });
});

test('forgets the token on the device even when the server does not answer', async () => {
  vi.mocked(removeDeviceToken).mockRejectedValueOnce(new Error('offline'));
  await expect(removeNativePushToken()).rejects.toThrow('offline');
  expect(actions()).toContain('deleteToken');
});

test('hands over at most 96 reminders', async () => {
  const periods = Array.from({ length: 120 }, (_, id) => ({ id }));
  expect(await scheduleAttendanceReminders(periods)).toMatchObject({ scheduled: 96 });
});

test.each([
  ['/class-record', '/class-record'],
  ['/attendance?day=1', null],
  ['https://elsewhere.example/', null],
  ['//elsewhere', null],
  ['', null],
])('a tapped notification for %j opens %j', async (asked, route) => {
  remember('pending-route', asked);
  expect(await readPendingNativeRoute()).toBe(route);
});
