/** Picks the same element of a list, which must hold one, for the same value on every screen and device. */
export function pickByHash<T>(value: unknown, list: readonly T[]): T {
  let hash = 7;
  for (const character of String(value || 'unassigned')) {
    hash = (hash * 31 + character.charCodeAt(0)) % 2 ** 32;
  }
  return list[hash % list.length] as T;
}
