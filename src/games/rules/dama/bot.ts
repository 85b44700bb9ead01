import type { DamaBoard, Side } from './board.ts';
import { type DamaGame, legalDamaMoves, playDama } from './game.ts';
import { type DamaStep, other } from './moves.ts';

/** How many steps each level looks ahead, and how often it plays anything. */
const levels: Record<string, { depth: number; randomness: number }> = {
  random: { depth: 0, randomness: 1 },
  elementary: { depth: 1, randomness: 0.6 },
  junior_high: { depth: 1, randomness: 0.3 },
  senior_high: { depth: 2, randomness: 0.2 },
  college: { depth: 3, randomness: 0.1 },
  professional: { depth: 4, randomness: 0.05 },
  expert: { depth: 5, randomness: 0 },
};
export const damaBotLevels = Object.keys(levels);

const kingWorth = 3;

/** From the view of a side: pieces in dama, points and what may still score in damath. */
function worthOf({ board, scores, kind, winner, reason }: DamaGame, side: Side): number {
  if (reason) return winner === null ? 0 : winner === side ? 1_000 : -1_000;
  const pieces = strength(board, side);
  return kind === 'damath' ? scores[side] - scores[other(side)] + pieces : pieces;
}

function strength(board: DamaBoard, side: Side): number {
  let sum = 0;
  for (const piece of board) {
    if (piece) sum += (piece.side === side ? 1 : -1) * (piece.king ? kingWorth : 1);
  }
  return sum;
}

function search(game: DamaGame, side: Side, depth: number, low: number, high: number): number {
  // In the middle of a capture the board says little.
  if (game.reason || (depth <= 0 && game.chain === null)) return worthOf(game, side);
  const isOwn = game.turn === side;
  let [best, alpha, beta] = [isOwn ? -Infinity : Infinity, low, high];
  for (const { from, to } of legalDamaMoves(game)) {
    const value = search(playDama(game, from, to), side, depth - 1, alpha, beta);
    best = isOwn ? Math.max(best, value) : Math.min(best, value);
    if (isOwn) alpha = Math.max(alpha, best);
    else beta = Math.min(beta, best);
    if (beta <= alpha) break;
  }
  return best;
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
  const scored = moves.map((move) => ({
    move,
    // A little luck chooses among equals.
    score:
      search(playDama(game, move.from, move.to), game.turn, depth - 1, -Infinity, Infinity) + random() * 0.5,
  }));
  return scored.reduce((best, next) => (next.score > best.score ? next : best)).move;
}
