/*
 * Tries the choice between the fetched selfie and the kept copy, for the app and for a browser.
 * Each case sets the environment and the network state first, then imports the module anew.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const getOwnPhoto = vi.fn();
const saveSnapshot = vi.fn();
const fresh = new Uint8Array([1, 2]);

beforeEach(() => {
  // The shell flag is a constant of the config module, so modules must load again to see another
  // environment.
  vi.resetModules();
  vi.doMock('@/app/offline/api', () => ({ getOwnPhoto }));
  vi.doMock('@/app/offline/snapshots', () => ({
    saveSnapshot,
    readSnapshot: async () => ({ data: { base64: btoa('an older one') } }),
  }));
  saveSnapshot.mockResolvedValue(true);
});
afterEach(() => {
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

async function selfie({ inApp = true, online = true, status = 200 }) {
  vi.stubEnv('VITE_NATIVE_SHELL', inApp ? 'true' : '');
  vi.stubGlobal('navigator', { onLine: online });
  // Imported after the reset, so this is the same class that the freshly loaded modules use.
  const { RequestError } = await import('@/app/http/send');
  getOwnPhoto.mockImplementation(async () => {
    if (status === 200) return fresh;
    // Status 0 stands for no response at all: the error then carries none.
    throw new RequestError('refused', status ? { status, data: {} } : undefined);
  });
  const { readSelfie } = await import('./faceReference');
  return readSelfie(7).then(
    (photo) => photo.text(),
    (failure: Error) => failure.message,
  );
}

test('the fetched selfie counts, also on a device that is too full to keep it', async () => {
  saveSnapshot.mockResolvedValue(false);
  // The bytes 1 and 2 read as text; in base64 they are "AQI=", as the saved copy shows.
  expect(await selfie({})).toBe('\x01\x02');
  expect(saveSnapshot).toHaveBeenLastCalledWith('biometric-reference', 7, 'profile', { base64: 'AQI=' });
});

test.each([
  ['the server can’t be reached', { status: 0 }, 'an older one'],
  ['the device is offline', { online: false }, 'an older one'],
  ['the server has no selfie any more', { status: 404 }, 'refused'],
  ['a browser keeps none', { status: 0, inApp: false }, 'refused'],
  ['a browser is offline', { online: false, inApp: false }, expect.stringMatching(/^Reconnect once/)],
])('when %s', async (_case, given, expected) => {
  expect(await selfie(given)).toEqual(expected);
});
