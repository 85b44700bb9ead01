import { beforeEach, expect, test, vi } from 'vitest';
import { addPushSubscription, removePushSubscription } from './api';
import { disablePush, enablePush, getPushStatus } from './push';

vi.mock('./api', () => ({ addPushSubscription: vi.fn(), removePushSubscription: vi.fn() }));
vi.mock('@/app/config/config', async (original) => {
  const { buildConfig } = await original<typeof import('@/app/config/config')>();
  return { isNativeShell: false, buildConfig: { ...buildConfig, webPushPublicKey: 'BPq_-w' } };
});

const endpoint = 'https://push.example/1';

/** A browser whose push service knows, or doesn't know, this device. */
function openBrowser({ subscribed = false, permission = 'granted' } = {}) {
  const subscription = { endpoint, toJSON: () => ({ keys: { auth: 'a' } }), unsubscribe: vi.fn() };
  const pushManager = {
    getSubscription: async () => (subscribed ? subscription : null),
    subscribe: vi.fn(async () => subscription),
  };
  // The worker of a first visit is still installing when the page asks for it.
  const installing = { ...pushManager, subscribe: () => Promise.reject(new Error('No active worker.')) };
  const serviceWorker = {
    register: async () => ({ pushManager: installing }),
    ready: Promise.resolve({ pushManager }),
  };
  const PushManager = { supportedContentEncodings: ['aes128gcm'] };
  const Notification = { permission, requestPermission: async () => permission };
  vi.stubGlobal('window', { isSecureContext: true, PushManager, Notification });
  vi.stubGlobal('PushManager', PushManager);
  vi.stubGlobal('Notification', Notification);
  vi.stubGlobal('navigator', { serviceWorker });
  return { subscription, pushManager };
}

beforeEach(() => void vi.clearAllMocks());

test('switching on subscribes a new device with the server key, and only posts a known one again', async () => {
  const fresh = openBrowser();
  expect(await enablePush()).toMatchObject({ enabled: true });
  expect(fresh.pushManager.subscribe).toHaveBeenCalledExactlyOnceWith({
    userVisibleOnly: true,
    applicationServerKey: Uint8Array.from([0x04, 0xfa, 0xbf, 0xfb]),
  });

  const known = openBrowser({ subscribed: true });
  await enablePush();
  expect(known.pushManager.subscribe).not.toHaveBeenCalled();
  expect(addPushSubscription).toHaveBeenCalledTimes(2);
  expect(addPushSubscription).toHaveBeenLastCalledWith({
    endpoint,
    keys: { auth: 'a' },
    content_encoding: 'aes128gcm',
    device_name: 'Web device',
  });
});

test('a refused permission sends nothing', async () => {
  openBrowser({ permission: 'denied' });
  await expect(enablePush()).rejects.toThrow('Notification permission was not granted.');
  expect(addPushSubscription).not.toHaveBeenCalled();
});

test('switching off tells the server and the browser, when there is a subscription', async () => {
  openBrowser();
  expect(await disablePush()).toMatchObject({ supported: true, enabled: false });
  expect(removePushSubscription).not.toHaveBeenCalled();

  const { subscription } = openBrowser({ subscribed: true });
  expect(await getPushStatus()).toMatchObject({ enabled: true });
  await disablePush();
  expect(removePushSubscription).toHaveBeenCalledExactlyOnceWith(endpoint);
  expect(subscription.unsubscribe).toHaveBeenCalledOnce();
});
