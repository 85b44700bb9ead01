import { newUuid } from '@/app/uuid';
import { type ChessBotLevel, chessBotLevels, type GhostMove } from '../rules/chess/bot';
import {
  chessOutcome,
  otherColor,
  play,
  replayChess,
  sideToMove,
  startPosition,
} from '../rules/chess/position';
import type { FirstPlayer } from '../table/firstPlayer';
import type { ChessColor, ChessMode, ChessPosition } from '../table/types';

/** A game against a bot, which only this device knows until it is finished. */
export type ChessPracticeGame = ChessPosition & {
  id: string;
  local: true;
  time_seconds: number | null;
  my_color: ChessColor;
  bot_level: string;
  ghost_moves: GhostMove[];
};

/** A schoolmate's usual strength, or the recorded moves of an earlier opponent. */
export type Ghost = { name?: string; bot_level?: string; moves?: GhostMove[] };

const ownColors: Record<FirstPlayer, () => ChessColor> = {
  host: () => 'w',
  opponent: () => 'b',
  random: () => ((crypto.getRandomValues(new Uint32Array(1))[0] ?? 0) % 2 ? 'b' : 'w'),
};

export function newChessPractice(
  level: ChessBotLevel,
  mode: ChessMode,
  seconds: number,
  ghost: Ghost | null = null,
  first: FirstPlayer = 'host',
): ChessPracticeGame {
  const color = ownColors[first]();
  const limit = mode === 'classic' ? null : seconds;
  const bot = ghost ? `Ghost · ${ghost.name || 'Past opponent'}` : (chessBotLevels[level] ?? 'Bot');
  return {
    id: `solo-${newUuid()}`,
    local: true,
    mode,
    time_seconds: limit,
    fen: startPosition,
    moves: [],
    status: 'active',
    winner: null,
    finish_reason: null,
    players: [
      { color, name: 'You' },
      { color: otherColor(color), name: bot },
    ],
    my_color: color,
    clocks: { w: limit, b: limit },
    bot_level: ghost?.bot_level || level,
    ghost_moves: ghost?.moves ?? [],
  };
}

/** What a saved game must have; releases before have left out the rest. */
export type SavedChessGame = Partial<ChessPracticeGame> &
  Pick<ChessPracticeGame, 'id' | 'moves'> & { level?: string };

/** Ready to resume or to look at; null when its moves can't be replayed. */
export function rebuildChessGame(saved: SavedChessGame): ChessPracticeGame | null {
  try {
    return {
      mode: 'classic',
      status: 'finished',
      winner: null,
      finish_reason: null,
      my_color: 'w',
      players: [
        { color: 'w', name: 'You' },
        { color: 'b', name: 'Bot' },
      ],
      clocks: { w: null, b: null },
      time_seconds: null,
      ghost_moves: [],
      ...saved,
      bot_level: saved.bot_level || saved.level || 'junior_high',
      local: true,
      fen: replayChess(saved.moves).fen(),
    };
  } catch {
    return null;
  }
}

/** The game after a move of either side, judged with all that was played before. Throws what the rules forbid. */
export function withMove(
  game: ChessPracticeGame,
  move: string | { from: string; to: string; promotion?: string },
): ChessPracticeGame {
  const position = replayChess(game.moves);
  const played = play(position, move);
  return {
    ...game,
    fen: played.fen,
    moves: [...game.moves, played],
    ...chessOutcome(position),
    ...(game.mode === 'timed_turn' && { clocks: { w: game.time_seconds, b: game.time_seconds } }),
  };
}

/** After so many seconds on the clock of the side to move. */
export function withTimePassed(game: ChessPracticeGame, seconds: number): ChessPracticeGame {
  const side = sideToMove(game.fen);
  const left = Math.max(0, (game.clocks[side] ?? 0) - seconds);
  const clocks = { ...game.clocks, [side]: left };
  return left > 0 ? { ...game, clocks } : { ...ended(game, otherColor(side), 'timeout'), clocks };
}

export const resigned = (game: ChessPracticeGame) => ended(game, otherColor(game.my_color), 'resignation');

const ended = (game: ChessPracticeGame, winner: ChessColor, reason: string): ChessPracticeGame => ({
  ...game,
  status: 'finished',
  winner,
  finish_reason: reason,
});

/** What the other side played in a finished game, at the half moves on which it would play again. */
export function ghostMovesOf({ moves, my_color = 'w' }: SavedChessGame): GhostMove[] {
  return moves
    .filter(({ color }) => color !== my_color)
    .map(({ san }, turn) => ({ ply: 2 * turn + (my_color === 'w' ? 2 : 1), san }));
}
