/*
 * Checks two rules of the lobby refresh: a late answer to an older search is dropped, and an open
 * practice game cuts the requests down to what its panels need.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { newScrabblePractice } from '../rules/scrabble/practice';
import { refreshScrabbleLobby } from './lobbyData';
import { createScrabble } from './scrabbleStore';

test('who was searched for before doesn’t take the place of those found now', async () => {
  const scrabble = createScrabble(1, 'Ana', 'players');
  const search = (text: string) => {
    scrabble.set({ choices: { ...scrabble.get().choices, search: text } });
    return refreshScrabbleLobby(scrabble);
  };
  // Replaced once the request for 'an' arrives; calling it lets that answer go.
  let answerFirst = () => {};
  startTestServer(async ({ url, params }) => {
    if (!url.endsWith('/lobby')) return 'unreachable';
    if (params?.q === 'an')
      await new Promise<void>((resolve) => {
        answerFirst = resolve;
      });
    return { data: { data: { online: [{ id: 1, name: params?.q }], rooms: [] } } };
  });
  // Not awaited yet, so 'ana' is asked and answered while 'an' still hangs.
  const first = search('an');
  await search('ana');
  answerFirst();
  await first;
  expect(scrabble.get().lobby.lobby.online).toMatchObject([{ name: 'ana' }]);
});

test('beside an open game only what is in sight there is asked for', async () => {
  const scrabble = createScrabble(1, 'Ana', 'play');
  const server = startTestServer(() => 'unreachable');
  scrabble.open(newScrabblePractice('1', '2026-10-06T09:00:00.000Z'));
  await refreshScrabbleLobby(scrabble);
  // The games list has no part name in its path, hence the bare first address.
  expect(server.urls()).toEqual(['/games/scrabble', '/games/scrabble/stats']);
  scrabble.close();
  await refreshScrabbleLobby(scrabble);
  // The two from before, then six with no game open: games, watch, ghosts, tournaments, stats and
  // lobby.
  expect(server.urls()).toHaveLength(2 + 6);
});
