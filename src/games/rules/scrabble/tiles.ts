/**
 * One table of tiles gives the values, the counts and the full bag, so these can't drift apart. A
 * bag is built from the counts, shuffled once and then emptied from its end by `drawTiles`, which
 * changes the bag it is given. Racks are never changed in place: callers get a new one and must
 * store it.
 */
export const rackSize = 7;
export const blank = '?';

const tiles: [tile: string, value: number, count: number][] = [
  ['A', 1, 9],
  ['B', 3, 2],
  ['C', 3, 2],
  ['D', 2, 4],
  ['E', 1, 12],
  ['F', 4, 2],
  ['G', 2, 3],
  ['H', 4, 2],
  ['I', 1, 9],
  ['J', 8, 1],
  ['K', 5, 1],
  ['L', 1, 4],
  ['M', 3, 2],
  ['N', 1, 6],
  ['O', 1, 8],
  ['P', 3, 2],
  ['Q', 10, 1],
  ['R', 1, 6],
  ['S', 1, 4],
  ['T', 1, 6],
  ['U', 1, 4],
  ['V', 4, 2],
  ['W', 4, 2],
  ['X', 8, 1],
  ['Y', 4, 2],
  ['Z', 10, 1],
  [blank, 0, 2],
];

export const scrabbleTileValues: Readonly<Record<string, number>> = Object.fromEntries(
  tiles.map(([tile, value]) => [tile, value]),
);
export const scrabbleTileCounts: Readonly<Record<string, number>> = Object.fromEntries(
  tiles.map(([tile, , count]) => [tile, count]),
);

/**
 * A tile that isn't in the table counts as 0.
 */
export const valueOfTiles = (rack: readonly string[]) =>
  rack.reduce((sum, tile) => sum + (scrabbleTileValues[tile] ?? 0), 0);

export function shuffled<Item>(items: readonly Item[], random: () => number = Math.random): Item[] {
  const list = [...items];
  for (let last = list.length - 1; last > 0; last -= 1) {
    // `random` must stay below 1. With `last` at 4, a 0.5 gives floor(2.5) = 2. A tile may also
    // swap with itself, which every order being equally likely depends on.
    const other = Math.floor(random() * (last + 1));
    [list[last], list[other]] = [list[other] as Item, list[last] as Item];
  }
  return list;
}

export function shuffledBag(random?: () => number): string[] {
  const full = tiles.flatMap(([tile, , count]) => Array.from({ length: count }, () => tile));
  return shuffled(full, random);
}

/** A full rack, as far as the bag goes: the bag loses what is taken from its end. */
export function drawTiles(bag: string[], rack: readonly string[]): string[] {
  const next = [...rack];
  while (next.length < rackSize) {
    const tile = bag.pop();
    // An empty bag is no error: the rack just stays short.
    if (tile === undefined) break;
    next.push(tile);
  }
  return next;
}

/** The rack without the first such tile; null when there is none. */
export function withoutTile(rack: readonly string[], tile: string): string[] | null {
  const at = rack.indexOf(tile);
  return at < 0 ? null : rack.toSpliced(at, 1);
}
