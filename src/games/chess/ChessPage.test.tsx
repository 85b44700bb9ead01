/*
 * Opens the chess page against a simulated server and follows a match as a player would, up to
 * resigning and up to its end. The server answers by the ending of the address, and a shared
 * sample match stands in for the stored one.
 */
import { beforeEach, expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { ChessMatch } from '../table/types';
import { ChessPage } from './ChessPage';

// The device keeps the board of the test before.
beforeEach(() => localStorage.clear());

/**
 * The viewer is White and Black has offered a draw. The clocks are null, so no test depends on
 * time.
 */
const match: ChessMatch = {
  id: 7,
  code: 'ABC234',
  version: 1,
  status: 'active',
  mode: 'classic',
  fen: 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq - 0 1',
  moves: [],
  players: [
    { id: 1, name: 'Ana', color: 'w' },
    { id: 2, name: 'Ben', color: 'b' },
  ],
  my_color: 'w',
  winner: null,
  finish_reason: null,
  clocks: { w: null, b: null },
  draw_offer: 'b',
};

test('an online match is resigned only after a question', async () => {
  const sent: string[] = [];
  startTestServer(({ url, method, data }) => {
    // Records the type of each action sent, so the test can tell an opened question from a real
    // resignation.
    if (url.endsWith('/7/actions') && method === 'post') sent.push(JSON.parse(data ?? '{}').type);
    if (url.endsWith('/stats')) return { data: { data: { my_profile: { level: 1 }, top: [] } } };
    return { data: { data: /chess\/7(\/actions)?$/.test(url) ? match : [] } };
  });
  const { screen } = await openInWorkspace(<ChessPage />, '/games/chess?game=7');
  const button = (name: string) => screen.getByRole('button', { name });
  await button('Resign').click();
  await button('Keep playing').click();
  await button('Resign').click();
  // By now the question has been opened, declined and opened again, and nothing may have been
  // sent.
  expect(sent).toEqual([]);
  await screen.getByRole('dialog').getByRole('button', { name: 'Resign' }).click();
  // Polls because the request leaves some time after the click.
  await expect.poll(() => sent).toEqual(['resign']);
});

test('a match that ends counts at once, in the list of matches and on the leaderboard', async () => {
  // Read anew at each request, so changing it ends the match for all later answers.
  let status: ChessMatch['status'] = 'active';
  startTestServer(({ url }) => {
    const now = { ...match, status, draw_offer: null };
    if (url.endsWith('/stats')) {
      const top =
        status === 'finished' ? [{ user_id: 1, name: 'Ana', profile: { level: 2 }, wins: 1, draws: 0 }] : [];
      return { data: { data: { my_profile: { level: 1 }, top } } };
    }
    if (url.endsWith('/chess/7')) return { data: { data: now } };
    return { data: { data: url.endsWith('/chess') ? [now] : [] } };
  });
  const { screen } = await openInWorkspace(<ChessPage />, '/games/chess?game=7');
  // Waits until the running match is on screen; otherwise the first load could already find it
  // finished.
  await expect.element(screen.getByText('White to move')).toBeVisible();
  // No action is sent here, so the page has to learn of the end from the server by itself.
  status = 'finished';
  await screen.getByRole('button', { name: 'Review board' }).click();
  await screen.getByText('Leaderboard', { exact: true }).click();
  await expect.element(screen.getByText(/Level 2 · 1 wins/)).toBeVisible();
});
