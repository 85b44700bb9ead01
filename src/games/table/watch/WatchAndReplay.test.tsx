/*
 * Walks through watching in a browser against a test server: one finished game seen by an
 * outsider, then a running one seen by one of its players.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import { someGame } from '../sync/testTable';
import type { BoardGame } from '../types';
import { WatchAndReplay } from './WatchAndReplay';

/**
 * Three boards make two moves, 40 to 33 and 33 to 26, hence the "of 2" in the texts below.
 */
const steps = [40, 33, 26].map((square) => ({ pieces: [{ square, side: 0 }] }));
const recorded = { replay: steps, moves: [40, 33].map((from) => ({ side: 0, from, to: from - 7 })) };

async function open(games: BoardGame[], userId: number) {
  const server = startTestServer(({ url }) => {
    // An address with an id gets that single game, one ending in /chat gets no messages, and the
    // rest get the whole list.
    const id = /watch\/(\d+)/.exec(url)?.[1];
    if (id) return { data: { data: games.find((game) => game.id === Number(id)) } };
    return { data: { data: url.endsWith('/chat') ? [] : games } };
  });
  return { server, screen: await render(<WatchAndReplay kind="dama" userId={userId} />) };
}

test('a finished match is replayed from its opening formation', async () => {
  // User 9 is neither of the players, 1 and 2, and so gets the chat.
  const { screen } = await open([someGame({ status: 'finished' }, recorded)], 9);
  await screen.getByRole('button', { name: /ABC234/ }).click();
  await expect.element(screen.getByText('Turn 0 of 2')).toBeVisible();
  await expect.element(screen.getByText('Spectator chat')).toBeVisible();
  await screen.getByLabelText('Playback speed').selectOptions('4');
  await screen.getByRole('button', { name: 'Play replay' }).click();
  await expect.element(screen.getByText('Turn 2 of 2')).toBeVisible();
  // Square 26 is row 3, column 2 counted from 0: column C and, from below, row 8 - 3 = 5.
  await expect.element(screen.getByRole('button', { name: 'C5 light piece' })).toBeVisible();
  await screen.getByRole('button', { name: 'Opening formation' }).click();
  await expect.element(screen.getByText('Turn 0 of 2')).toBeVisible();
});

test('a running match is followed; its players get no spectator chat', async () => {
  const running = someGame({ id: 8, code: 'LIVE22' }, recorded);
  const { screen, server } = await open([someGame({ status: 'finished' }, recorded), running], 1);
  await screen.getByRole('button', { name: /LIVE22/ }).click();
  // A running match opens at its latest board, not at the opening.
  await expect.element(screen.getByText('Turn 2 of 2')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Live', exact: true })).toBeVisible();
  // The chat must not even be requested for a player, so the server's record of addresses is
  // checked and not just the screen.
  expect(server.urls().filter((url) => url.endsWith('/chat'))).toEqual([]);
});
