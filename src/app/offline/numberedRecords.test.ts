import { expect, test, vi } from 'vitest';
import { createNumberedRecords } from './numberedRecords';
import type { workspaceStore } from './workspaceStore';

vi.mock('@/app/config/config', async (original) => ({
  ...(await original<typeof import('@/app/config/config')>()),
  isNativeShell: true,
}));

/** A phone's store, which answers only when it is told to. */
function slowStore() {
  const kept = new Map<string, unknown>();
  const owed: (() => void)[] = [];
  const later = (act: () => void) =>
    new Promise<void>((resolve) => {
      owed.push(() => {
        act();
        resolve();
      });
    });
  const store = {
    get: async (name: string) => kept.get(name) ?? null,
    set: (name: string, value: unknown) => later(() => kept.set(name, value)),
    remove: (name: string) => later(() => kept.delete(name)),
  };
  const asked = () => owed.length;
  const answer = async () => {
    for (const act of owed.splice(0).reverse()) act();
    await new Promise((resolve) => setTimeout(resolve));
  };
  return { store: store as typeof workspaceStore, kept, asked, answer };
}

test('a record is handed over at once, whatever the store is busy with, and none takes the place of another', async () => {
  const { store, kept, asked, answer } = slowStore();
  kept.set('outbox', 50).set('outbox:1', { id: 'first' });
  const records = createNumberedRecords(store, 'outbox');
  await records.list();
  void records.change([], ['first']);
  void records.change([{ id: 'second' }], []);
  void records.change([{ id: 'third' }], []);
  await new Promise((resolve) => setTimeout(resolve));
  expect(asked()).toBe(3);

  void records.change([{ id: 'fourth' }], ['third']);
  while (asked() > 0) await answer();
  const ids = await createNumberedRecords(store, 'outbox').list();
  expect(ids).toEqual(expect.arrayContaining([{ id: 'second' }, { id: 'fourth' }]));
  expect(ids).toHaveLength(2);
});
