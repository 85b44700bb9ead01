import { distance, fields, neighboursOf } from '../field.ts';
import { challenge, type Rank } from '../ranks.ts';
import type { SeenGame } from '../view.ts';
import { type Chances, chancesOf, suspectsOf } from './clues.ts';

const worth: Record<Rank, number> = {
  G5: 12,
  G4: 10.5,
  G3: 9.5,
  G2: 8.5,
  G1: 8,
  COL: 7,
  LTC: 6,
  MAJ: 5,
  CPT: 4.5,
  L1: 4,
  L2: 3.5,
  SGT: 3,
  PVT: 3,
  SPY: 9,
  FLAG: 60,
};

/** What a challenge is likely to bring. */
function hopeOf(own: Rank, chances: Chances): number {
  let hope = 0;
  for (const [rank, chance] of chances) {
    const outcome = challenge(own, rank);
    if (outcome !== 'lost') hope += chance * worth[rank];
    if (outcome !== 'won') hope -= chance * worth[own];
  }
  return hope;
}

/** The enemies as one army sees them. `skill` from 0 to 1; `urge` grows while nobody attacks. */
export function outlookOf(game: SeenGame, side: number, skill: number, urge: number) {
  const field = fields[game.kind];
  const flag = game.pieces.find((piece) => piece.side === side && piece.rank === 'FLAG')?.square;
  const enemies = suspectsOf(game, side, skill < 0.2 ? 0 : skill * 300).map((suspect) => ({
    square: suspect.square,
    chances: chancesOf(suspect),
    hopes: new Map<Rank, number>(),
  }));
  const bySquare = new Map(enemies.map((enemy) => [enemy.square, enemy]));

  const hope = (rank: Rank, { hopes, chances }: (typeof enemies)[number]): number => {
    const known = hopes.get(rank) ?? hopeOf(rank, chances);
    hopes.set(rank, known);
    return known;
  };
  return {
    /** Null where no enemy stands. */
    hopeAt(rank: Rank, square: number): number | null {
      const enemy = bySquare.get(square);
      return enemy ? hope(rank, enemy) : null;
    },

    /** What the worst of the neighbours may cost; the one on `taken` is gone by then. */
    dangerAt(rank: Rank, square: number, taken?: number): number {
      const near = neighboursOf(game.kind, square).flatMap((next) => bySquare.get(next) ?? []);
      return Math.max(0, ...near.map((enemy) => (enemy.square === taken ? 0 : -hope(rank, enemy))));
    },

    /** How much there is to do from a square: enemies that can be beaten, and those that come near the own flag. */
    pullAt(rank: Rank, square: number): number {
      let best = 0;
      for (const enemy of enemies) {
        const alarm = flag === undefined ? 0 : (6 * skill) / (1 + distance(field, flag, enemy.square));
        const away = distance(field, square, enemy.square);
        best = Math.max(best, (hope(rank, enemy) + 1 + urge + alarm) / (1 + away));
      }
      return best;
    },
  };
}
