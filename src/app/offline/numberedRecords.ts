type NamedStore = {
  get(name: string): Promise<unknown>;
  set(name: string, value: unknown): Promise<void>;
  remove(name: string): Promise<void>;
};

const step = 50;

/**
 * Records in a store that finds a value by its name alone: they stand under numbers, and a note tells the highest one in
 * use. It is written before the first record that needs it, so that none can be left out.
 */
export function createNumberedRecords(store: NamedStore, prefix: string) {
  const numbers = new Map<string, number>();
  const free: number[] = [];
  let highest = 0;
  let noted = 0;
  let noting = Promise.resolve();
  let listed: Promise<unknown[]> | null = null;

  function noteRoom(): Promise<void> {
    if (highest <= noted) return noting;
    const before = noted;
    noted = highest + step;
    noting = store.set(prefix, noted).catch((failure) => {
      noted = before;
      noting = Promise.resolve();
      throw failure;
    });
    return noting;
  }

  function numberOf(id: string): number {
    const known = numbers.get(id);
    if (known) return known;
    const number = free.pop() ?? highest + 1;
    highest = Math.max(highest, number);
    numbers.set(id, number);
    return number;
  }

  async function readAll(): Promise<unknown[]> {
    noted = Number((await store.get(prefix)) ?? 0);
    const names = Array.from({ length: noted }, (_, index) => `${prefix}:${index + 1}`);
    const values = (await Promise.all(names.map((name) => store.get(name)))) as ({ id: string } | null)[];
    highest = values.findLastIndex(Boolean) + 1;
    for (const [index, value] of values.slice(0, highest).entries()) {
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

  return {
    list,

    async change(put: readonly { id: string }[], removed: readonly string[]): Promise<void> {
      await list();
      const stored = put.map((value) => ({ name: `${prefix}:${numberOf(value.id)}`, value }));
      await noteRoom();
      await Promise.all(stored.map(({ name, value }) => store.set(name, value)));
      for (const id of removed) {
        const number = numbers.get(id);
        if (!number) continue;
        numbers.delete(id);
        await store.remove(`${prefix}:${number}`);
        free.push(number);
      }
    },
  };
}
