import { distance, fields, type GeneralsKind, squaresOf } from '../field.ts';
import type { Piece } from '../game.ts';
import { army, type Rank } from '../ranks.ts';

/** How far behind the front a rank likes to stand, from 0 to 1. */
const shelters: Partial<Record<Rank, number>> = {
  FLAG: 1,
  SPY: 0.6,
  PVT: 0.45,
  G5: 0.35,
  G4: 0.35,
  SGT: 0.75,
  L2: 0.7,
};

/** A formation that hides the flag and tells nothing by its order; `skill` from 0 to 1. */
export function deploy(kind: GeneralsKind, side: number, skill: number, random: () => number): Piece[] {
  const field = fields[kind];
  const squares = squaresOf(field);
  const homes = squares.filter((square) => field.isHome(side, square));
  const foreign = squares.filter((square) => !field.isHome(side, square));
  const exposed = (square: number) => Math.min(...foreign.map((other) => distance(field, square, other)));
  const sortedBy = <T>(list: T[], weigh: (item: T) => number) =>
    list
      .map((item) => ({ item, weight: weigh(item) }))
      .sort((one, other) => other.weight - one.weight)
      .map(({ item }) => item);

  const luck = 1.2 - skill;
  const ranks = sortedBy(army, (rank) => (rank === 'FLAG' ? 9 : (shelters[rank] ?? 0.2) + random() * luck));
  // The deepest squares come first; which of them, nobody knows.
  const places = sortedBy(homes, (square) => exposed(square) + random() * 0.9);
  const free = places.length - ranks.length;
  return ranks.map((rank, index) => ({ side, rank, square: places[index === 0 ? 0 : index + free] ?? 0 }));
}
