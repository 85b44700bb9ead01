/*
 * Checks the rules of both boards on small positions written as text, then on random games played
 * to their end. `gameWith` turns square names and words such as `0 COL` into a begun game, and
 * `play` feeds it moves such as `A1-A2`. Moves change the game in place and `play` hands back the
 * same object, so a test can go on from where its last move ended. A refused move throws before
 * anything has changed.
 */
import { expect, test } from 'vitest';
import { luck } from '../testLuck';
import { fields, type GeneralsKind, squareName, squaresOf } from './field';
import {
  type ArmyGame,
  beginBattle,
  newArmyGame,
  type Piece,
  playArmyMove,
  rearrange,
  stepsOf,
} from './game';
import { army, challenge, type Rank } from './ranks';
import { mayGoTo, type Stance } from './targets';
import { framesOf, seenBy } from './view';

/**
 * Looks the name up among all squares: on the small board `A1` is 63, the first square of the last
 * row. A name that the board lacks gives -1.
 */
const at = (kind: GeneralsKind, name: string) =>
  squaresOf(fields[kind]).find((square) => squareName(fields[kind], square) === name) ?? -1;

/** `{ D5: '0 COL' }` is a colonel of the first army. */
function gameWith(
  pieces: Record<string, string>,
  {
    kind = 'generals' as GeneralsKind,
    armies = 2,
    ...settings
  }: Record<string, unknown> & { kind?: GeneralsKind; armies?: number } = {},
): ArmyGame {
  const all = Object.entries(pieces).map(([name, text]): Piece => {
    const [side, rank] = text.split(' ');
    return { square: at(kind, name), side: Number(side), rank: rank as Rank };
  });
  // Every side gets a formation, even an empty one: their number decides how many armies take
  // turns and how long a game may stay idle.
  const formations = Array.from({ length: armies }, (_, side) => all.filter((piece) => piece.side === side));
  // The settings must be in place before the battle begins, because `beginBattle` looks at `turn`
  // and `fallen`.
  const game = { ...newArmyGame(kind, formations), ...settings };
  beginBattle(game);
  return game;
}
function play(game: ArmyGame, ...moves: string[]): ArmyGame {
  for (const move of moves) {
    const [from = '', to = ''] = move.split('-');
    // The text names no army. Whoever has the turn moves, so a list of moves must follow the order
    // of turns.
    playArmyMove(game, game.turn, at(game.kind, from), at(game.kind, to));
  }
  return game;
}

test.each<[Rank, Rank, string]>([
  ['G5', 'G4', 'won'],
  ['G4', 'G5', 'lost'],
  ['SGT', 'PVT', 'won'],
  ['PVT', 'SGT', 'lost'],
  ['SPY', 'G5', 'won'],
  ['G5', 'SPY', 'lost'],
  ['SPY', 'SGT', 'won'],
  ['SPY', 'PVT', 'lost'],
  ['PVT', 'SPY', 'won'],
  ['PVT', 'FLAG', 'won'],
  ['FLAG', 'PVT', 'lost'],
  ['FLAG', 'FLAG', 'won'],
  ['MAJ', 'MAJ', 'both'],
  ['SPY', 'SPY', 'both'],
])('%s challenges %s: %s', (challenger, challenged, outcome) => {
  expect(challenge(challenger, challenged)).toBe(outcome);
});

test('an army has 21 pieces, and its zone has room for them', () => {
  expect(army).toHaveLength(21);
  const sizes = (kind: GeneralsKind) =>
    [0, 1, 2, 3].map(
      (side) => squaresOf(fields[kind]).filter((square) => fields[kind].isHome(side, square)).length,
    );
  // Three rows of nine leave six squares free. On this board `isHome` treats every side but 0 as
  // army 1, so the sizes for 2 and 3 are cut off.
  expect(sizes('generals').slice(0, 2)).toEqual([27, 27]);
  // Three by seven is exactly full, so an army in a battle can deploy only by swapping.
  expect(sizes('battle-generals')).toEqual([21, 21, 21, 21]);
});

