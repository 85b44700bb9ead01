import { afterEach, describe, expect, test } from 'vitest';
import { secureTokenPlugin } from '@/plugins/install';
import { createStandInBridge } from '@/plugins/stand-in/bridge';
import type { AuthEnvironment } from './authEnvironment';
import { tabTokenResponder } from './tabTokens';
import { clearStoredToken, readStoredToken, replaceStoredToken, saveStoredToken } from './tokenStore';

const rememberedKey = 'nimbra.auth.remembered.token';
const sessionKey = 'nimbra.auth.session.token';

function fakeStorage(): Storage {
  const values = new Map<string, string>();
  return {
    getItem: (key) => values.get(key) ?? null,
    setItem: (key, text) => void values.set(key, text),
    removeItem: (key) => void values.delete(key),
    clear: () => values.clear(),
    key: (index) => [...values.keys()][index] ?? null,
    get length() {
      return values.size;
    },
  };
}

const tabs: AuthEnvironment[] = [];

/** A browser tab; tabs of one browser share the local storage. */
function openTab(localStorage = fakeStorage()): AuthEnvironment {
  const tab = {
    nativeShell: false,
    sessionStorage: fakeStorage(),
    localStorage,
    secureToken: null,
    Channel: BroadcastChannel,
  };
  tabs.push(tab);
  return tab;
}

function kept({ sessionStorage, localStorage }: AuthEnvironment) {
  return [sessionStorage?.getItem(sessionKey) ?? '', localStorage?.getItem(rememberedKey) ?? ''];
}

afterEach(() => {
  for (const tab of tabs.splice(0)) tabTokenResponder(tab)?.close();
});

describe('in a browser', () => {
  test.each([
    [true, ['', 'token-2'], ['', 'token-3']],
    [false, ['token-2', ''], ['token-3', '']],
  ])('a token has one place, also when it is renewed (remember: %s)', async (remember, saved, renewed) => {
    const tab = openTab();
    await saveStoredToken('token-1', !remember, tab);
    await saveStoredToken('token-2', remember, tab);
    expect(kept(tab)).toEqual(saved);
    await replaceStoredToken('token-3', tab);
    expect(kept(tab)).toEqual(renewed);
    await clearStoredToken(null, tab);
    expect(kept(tab)).toEqual(['', '']);
  });

  test('an empty token is refused and changes nothing', async () => {
    const tab = openTab();
    await saveStoredToken('token-1', true, tab);
    await expect(saveStoredToken('', true, tab)).rejects.toThrow('Authentication token is missing.');
    expect(kept(tab)).toEqual(['', 'token-1']);
  });

  test('stores that refuse everything give no token and no failure', async () => {
    const full = fakeStorage();
    full.setItem = () => {
      throw new DOMException('Full', 'QuotaExceededError');
    };
    const tab = { ...openTab(), sessionStorage: full, localStorage: null, Channel: null };
    await saveStoredToken('token-1', false, tab);
    await saveStoredToken('token-1', true, tab);
    expect(await readStoredToken(tab)).toBeNull();
  });

  test.each([
    ['of its session', false],
    ['that it remembers', true],
  ])('a new tab gets the token of another one %s, for its own session', async (_what, remember) => {
    const [first, second] = [openTab(), openTab()];
    await saveStoredToken('token-1', remember, first);
    expect(await readStoredToken(second)).toBe('token-1');
    expect(kept(second)).toEqual(['token-1', '']);
  });

  test('a tab among others without a token stops asking after 700 ms', async () => {
    const [silent, asking] = [openTab(), openTab()];
    tabTokenResponder(silent);
    const started = performance.now();
    expect(await readStoredToken(asking)).toBeNull();
    expect(performance.now() - started).toBeGreaterThan(690);
  });
});

describe('in the Android shell', () => {
  function startShell() {
    const bridge = createStandInBridge(fakeStorage());
    const shell = { ...openTab(), nativeShell: true, secureToken: secureTokenPlugin(bridge) };
    return { bridge, shell };
  }

  test('only a remembered token is there at the next start', async () => {
    const { shell } = startShell();
    await saveStoredToken('token-1', true, shell);
    await replaceStoredToken('token-2', shell);
    expect(await readStoredToken(shell)).toBe('token-2');
    await saveStoredToken('token-3', false, shell);
    await replaceStoredToken('token-4', shell);
    expect(await readStoredToken(shell)).toBeNull();
    expect(kept(shell)).toEqual(['', '']);
  });

  test('a failing store is told to the user, but never stops a sign-out', async () => {
    const { bridge, shell } = startShell();
    bridge.fail('NimbraSecureToken');
    await expect(readStoredToken(shell)).rejects.toThrow('Secure mobile storage operation failed.');
    await expect(saveStoredToken('token-1', true, { ...shell, secureToken: null })).rejects.toThrow(
      'Secure mobile storage is unavailable.',
    );
    await clearStoredToken(null, shell);
  });
});
