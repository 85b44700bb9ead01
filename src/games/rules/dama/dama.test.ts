/*
 * Tests the rules of dama and damath on small positions set up by hand, then on whole games
 * between bots. gameWith builds a position from square names, play sends moves through playDama,
 * and movesOf turns the legal moves back into sorted names to compare. As playDama returns a new
 * game, one position can serve several tries. The long tests hand the bot their own source of luck
 * and run until the game has a reason to end.
 */
import { expect, test } from 'vitest';
import { luck } from '../testLuck.ts';
import { type DamaPiece, damaSquareName, damathOperationAt, openingBoard, type Side } from './board.ts';
import { chooseDamaBotMove } from './bot.ts';
import { type DamaGame, damaReplay, legalDamaMoves, newDamaGame, passTurn, playDama } from './game.ts';

const square = (name: string) => (8 - Number(name[1])) * 8 + 'abcdefgh'.indexOf(name[0] ?? '');

/** `{ c3: 'm0' }` is a man of side 0, `K1` a king of side 1; a number behind it is its value. */
function gameWith(pieces: Record<string, string>, change: Partial<DamaGame> = {}): DamaGame {
  const board: (DamaPiece | null)[] = Array.from({ length: 64 }, () => null);
  // The text is spread into characters: m13 gives a man, side 1 and value 3, while m05 gives side
  // 0 and value 5.
  for (const [name, [kind, side, ...value]] of Object.entries(pieces).map(
    ([at, text]) => [at, [...text]] as const,
  )) {
    board[square(name)] = { side: Number(side) as Side, king: kind === 'K', value: Number(value.join('')) };
  }
  // `change` comes last and so wins, as when a test sets the kind to damath.
  return { ...newDamaGame('dama', 'whole', 0), board, ...change };
}
const movesOf = (game: DamaGame) =>
  legalDamaMoves(game)
    .map(({ from, to }) => damaSquareName(from) + damaSquareName(to))
    .sort();
const play = (game: DamaGame, ...moves: string[]) =>
  moves.reduce((now, move) => playDama(now, square(move.slice(0, 2)), square(move.slice(2))), game);

// In the fourth case the jump over d4 lands on e5 and goes on over f6, two pieces in all, while b4
// would yield only one, so c3a5 isn't legal.
test.each<[string, Record<string, string>, string[]]>([
  ['men step forward', { c3: 'm0', h8: 'm1' }, ['c3b4', 'c3d4']],
  ['men take backward too', { c3: 'm0', b2: 'm1' }, ['c3a1']],
  ['a capture is compulsory', { c3: 'm0', d4: 'm1', g1: 'm0' }, ['c3e5']],
  ['the longest capture comes first', { c3: 'm0', d4: 'm1', f6: 'm1', b4: 'm1' }, ['c3e5']],
  ['kings fly', { a1: 'K0', h8: 'm1' }, ['a1b2', 'a1c3', 'a1d4', 'a1e5', 'a1f6', 'a1g7']],
  [
    'kings take from afar and land where they like',
    { a1: 'K0', d4: 'm1', h8: 'm1' },
    ['a1e5', 'a1f6', 'a1g7'],
  ],
  ['two in a row stop a king', { a1: 'K0', d4: 'm1', e5: 'm1' }, ['a1b2', 'a1c3']],
])('%s', (_, pieces, moves) => {
  expect(movesOf(gameWith(pieces))).toEqual(moves);
});

test('a capture goes on with the same piece, which is crowned only where it ends', () => {
  const game = gameWith({ c5: 'm0', d6: 'm1', f6: 'm1', a7: 'm1', e1: 'm0' });
  const half = play(game, 'c5e7');
  expect([half.turn, movesOf(half)]).toEqual([0, ['e7g5']]);
  const whole = play(half, 'e7g5');
  expect([whole.turn, whole.board[square('g5')]?.king]).toEqual([1, false]);
  expect(play(gameWith({ b6: 'm0', h2: 'm1' }), 'b6a7', 'h2g1', 'a7b8').board[square('b8')]?.king).toBe(true);
  // The man on c5 can take, so a plain step by another man is refused.
  expect(() => play(game, 'e1d2')).toThrow('That move is not allowed.');
});

test('damath scores by the square on which a chip lands', () => {
  const signs = ['b8', 'h8', 'a7', 'g7', 'a1', 'g1'].map((name) => damathOperationAt(square(name)));
  expect(signs.join('')).toBe('×+÷−+×');
  const damath = { kind: 'damath' } as const;
  const scoreOf = (by: string, taken: string) =>
    play(gameWith({ c3: by, d4: taken, a7: 'm11', h8: 'm10' }, damath), 'c3e5').moves[0];
  // The sign on e5 is ÷, so 5 / 3 is rounded to 1.67; with a taken chip of 0 the capture scores 0.
  expect(scoreOf('m05', 'm13')).toMatchObject({ operation: '÷', points: 1.67, value: 5 });
  expect(scoreOf('m05', 'm10')).toMatchObject({ points: 0 });
  const last = play(gameWith({ c3: 'm05', d4: 'm13' }, damath), 'c3e5');
  // Side 1 has nothing left, so the 1.67 of the capture and the remaining chip of 5 make 6.67.
  expect(last).toMatchObject({ reason: 'all_captured', winner: 0, scores: [6.67, 0] });
});

test('hundreds of random games keep to the rules and come to an end', () => {
  expect(openingBoard('whole').filter(Boolean)).toHaveLength(24);
  const random = luck(5);
  for (let round = 0; round < 300; round += 1) {
    let game = newDamaGame(round % 2 ? 'dama' : 'damath', 'integer', 0);
    while (!game.reason) {
      const { from, to } = chooseDamaBotMove(game, 'random', random);
      const next = playDama(game, from, to);
      const count = (board: DamaGame['board']) => board.filter(Boolean).length;
      expect(count(game.board) - count(next.board)).toBe(next.moves.at(-1)?.captured ? 1 : 0);
      // In damath, whoever thinks for too long lets the other side move.
      const isLate = next.kind === 'damath' && random() < 0.1 && next.chain === null && !next.reason;
      // Passing adds no move to the record, and the replay below must still reach the same board.
      game = isLate ? passTurn(next) : next;
    }
    const replay = damaReplay(game);
    expect(replay.at(-1)).toEqual(game.board);
  }
});

test.each([
  ['elementary', 'random', 30],
  ['junior_high', 'elementary', 30],
  ['senior_high', 'junior_high', 30],
  ['college', 'senior_high', 20],
  ['expert', 'college', 8],
])('%s plays better than %s', (better, worse, rounds) => {
  const random = luck(11);
  let wins = 0;
  for (let round = 0; round < rounds; round += 1) {
    let game = newDamaGame('dama', 'whole', 0);
    // The better level plays side 1 in odd rounds and side 0, which begins, in even ones.
    const strong = round % 2;
    while (!game.reason) {
      const { from, to } = chooseDamaBotMove(game, game.turn === strong ? better : worse, random);
      game = playDama(game, from, to);
    }
    // A draw has the winner null and counts as no win, so 30 rounds need at least 16 real wins.
    if (game.winner === strong) wins += 1;
  }
  expect(wins).toBeGreaterThan(rounds / 2);
});
