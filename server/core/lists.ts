export { groupedBy } from '../../src/app/groupedBy.ts';

/** The first item of each key. */
export function distinct<Item>(items: Item[], keyOf: (item: Item) => unknown): Item[] {
  const first = new Map<unknown, Item>();
  for (const item of items) if (!first.has(keyOf(item))) first.set(keyOf(item), item);
  return [...first.values()];
}
