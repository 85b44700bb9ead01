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

  const list = once(async () => {
    noted = Number((await store.get(prefix)) ?? 0);
    const names = Array.from({ length: noted }, (_, index) => nameOf(index + 1));
    const values = (await Promise.all(names.map((name) => store.get(name)))) as ({ id: string } | null)[];
    for (const [index, value] of values.entries()) if (value) numbers.set(value.id, index + 1);
    return values.filter(Boolean);
  });

  async function change(put: readonly { id: string }[], removed: readonly string[]): Promise<void> {
    await list();
    const taken = new Set(numbers.values());
    for (const { id } of put) {
      let number = numbers.get(id) ?? 1;
      while (!numbers.has(id) && taken.has(number)) number += 1;
      numbers.set(id, number);
      taken.add(number);
    }
    const most = Math.max(0, ...taken);
    if (most > noted) {
      await store.set(prefix, most + step);
      noted = most + step;
    }
    await Promise.all(put.map((value) => store.set(nameOf(numbers.get(value.id) as number), value)));
    for (const id of removed) {
      const number = numbers.get(id);
      if (number) await store.remove(nameOf(number));
      numbers.delete(id);
    }
  }

  return {
    list,
    /** One after another: a number that is free again may be given away at once. */
    change: (put: readonly { id: string }[], removed: readonly string[]) =>
      withLock(prefix, () => change(put, removed)),
  };
}
