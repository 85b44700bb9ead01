import { once } from '@/app/once';
import { withLock } from './locks';
import type { workspaceStore } from './workspaceStore';

const step = 50;

/**
 * Records in a store that finds a value by its name alone: they stand under numbers, and a note tells how many there may
 * be. It is written before the first record that needs it, so that none can be left out.
 */
export function createNumberedRecords(store: typeof workspaceStore, prefix: string) {
  const numbers = new Map<string, number>();
  let noted = 0;
  const nameOf = (number: number) => `${prefix}:${number}`;

  const find = once(async () => {
    noted = Number((await store.get(prefix)) ?? 0);
    const names = Array.from({ length: noted }, (_, index) => nameOf(index + 1));
    const values = (await Promise.all(names.map((name) => store.get(name)))) as ({ id: string } | null)[];
    for (const [index, value] of values.entries()) if (value) numbers.set(value.id, index + 1);
  });

  async function list(): Promise<unknown[]> {
    await find();
    const values = await Promise.all([...numbers.values()].map((number) => store.get(nameOf(number))));
    return values.filter(Boolean);
  }

  async function makeRoom(number: number): Promise<void> {
    if (number <= noted) return;
    await store.set(prefix, number + step);
    noted = number + step;
  }

  /** What befalls one number goes in order; a key press waits for no other record. */
  function keep(value: { id: string }): Promise<void> {
    const taken = new Set(numbers.values());
    let number = numbers.get(value.id) ?? 1;
    while (!numbers.has(value.id) && taken.has(number)) number += 1;
    numbers.set(value.id, number);
    return withLock(nameOf(number), async () => {
      if (number > noted) await withLock(prefix, () => makeRoom(number));
      await store.set(nameOf(number), value);
    });
  }

  async function remove(id: string): Promise<void> {
    const number = numbers.get(id);
    if (number) await withLock(nameOf(number), () => store.remove(nameOf(number)));
    numbers.delete(id);
  }

  return {
    list,
    async change(put: readonly { id: string }[], removed: readonly string[]): Promise<void> {
      await find();
      await Promise.all(put.map(keep));
      await Promise.all(removed.map(remove));
    },
  };
}
