/*
 * Turns game data into the words shown in the lobby, the match, its record and the printout. The
 * functions are pure: they read the game and move passed in and return text, and the clock takes
 * the current time as an argument. The screen record and the printed one share the same wording
 * for a path.
 */
import { damaSquareName } from '../rules/dama/board';
import { nameOfSide } from '../table/nameOfSide';
import { withoutWinner } from '../table/result/gameResult';
import { clockText } from '../table/room/roomVotes';
import type { DamaGame, DamaMove } from './api';

export const titles = { dama: 'Dama', damath: 'Damath' } as const;

/**
 * Underscores must go first, because a regular expression counts them as word characters:
 * “very_hard” becomes “very hard” and then “Very Hard”, whereas the other order would give “Very
 * hard”.
 */
export const levelName = (level: string) =>
  level.replaceAll('_', ' ').replace(/\b[a-z]/g, (letter) => letter.toUpperCase());

export function damaResult({ players, state }: Pick<DamaGame, 'players' | 'state'>): string {
  const { winner, reason } = state;
  const nobody = withoutWinner.includes(reason ?? '') ? 'No result' : 'Draw';
  // The loose comparison catches both null and undefined but lets side 0 through as a winner,
  // which a plain truth test would not.
  const result = winner == null ? nobody : (nameOfSide({ players }, winner) ?? 'Winner');
  return `${result} · ${(reason ?? '').replaceAll('_', ' ')}`;
}

/**
 * The status is tested before the turn, so a finished or waiting game gets its own line whatever
 * mayMove says.
 */
export function damaStatus(game: DamaGame, mayMove: boolean): string {
  if (game.status === 'finished') return damaResult(game);
  if (game.status === 'waiting') return 'Waiting for an opponent.';
  if (mayMove) return 'Your turn. Select a piece and highlighted square.';
  return game.bot ? 'Bot is thinking…' : 'Opponent’s turn.';
}

const path = ({ from, to }: DamaMove) => `${damaSquareName(from)} → ${damaSquareName(to)}`;
const scored = ({ operation, points }: DamaMove) => `${operation} · ${points} points`;

/**
 * The value is compared with undefined so that a chip of 0 is still printed. A capture by Ana with
 * chip 2, operation + and 7 points reads “Ana · 2 f6 → e5 × · + 7 points”.
 */
export function moveLine(game: DamaGame, move: DamaMove): string {
  const { side, value, captured, operation, points } = move;
  const chip = value === undefined ? '' : `${value} `;
  const result = operation ? ` · ${operation} ${points} points` : '';
  return `${nameOfSide(game, side) ?? 'Player'} · ${chip}${path(move)}${captured ? ' ×' : ''}${result}`;
}

/**
 * A scored move prints its operation and points even if it also captured; “Capture” is left for
 * captures without an operation.
 */
export const printedMove = (game: DamaGame, move: DamaMove) => ({
  player: nameOfSide(game, move.side) ?? 'Player',
  move: `${move.value === undefined ? '' : `${move.value} · `}${path(move)}`,
  detail: move.operation ? scored(move) : move.captured ? 'Capture' : 'Move',
});

const matchSeconds = 1200;

/** What is left of the twenty minutes of a damath match. */
export function formatMatchClock(startedAt: string, now: Date): string {
  // Rounded up, so 30.4 seconds after the start 1169.6 becomes 1170, and 0 is reached only when
  // the full time has passed. After that the maximum holds it at 0.
  const left = Math.max(0, Math.ceil(matchSeconds - (now.getTime() - Date.parse(startedAt)) / 1000));
  return clockText(left);
}
