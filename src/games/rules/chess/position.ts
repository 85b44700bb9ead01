import { Chess } from 'chess.js';
import type { ChessColor, ChessMove, ChessPosition } from '../../table/types.ts';
import { RuleViolation } from '../ruleViolation.ts';

export const startPosition = 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq - 0 1';

export const otherColor = (color: ChessColor): ChessColor => (color === 'w' ? 'b' : 'w');

export const sideToMove = (fen: string): ChessColor => (fen.split(' ')[1] === 'b' ? 'b' : 'w');

/** The engine with the whole game behind it, which alone knows of repetitions. */
export function replayChess(moves: readonly Pick<ChessMove, 'san'>[]): Chess {
  const position = new Chess();
  for (const { san } of moves) play(position, san);
  return position;
}

/** Plays one move, given as its text or by its squares, and tells it in the form of a record. */
export function play(
  position: Chess,
  move: string | { from: string; to: string; promotion?: string },
): ChessMove {
  try {
    const { color, san, from, to, after } = position.move(move);
    return { color, san, from, to, fen: after };
  } catch {
    throw new RuleViolation('That move is not legal.');
  }
}

/** The text of a move that is given by its squares. */
export const sanOf = (fen: string, move: { from: string; to: string; promotion?: string }): string =>
  play(new Chess(fen), move).san;

type ChessOutcome = Pick<ChessPosition, 'winner' | 'finish_reason'> & { status: 'active' | 'finished' };

const draws = [
  ['stalemate', (position: Chess) => position.isStalemate()],
  ['repetition', (position: Chess) => position.isThreefoldRepetition()],
  ['insufficient_material', (position: Chess) => position.isInsufficientMaterial()],
  ['fifty_move', (position: Chess) => position.isDrawByFiftyMoves()],
] as const;

export function chessOutcome(position: Chess): ChessOutcome {
  if (position.isCheckmate()) {
    return { status: 'finished', winner: otherColor(position.turn()), finish_reason: 'checkmate' };
  }
  const draw = draws.find(([, holds]) => holds(position))?.[0] ?? null;
  return { status: draw ? 'finished' : 'active', winner: null, finish_reason: draw };
}
