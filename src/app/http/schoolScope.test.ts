/*
 * Checks what the scope and the work mode keep across page loads. A Map serves as the browser's
 * local storage, and each load evaluates both modules afresh, so whatever reaches the second page
 * has gone through the Map.
 */
import { beforeEach, expect, test, vi } from 'vitest';

const stored = new Map<string, string>();

/** The modules as a new page load starts them, with what the last one left in the browser. */
async function loadPage() {
  // `schoolScope` reads the store once, when it is evaluated. Without the reset the next import
  // would give the same module, its scope still in memory.
  vi.resetModules();
  return { ...(await import('./schoolScope')), ...(await import('./workMode')) };
}

beforeEach(() => {
  stored.clear();
  vi.stubGlobal('window', {
    localStorage: {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: (key: string, text: string) => void stored.set(key, text),
      removeItem: (key: string) => void stored.delete(key),
    },
  });
});

const choice = { school_id: 9, school_year_id: 3 };

test.each([
  ['the same user keeps the choice', { id: 5, school_id: 4 }, choice],
  ['another user starts at home', { id: 6, school_id: 4 }, { school_id: 4, school_year_id: null }],
  ['a moved user starts at the new home', { id: 5, school_id: 7 }, { school_id: 7, school_year_id: null }],
])('%s', async (_what, user, expected) => {
  const page = await loadPage();
  page.alignScopeWithUser({ id: 5, school_id: 4 });
  // The id goes in as text: `positiveId` makes 9 of '9', as `choice` expects.
  page.selectScope({ school_id: '9', school_year_id: 3 });
  const reloaded = await loadPage();
  expect(reloaded.alignScopeWithUser(user)).toEqual({
    actor_id: user.id,
    home_school_id: user.school_id,
    ...expected,
  });
});

test('an unusable choice becomes the home school and the current year', async () => {
  const { alignScopeWithUser, selectScope } = await loadPage();
  alignScopeWithUser({ id: 5, school_id: 4 });
  // Both become null in `positiveId`. Aligning then puts home school 4 in place of the null
  // school, while the year stays null.
  selectScope({ school_id: -1, school_year_id: 'x' });
  expect(alignScopeWithUser({ id: 5, school_id: 4 })).toMatchObject({ school_id: 4, school_year_id: null });
});

test('the work mode outlives a reload, trimmed, until it is cleared', async () => {
  (await loadPage()).setWorkMode('  adviser ');
  const page = await loadPage();
  expect(page.getWorkMode()).toBe('adviser');
  page.clearWorkMode();
  expect(stored.size).toBe(0);
});

test('a damaged stored scope starts empty', async () => {
  stored.set('nimbra_tavrel_scope', '{"school_id":');
  expect((await loadPage()).currentScope()).toEqual({});
});
