/*
 * Runs the battle page in a browser against a fake server. One test follows the form for a new
 * battle through to the request it posts; the other opens a running battle, steps back in its
 * replay and returns to the live board. Both share the battle fixture below.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { BattleGame } from './api';
import { BattleGeneralsPage } from './BattlePage';

/**
 * The board is 14 squares wide and its rows are labelled downwards from 14, so square 29 (2 * 14 +
 * 1) is B12 and square 15 is B13. The single move leads from the opening to the live pieces, and
 * the rivals' pieces carry no rank, as a player would see them.
 */
const battle: BattleGame = {
  id: 7,
  code: 'ABC234',
  version: 1,
  status: 'active',
  my_side: 0,
  players: ['🚩', '🦅', '🦁'].map((banner, side) => ({
    id: side + 1,
    name: `Player ${side + 1}`,
    side,
    banner,
    bot: false,
    faction: null,
  })),
  state: {
    pieces: [
      { square: 29, side: 0, rank: 'PVT' },
      { square: 13, side: 1 },
      { square: 195, side: 2 },
    ],
    opening: [
      { square: 15, side: 0, rank: 'PVT' },
      { square: 13, side: 1 },
      { square: 195, side: 2 },
    ],
    moves: [{ side: 0, rank: 'PVT', from: 15, to: 29, result: 'Moved' }],
    replay: [],
    fallen: [],
    eliminated: [],
    turn: 0,
    ready: [true, true, true],
    teams: false,
  },
};

test('a new battle has a level for each of its bots', async () => {
  // The post is answered with the battle, and other requests with an empty list.
  const { requests } = startTestServer(({ method }) => ({ data: { data: method === 'post' ? battle : [] } }));
  const { screen } = await openInWorkspace(<BattleGeneralsPage />, '/games/battle-generals');
  const levels = screen.getByLabelText(/bot rank/);
  await screen.getByLabelText('Opponents').selectOptions('online');
  await expect.poll(() => levels.elements()).toHaveLength(0);
  await screen.getByLabelText('Opponents').selectOptions('bots');
  await screen.getByLabelText('Format').selectOptions('three');
  // Three armies less the player's own leave two bots.
  await expect.poll(() => levels.elements()).toHaveLength(2);
  await screen.getByLabelText('Army 3 bot rank').selectOptions('major');
  await screen.getByRole('button', { name: 'Create battle' }).click();
  await expect.poll(() => requests.find(({ method }) => method === 'post')?.data).toBeDefined();
  // The levels are in the order of the armies: army 2 keeps the default, and army 3 has the chosen
  // one.
  expect(JSON.parse(requests.find(({ method }) => method === 'post')?.data ?? '')).toEqual({
    format: 'three',
    opponents: 'bots',
    banner: '🚩',
    bot_levels: ['random', 'major'],
  });
});

test('while a former board is shown, nothing on it moves', async () => {
  // The address of game 7 gets the battle, while the other requests get an empty list.
  startTestServer(({ url }) => ({ data: { data: url.endsWith('/7') ? battle : [] } }));
  const { screen } = await openInWorkspace(<BattleGeneralsPage />, '/games/battle-generals?game=7');
  const square = (name: string) => screen.getByRole('button', { name, exact: true });
  await expect.element(square('B12 PVT')).toHaveAttribute('data-draggable');
  // Step 0 is the opening, so the private stands on B13 again and must not be draggable, although
  // it is the player's own and it is their turn.
  await screen.getByLabelText('Battle replay turn').fill('0');
  await expect.element(square('B13 PVT')).not.toHaveAttribute('data-draggable');
  await expect.element(square('N14 Hidden piece')).toHaveAttribute('title', 'Player 2 · Hidden rank');
  await screen.getByRole('button', { name: 'Live board' }).click();
  await expect.element(square('B12 PVT')).toHaveAttribute('data-draggable');
});
