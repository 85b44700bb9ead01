/*
 * Lets bots play whole games through the real rules, each seeing only what `seenBy` shows its own
 * army. `fight` gives the winning level as a list of one, or an empty list for a draw, so `flat`
 * leaves only the games that were won. The last test looks at the deployments alone.
 */
import { expect, test } from 'vitest';
import { luck } from '../../testLuck';
import { fields, type GeneralsKind } from '../field';
import { beginBattle, newArmyGame, playArmyMove } from '../game';
import { army } from '../ranks';
import { seenBy } from '../view';
import { chooseArmyMove } from './choose';
import { deploy } from './deploy';
import { type BotLevel, skillOf } from './levels';

/** The levels that have won. */
function fight(kind: GeneralsKind, levels: BotLevel[], random: () => number, teams = false): BotLevel[] {
  const formations = levels.map((level, side) => deploy(kind, side, skillOf(level), random));
  const game = newArmyGame(kind, formations, { teams });
  beginBattle(game);
  while (game.reason === null) {
    const { turn } = game;
    const { from, to } = chooseArmyMove(seenBy(game, turn), turn, levels[turn] ?? 'sergeant', random);
    playArmyMove(game, turn, from, to);
  }
  return game.winner === null ? [] : levels.slice(game.winner, game.winner + 1);
}

test.each<[BotLevel, BotLevel]>([
  ['sergeant', 'captain'],
  ['captain', 'colonel'],
  ['colonel', 'general_2'],
  ['general_2', 'general_5'],
])('%s loses most games against %s', (weak, strong) => {
  const random = luck(3);
  // Each level begins 15 of the 30 games, so the first move favours neither.
  const winners = Array.from({ length: 30 }, (_, round) =>
    fight('generals', round % 2 ? [weak, strong] : [strong, weak], random),
  ).flat();
  // A draw counts for neither level: the stronger one needs 18 wins out of all 30.
  expect(winners.filter((level) => level === strong).length).toBeGreaterThan(17);
});

test('a battle of bots comes to an end', () => {
  const random = luck(4);
  const armies: BotLevel[] = ['sergeant', 'general_5', 'sergeant', 'general_5'];
  const winners = Array.from({ length: 3 }, () => fight('battle-generals', armies, random, true)).flat();
  expect(winners).toEqual(['general_5', 'general_5', 'general_5']);
});

test.each<[GeneralsKind, number]>([
  ['generals', 1],
  ['battle-generals', 3],
])('in %s, army %i deploys all its pieces at home, and nobody knows where', (kind, side) => {
  const random = luck(5);
  const flags = new Set<number>();
  for (let round = 0; round < 40; round += 1) {
    const pieces = deploy(kind, side, 1, random);
    expect(new Set(pieces.map(({ square }) => square)).size).toBe(21);
    expect(pieces.every(({ square }) => fields[kind].isHome(side, square))).toBe(true);
    expect(pieces.map(({ rank }) => rank).sort()).toEqual([...army].sort());
    flags.add(pieces.find(({ rank }) => rank === 'FLAG')?.square ?? -1);
  }
  // Even at full skill the flag must vary. Army 3 has five squares that lie three steps from
  // foreign ground, and a random part below 0.9 can't lift a shallower one above them; at least
  // four must turn up.
  expect(flags.size).toBeGreaterThan(3);
});
