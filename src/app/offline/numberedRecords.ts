type NamedStore = {
  get(name: string): Promise<unknown>;
  set(name: string, value: unknown): Promise<void>;
  remove(name: string): Promise<void>;
};

const step = 50;

/**
 * Records in a store that finds a value by its name alone: they stand under numbers, and a note tells how many there may
 * be. It is written before the first record that needs it, so that none can be left out.
 */
export function createNumberedRecords(store: NamedStore, prefix: string) {
  const numbers = new Map<string, number>();
  const free: number[] = [];
  let room = 0;
  let growing: Promise<void> | null = null;
  let listed: Promise<unknown[]> | null = null;
  const nameOf = (number: number) => `${prefix}:${number}`;

  async function grow(): Promise<void> {
    await store.set(prefix, room + step);
    for (let added = 0; added < step; added += 1) free.push(++room);
  }

  async function readAll(): Promise<unknown[]> {
    room = Number((await store.get(prefix)) ?? 0);
    const names = Array.from({ length: room }, (_, index) => nameOf(index + 1));
    const values = (await Promise.all(names.map((name) => store.get(name)))) as ({ id: string } | null)[];
    for (const [index, value] of values.entries()) {
      if (value) numbers.set(value.id, index + 1);
      else free.push(index + 1);
    }
    return values.filter(Boolean);
  }

  /** The numbers in use must be known before another is given away. */
  function list(): Promise<unknown[]> {
    listed ??= readAll().catch((failure) => {
      listed = null;
      throw failure;
    });
    return listed;
  }

  async function keep(value: { id: string }): Promise<void> {
    const number = numbers.get(value.id) ?? (free.pop() as number);
    numbers.set(value.id, number);
    await store.set(nameOf(number), value);
  }

  return {
    list,

    async change(put: readonly { id: string }[], removed: readonly string[]): Promise<void> {
      await list();
      while (free.length < put.length) {
        growing ??= grow().finally(() => {
          growing = null;
        });
        await growing;
      }
      await Promise.all(put.map(keep));
      for (const id of removed) {
        const number = numbers.get(id);
        if (!number) continue;
        numbers.delete(id);
        await store.remove(nameOf(number));
        free.push(number);
      }
    },
  };
}
