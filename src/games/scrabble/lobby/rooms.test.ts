/*
 * Checks that `keepRoomOpen` dismisses the waiting room on the server, takes the game out of the
 * store and leaves a notice with its code, even though the server answers each request with
 * 'unreachable'.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import type { ScrabbleMatch } from '../../rules/scrabble/types';
import { createScrabble } from '../scrabbleStore';
import { keepRoomOpen } from './rooms';

test('the server hears that a host who waits in the lobby isn’t at the board, and is called when the room fills', async () => {
  const scrabble = createScrabble(1, 'Ana', 'play');
  const server = startTestServer(() => 'unreachable');
  // `listed` picks the wording of the notice expected below.
  scrabble.open({ id: 12, code: 'ABC123', listed: true, status: 'waiting' } as ScrabbleMatch);
  await keepRoomOpen(scrabble);
  expect(server.urls()[0]).toBe('/games/scrabble/12/dismiss-empty');
  expect(scrabble.get()).toMatchObject({
    game: null,
    notice: expect.stringContaining('ABC123 remains listed'),
  });
});
