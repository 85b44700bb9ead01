/*
 * Puts the state of a chess game into the words and seconds that a player sees: the result, the
 * line under the board and the clocks. The functions keep no state, and the current time comes in
 * as an argument. Whose turn it is comes from the FEN, both for the status line and for the clock
 * that is running.
 */
import { Chess } from 'chess.js';
import { sideToMove } from '../rules/chess/position';
import { withoutWinner } from '../table/result/gameResult';
import { clockText } from '../table/room/roomVotes';
import type { ChessColor, ChessPosition } from '../table/types';

export const colorNames: Record<ChessColor, string> = { w: 'White', b: 'Black' };

export const asWords = (code: string | null | undefined) => (code ?? '').replaceAll('_', ' ');

/**
 * Missing seconds count as zero and fractions are cut off, so 59.9 is passed on as 59.
 */
export const formatChessClock = (seconds: number | null | undefined) =>
  clockText(Math.max(0, Math.floor(seconds || 0)));

export function resultText({ winner, finish_reason }: Pick<ChessPosition, 'winner' | 'finish_reason'>) {
  // The code 'draw' would read "Draw by draw"; it becomes "Draw by agreement".
  const reason = finish_reason === 'draw' ? 'agreement' : asWords(finish_reason);
  if (winner) return `${colorNames[winner]} wins by ${reason}`;
  return withoutWinner.includes(finish_reason ?? '') ? `No result · ${reason}` : `Draw by ${reason}`;
}

/** The line under the board. */
export function chessStatus(game: ChessPosition & { code?: string }): string {
  if (game.status === 'finished') return resultText(game);
  if (game.status === 'waiting') return `Room ${game.code} · Waiting for a challenger`;
  const turn = `${colorNames[sideToMove(game.fen)]} to move`;
  return new Chess(game.fen).isCheck() ? `${turn} · Check!` : turn;
}

/**
 * The seconds on a side's clock: the server's figure, less what has passed on the mover's since `shownSince`, when that
 * figure came.
 */
export function secondsLeft(
  { clocks, status, fen }: Pick<ChessPosition, 'clocks' | 'status' | 'fen'>,
  side: ChessColor,
  shownSince: string | undefined,
  now: Date,
): number | null {
  const left = clocks[side];
  // Only the mover's clock runs down, and null means that there is no limit.
  if (left === null || status !== 'active' || !shownSince || sideToMove(fen) !== side) return left;
  // With 60 on the clock and 12.7 seconds gone, 12 are taken off and 48 remain. If `shownSince`
  // lies ahead of `now`, nothing is taken off, so a clock can't gain time.
  const passed = Math.max(0, Math.floor((now.getTime() - Date.parse(shownSince)) / 1000));
  return Math.max(0, left - passed);
}

/** How a game ended for the player who saved it. */
export function ownResult({ status, winner, my_color = 'w', finish_reason }: Partial<ChessPosition>): string {
  if (status === 'active') return 'In progress';
  const result = winner ? (winner === my_color ? 'You won' : 'Bot won') : 'Draw';
  return finish_reason ? `${result} · ${asWords(finish_reason)}` : result;
}
