import { Chess } from 'chess.js';
import { nowIso } from '@/app/dates/clock';
import { play } from '../../rules/chess/position';
import type { BoardGame, BoardPiece, ChessMatch, OnlineGame } from '../types';
import type { ActionFields } from './gameCache';

/** Armies of Battle of the Generals follow one another; all other games have two sides. */
const battleColumns = 14;

function swapped({ my_side, state }: BoardGame, from: unknown, to: unknown): BoardPiece[] {
  const places = new Map([
    [from, to],
    [to, from],
  ]);
  return state.pieces.map((piece) =>
    piece.side === my_side && places.has(piece.square)
      ? { ...piece, square: Number(places.get(piece.square)) }
      : piece,
  );
}

function moved(game: BoardGame, from: number, to: number): BoardGame {
  const { my_side: side, state, players } = game;
  const piece = state.pieces.find(({ square }) => square === from);
  const isTaken = state.pieces.some(({ square }) => square === to);
  if (side === null || piece?.side !== side || isTaken) return game;
  return {
    ...game,
    state: {
      ...state,
      pieces: state.pieces.map((each) => (each === piece ? { ...piece, square: to } : each)),
      moves: [...state.moves, { side, rank: piece.rank, from, to, result: 'Moved' }],
      turn: state.columns === battleColumns ? (side + 1) % players.length : 1 - side,
    },
  };
}

function playedChess(match: ChessMatch, san: string): ChessMatch {
  const move = play(new Chess(match.fen), san);
  return { ...match, fen: move.fen, moves: [...match.moves, move], cached_at: nowIso() };
}

/**
 * The game as it will look if the server accepts the action. Where that depends on what only the server knows, such as
 * the rank of a challenged piece, it stays as it is. Throws at an illegal chess move.
 */
export function applyOptimisticAction<Game extends OnlineGame>(game: Game, fields: ActionFields): Game {
  const { action, san, from, to } = fields;
  if ('fen' in game) return san === undefined ? game : (playedChess(game, san) as Game);
  if (action === 'setup')
    return { ...game, state: { ...game.state, pieces: swapped(game as BoardGame, from, to) } };
  return action === 'move' ? (moved(game as BoardGame, Number(from), Number(to)) as Game) : game;
}
