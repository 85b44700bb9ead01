/*
 * Checks asset and sign-in addresses for the browser and the native shell. The build setting is
 * read once, as the config module loads, so each case stubs it before importing, and modules are
 * reset afterwards.
 */
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => {
  vi.unstubAllEnvs();
  vi.resetModules();
});

const places = {
  browser: {
    assets: ['/x.png', '/x.png', '/'],
    login: ['/login', '/login?from=%2F', '/login?from=%2Fstudents%2F5%3Ftab%3Da'],
  },
  shell: {
    assets: ['./x.png', './x.png', './'],
    login: ['#/login', '#/login?from=%2F', '#/login?from=%2Fstudents%2F5%3Ftab%3Da'],
  },
};

test.each(Object.entries(places))('addresses in the %s', async (place, expected) => {
  vi.stubEnv('VITE_NATIVE_SHELL', place === 'shell' ? 'true' : '');
  const { assetUrl, loginPath } = await import('./addresses');
  expect(['/x.png', '//x.png', ''].map(assetUrl)).toEqual(expected.assets);
  expect(['', '/', '/students/5?tab=a'].map(loginPath)).toEqual(expected.login);
});