// Each pair lies across a border of the zone. On the small board even the numbers touch: A3 is 45
// and I4 is 44, I6 is 26 and A5 is 27.
test.each<[GeneralsKind, number, string, string]>([
  ['generals', 0, 'A3', 'I4'],
  ['generals', 1, 'I6', 'A5'],
  ['battle-generals', 0, 'G12', 'H12'],
  ['battle-generals', 1, 'L8', 'L7'],
  ['battle-generals', 2, 'H3', 'G3'],
  ['battle-generals', 3, 'C7', 'C8'],
])('in %s, army %i deploys on %s and not on %s', (kind, side, inside, outside) => {
  const { isHome } = fields[kind];
  expect([isHome(side, at(kind, inside)), isHome(side, at(kind, outside))]).toEqual([true, false]);
});

test.each<[string, GeneralsKind, boolean, Stance, string, string, boolean]>([
  ['onto an enemy', 'generals', false, 'moving', 'D4', 'D5', true],
  ['diagonally', 'generals', false, 'moving', 'D4', 'E5', false],
  ['onto an own piece', 'generals', false, 'moving', 'D4', 'D3', false],
  ['onto an own piece, to change places', 'generals', false, 'deploying', 'D1', 'D3', true],
  ['out of the home rows', 'generals', false, 'deploying', 'D3', 'D4', false],
  ['out of turn', 'generals', false, 'resting', 'D4', 'E4', false],
  ['onto an ally', 'battle-generals', true, 'moving', 'F6', 'F7', false],
  ['onto the same army in a free-for-all', 'battle-generals', false, 'moving', 'F6', 'F7', true],
])('a piece is put down %s', (_, kind, teams, stance, from, to, isAllowed) => {
  // F6 and F7 belong to armies 0 and 2, which are allies only where `teams` is true.
  const standing = { D4: 0, D3: 0, D5: 1, F6: 0, F7: 2 };
  const pieces = Object.entries(standing).map(([name, side]) => ({ square: at(kind, name), side }));
  expect(mayGoTo({ kind, teams, pieces }, 0, stance, at(kind, from), at(kind, to))).toBe(isAllowed);
});

test('pieces change places until the army is ready', () => {
  const game = gameWith({ A1: '0 FLAG', B1: '0 SPY', A8: '1 FLAG' });
  const [a1, b1, c1, a8, a5] = ['A1', 'B1', 'C1', 'A8', 'A5'].map((name) => at('generals', name)) as [
    number,
    number,
    number,
    number,
    number,
  ];
  // The first call swaps flag and spy; the second takes the spy from A1 to the empty C1. The list
  // keeps its order, only the squares change.
  rearrange(game, 0, a1, b1);
  rearrange(game, 0, a1, c1);
  expect(game.pieces.map(({ square, rank }) => [square, rank])).toEqual([
    [b1, 'FLAG'],
    [c1, 'SPY'],
    [a8, 'FLAG'],
  ]);
  expect(() => rearrange(game, 0, a8, b1)).toThrow('own pieces');
  expect(() => rearrange(game, 0, b1, a5)).toThrow('your own zone');
  game.ready[0] = true;
  // This swap stays inside the zone, so nothing but the lock can refuse it.
  expect(() => rearrange(game, 0, b1, a1)).toThrow('locked');
});

// I4 and A3 are squares 44 and 45, neighbours by number but nine steps apart. Rules that compared
// bare numbers would let a piece slip around the edge.
test.each<[string, string, string]>([
  ['D4-E5', 'Move one square', 'a diagonal step'],
  ['D4-D6', 'Move one square', 'two steps'],
  ['I4-A3', 'Move one square', 'around the edge'],
  ['D4-D3', 'Your own piece', 'onto an own piece'],
  ['D5-D6', 'own pieces', 'of the enemy'],
])('%s is refused: %s (%s)', (move, message) => {
  const game = gameWith({ D4: '0 G5', D3: '0 FLAG', I4: '0 PVT', D5: '1 PVT', A8: '1 FLAG' });
  expect(() => play(game, move)).toThrow(message);
});

