/*
 * Plays chess through the real pages while requests get lost or fail, and compares what the
 * players, a watcher and the database end up with. The match is seated in the middle of a game,
 * built by replaying its opening with the same rules the program uses, so few moves are left to
 * make by hand. The bot game is likewise placed on the device one move before its end. It checks
 * who gets the points when the result is sent late and others use the same device.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ChessGame } from '../server/games/chess/referee.ts';
import { newChessPractice, withMove } from '../src/games/chess/practice.ts';
import { replayChess } from '../src/games/rules/chess/position.ts';
import { gameOf, movePiece, reopen, seatMatch, sitDown } from './support/gameTable.ts';
import { openSchool, type School } from './support/school.ts';
import { badWeather } from './support/weather.ts';

let school: School;
beforeEach(async () => {
  // No lesson runs that would ask a learner for attendance.
  school = await openSchool({ now: '2026-10-06T17:30:00+08:00' });
});
afterEach(() => school.close());

/** What a match holds after these moves. */
function playedSoFar(moves: string[]): ChessGame {
  const position = replayChess(moves.map((san) => ({ san })));
  return {
    mode: 'classic',
    time_seconds: null,
    fen: position.fen(),
    moves: position
      .history({ verbose: true })
      .map(({ color, san, from, to, after }) => ({ color, san, from, to, fen: after })),
    clocks: { w: null, b: null },
    turn_began_at: null,
    draw_offer: null,
    winner: null,
    finish_reason: null,
  };
}

/**
 * Counts the squares row by row from a8 as 0 to h1 as 63. For h7 that is (8 - 7) * 8 + 7 = 15, for
 * d1 it is 7 * 8 + 3 = 59.
 */
const indexOf = (square: string) => (8 - Number(square[1])) * 8 + 'abcdefgh'.indexOf(square[0] ?? '');

function move(page: Page, step: string) {
  const [from = '', to = ''] = step.split(' → ');
  return movePiece(page, indexOf(from), indexOf(to));
}

/** All moves, as a page lists them. */
async function recordOn(page: Page, moves: number): Promise<string[]> {
  const lines = page.locator('.chess-moves li');
  // Waiting for the last expected line lets slower pages catch up. Of each line the last word is
  // kept, which is the move without its number.
  await lines.nth(moves - 1).waitFor();
  return (await lines.allInnerTexts()).map((line) => /\S+$/.exec(line)?.[0] ?? line);
}

test('a match in bad weather ends with the same record for all', async () => {
  // Eight half-moves, so White is next, with a pawn on h7 that can take on g8 and become a queen.
  const opening = ['e4', 'f5', 'exf5', 'g6', 'fxg6', 'a6', 'gxh7', 'a5'];
  const id = seatMatch(school, 'chess', ['learner', 'beadle'], playedSoFar(opening));
  // Two of them are seated in the match and the third just opens it, so the nurse's page has to
  // learn the moves from the school.
  const people = ['learner', 'beadle', 'nurse'].map((name) =>
    sitDown(school, name, `/games/chess?game=${id}`),
  );
  let [white, black, watcher] = (await Promise.all(people)) as [Page, Page, Page];
  await badWeather(white.context(), { order: ['lost', 'fine'] });
  await badWeather(black.context(), { order: ['failing', 'fine'] });

  await move(white, 'h7 → g8');
  // Reaching the last row asks for a piece first; the move isn't made until one is chosen.
  await white.getByRole('button', { name: 'queen', exact: true }).click();
  // Reloads right after the move, so it has to survive even if the request that carried it was
  // lost.
  await white.reload();
  await move(black, 'h8 → g8');
  black = await reopen(black);
  // Gives check along the open diagonal to e8. The rook steps in on g6, and taking it is mate.
  await move(white, 'd1 → h5');
  await move(black, 'g8 → g6');
  await move(white, 'h5 → g6');

  const record = [...opening, 'hxg8=Q', 'Rxg8', 'Qh5+', 'Rg6', 'Qxg6#'];
  // Thirteen half-moves in all, the eight from the start and five played here. The watcher must
  // list them just as the players do.
  for (const page of [white, black, watcher]) {
    await page.getByRole('button', { name: 'Review board' }).click();
    expect(await recordOn(page, record.length)).toEqual(record);
    await page.getByText('White wins by checkmate').first().waitFor();
  }
  const game = gameOf<ChessGame>(school, id);
  expect(game).toMatchObject({ winner: 'w', finish_reason: 'checkmate' });
  expect(game.moves.map(({ san }) => san)).toEqual(record);
});

test('a bot game won without a connection teaches its own player, once', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'nurse', '/games/chess');
  const [player] = school.db.all<{ id: number }>("SELECT id FROM users WHERE username = 'nurse'");
  const start = newChessPractice('random', 'classic', 0, null, 'opponent');
  // After f3, e5 and g4 Black mates with the queen on h4, so a single move by the player ends the
  // game.
  const game = ['f3', 'e5', 'g4'].reduce(withMove, start);
  await page.evaluate(
    (text) => localStorage.setItem('nimbra:chess:solo:v1', text),
    JSON.stringify({ ...game, owner_user_id: player?.id }),
  );
  await page.reload();
  await page.locator('[data-square]').first().waitFor();

  // Begins after the board is there, since reading is affected too and the page could not load any
  // more.
  const weather = await badWeather(device, { order: ['silent'], reads: true });
  await move(page, 'd8 → h4');
  await page.getByRole('button', { name: 'Review board' }).click();
  await page.getByText('Bot XP is waiting to sync.').waitFor();
  // Signing out happens while the result is still unsent, so it must be kept on the device for its
  // owner.
  await school.signOut(page);
  await weather.clear();

  // Another person on the same device gets a working connection first. The waiting result may be
  // neither shown to nor credited to this account.
  await school.signIn(page, 'librarian', '/games/chess');
  await page.getByText('My matches').click();
  await page.getByText('No bot games recorded yet.').waitFor();
  await school.signOut(page);

  await school.signIn(page, 'nurse', '/games/chess');
  await page.getByText('Bot game recorded · +100 XP. Level 2.').waitFor();
  // One more load gives the page a chance to send the result again, and the table must still hold
  // a single row.
  await page.reload();
  await page.getByRole('button', { name: 'Review board' }).click();
  await page.getByText('My matches').click();
  await page.getByText('You won · checkmate').waitFor();
  const results = school.db.all("SELECT user_id, xp FROM game_results WHERE kind = 'chess'");
  expect(results).toEqual([{ user_id: player?.id, xp: 100 }]);
});
