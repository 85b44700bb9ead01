/*
 * Checks the transitions of a practice game: moves, clocks, the draw by repetition, resuming from
 * JSON and the moves handed to a ghost. Games are built by folding SAN moves through `withMove`.
 * Each step returns a new object, so the tests can share the same two starting games.
 */
import { expect, test } from 'vitest';
import { ghostMovesOf, newChessPractice, rebuildChessGame, withMove, withTimePassed } from './practice';

const blitz = newChessPractice('college', 'blitz', 60, null, 'host');
const turns = newChessPractice('college', 'timed_turn', 60, null, 'host');

test('each format has its clocks', () => {
  const later = (game: typeof blitz) => withMove(withTimePassed(game, 20), 'e4').clocks;
  expect(later(blitz)).toEqual({ w: 40, b: 60 });
  expect(later(turns)).toEqual({ w: 60, b: 60 });
  expect(withTimePassed(blitz, 61)).toMatchObject({
    status: 'finished',
    winner: 'b',
    finish_reason: 'timeout',
  });
});

test('a position that comes for the third time is a draw, also after the game was resumed', () => {
  const dance = ['Nf3', 'Nf6', 'Ng1', 'Ng8'];
  // The start position counts as the first occurrence and the full dance brings the second. Seven
  // half moves therefore leave the game active, and the last Ng8 makes the third.
  const game = [...dance, ...dance.slice(0, 3)].reduce(withMove, blitz);
  expect(game.status).toBe('active');
  const resumed = rebuildChessGame(JSON.parse(JSON.stringify(game)));
  expect(resumed && withMove(resumed, 'Ng8')).toMatchObject({ winner: null, finish_reason: 'repetition' });
  expect(rebuildChessGame({ ...game, moves: game.moves.slice(1) })).toBeNull();
});

test('a past opponent plays on the half moves of its colour', () => {
  const game = ['e4', 'e5', 'Nf3', 'Nc6'].reduce(withMove, blitz);
  expect(ghostMovesOf(game)).toEqual([
    { ply: 2, san: 'e5' },
    { ply: 4, san: 'Nc6' },
  ]);
  expect(ghostMovesOf({ ...game, my_color: 'b' })).toEqual([
    { ply: 1, san: 'e4' },
    { ply: 3, san: 'Nf3' },
  ]);
});