const flags = { A1: '0 FLAG', I8: '1 FLAG' };
// A flag on the enemy's back row wins at once if no enemy stands next to it; otherwise the enemy
// has one turn to take it. With a private on E8, D7-D8 leaves the game open; then E8-F8 gives it
// to army 0, and E8-D8 to army 1.
test.each<[string, Record<string, string>, string[], number | null, string | null]>([
  ['the flag is taken', { I8: '1 FLAG', I7: '0 PVT', A1: '0 FLAG' }, ['I7-I8'], 0, 'flag_captured'],
  ['a flag runs into a piece', { ...flags, A2: '1 PVT' }, ['A1-A2'], 1, 'flag_captured'],
  ['a flag takes a flag', { A1: '0 FLAG', A2: '1 FLAG' }, ['A1-A2'], 0, 'flag_captured'],
  ['a flag comes home', { D7: '0 FLAG', I8: '1 FLAG' }, ['D7-D8'], 0, 'flag_home'],
  [
    'a flag comes home beside an enemy',
    { D7: '0 FLAG', D6: '0 PVT', I2: '1 FLAG', E8: '1 PVT' },
    ['D7-D8'],
    null,
    null,
  ],
  ['… who overlooks it', { D7: '0 FLAG', I2: '1 FLAG', E8: '1 PVT' }, ['D7-D8', 'E8-F8'], 0, 'flag_home'],
  ['… or takes it', { D7: '0 FLAG', I2: '1 FLAG', E8: '1 PVT' }, ['D7-D8', 'E8-D8'], 1, 'flag_captured'],
  ['another piece on the last row wins nothing', { ...flags, D7: '0 G5' }, ['D7-D8'], null, null],
])('%s', (_, pieces, moves, winner, reason) => {
  expect(play(gameWith(pieces), ...moves)).toMatchObject({ winner, reason });
});

test('a game in which nothing happens is nobody’s', () => {
  const game = gameWith(flags);
  const round = ['A1-A2', 'I8-I7', 'A2-A1', 'I7-I8'];
  // The limit for two armies is 60 × 2 = 120 moves. Here 29 rounds of four make 116, three more
  // moves make 119, and the next one ends the game.
  for (let n = 0; n < 29; n += 1) play(game, ...round);
  expect(play(game, ...round.slice(0, 3)).reason).toBeNull();
  expect(play(game, 'I7-I8')).toMatchObject({ winner: null, reason: 'no_progress' });
});

const banners = { A14: '0 FLAG', N14: '1 FLAG', N1: '2 FLAG', A1: '3 FLAG' };
const battle = { kind: 'battle-generals', armies: 4 } as const;

test('an army without its banner leaves the field, and the last one wins', () => {
  const game = gameWith({ ...banners, M14: '0 PVT', H7: '1 G5', M1: '0 SPY', B1: '0 SGT' }, battle);
  // Army 1 leaves with all its pieces, the G5 on H7 included, and the turn passes from 0 over 1 to
  // 2.
  play(game, 'M14-N14');
  expect(game).toMatchObject({ turn: 2, fallen: [{ side: 1, after: 1 }], reason: null });
  expect(game.pieces.some(({ side }) => side === 1)).toBe(false);
  // The spy steps onto N1 after the flag of army 2 has left it, and the sergeant takes the flag of
  // army 3. Without teams, 0 and 2 are still enemies, so the battle goes on.
  play(game, 'N1-N2', 'A1-A2', 'M1-N1', 'N2-N3', 'A2-A1', 'B1-A1');
  expect(game).toMatchObject({ turn: 2, reason: null });
  play(game, 'N3-N2', 'N1-N2');
  expect(game).toMatchObject({ winner: 0, reason: 'flag_captured' });
});

