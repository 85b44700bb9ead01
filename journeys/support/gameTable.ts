import type { Page } from 'playwright';
import type { GameKind } from '../../src/games/table/types.ts';
import type { School } from './school.ts';

/** Puts a match into the school as if it had been played so far; the usernames sit in the order of the sides. */
export function seatMatch({ db }: School, kind: GameKind, players: string[], game: object): number {
  const { id } = db.run(
    `INSERT INTO game_matches (kind, school_id, code, status, game, created_at, changed_at)
     VALUES (?, 1, 'JOURNY', 'active', ?, ?, ?)`,
    [kind, JSON.stringify(game), '2026-10-06T09:00:00.000Z', '2026-10-06T09:00:00.000Z'],
  );
  for (const [side, username] of players.entries()) {
    db.run(
      `INSERT INTO game_seats (match_id, side, user_id, banner)
       SELECT ?, ?, id, '🚩' FROM users WHERE username = ?`,
      [id, side, username],
    );
  }
  return id;
}

export const gameOf = <Game>({ db }: School, id: number): Game =>
  JSON.parse(db.get<{ game: string }>('SELECT game FROM game_matches WHERE id = ?', [id])?.game ?? '');

/** A player's own device at the board; the session outlasts the tab. */
export async function sitDown(school: School, username: string, path: string): Promise<Page> {
  const device = await school.newDevice({
    permissions: ['geolocation'],
    geolocation: { latitude: 14.6, longitude: 121 },
  });
  const page = await device.newPage();
  await page.goto(path);
  await page.getByLabel('Keep me signed in on this device').check();
  await school.giveCredentials(page, username);
  await page.locator('[data-square]').first().waitFor();
  return page;
}

/** Puts a piece down by two taps, as soon as the board lets its player. */
export async function movePiece(page: Page, from: number, to: number): Promise<void> {
  const square = (number: number) => page.locator(`[data-square="${number}"]`);
  await page.locator(`[data-square="${from}"][data-draggable]`).waitFor();
  await square(from).click();
  await square(to).click();
}

/** Closes the tab; what it showed is opened in a new one. */
export async function reopen(page: Page): Promise<Page> {
  const address = page.url();
  const device = page.context();
  await page.close({ runBeforeUnload: true });
  const next = await device.newPage();
  await next.goto(address);
  return next;
}
