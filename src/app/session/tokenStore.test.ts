/*
 * Checks where a token is kept, how it passes between tabs and what is left after clearing, for
 * the browser and for the Android shell. Each fake tab has a session storage of its own, while the
 * lock manager and the channel name are common to them, so tabs find each other as in one browser.
 * For the same reason a tab left open by one test could answer the next one's question, and is
 * closed after each test.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { secureTokenPlugin } from '@/plugins/install';
import { createStandInBridge } from '@/plugins/stand-in/bridge';
import type { AuthEnvironment } from './authEnvironment';
import { tabTokenResponder } from './tabTokens';
import { clearStoredToken, readStoredToken, replaceStoredToken, saveStoredToken } from './tokenStore';
import { readWebToken, writeWebToken } from './webTokens';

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
    // A getter, so that the count is current whenever a test reads it.
    get length() {
      return values.size;
    },
  };
}

/** The browser's shared locks: each is held until its task ends. */
function fakeLocks() {
  // Holds objects and not names: two tabs with the same lock count separately, and one that lets
  // go doesn't free the other's.
  const held = new Set<object>();
  return {
    async request(name: string, _options: object, task: () => Promise<void>) {
      const lock = { name };
      held.add(lock);
      // showWhetherHolding passes a task that ends when the tab's token is gone, so the lock is
      // listed until then.
      await task();
      held.delete(lock);
    },
    query: async () => ({ held: [...held] }),
  } as unknown as LockManager;
}

const locks = fakeLocks();
const tabs: AuthEnvironment[] = [];

/** A browser tab; tabs of one browser share the local storage. */
function openTab({ localStorage = fakeStorage(), Channel = BroadcastChannel } = {}): AuthEnvironment {
  // Without an argument each tab gets its own local storage too, so a token can reach another tab
  // over the channel alone.
  const tab = {
    nativeShell: false,
    sessionStorage: fakeStorage(),
    localStorage,
    secureToken: null,
    Channel,
    locks,
  };
  tabs.push(tab);
  return tab;
}

/**
 * The order is session storage first, remembered token second; the expected pairs below rely on
 * it.
 */
function kept({ sessionStorage, localStorage }: AuthEnvironment) {
  return [sessionStorage?.getItem(sessionKey) ?? '', localStorage?.getItem(rememberedKey) ?? ''];
}

afterEach(() => {
  // `splice(0)` empties the list as it hands out the tabs, so none is closed twice. Clearing also
  // releases the tab's lock, which would make a later test wait for a tab that can't answer.
  for (const tab of tabs.splice(0)) {
    tabTokenResponder(tab)?.close();
    void clearStoredToken(null, tab);
  }
});

describe('in a browser', () => {
  test.each([
    [true, ['', 'token-2'], ['', 'token-3']],
    [false, ['token-2', ''], ['token-3', '']],
  ])('a token has one place, also when it is renewed (remember: %s)', async (remember, saved, renewed) => {
    const tab = openTab();
    // Saved first with the opposite choice, so the second save has to remove token-1 from the
    // other store.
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
    // With no channel the read can't ask other tabs, so null shows that neither save kept
    // anything.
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
    // A handed-over token is written as not remembered, even when the first tab remembers it.
    expect(kept(second)).toEqual(['token-1', '']);
  });

  test.each([false, true])(
    'the key of half-written texts goes with its token (remember: %s)',
    async (remember) => {
      const [first, second] = [openTab(), openTab()];
      await saveStoredToken('token-1', remember, first);
      // saveStoredToken stores a null key, so the key is put in by hand. Replacing token-1 by
      // token-2 must then carry key-1 along.
      writeWebToken({ token: 'token-1', textKey: 'key-1', remembered: remember }, first);
      await replaceStoredToken('token-2', first);
      await readStoredToken(second);
      for (const tab of [first, second]) {
        expect(readWebToken(tab)).toMatchObject({ token: 'token-2', textKey: 'key-1' });
        await clearStoredToken(null, tab);
        // Counting entries instead of looking up the token shows that the text key is gone as
        // well.
        expect([tab.sessionStorage?.length, tab.localStorage?.length]).toEqual([0, 0]);
      }
    },
  );

  test('a tab that is busy for a while is waited for', async () => {
    class BusyChannel extends BroadcastChannel {
      override postMessage(message: unknown): void {
        // The answer comes after 1,500 ms: too late for the 700 ms given where locks tell nothing,
        // but within the 5,000 ms given when one is held.
        setTimeout(() => super.postMessage(message), 1_500);
      }
    }
    const [busy, asking] = [openTab({ Channel: BusyChannel }), openTab()];
    await saveStoredToken('token-1', false, busy);
    expect(await readStoredToken(asking)).toBe('token-1');
  });

  test.each([
    ['at once where the browser knows that no other tab has a token', locks, []],
    ['after 700 ms where it cannot tell', null, [700]],
  ])('a tab among others without a token asks to sign in %s', async (_when, locks, waits) => {
    // The spread copy keeps the session storage of the registered tab, by which afterEach finds
    // the channel to close.
    const [left, asking] = [openTab(), { ...openTab(), locks }];
    // The other tab has had a token and given it up, so its lock must be released too, or the
    // asking tab would wait for it.
    await saveStoredToken('token-1', false, left);
    await clearStoredToken(null, left);
    const timers = vi.spyOn(globalThis, 'setTimeout');
    expect(await readStoredToken(asking)).toBeNull();
    // With locks the patience is 0 and no timer starts; without them the one timer is the 700 ms
    // wait.
    expect(timers.mock.calls.map(([, time]) => time)).toEqual(waits);
    timers.mockRestore();
  });
});

describe('in the Android shell', () => {
  // The bridge is returned along with the shell, so that a test can make the plugin behind it
  // fail.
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
    // Saving without remembering removes token-2 from the secure store. The replacement then finds
    // nothing there and must not store token-4.
    await saveStoredToken('token-3', false, shell);
    await replaceStoredToken('token-4', shell);
    expect(await readStoredToken(shell)).toBeNull();
    expect(kept(shell)).toEqual(['', '']);
  });

  test('a failing store is told to the user, but never stops a sign-out', async () => {
    const { bridge, shell } = startShell();
    bridge.fail('NimbraSecureToken');
    await expect(readStoredToken(shell)).rejects.toThrow('Secure mobile storage operation failed.');
    // A missing plugin is refused before any call is made, hence the other message.
    await expect(saveStoredToken('token-1', true, { ...shell, secureToken: null })).rejects.toThrow(
      'Secure mobile storage is unavailable.',
    );
    // The bridge still fails here: the test passes only if clearStoredToken swallows that failure.
    await clearStoredToken(null, shell);
  });
});
