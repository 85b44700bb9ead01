export { groupedBy } from '../../src/app/groupedBy.ts';

/** The first item of each key. */
export function distinct<Item>(items: Item[], keyOf: (item: Item) => unknown): Item[] {
  const first = new Map<unknown, Item>();
  for (const item of items) if (!first.has(keyOf(item))) first.set(keyOf(item), item);
  return [...first.values()];
}

/**
 * `{ ...one, ...other }` for the rows of a whole school: beyond a dozen fields the literal takes twenty times as long. What
 * the other has as `undefined` is left out of the reply.
 */
export const merged = <One extends object, Other extends object>(
  one: One,
  other: Other,
): Omit<One, keyof Other> & Other => Object.assign({}, one, other);
