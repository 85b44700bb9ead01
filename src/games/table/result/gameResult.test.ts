/*
 * Runs finished games of both shapes through `gameResult`: `board` puts winner and reason into the
 * state, `chess` puts them on the game itself.
 */
import { expect, test } from 'vitest';
import { someGame } from '../sync/testTable';
import { type FinishedGame, gameResult } from './gameResult';

const board = (winner: number | null, reason: string | null) => someGame({}, { winner, reason });
/**
 * The only player is black, so a win by white has to fall back to the name of the colour.
 */
const chess = (winner: 'w' | 'b' | null, finish_reason: string, name = 'Ben'): FinishedGame => ({
  id: 'solo-1',
  status: 'finished',
  moves: [],
  players: [{ color: 'b', name }],
  winner,
  finish_reason,
});

test.each([
  [board(1, 'flag_captured'), 'Ben wins!', 'flag captured · 0 moves'],
  [board(3, null), 'Winner wins!', null],
  [board(null, 'no_moves'), 'A well-played draw!', 'no moves · 0 moves'],
  [board(0, 'abandoned'), 'Game finished', 'abandoned · 0 moves'],
  [chess('b', 'checkmate'), 'Ben wins!', 'checkmate · 0 moves'],
  [chess('b', 'checkmate', 'You'), 'You win!', 'checkmate · 0 moves'],
  [chess('w', 'timeout'), 'White wins!', 'timeout · 0 moves'],
])('a finished game is announced (%#)', (game, title, detail) => {
  // `isWon` is expected from the title: true for one that ends in 'wins!' or 'win!'.
  expect(gameResult(game)).toMatchObject({ title, detail, isWon: /wins?!$/.test(title) });
});
