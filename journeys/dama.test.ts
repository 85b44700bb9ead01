/*
 * Plays the end of a damath game between two browsers while a third watches, with replies and
 * requests going astray, and compares the record and score on all pages with the stored game. The
 * opening is computed with the game's own rules and stored as a match already under way, so only
 * the four closing captures go through the pages.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { damaSquareName } from '../src/games/rules/dama/board.ts';
import { type DamaGame, newDamaGame, playDama } from '../src/games/rules/dama/game.ts';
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
 * Squares are numbered from a8 as 0, row by row: e3 is (8 - 3) * 8 + 4 = 44 and f4 is 37, so the
 * step e3f4 becomes 44 and 37.
 */
const indexOf = (square: string) => (8 - Number(square[1])) * 8 + 'abcdefgh'.indexOf(square[0] ?? '');
const squaresOf = (step: string) => [indexOf(step.slice(0, 2)), indexOf(step.slice(2))] as const;
const move = (page: Page, step: string) => movePiece(page, ...squaresOf(step));

const opening =
  'e3f4 b6c5 c3b4 a7b6 d2e3 c5d4 e3c5 c5a7 h6g5 f4h6 f6e5 e1d2 c7b6 a7c5 b8c7 b4a5 d6b4 a5c3 e5f4 g3e5 e7f6 c3d4 f8e7 h6f8 f8d6 d6b8 d8c7'.split(
    ' ',
  );
/** All are captures, for which a player has as long as the connection needs. */
const ending = ['e5g7', 'h8f6', 'b8e5', 'e5g7'] as const;

/** The squares of all moves, as a page lists them. */
async function recordOn(page: Page): Promise<string[]> {
  const lines = page.locator('.dama-moves li');
  // The last expected line is awaited before all are read, as reading does not wait for late
  // moves.
  await lines.nth(opening.length + ending.length - 1).waitFor();
  return (await lines.allInnerTexts()).map((line) => line.replace(/^.*(\w\d) → (\w\d).*$/, '$1$2'));
}

test('a game of damath in bad weather ends with the same record and score for all', async () => {
  const start = newDamaGame('damath', 'whole', 0);
  const game = opening.reduce((played, step) => playDama(played, ...squaresOf(step)), start);
  const began = school.clock.now().toISOString();
  const id = seatMatch(school, 'damath', ['learner', 'beadle'], {
    ...game,
    started_at: began,
    turn_began_at: began,
  });
  // The third person has no seat in the match and so only watches.
  const people = ['learner', 'beadle', 'nurse'].map((name) =>
    sitDown(school, name, `/games/damath?game=${id}`),
  );
  let [host, guest, watcher] = (await Promise.all(people)) as [Page, Page, Page];
  await badWeather(host.context(), { order: ['lost', 'silent', 'fine'] });
  await badWeather(guest.context(), { order: ['failing', 'fine', 'lost'] });

  await move(host, ending[0]);
  await host.reload();
  await move(guest, ending[1]);
  // Reopening gives a new page, and the later checks must use that one.
  guest = await reopen(guest);
  // Two pieces in one turn: the second capture begins where the first has ended.
  await move(host, ending[2]);
  await move(host, ending[3]);

  for (const page of [host, guest, watcher]) {
    await page.getByRole('button', { name: 'Review board' }).click();
    expect(await recordOn(page)).toEqual([...opening, ...ending]);
    await page.getByText('198.87 points').waitFor();
  }
  const { moves, winner, scores } = gameOf<DamaGame>(school, id);
  // The stored moves are turned back into square names, so pages and database are held to the same
  // list.
  expect(moves.map(({ from, to }) => damaSquareName(from) + damaSquareName(to))).toEqual([
    ...opening,
    ...ending,
  ]);
  expect({ winner, scores }).toEqual({ winner: 0, scores: [198.87, 124] });
});
