import { Chess, type Move } from 'chess.js';
import { breather } from '../breather.ts';
import { bishop, knight, SearchBoard, searchMove } from './searchBoard.ts';

export const chessBotLevels = {
  elementary: 'Elementary',
  junior_high: 'Junior High',
  senior_high: 'Senior High',
  college: 'College',
  professional: 'Professional',
  expert: 'Expert',
  grandmaster: 'Grandmaster',
  random: 'Random',
} as const;
export type ChessBotLevel = keyof typeof chessBotLevels;

/** How many half moves the bot looks beyond its own, and how often it plays anything. */
export const chessBotSearch: Record<ChessBotLevel, { depth: number; randomness: number }> = {
  elementary: { depth: 0, randomness: 0.9 },
  junior_high: { depth: 1, randomness: 0.7 },
  senior_high: { depth: 1, randomness: 0.45 },
  college: { depth: 2, randomness: 0.3 },
  professional: { depth: 2, randomness: 0.16 },
  expert: { depth: 2, randomness: 0.05 },
  grandmaster: { depth: 2, randomness: 0 },
  random: { depth: 0, randomness: 1 },
};

/** By the number that a piece has on the search board. */
export const chessPieceValues = [0, 100, 320, 330, 500, 900, 0];

const mate = 100_000;
/** Moves that differ by less are as good as each other to the bot. */
const noise = 8;

/** Positive favours black. */
export function evaluateChessBoard(board: SearchBoard): number {
  if (board.isInCheck() && !board.hasLegalMove()) return mate * board.turn;
  return materialOf(board);
}

function materialOf({ squares }: SearchBoard): number {
  let sum = 0;
  for (const piece of squares) {
    if (piece) sum -= Math.sign(piece) * (chessPieceValues[Math.abs(piece)] ?? 0);
  }
  return sum;
}

/** Neither side can mate any more: a lone minor piece, or bishops that all stand on one colour. */
function isDeadMaterial({ squares }: SearchBoard): boolean {
  let knights = 0;
  const bishops = new Set<number>();
  let count = 0;
  for (const [square, piece] of squares.entries()) {
    const kind = Math.abs(piece);
    if (!kind || kind === 6) continue;
    if (kind === knight) knights += 1;
    else if (kind === bishop) bishops.add(((square >> 4) + square) & 1);
    else return false;
    count += 1;
  }
  return count <= 1 || (knights === 0 && bishops.size === 1);
}

export function chessMinimax(board: SearchBoard, depth: number, alpha: number, beta: number): number {
  if (depth === 0) return evaluateChessBoard(board);
  if (board.quiet >= 100 || isDeadMaterial(board)) return evaluateChessBoard(board);
  const moves = board.legalMoves();
  if (moves.length === 0) return evaluateChessBoard(board);
  const isBlack = board.turn === -1;
  let [low, high] = [alpha, beta];
  let best = isBlack ? -Infinity : Infinity;
  for (const move of moves) {
    board.play(move);
    const value = chessMinimax(board, depth - 1, low, high);
    board.takeBack();
    best = isBlack ? Math.max(best, value) : Math.min(best, value);
    if (isBlack) low = Math.max(low, best);
    else high = Math.min(high, best);
    if (high <= low) break;
  }
  return best;
}

export type GhostMove = { ply: number; san: string };

/** The text of the bot's move; null when it has none. `ply` is the number of moves played so far. */
export async function chooseChessBotMove(
  fen: string,
  level: string,
  ghostMoves: readonly GhostMove[] = [],
  ply = 0,
  random: () => number = Math.random,
): Promise<string | null> {
  const legal = new Chess(fen).moves({ verbose: true });
  const ghost = ghostMoves.find((move) => move.ply === ply + 1);
  if (ghost && legal.some(({ san }) => san === ghost.san)) return ghost.san;

  const search = searchBestMove(fen, legal, level, random);
  const breathe = breather();
  for (;;) {
    const step = search.next();
    if (step.done) return step.value;
    await breathe();
  }
}

/** Pauses between two candidates when it looks far ahead. */
function* searchBestMove(
  fen: string,
  legal: Move[],
  level: string,
  random: () => number,
): Generator<void, string | null> {
  const { depth, randomness } = chessBotSearch[level as ChessBotLevel] ?? chessBotSearch.random;
  if (random() < randomness) return legal[Math.floor(random() * legal.length)]?.san ?? null;

  const board = new SearchBoard(fen);
  const side = -board.turn;
  let best: { san: string | null; score: number } = { san: null, score: -Infinity };
  for (const { san, from, to, promotion } of legal) {
    board.play(searchMove(from, to, promotion));
    const score = side * (chessMinimax(board, depth, -Infinity, Infinity) + random() * noise);
    board.takeBack();
    if (score > best.score) best = { san, score };
    if (depth > 1) yield;
  }
  return best.san;
}

/** For the server: a bot of this level never pauses, and takes some milliseconds. */
export function chooseQuickChessMove(fen: string, random: () => number): string | null {
  const legal = new Chess(fen).moves({ verbose: true });
  return searchBestMove(fen, legal, 'junior_high', random).next().value ?? null;
}
