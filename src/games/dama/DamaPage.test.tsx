/*
 * Checks in the rendered page that pieces cannot be dragged in an earlier position, and that
 * “Start” before any move does not take the player out of the game. The test server answers with
 * whatever `game` holds at that time, so assigning a new value plays the opponent's move. The
 * data-draggable attribute stands for the right to move.
 */
import { beforeEach, expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { DamaGame, DamaMove } from './api';
import { DamaPage } from './DamaPage';

// The device keeps the board of the test before.
beforeEach(() => localStorage.clear());

const pieces = [{ square: 42, side: 0, king: false, value: 2 }];
/**
 * The same pieces are used in each replay entry, so one locator finds the c3 piece on the live
 * board and in the past. Side 0 stays on turn, which leaves the replay step as the reason for a
 * piece being at rest.
 */
const gameAfter = (moves: DamaMove[]): DamaGame => ({
  id: 7,
  code: 'ABC234',
  version: 1,
  status: 'active',
  my_side: 0,
  players: [{ id: 1, name: 'Ana', side: 0 }],
  legal: [{ from: 42, to: 35 }],
  state: {
    pieces,
    moves,
    replay: [{ pieces }, ...moves.map(() => ({ pieces }))],
    turn: 0,
    scores: [0, 0],
    started_at: null,
  },
});

test('a former position is at rest; without one, “Start” leaves the player in the game', async () => {
  let game = gameAfter([]);
  startTestServer(({ url }) => ({ data: { data: url.endsWith('/dama/7') ? game : [] } }));
  const { screen } = await openInWorkspace(<DamaPage kind="dama" />, '/games/dama?game=7');
  const piece = screen.getByRole('button', { name: 'c3 light piece' });
  const start = screen.getByRole('button', { name: 'Start', exact: true });
  await start.click();
  await expect.element(piece).toHaveAttribute('data-draggable');

  // The version rises along with the added move. Side 1 has no entry among the players, hence the
  // name “Player” in the expected line; squares 21 and 28 read as f6 and e5.
  game = { ...gameAfter([{ side: 1, from: 21, to: 28 }]), version: 2 };
  await expect.element(screen.getByText('Player · f6 → e5')).toBeVisible();
  await start.click();
  await expect.element(piece).not.toHaveAttribute('data-draggable');
  await screen.getByRole('button', { name: 'Live board' }).click();
  await expect.element(piece).toHaveAttribute('data-draggable');
});
