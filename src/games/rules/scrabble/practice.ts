import type { ScrabbleBoard, ScrabbleCell } from './board.ts';
import { botLevelOf } from './bots.ts';
import { placementOf } from './moves.ts';
import { drawTiles, scrabbleTileValues, shuffledBag } from './tiles.ts';
import type { ScrabbleMove, ScrabblePractice, ScrabbleTable } from './types.ts';

/** A schoolmate whose usual strength a bot takes on. */
export type ScrabbleGhost = { user_id: number; name: string; bot_level: string };

const mostBots = 3;

export function newScrabblePractice(
  id: string,
  time: string,
  name = 'You',
  levels: readonly string[] = ['junior_high'],
  ghosts: readonly (ScrabbleGhost | undefined)[] = [],
  random?: () => number,
): ScrabblePractice {
  const bag = shuffledBag(random);
  const bots = levels.slice(0, mostBots).map((levelId, index) => {
    const level = botLevelOf(levelId);
    const ghost = ghosts[index];
    return {
      name: ghost ? `Ghost of ${ghost.name}` : `Bot ${index + 1} · ${level.label}`,
      level: level.id,
      ghost_user_id: ghost?.user_id ?? null,
    };
  });
  // Racks are drawn in the order of the seats.
  const players = [{ name, level: null }, ...bots].map((player) => ({
    ...player,
    score: 0,
    rack: drawTiles(bag, []),
  }));
  return {
    id,
    board: {},
    bag,
    players,
    turn: 0,
    passes: 0,
    moves: [],
    status: 'active',
    started_at: time,
  };
}

/** A game that its player has broken off teaches nothing. */
export const countsForPracticeXp = (game: Pick<ScrabbleTable, 'finish_reason'> | null | undefined) =>
  Boolean(game) && [undefined, null, 'tiles_out', 'passes'].includes(game?.finish_reason);

/** The board after the first moves of a record, oldest first. */
export function boardFromMoves(moves: readonly ScrabbleMove[], step: number): ScrabbleBoard {
  const board: Record<number, ScrabbleCell> = {};
  for (const move of moves.slice(0, step)) {
    if (move.type !== 'play') continue;
    for (const { index, tile, letter } of placementOf(move)) {
      board[index] = { letter: letter ?? tile, value: scrabbleTileValues[tile] ?? 0, blank: tile === '?' };
    }
  }
  return board;
}
