import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { installPlugins } from '@/plugins/install';
import { createStandInBridge, type StandInBridge } from '@/plugins/stand-in/bridge';
import { restoreSession } from './restore';
import { login } from './signIn';

vi.mock('@/app/config/config', async (original) => ({
  ...(await original<typeof import('@/app/config/config')>()),
  isNativeShell: true,
}));

const user = { id: 5, name: 'Ana Reyes' };
const silence = 'The secure storage of this device does not answer. Try again.';
let phone: StandInBridge;

beforeEach(() => {
  const values = new Map<string, string>([['nimbra-shell-stand-in:token', 'token-5']]);
  phone = createStandInBridge({
    getItem: (key) => values.get(key) ?? null,
    setItem: (key, value) => void values.set(key, value),
    removeItem: (key) => void values.delete(key),
  });
  vi.stubGlobal('window', Object.assign(new EventTarget(), { nimbraShell: phone }));
  vi.stubGlobal('navigator', { platform: 'Linux armv8l', onLine: true });
  installPlugins(phone);
  setAuthToken(null);
  startTestServer(() => ({ data: { data: { access_token: 'token-6', user } } }));
  vi.useFakeTimers().setTimerTickMode('nextTimerAsync');
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a start says that the token can’t be read, and finds it once the store answers', async () => {
  phone.silence('NimbraSecureToken');
  expect(await restoreSession()).toMatchObject({ ready: false, initializationError: silence });
  phone.ok('NimbraSecureToken');
  expect(await restoreSession()).toMatchObject({ ready: true, user });
});

const signIn = async () => {
  const enter = vi.fn();
  const result = await login({ identifier: 'ana', password: 'secret-1', remember: true }, enter);
  return { result, entered: enter.mock.calls };
};

test('a sign-in needs no offline copy', async () => {
  for (const action of ['getData', 'setData', 'removeData']) phone.silence(`NimbraSecureToken.${action}`);
  const started = Date.now();
  expect(await signIn()).toEqual({ result: { ok: true }, entered: [[user, 'token-6']] });
  expect(Date.now() - started).toBeLessThan(10_000);
});

test('a sign-in whose token can’t be kept says so, and leaves none for the next start', async () => {
  phone.silence('NimbraSecureToken.set');
  expect(await signIn()).toEqual({ result: { ok: false, message: silence }, entered: [] });
  await vi.waitFor(async () => expect(await restoreSession()).toMatchObject({ ready: true, user: null }));
});