test('allies can’t harm each other, and win together', () => {
  const pieces = { ...banners, M1: '0 PVT', M14: '0 PVT', B1: '2 PVT' };
  const allied = gameWith(pieces, { ...battle, teams: true });
  expect(() => play(allied, 'M1-N1')).toThrow('Your ally');
  expect(play(gameWith(pieces, battle), 'M1-N1').fallen).toEqual([{ side: 2, after: 1 }]);
  // Army 2 strikes the last blow, but `winner` is the lowest side still standing, here 0, and
  // stands for the whole team.
  expect(play(allied, 'M14-N14', 'B1-A1')).toMatchObject({ winner: 0, reason: 'flag_captured' });
});

test('an army that its ally has shut in waits for its turn', () => {
  // A14 is a corner with two neighbours, both held by the ally, so army 0 has no step. After army
  // 3 its turn is passed over.
  const shut = { ...banners, B14: '2 PVT', A13: '2 SPY' };
  const game = gameWith(shut, { ...battle, teams: true, turn: 3 });
  expect(play(game, 'A1-A2').turn).toBe(1);
});

test('ranks of other armies are hidden until the end, and so is the order of the deal', () => {
  const pieces = { A1: '0 FLAG', B1: '0 G5', A8: '1 FLAG', B8: '1 SPY' };
  // Only the ranks of army 1 change places. Any difference between the two views, even in the
  // order of the pieces, would tell army 0 where the flag is.
  const swapped = { ...pieces, A8: '1 SPY', B8: '1 FLAG' };
  const seen = (hidden: Record<string, string>) => JSON.stringify(seenBy(gameWith(hidden), 0));
  expect(seen(pieces)).toBe(seen(swapped));
  expect(
    seenBy(gameWith(pieces), 0)
      .pieces.flatMap(({ rank = [] }) => rank)
      .sort(),
  ).toEqual(['FLAG', 'G5']);
  // Null is a viewer without an army, who sees no rank until the game has a `reason`.
  expect(seenBy(gameWith(pieces), null).pieces.some(({ rank }) => rank)).toBe(false);
  const over = seenBy(gameWith(pieces, { reason: 'resignation' }), null);
  expect(over.pieces.every(({ rank }) => rank)).toBe(true);
});

test.each<[GeneralsKind, number, boolean, number]>([
  ['generals', 2, false, 2_000],
  ['battle-generals', 3, false, 60],
  ['battle-generals', 4, true, 60],
])('random games of %s with %i armies keep to the rules and come to an end', (kind, armies, teams, games) => {
  const random = luck(7);
  const pick = <T>(list: T[]) => list[Math.floor(random() * list.length)] as T;
  for (let round = 0; round < games; round += 1) {
    const formations = Array.from({ length: armies }, (_, side) => {
      const homes = squaresOf(fields[kind]).filter((square) => fields[kind].isHome(side, square));
      // `splice` takes each chosen square out of `homes`, so no two pieces share one.
      return army.map(
        (rank): Piece => ({
          rank,
          side,
          square: homes.splice(Math.floor(random() * homes.length), 1)[0] ?? -1,
        }),
      );
    });
    const game = newArmyGame(kind, formations, { teams });
    beginBattle(game);
    while (game.reason === null) {
      const before = game.pieces.length;
      // An army that had the turn but no step would make the test fail here, as `pick` finds
      // nothing in an empty list.
      const { from, to } = pick(stepsOf(game, game.turn));
      playArmyMove(game, game.turn, from, to);
      // In a battle a fallen army takes all its pieces along, so the loss fits no outcome and
      // isn't counted for that move.
      const fell = game.fallen.some(({ after }) => after === game.moves.length);
      const lost = before - game.pieces.length;
      const cost = { won: 1, lost: 1, both: 2 }[game.moves.at(-1)?.outcome ?? 'won'];
      if (!fell && lost !== (game.moves.at(-1)?.outcome ? cost : 0)) throw new Error('A piece is missing.');
    }
    const squares = game.pieces.map(({ square }) => square);
    expect(new Set(squares).size).toBe(squares.length);
    const byPlace = (one: Piece, other: Piece) => one.square - other.square;
    // The last frame must match the board piece by piece; sorting by square keeps the order of the
    // lists out of it.
    expect(framesOf(game).at(-1)?.toSorted(byPlace)).toEqual(game.pieces.toSorted(byPlace));
  }
});
