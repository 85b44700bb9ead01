import { expect, test, vi } from 'vitest';
import { createNumberedRecords } from './numberedRecords';
import { unreadableRecords } from './unreadable';
import type { secureStore } from './workspaceStore';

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
  return { store: store as typeof secureStore, kept, asked, answer };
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

/** A phone's store in which some names can't be read. */
function damagedStore(records: Record<string, unknown>, damaged: string[]) {
  const kept = new Map(Object.entries(records));
  const isDamaged = (name: string) => damaged.includes(name) || damaged.includes('all');
  const store: typeof secureStore = {
    async get(name) {
      if (isDamaged(name)) throw new Error('It can’t be decrypted.');
      return kept.get(name) ?? null;
    },
    async set(name, value) {
      damaged = damaged.filter((other) => other !== name);
      kept.set(name, value);
    },
    remove: async (name) => void kept.delete(name),
  };
  const repair = () => {
    damaged = [];
  };
  return { store, kept, repair };
}

const first = { id: 'first' };
const second = { id: 'second' };
const third = { id: 'third' };

test('a record that can’t be read holds up no other, is told once, and is there when it can be read again', async () => {
  const stored = { outbox: 50, 'outbox:1': first, 'outbox:2': second };
  const { store, kept, repair } = damagedStore(stored, ['outbox:1']);
  const told = unreadableRecords();
  const records = createNumberedRecords(store, 'outbox');
  expect(await records.list()).toEqual([second]);
  expect(unreadableRecords()).toBe(told + 1);
  await records.change([third], []);
  expect(kept.get('outbox:1')).toBe(first);

  expect(await createNumberedRecords(store, 'outbox').list()).toEqual([second, third]);
  expect(unreadableRecords()).toBe(told + 1);
  repair();
  expect(await createNumberedRecords(store, 'outbox').list()).toEqual([first, second, third]);
});

test.each([
  ['can’t be read', 50, ['outbox']],
  ['is no number', { id: 'foreign' }, []],
  ['is missing', null, []],
])(
  'when the count %s, the waiting records are found, and none is written over',
  async (_how, outbox, damaged) => {
    const stored = { outbox, 'outbox:1': first, 'outbox:180': second };
    const { store, kept } = damagedStore(stored, damaged);
    const records = createNumberedRecords(store, 'outbox');
    expect(await records.list()).toEqual([first, second]);
    await records.change([third], []);
    expect(kept.get('outbox:2')).toBe(third);
    expect(await createNumberedRecords(store, 'outbox').list()).toEqual([first, third, second]);
  },
);

test('a store that answers nothing is asked again, and taken for neither empty nor damaged', async () => {
  const { store, kept, repair } = damagedStore({ outbox: 50, 'outbox:1': first }, ['all']);
  const told = unreadableRecords();
  const records = createNumberedRecords(store, 'outbox');
  await expect(records.change([second], [])).rejects.toThrow();
  repair();
  await records.change([second], []);
  expect([kept.get('outbox:1'), kept.get('outbox:2')]).toEqual([first, second]);
  expect(unreadableRecords()).toBe(told);
});
