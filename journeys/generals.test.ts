/*
 * Plays two games to their end in real pages, with bad weather over some of the players, then
 * checks that every page lists the same moves and that the school has stored the right winner.
 * position() builds a game already in battle and gives back a move() that takes names of squares;
 * seatMatch() puts the game into the school and sitDown() opens a page for each person. The game
 * has to be seated first, because its id is part of the address of the pages. Each test has a
 * school of its own.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { fields, type GeneralsKind, squareName, squaresOf } from '../src/games/rules/generals/field.ts';
import { type ArmyGame, beginBattle, newArmyGame } from '../src/games/rules/generals/game.ts';
import type { Rank } from '../src/games/rules/generals/ranks.ts';
import { gameOf, movePiece, reopen, seatMatch, sitDown } from './support/gameTable.ts';
import { openSchool, type School } from './support/school.ts';
import { badWeather } from './support/weather.ts';

let school: School;
beforeEach(async () => {
  // No lesson runs that would ask a learner for attendance.
  school = await openSchool({ now: '2026-10-06T17:30:00+08:00' });
});
afterEach(() => school.close());

/**
 * The place of an army in the list is the number of its side. Squares are given by name, and a
 * name that the field does not have becomes -1.
 */
function position(kind: GeneralsKind, armies: Record<string, Rank>[], turn = 0) {
  const field = fields[kind];
  const at = (name: string) => squaresOf(field).find((square) => squareName(field, square) === name) ?? -1;
  const formations = armies.map((army, side) =>
    Object.entries(army).map(([name, rank]) => ({ side, rank, square: at(name) })),
  );
  // All sides are marked ready before beginBattle(), which works on this same object; the caller
  // gets it afterwards.
  const game: ArmyGame = { ...newArmyGame(kind, formations, { turn }), ready: armies.map(() => true) };
  beginBattle(game);
  return {
    game,
    move(page: Page, step: string) {
      // The arrow with its two spaces is also what recordOn() looks for, so one string serves as a
      // move and as its line in the record.
      const [from = '', to = ''] = step.split(' → ');
      return movePiece(page, at(from), at(to));
    },
  };
}

/** The squares of all moves, as a page lists them. */
async function recordOn(page: Page, moves: number): Promise<string[]> {
  const lines = page.locator('li').filter({ hasText: ' → ' });
  // Waiting for the last expected line keeps a slow page from being read too early. Surplus lines
  // are returned too, so a move listed twice fails the comparison.
  await lines.nth(moves - 1).waitFor();
  return (await lines.allInnerTexts()).map((line) => /[A-N]\d+ → [A-N]\d+/.exec(line)?.[0] ?? line);
}

test('a game in bad weather ends with the same record for all', async () => {
  const { game, move } = position('generals', [
    { D6: 'COL', A1: 'FLAG' },
    { D8: 'FLAG', E7: 'MAJ' },
  ]);
  const id = seatMatch(school, 'generals', ['learner', 'beadle'], game);
  const people = ['learner', 'beadle', 'nurse'].map((name) =>
    sitDown(school, name, `/games/generals?game=${id}`),
  );
  // These can be assigned again because reopen() hands back the page to go on with.
  let [host, guest, watcher] = (await Promise.all(people)) as [Page, Page, Page];
  await badWeather(host.context(), { order: ['lost', 'fine'] });
  await badWeather(guest.context(), { order: ['failing', 'fine'] });

  await move(host, 'D6 → D7');
  await host.reload();
  // The MAJ attacks the COL on D7 and loses, so the COL is still there to take the flag on D8.
  await move(guest, 'E7 → D7');
  guest = await reopen(guest);
  await move(host, 'D7 → D8');

  for (const page of [host, guest, watcher]) {
    await page.getByRole('button', { name: 'Review board' }).click();
    expect(await recordOn(page, 3)).toEqual(['D6 → D7', 'E7 → D7', 'D7 → D8']);
  }
  // An empty object accepts any move, but the list must hold exactly three.
  expect(gameOf<ArmyGame>(school, id)).toMatchObject({ winner: 0, moves: [{}, { outcome: 'lost' }, {}] });
});

test('a battle of three armies in bad weather ends with the same record for all', async () => {
  const { game, move } = position(
    'battle-generals',
    [
      { A14: 'FLAG', M14: 'PVT', M1: 'SPY' },
      { N14: 'FLAG', H7: 'G5' },
      { N1: 'FLAG', H3: 'G4' },
    ],
    1,
  );
  const players = ['learner', 'beadle', 'teacher'];
  const id = seatMatch(school, 'battle-generals', players, { ...game, faction: false });
  const path = `/games/battle-generals?game=${id}`;
  const people = [...players, 'nurse'].map((name) => sitDown(school, name, path));
  let [first, second, third, watcher] = (await Promise.all(people)) as [Page, Page, Page, Page];
  await badWeather(first.context(), { order: ['silent', 'fine'] });
  await badWeather(third.context(), { order: ['lost', 'fine'] });

  // The game was made with turn 1, so the second player begins. Once M14 → N14 has taken that
  // player's flag, the turn passes from the first player straight to the third.
  await move(second, 'H7 → H8');
  await move(third, 'H3 → H4');
  await third.reload();
  await move(first, 'M14 → N14');
  first = await reopen(first);
  await move(third, 'H4 → H5');
  await move(first, 'M1 → N1');

  const record = ['H7 → H8', 'H3 → H4', 'M14 → N14', 'H4 → H5', 'M1 → N1'];
  for (const page of [first, second, third, watcher]) {
    expect(await recordOn(page, record.length)).toEqual(record);
  }
  // The sides stand in the order in which their flags were taken.
  expect(gameOf<ArmyGame>(school, id)).toMatchObject({ winner: 0, fallen: [{ side: 1 }, { side: 2 }] });
});
