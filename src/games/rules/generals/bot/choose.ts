import { distance, fields, neighboursOf } from '../field.ts';
import { stepsOf } from '../game.ts';
import { challenge, type Rank } from '../ranks.ts';
import type { SeenGame } from '../view.ts';
import { chancesOf, type Suspect, suspectsOf } from './clues.ts';
import { type BotLevel, skillOf } from './levels.ts';

type Step = { from: number; to: number };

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
function hopeOf(own: Rank, chances: [Rank, number][]): number {
  let hope = 0;
  for (const [rank, chance] of chances) {
    const outcome = challenge(own, rank);
    if (outcome !== 'lost') hope += chance * worth[rank];
    if (outcome !== 'won') hope -= chance * worth[own];
  }
  return hope;
}

/** The move of a bot that knows what its army may know, and no more. */
export function chooseArmyMove(game: SeenGame, side: number, level: BotLevel, random: () => number): Step {
  const skill = skillOf(level);
  const field = fields[game.kind];
  const steps = stepsOf(game, side);
  const own = game.pieces.filter((piece) => piece.side === side);
  const flag = own.find(({ rank }) => rank === 'FLAG');
  const suspects = suspectsOf(game, side, skill < 0.2 ? 0 : skill * 300).map((suspect) => ({
    ...suspect,
    chances: chancesOf(suspect),
  }));
  const bySquare = new Map(suspects.map((suspect) => [suspect.square, suspect]));
  const hopes = new Map<string, number>();
  const hope = (rank: Rank, suspect: (typeof suspects)[number]): number => {
    const key = `${rank}${suspect.square}`;
    const known = hopes.get(key) ?? hopeOf(rank, suspect.chances);
    hopes.set(key, known);
    return known;
  };
  const danger = (rank: Rank, square: number, without?: Suspect): number => {
    let worst = 0;
    for (const near of neighboursOf(game.kind, square)) {
      const enemy = bySquare.get(near);
      if (enemy && enemy !== without) worst = Math.max(worst, -hope(rank, enemy));
    }
    return worst;
  };
  const pull = (rank: Rank, square: number): number => {
    let best = 0;
    for (const suspect of suspects) {
      const guard = flag ? 6 / (1 + distance(field, flag.square, suspect.square)) : 0;
      const away = distance(field, square, suspect.square);
      best = Math.max(best, (hope(rank, suspect) + 1 + guard * skill) / (1 + away));
    }
    return best;
  };

  const last = game.moves.findLast((move) => move.side === side);
  function valueOf({ from, to }: Step): number {
    const rank = own.find(({ square }) => square === from)?.rank ?? 'PVT';
    const target = bySquare.get(to);
    let value = target ? hope(rank, target) + 0.5 : 0;
    if (rank === 'FLAG') value -= 4;
    else value += 2 * (pull(rank, to) - pull(rank, from));
    value += skill * 0.6 * (danger(rank, from) - danger(rank, to, target));
    if (last && last.from === to && last.to === from) value -= 1;
    return value + random() * (1 - skill) * 8 + random() * 0.2;
  }
  return steps
    .map((step) => ({ step, value: valueOf(step) }))
    .reduce((best, next) => (next.value > best.value ? next : best)).step;
}
