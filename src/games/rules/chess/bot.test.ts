/*
 * Checks the bot and its own search board against two independent measures: chess.js for the
 * rules, and a minimax without cut-offs for the scores. The last tests fix the random numbers, so
 * that the bot's choice can be named exactly.
 */
import { Chess } from 'chess.js';
import { expect, test } from 'vitest';
import { luck } from '../testLuck.ts';
import { chessMinimax, chooseChessBotMove, evaluateChessBoard } from './bot.ts';
import { SearchBoard, searchMove } from './searchBoard.ts';

const positions = [
  // Castling both ways, pins, promotions with capture, taking in passing that would uncover a check.
  'r3k2r/p1ppqpb1/bn2pnp1/3PN3/1p2P3/2N2Q1p/PPPBBPPP/R3K2R w KQkq - 0 1',
  '8/2p5/3p4/KP5r/1R3p1k/8/4P1P1/8 w - - 0 1',
  'r3k2r/Pppp1ppp/1b3nbN/nP6/BBP1P3/q4N2/Pp1P2PP/R2Q1RK1 w kq - 0 1',
  'r2q1rk1/pP1p2pp/Q4n2/bbp1p3/Np6/1B3NBn/pPPP1PPP/R3K2R b KQ - 0 1',
];

// Plays up to 120 random half moves from each position on both boards in step, comparing the legal
// moves and the check before each one.
test('looks ahead by the rules of the engine that judges the game', () => {
  const random = luck(7);
  for (const fen of [...positions, new Chess().fen()]) {
    const engine = new Chess(fen);
    const board = new SearchBoard(fen);
    for (let ply = 0; ply < 120 && !engine.isGameOver(); ply += 1) {
      const legal = engine.moves({ verbose: true });
      const expected = legal.map(({ from, to, promotion }) => searchMove(from, to, promotion));
      // Both lists are sorted, since only the set of moves must agree and not their order.
      expect(board.legalMoves().sort(), engine.fen()).toEqual(expected.sort());
      expect(board.isInCheck(), engine.fen()).toBe(engine.isCheck());
      const move = legal[Math.floor(random() * legal.length)];
      if (!move) break;
      // There and back again leaves everything as it was.
      board.play(searchMove(move.from, move.to, move.promotion));
      board.takeBack();
      // The engine hasn't moved yet, so its position is still the one from before the trial move.
      expect(board.squares).toEqual(new SearchBoard(engine.fen()).squares);
      board.play(searchMove(move.from, move.to, move.promotion));
      engine.move(move);
    }
  }
});

test('cutting off what can no longer matter changes no score', () => {
  // Leaves out the stops of chessMinimax for dead material and for 100 quiet half moves; these
  // positions are far from both, so the scores can be compared.
  const plain = (board: SearchBoard, depth: number): number => {
    const moves = depth === 0 ? [] : board.legalMoves();
    if (moves.length === 0) return evaluateChessBoard(board);
    const values = moves.map((move) => {
      board.play(move);
      const value = plain(board, depth - 1);
      board.takeBack();
      return value;
    });
    // Positive scores favour black, whose turn is -1, so black takes the highest value and white
    // the lowest.
    return board.turn === -1 ? Math.max(...values) : Math.min(...values);
  };
  for (const fen of positions) {
    const board = new SearchBoard(fen);
    expect(chessMinimax(board, 2, -Infinity, Infinity), fen).toBe(plain(board, 2));
  }
});

test.each([
  ['mates when it can', '6k1/5ppp/8/8/8/8/8/R5K1 w - - 0 1', 'grandmaster', 'Ra8#'],
  ['takes a rook as black', '4k3/8/8/3R4/3q4/8/8/6K1 b - - 0 1', 'junior_high', 'Qxd5'],
  ['has no move when mated', 'R5k1/5ppp/8/8/8/8/8/6K1 b - - 0 1', 'college', null],
])('the bot %s', async (_, fen, level, move) => {
  // 0.99 is above the randomness of all three levels, so the bot searches. It also adds the same
  // 0.99 × 8 = 7.92 to each candidate, which leaves their order alone.
  expect(await chooseChessBotMove(fen, level, [], 0, () => 0.99)).toBe(move);
});

test('a ghost plays its recorded move while it is legal', async () => {
  const fen = new Chess().fen();
  // With 0 the 'random' level always plays at random and takes the first legal move, here a3.
  const always = () => 0;
  expect(await chooseChessBotMove(fen, 'random', [{ ply: 1, san: 'g4' }], 0, always)).toBe('g4');
  // No move has been played, so the ghost's entry for ply 1 applies. Qh5 isn't legal at the start,
  // so the level decides instead.
  expect(await chooseChessBotMove(fen, 'random', [{ ply: 1, san: 'Qh5' }], 0, always)).toBe('a3');
});
