/*
 * Plays a Scrabble practice game that is put into the browser's local storage shortly before its
 * end. One test leaves for another game and takes the practice game up again from the lobby. The
 * other finishes it without a connection, across a reload, and then lets the server's first answer
 * get lost, so that the result has to be sent twice. The score must still be recorded only once.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ScrabblePractice } from '../src/games/rules/scrabble/types.ts';
import { openSchool, type School } from './support/school.ts';

let school: School;
beforeEach(async () => {
  // No lesson runs that would ask a learner for attendance.
  school = await openSchool({ now: '2026-10-06T17:30:00+08:00' });
});
afterEach(() => school.close());

const time = '2026-10-06T09:00:00.000Z';
/**
 * The board's keys number the squares row by row, 15 to a row, so 112 is the centre: 7 * 15 + 7.
 */
const tile = (letter: string, value: number) => ({ letter, value, blank: false });

/** CAT lies across the centre, the bag is empty, and the bot holds a V that fits nowhere. */
const lateGame: ScrabblePractice = {
  id: 'a-late-game',
  board: { 111: tile('C', 3), 112: tile('A', 1), 113: tile('T', 1) },
  bag: [],
  players: [
    { name: 'Juan', score: 60, level: null, rack: ['S', 'H', 'E'] },
    { name: 'Bot 1 · Elementary', score: 50, level: 'elementary', ghost_user_id: null, rack: ['V'] },
  ],
  turn: 0,
  passes: 0,
  moves: Array.from({ length: 8 }, (_, turn) => ({
    seat: 1 - (turn % 2),
    type: 'exchange',
    words: '',
    word_scores: [],
    points: 0,
    tiles_used: 0,
    created_at: time,
  })),
  status: 'active',
  started_at: time,
};

/** Without it, a learner is asked for the place first. */
const atSchool = { permissions: ['geolocation'], geolocation: { latitude: 14.6, longitude: 121 } };

/**
 * A tile is chosen from the rack before its square is clicked. The pattern is tied to the start of
 * the name, so the letter can't match somewhere inside another label.
 */
async function lay(page: Page, letter: string, square: number): Promise<void> {
  await page.getByRole('button', { name: new RegExp(`^${letter} tile`) }).click();
  await page.locator(`[data-square="${square}"]`).click();
}

const closeDialog = (page: Page, title: string) =>
  page
    .getByRole('dialog', { name: title })
    .getByRole('button', { name: /^(Close|OK)$/ })
    .click();

test('who comes back from another page meets the lobby, from which the practice game goes on', async () => {
  const player = school.db.get<{ id: number }>("SELECT id FROM users WHERE username = 'learner'")?.id ?? 0;
  const page = await (await school.newDevice(atSchool)).newPage();
  await school.signIn(page, 'learner');
  // Games are stored under the id of the player. They are written after the sign-in, and the page
  // that reads them is loaded afterwards.
  await page.evaluate((games) => localStorage.setItem('nimbra:scrabble:local:v1', JSON.stringify(games)), {
    [player]: lateGame,
  });
  school.db.run('INSERT INTO scrabble_guides_seen (user_id) VALUES (?)', [player]);
  await page.goto('/games/scrabble');
  // The H is in the player's rack and not on the board, so this button proves that the stored game
  // itself is open and not a new one.
  const board = page.getByRole('button', { name: /^H tile/ });
  await board.waitFor();
  await page.getByRole('link', { name: 'Chess' }).click();
  await page.getByRole('heading', { name: 'Your next match starts here' }).waitFor();
  await page.getByRole('link', { name: 'Scrabble' }).click();
  await page.getByRole('heading', { name: 'Solo practice' }).waitFor();
  await page.getByRole('button', { name: /Juan · Bot 1/ }).click();
  await board.waitFor();
});

test('a practice game without connection outlasts its tab, and its XP arrives once', async () => {
  const player = school.db.get<{ id: number }>("SELECT id FROM users WHERE username = 'learner'")?.id ?? 0;
  // Looks for the row under the game's own id, by which a result sent twice can be told from two
  // different games.
  const recorded = () =>
    school.db.all('SELECT score, xp FROM scrabble_scores WHERE user_id = ? AND client_id = ?', [
      player,
      lateGame.id,
    ]);
  const device = await school.newDevice({ ...atSchool, serviceWorkers: 'allow' });
  const page = await device.newPage();
  await school.signIn(page, 'learner');
  await school.prepareForOffline(page);
  // The words, and what they mean.
  for (const file of ['enable1.txt.gz', 'wordnet.json.gz']) {
    // Both files must be in the cache before the connection goes, because the word check and the
    // meanings have to work without the server.
    await page.waitForFunction((path) => caches.match(path).then(Boolean), `/scrabble/${file}`);
  }
  await page.evaluate((games) => localStorage.setItem('nimbra:scrabble:local:v1', JSON.stringify(games)), {
    [player]: lateGame,
  });

  await device.setOffline(true);
  await page.goto('/games/scrabble');
  // Square 114 follows the T at 113 and makes CATS: 3 + 1 + 1 + 1 = 6 points.
  await lay(page, 'S', 114);
  await page.getByRole('button', { name: 'Play word for 6 points' }).click();
  await page.getByText('form of cat').first().waitFor();
  await closeDialog(page, 'Juan played');
  await page.getByText('Bot 1 · Elementary passed.').waitFor();

  await page.reload();
  // Squares 128 and 143 lie one and two rows below the T at 113, each 15 further on, so the word
  // THE runs downwards. The H is on a double letter square: 1 + 4 * 2 + 1 = 10 points.
  await lay(page, 'H', 128);
  await lay(page, 'E', 143);
  await page.getByRole('button', { name: 'Play word for 10 points' }).click();
  await closeDialog(page, 'Juan played');
  const result = page.getByRole('dialog', { name: 'Winner: Juan' });
  // The start of 60, the plays of 6 and 10, and the 4 points of the V left on the bot's rack make
  // 80.
  await result.getByText('80 pts').waitFor();
  expect(recorded()).toEqual([]);

  // The server takes the result, but its answer is lost.
  await page.route(
    '**/games/scrabble/practice?*',
    async (route) => {
      // The request really reaches the server here, and only the reply is withheld. The handler
      // serves a single request, so the next attempt goes through untouched.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  const lost = page.waitForEvent('requestfailed', (request) => request.url().includes('/scrabble/practice'));
  await device.setOffline(false);
  await lost;
  // The row is already there although the page saw a failure. Only this makes the second sending a
  // repeat.
  expect(recorded()).toEqual([{ score: 80, xp: 8 }]);
  // Going offline and back brings about another attempt. The same single row afterwards shows that
  // the repeat added neither score nor XP.
  await device.setOffline(true);
  await device.setOffline(false);
  await result.getByRole('button', { name: 'Review board' }).click();
  await page.getByText('Practice saved · +8 XP').waitFor();
  expect(recorded()).toEqual([{ score: 80, xp: 8 }]);
});
