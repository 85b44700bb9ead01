/*
 * Checks what a player sees before the server has answered. The table runs board actions through
 * applyOptimisticAction and compares squares and turn; the last test does the same for chess,
 * where an illegal move throws instead of leaving the game as it was.
 */
import { expect, test } from 'vitest';
import { startPosition } from '../../rules/chess/position';
import type { ChessMatch } from '../types';
import { applyOptimisticAction } from './optimisticAction';
import { someGame } from './testTable';

const squares = { pieces: [40, 42, 31], turn: 0 };

// In the swap with the other side, the viewer's piece goes from 40 to 31 while the piece already
// there stays, so 31 appears twice. The last row has 14 columns and two players, so the turn after
// side 1 is (1 + 1) % 2 = 0.
test.each([
  ['a move', { action: 'move', from: 40, to: 33 }, {}, { pieces: [33, 42, 31], turn: 1 }],
  ['a challenge, which only the server can judge', { action: 'move', from: 40, to: 31 }, {}, squares],
  ['a move of the other side', { action: 'move', from: 31, to: 22 }, {}, squares],
  ['a swap', { action: 'setup', from: 40, to: 42 }, {}, { pieces: [42, 40, 31], turn: 0 }],
  [
    'a swap with the other side',
    { action: 'setup', from: 40, to: 31 },
    {},
    { pieces: [31, 42, 31], turn: 0 },
  ],
  ['another action', { action: 'ready' }, {}, squares],
  [
    'the last army’s move',
    { action: 'move', from: 31, to: 22 },
    { my_side: 1, columns: 14 },
    { pieces: [40, 42, 22], turn: 0 },
  ],
])(
  '%s is shown at once as far as it is known',
  (_, fields, { my_side = 0, columns }: { my_side?: number; columns?: number }, expected) => {
    const game = someGame({ my_side }, { columns });
    const { state } = applyOptimisticAction(game, fields);
    expect({ pieces: state.pieces.map(({ square }) => square), turn: state.turn }).toEqual(expected);
    // The input must stay untouched, so it is compared with a freshly built game.
    expect(game).toEqual(someGame({ my_side }, { columns }));
  },
);

test('a chess move is played on the position, and refused when it is illegal', () => {
  const match = { fen: startPosition, moves: [], version: 1 } as Partial<ChessMatch> as ChessMatch;
  const { fen, moves } = applyOptimisticAction(match, { san: 'e4' });
  expect(moves).toEqual([{ color: 'w', san: 'e4', from: 'e2', to: 'e4', fen }]);
  expect(() => applyOptimisticAction(match, { san: 'e5' })).toThrow('That move is not legal.');
});
