import type { BoardKind, BoardMove, BoardPiece, ChessMove, OnlineGame } from '../types';
import { gameSquareLabel } from './gameSquareLabel';

/** Step 0 is the opening formation, step k the board after k moves. */

export const movesOf = (game: OnlineGame): readonly (ChessMove | BoardMove)[] =>
  'fen' in game ? game.moves : game.state.moves;

export function lastStep(game: OnlineGame): number {
  return 'fen' in game ? game.moves.length : Math.max(0, (game.state.replay?.length ?? 0) - 1);
}

/** The pieces of all games but chess. */
export function piecesAt({ state }: Exclude<OnlineGame, { fen: string }>, step: number): BoardPiece[] {
  return state.replay?.[step]?.pieces ?? state.pieces ?? [];
}

const resultOf = (move: ChessMove | BoardMove) => ('result' in move && move.result) || 'Moved';
const squaresOf = ({ from, to }: ChessMove | BoardMove, kind: BoardKind, game: OnlineGame) =>
  `${gameSquareLabel(from, kind, game)} → ${gameSquareLabel(to, kind, game)}`;

export function moveLine(game: OnlineGame, kind: BoardKind, step: number): string {
  if (step === 0) return 'Opening formation';
  const move = movesOf(game)[step - 1];
  if (!move) return 'Recorded position';
  const piece = 'san' in move ? move.san : (move.rank ?? 'Piece');
  return `${piece} ${squaresOf(move, kind, game)} · ${resultOf(move)}`;
}

/** The move as the record lists it. Only the Generals hide pieces; those of dama are known by their squares. */
export function recordedMove(move: ChessMove | BoardMove, kind: BoardKind, game: OnlineGame) {
  const isDraughts = kind === 'dama' || kind === 'damath';
  const hidden = isDraughts ? squaresOf(move, kind, game) : 'Hidden piece';
  return { name: 'san' in move ? move.san : (move.rank ?? hidden), result: resultOf(move) };
}
