import type { DamaBoard, Side } from './board.ts';
import { afterStep, type DamaGame, type DamaPosition, legalDamaMoves } from './game.ts';
import { type DamaStep, legalSteps } from './moves.ts';

/**
 * How many turns each level looks ahead, and how often it plays anything: against the one below, each wins about three
 * of four games.
 */
const levels: Record<string, { depth: number; randomness: number }> = {
  random: { depth: 0, randomness: 1 },
  elementary: { depth: 1, randomness: 0.67 },
  junior_high: { depth: 1, randomness: 0.38 },
  senior_high: { depth: 2, randomness: 0.25 },
  college: { depth: 3, randomness: 0.13 },
  professional: { depth: 4, randomness: 0.06 },
  expert: { depth: 5, randomness: 0 },
};
export const damaBotLevels = Object.keys(levels);

/** Boards that a bot may look at for one move: the whole school waits for it. */
const mostBoards = 3_000;

const kingWorth = 3;
/** More than any points of damath. */
const victory = 10_000;

/** Pieces, and in damath the points that the chips would bring now, at the end. */
function strength(board: DamaBoard, side: Side, kind: DamaGame['kind']): number {
  let sum = 0;
  for (const piece of board) {
    if (!piece) continue;
    const points = kind === 'damath' ? piece.value * (piece.king ? 2 : 1) : 0;
    sum += (piece.side === side ? 1 : -1) * ((piece.king ? kingWorth : 1) + points);
  }
  return sum;
}

class Search {
  boards = 0;
  private readonly side: Side;

  constructor(side: Side) {
    this.side = side;
  }

  /** What a step is worth to the side that looks ahead. `depth` counts the turns after it. */
  worthOf(position: DamaPosition, step: DamaStep, depth: number, low = -Infinity, high = Infinity): number {
    this.boards += 1;
    const next = afterStep(position, step);
    const isOwn = position.turn === this.side;
    const points = isOwn ? next.points : -next.points;
    return points + this.outlook(next, next.chain === null ? depth : depth + 1, low - points, high - points);
  }

  private outlook(position: DamaPosition, depth: number, low: number, high: number): number {
    const { board, turn, chain, kind } = position;
    const steps = legalSteps(board, turn, chain);
    const isOwn = turn === this.side;
    if (steps.length === 0 && kind === 'dama') return isOwn ? -victory - depth : victory + depth;
    // What must be taken is taken: until then the board says little.
    const isQuiet = steps[0]?.taken == null;
    if (steps.length === 0 || (depth <= 0 && isQuiet) || this.boards > mostBoards) {
      return strength(board, this.side, kind);
    }
    let [best, alpha, beta] = [isOwn ? -Infinity : Infinity, low, high];
    for (const step of steps) {
      const value = this.worthOf(position, step, depth - 1, alpha, beta);
      best = isOwn ? Math.max(best, value) : Math.min(best, value);
      if (isOwn) alpha = Math.max(alpha, best);
      else beta = Math.min(beta, best);
      if (beta <= alpha) break;
    }
    return best;
  }
}

export function chooseDamaBotMove(
  game: DamaGame,
  level: string,
  random: () => number = Math.random,
): DamaStep {
  const moves = legalDamaMoves(game);
  const any = moves[Math.floor(random() * moves.length)] as DamaStep;
  const { depth, randomness } = levels[level] ?? { depth: 0, randomness: 1 };
  if (moves.length < 2 || random() < randomness) return any;

  const search = new Search(game.turn);
  // A little luck chooses among equals.
  let ranked = moves.map((move) => ({ move, luck: random() * 0.5, worth: 0 }));
  for (let ahead = 0; ahead < depth; ahead += 1) {
    const deeper = ranked.map((each) => ({
      ...each,
      worth: search.worthOf(game, each.move, ahead) + each.luck,
    }));
    if (search.boards > mostBoards) break;
    ranked = deeper.sort((one, two) => two.worth - one.worth);
  }
  return ranked[0]?.move ?? any;
}
