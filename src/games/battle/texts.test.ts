/*
 * Pins the wording that players read about a battle: the status line, the standing of an army and
 * the title of a piece. One builder makes a running three-player battle, and each case changes
 * just the fields that matter to it.
 */
import { expect, test } from 'vitest';
import type { BattleGame } from './api';
import { armyStanding, battleLine, pieceTitle } from './texts';

/**
 * By default it is the turn of side 0, the viewer, and the only piece belongs to side 1, a bot
 * with the fictional faction. State changes go in the second argument, as a state inside the first
 * would be overwritten.
 */
const gameWith = (change: Partial<BattleGame>, state: Partial<BattleGame['state']> = {}): BattleGame => ({
  id: 1,
  code: 'ABC234',
  version: 1,
  status: 'active',
  my_side: 0,
  players: ['Ana', 'Major bot 2', 'Ben'].map((name, side) => ({
    id: side,
    name,
    side,
    banner: '🚩',
    bot: side === 1,
    faction: side === 1 ? ('fictional' as const) : null,
  })),
  ...change,
  state: {
    pieces: [{ square: 5, side: 1 }],
    moves: [],
    replay: [],
    opening: [],
    fallen: [],
    turn: 0,
    ready: [true, true, true],
    teams: false,
    eliminated: [],
    ...state,
  },
});

// The two rows about others deploying reach the same line differently: in one the viewer is ready,
// in the other the viewer is not ready but eliminated.
test.each<[string, BattleGame, string]>([
  ['nobody wins', gameWith({ status: 'finished' }, { winner: -1 }), 'Battle ended'],
  ['one wins', gameWith({ status: 'finished' }, { winner: 2 }), 'Ben wins'],
  ['a team wins', gameWith({ status: 'finished' }, { winner: 2, teams: true }), 'Ben and ally wins'],
  [
    'deploying',
    gameWith({ status: 'setup' }, { ready: [false] }),
    'Arrange your pieces, then lock deployment.',
  ],
  ['own turn', gameWith({}), 'Your turn · Move to an adjacent square.'],
  ['open seats', gameWith({ status: 'waiting' }), 'Share the room code to fill the open seats.'],
  ['others deploy', gameWith({ status: 'setup' }), 'Waiting for all armies to lock deployment.'],
  [
    'given up while others deploy',
    gameWith({ status: 'setup' }, { ready: [false], eliminated: [0] }),
    'Waiting for all armies to lock deployment.',
  ],
  ['another turn', gameWith({}, { turn: 1 }), 'Major bot 2’s turn'],
])('the status line: %s', (_, game, line) => {
  // Passes false for busy, since a busy game answers "Saving…" whatever its state.
  expect(battleLine(game, false)).toBe(line);
});

// Side 2 is eliminated though marked ready, which shows that elimination comes first. The same
// rank reads differently for the fictional side and the ordinary one, and a piece without a rank
// stays hidden.
test('an army and its pieces are called what their viewer may know', () => {
  const game = gameWith({}, { teams: true, eliminated: [2], ready: [false, true, true] });
  expect([0, 1, 2].map((side) => armyStanding(game, side))).toEqual([
    'Deploying · 0 pieces · Team 1',
    'Ready · 1 pieces · Team 2',
    'Eliminated · 0 pieces · Team 1',
  ]);
  expect(pieceTitle(game, { square: 5, side: 1, rank: 'PVT' })).toBe('Major bot 2 · Recruit');
  expect(pieceTitle(game, { square: 5, side: 2, rank: 'PVT' })).toBe('Ben · PVT');
  expect(pieceTitle(game, { square: 5, side: 2 })).toBe('Ben · Hidden rank');
});
