/*
 * Checks the wording and the tooltip geometry as plain functions, without drawing anything. Tables
 * of cases start from one active game and change only what a case is about, so the order in which
 * the turn line tests its conditions is covered too.
 */
import { expect, test } from 'vitest';
import type { Rank } from '../rules/generals/ranks';
import type { GeneralsGame } from './api';
import { moveLine, rankTip, turnLine } from './texts';
import { tooltipPlace } from './tooltipPlace';

/**
 * By default it is side 0's turn and both sides are locked. State changes go in the second
 * argument: the state is built after the first one is spread and would replace a state given
 * there.
 */
const gameWith = (
  change: Partial<GeneralsGame>,
  state: Partial<GeneralsGame['state']> = {},
): GeneralsGame => ({
  id: 1,
  code: 'ABC234',
  version: 1,
  status: 'active',
  my_side: 0,
  players: [
    { id: 1, name: 'Ana', side: 0 },
    { id: 2, name: 'Ben', side: 1 },
  ],
  ...change,
  state: { pieces: [], moves: [], replay: [], turn: 0, ready: [true, true], ...state },
});

// The locked cases rely on the default of both sides being ready, which is what keeps them from
// reading as deploying.
test.each<[string, GeneralsGame, string]>([
  ['a winner', gameWith({ status: 'finished' }, { winner: 1 }), 'Ben wins'],
  ['nobody wins', gameWith({ status: 'finished' }, { winner: null }), 'The game ended without a winner'],
  [
    'deploying, even alone',
    gameWith({ status: 'waiting' }, { ready: [false, false] }),
    'Drag your pieces within your first three rows, or tap two squares, then lock deployment.',
  ],
  ['locked alone', gameWith({ status: 'waiting' }), 'Waiting for another player.'],
  ['locked first', gameWith({ status: 'setup' }), 'Waiting for opponent deployment.'],
  ['own turn', gameWith({}), 'Your turn · select a piece and an adjacent square.'],
  ['the bot’s turn', gameWith({ bot: true }, { turn: 1 }), 'Bot is thinking…'],
  ['a spectator', gameWith({ my_side: null }), 'Opponent’s turn'],
])('the turn line: %s', (_, game, line) => {
  expect(turnLine(game)).toBe(line);
});

// G5 stands first among the ranks, so nobody but the spy is above it. The colonel has five
// generals before it. Spy and flag use their own fixed texts.
test.each<[Rank, string]>([
  ['G5', 'Spy.'],
  [
    'COL',
    'Five-star general, Four-star general, Three-star general, Two-star general, Brigadier general, Spy.',
  ],
  ['SPY', 'Private.'],
  ['FLAG', 'Any opposing piece. Against another flag, the attacking flag wins.'],
])('%s is defeated by: %s', (rank, defeatedBy) => {
  expect(rankTip(rank).defeatedBy).toBe(defeatedBy);
});

test('the record names a piece only to those who may know it', () => {
  // With nine squares to a row, 13 is 1 × 9 + 4: second row from the top, fifth column, so E7.
  // Adding 9 gives 22, one row lower, E6.
  const move = { side: 1, from: 13, to: 22, result: 'Moved' };
  expect([moveLine({ ...move, rank: 'PVT' }, 1), moveLine(move, 1), moveLine(move, 0)]).toEqual([
    'Private · E7 → E6',
    'Piece · E7 → E6',
    'Opponent piece · E7 → E6',
  ]);
});

/**
 * The centre is 700 + 30 = 730, less half the tooltip's 300 gives left 580; bottom is 768 − 400 +
 * 12 = 380. At top 200 there is no room above, so it stands at 200 + 60 + 12 = 272. On the 390
 * wide screen left is held to 390 − 300 − 12 = 78, and on the low one to 844 − 312 = 532.
 */
const square = { left: 700, top: 400, width: 60, height: 60 };
test.each([
  ['above the square', square, { width: 1366, height: 768 }, { left: 580, bottom: 380 }],
  ['below it near the top', { ...square, top: 200 }, { width: 1366, height: 768 }, { left: 580, top: 272 }],
  ['never over the edge', { ...square, left: 350 }, { width: 390, height: 844 }, { left: 78, bottom: 456 }],
  ['on a low screen', square, { width: 844, height: 390 }, { left: 532, top: 12 }],
])('a tooltip stands %s', (_, box, screen, place) => {
  expect(tooltipPlace(box, screen)).toEqual(place);
});
