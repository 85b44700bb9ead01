/*
 * Checks how squares, moves and the end of a replay are worked out, with small games built by
 * someGame.
 */
import { expect, test } from 'vitest';
import { someGame } from '../sync/testTable';
import type { BoardGame, ChessMatch } from '../types';
import { gameSquareLabel } from './gameSquareLabel';
import { lastStep, moveLine, recordedMove } from './replay';

const board = (columns: number, rows: number): BoardGame => someGame({}, { columns, rows });

// Index 71 without a game falls back to 9 columns and 8 rows: 71 % 9 = 8 gives I, and 8 − 7 = 1
// makes it I1. On the board of 14 by 14, 195 falls in column 13, N, and row 14 − 13 = 1.
test.each([
  [0, 'generals', board(9, 8), 'A8'],
  [71, 'generals', null, 'I1'],
  [195, 'battle-generals', board(14, 14), 'N1'],
  [0, 'dama', null, 'A8'],
  ['e4', 'chess', null, 'e4'],
  [undefined, 'dama', null, ''],
] as const)('square %s of %s is called as on the board’s edges', (index, kind, game, label) => {
  expect(gameSquareLabel(index, kind, game)).toBe(label);
});

test.each([
  ['generals', { side: 0, from: 47, to: 38 }, 'Piece C3 → C4 · Moved', 'Hidden piece'],
  ['generals', { side: 0, from: 47, to: 38, rank: 'SPY', result: 'Won' }, 'SPY C3 → C4 · Won', 'SPY'],
  ['dama', { side: 0, from: 42, to: 35 }, 'Piece C3 → D4 · Moved', 'C3 → D4'],
] as const)('a move of %s is told by what the viewer may know', (kind, move, line, name) => {
  const game = someGame({}, { moves: [move] });
  expect(moveLine(game, kind, 1)).toBe(line);
  expect(recordedMove(move, kind, game).name).toBe(name);
  expect([moveLine(game, kind, 0), moveLine(game, kind, 2)]).toEqual([
    'Opening formation',
    'Recorded position',
  ]);
});

// Chess counts its moves, so two moves end at step 2. The other games count boards, the opening
// included: three boards end at 2 as well, and an empty replay gives 0, not −1.
test('a replay ends with the newest recorded board', () => {
  const match = { fen: '', moves: [{}, {}] } as Partial<ChessMatch> as ChessMatch;
  const pieces = { pieces: [] };
  expect(lastStep(match)).toBe(2);
  expect(lastStep(someGame({}, { replay: [pieces, pieces, pieces] }))).toBe(2);
  expect(lastStep(someGame({}, { replay: [] }))).toBe(0);
});
