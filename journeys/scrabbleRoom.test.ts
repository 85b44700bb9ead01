/*
 * Seats four players in a ranked Scrabble match in its fifth round and drives each from a page of
 * their own. The first one's play is stored but goes unanswered, and the connection then breaks;
 * the fourth resigns, and the other two vote to end the match. Throughout, the server's record of
 * the room serves as the measure for what the pages show. At the end all four pages must name the
 * same winner and the same points.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ScrabbleRoom } from '../server/games/scrabble/room.ts';
import { gameOf, seatMatch, sitDown } from './support/gameTable.ts';
import { openSchool, type School } from './support/school.ts';
import { badWeather } from './support/weather.ts';

let school: School;
beforeEach(async () => {
  // No lesson runs that would ask a learner for attendance.
  school = await openSchool({ now: '2026-10-06T17:30:00+08:00' });
  school.db.run('INSERT INTO scrabble_guides_seen (user_id) SELECT id FROM users');
});
afterEach(() => school.close());

const minutes = 5;
const scores = [40, 55, 30, 20];

/** A ranked match after four rounds. CAT lies on the board, and the first player holds an S. */
function latePosition(): ScrabbleRoom {
  // The times come from the school's clock and not from the computer's, so the turn still has its
  // full five minutes when the pages open.
  const now = school.clock.now();
  const later = new Date(now.getTime() + minutes * 60_000).toISOString();
  const created_at = now.toISOString();
  const values = { C: 3, A: 1, T: 1 };
  const pass = { type: 'pass' as const, words: '', word_scores: [], points: 0, tiles_used: 0, created_at };
  // Moves are kept with the newest first. The seats run 3, 2, 1, 0 and repeat, so the fourth
  // player moved last and seat 0 is next, as turn says. The letters of CAT take squares 112 to
  // 114, which leaves 115 free for the S.
  return {
    board: Object.fromEntries(
      Object.entries(values).map(([letter, value], at) => [112 + at, { letter, value, blank: false }]),
    ),
    bag: [...'AEIOU'],
    players: scores.map((score) => ({
      name: '',
      score,
      rack: [...'SEEDING'],
      resigned_at: null,
      focus_losses: 0,
      focus_events: [],
      pause_used: false,
    })),
    turn: 0,
    passes: 0,
    moves: Array.from({ length: 16 }, (_, at) => ({ ...pass, seat: 3 - (at % 4) })),
    status: 'active',
    started_at: created_at,
    max_players: 4,
    play_mode: 'individual',
    turn_minutes: minutes,
    listed: true,
    game_type: 'ranked',
    early_start_at: created_at,
    turn_ends_at: later,
    review_ends_at: null,
    paused_at: null,
    vote: null,
    drafts: {},
  };
}

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

/** The seconds that a page gives the player whose turn it is. */
async function secondsOn(page: Page): Promise<number> {
  // A timer that reads 4:37 gives 4 * 60 + 37 = 277.
  const [minute = 0, second = 0] = (await page.getByRole('timer').innerText()).split(':').map(Number);
  return minute * 60 + second;
}

/** What a page says of the ended match: its line, and everybody's points. */
async function resultOn(page: Page) {
  // Attached is enough here, as the text may be in the page without being visible.
  await page.getByText('Game finished').waitFor({ state: 'attached' });
  return {
    line: await page.getByText(/by player vote/).textContent(),
    points: (await page.locator('.score-strip b').allTextContents()).map(Number),
  };
}

test('one of four loses the connection, one leaves: vote, clocks and result are the same for all', async () => {
  const id = seatMatch(school, 'scrabble', ['learner', 'beadle', 'teacher', 'nurse'], latePosition());
  const room = () => gameOf<ScrabbleRoom>(school, id);
  const people = ['learner', 'beadle', 'teacher', 'nurse'].map((name) =>
    sitDown(school, name, `/games/scrabble?game=${id}`),
  );
  // The pages come back in the order of the names, which is also the order in which the seats were
  // given. The first one therefore has the turn.
  const [lost, second, third, leaver] = (await Promise.all(people)) as [Page, Page, Page, Page];

  // The play arrives, its reply doesn't; then the line is gone.
  const weather = await badWeather(lost.context(), { order: ['lost'] });
  await button(lost, /^S tile/).click();
  await lost.locator('[data-square="115"]').click();
  await button(lost, 'Play word for 6 points').click();
  // Reads the stored room and not the page, which has no answer yet. The line may be cut only
  // after the play has arrived, or there would be no CATS for the others to see.
  await expect.poll(() => room().moves[0]?.words).toBe('CATS');
  await lost.context().setOffline(true);

  for (const page of [second, third, leaver]) {
    await button(page, 'Study CATS, 6 points').first().waitFor();
    // Escape puts away the word that has just come up, before the page is used further.
    await page.keyboard.press('Escape');
  }
  // The next turn begins when everybody has had time to read the play.
  for (const page of [second, third, leaver]) {
    // Worked out anew for each poll, since the end of the turn moves when the next turn begins.
    // Without an end time the result is NaN, which is never below 15, so the poll goes on.
    const left = () => (Date.parse(room().turn_ends_at ?? '') - school.clock.now().getTime()) / 1000;
    const difference = async () => Math.abs((await secondsOn(page)) - left());
    await expect.poll(difference).toBeLessThan(15);
  }

  await button(leaver, 'Resign match').click();
  await button(leaver, 'Confirm leave').click();
  await leaver.getByText('The remaining players can vote to continue or end it.').waitFor();
  // Three players remain after the resignation, the disconnected one among them. Two votes of
  // three end the match, so nobody has to wait for the missing player.
  await button(second, 'End game').click();
  await second.getByText('1 of 3 votes received. Your vote is recorded.').waitFor();
  await third.getByText('1 of 3 votes received.').waitFor();
  await button(third, 'End game').click();

  // The weather is cleared before the line returns, so that the page's first requests to catch up
  // get their answers.
  await weather.clear();
  await lost.context().setOffline(false);
  await leaver.goto(`/games/scrabble?game=${id}`);
  const results = await Promise.all([lost, second, third, leaver].map(resultOn));
  // The second entry belongs to seat 1. This page marks its own player with (you), which is taken
  // off because the result line is compared on the others' pages too.
  const [, winner] = await second.locator('.score-strip strong').allTextContents();
  for (const result of results) {
    expect(result.line).toContain(`Winner: ${winner?.replace(' (you)', '')}`);
    // Only the first score has changed, by the 6 points for CATS: 40 + 6 = 46. The letters still
    // on the racks cost nobody anything.
    expect(result.points).toEqual([46, 55, 30, 20]);
  }
  // Seats count from 0, so seat 1 is the second player, whose 55 points beat the 46.
  expect(room()).toMatchObject({ status: 'finished', finish_reason: 'vote_end', winner_seats: [1] });
});
