import { once } from '@/app/once';
import { withLock } from './locks';
import { noteUnreadable } from './unreadable';
import type { secureStore } from './workspaceStore';

const step = 50;
/** After so many free numbers there is no further record. */
const longestGap = 1000;

type NumberedRecord = { id: string };

/**
 * Records in a store that finds a value by its name alone: they stand under numbers, and a note tells how many there may
 * be. It is written before the first record that needs it, so that none can be left out.
 */
export function createNumberedRecords(store: typeof secureStore, prefix: string) {
  const numbers = new Map<string, number>();
  /** What stands there may be readable again at the next start: nothing is written over it. */
  const unreadable = new Set<number>();
  let noted = 0;
  const nameOf = (number: number) => `${prefix}:${number}`;
  const highest = () => Math.max(0, ...numbers.values(), ...unreadable);

  async function read(number: number): Promise<NumberedRecord[]> {
    try {
      const value = (await store.get(nameOf(number))) as NumberedRecord | null;
      if (!value) return [];
      if (!value.id) throw new Error('This is no record.');
      numbers.set(value.id, number);
      return [value];
    } catch {
      unreadable.add(number);
      return [];
    }
  }

  async function readFrom(first: number, count: number): Promise<NumberedRecord[]> {
    const block = Array.from({ length: count }, (_, index) => first + index);
    const values = await Promise.all(block.map(read));
    if (count > 0 && block.every((number) => unreadable.has(number)))
      throw new Error('The store can’t be read.');
    return values.flat();
  }

  /** Without a note there may be no records yet: then the first numbers are free. */
  async function readWithoutNote(isMissing: boolean): Promise<NumberedRecord[]> {
    const found = await readFrom(1, step);
    if (isMissing && highest() === 0) return found;
    for (let first = 1 + step; first <= highest() + longestGap; first += step)
      found.push(...(await readFrom(first, step)));
    return found;
  }

  /** Once for each: at the next start it is no news. */
  async function tellUnreadable(): Promise<void> {
    const name = `${prefix}:unreadable`;
    const known = unreadable.size > 0 && (await store.get(name).catch(() => null));
    const news = [...unreadable].filter((number) => !(Array.isArray(known) && known.includes(number)));
    if (news.length === 0) return;
    noteUnreadable(news.length);
    await store.set(name, [...unreadable]).catch(() => undefined);
  }

  const find = once(async () => {
    unreadable.clear();
    const note = await store.get(prefix).catch(() => undefined);
    const isNoted = Number.isInteger(note);
    noted = isNoted ? Number(note) : 0;
    const values = isNoted ? await readFrom(1, noted) : await readWithoutNote(note === null);
    await tellUnreadable();
    if (!isNoted) await makeRoom(1).catch(() => undefined);
    return values;
  });

  let isChanged = false;
  async function list(): Promise<NumberedRecord[]> {
    const found = await find();
    return isChanged ? (await Promise.all([...numbers.values()].map(read))).flat() : found;
  }

  async function makeRoom(number: number): Promise<void> {
    if (number <= noted) return;
    const room = Math.max(number, highest()) + step;
    await store.set(prefix, room);
    noted = room;
  }

  /** What befalls one number goes in order; a key press waits for no other record. */
  function keep(value: NumberedRecord): Promise<void> {
    const taken = new Set([...numbers.values(), ...unreadable]);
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
    async change(put: readonly NumberedRecord[], removed: readonly string[]): Promise<void> {
      await find();
      isChanged = true;
      await Promise.all(put.map(keep));
      await Promise.all(removed.map(remove));
    },
  };
}
