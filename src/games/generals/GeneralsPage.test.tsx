/*
 * Runs the whole page in the browser against a fake server and watches what it posts. Each answer
 * is a game built from the test's overrides, while the posted actions pile up in one list that
 * also sets the version. The tests tap squares by their spoken names and then compare that list,
 * so they check what was asked for and not a changed board.
 */
import { beforeEach, expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { GeneralsGame } from './api';
import { GeneralsPage } from './GeneralsPage';

// The device keeps the board of the test before.
beforeEach(() => localStorage.clear());

/**
 * Numbers count from A8 at 0 along rows of nine, so 71 is I1, 70 is H1 and 69 is G1. The piece on
 * square 0 has no rank, which makes it read as hidden.
 */
const pieces = [
  { square: 71, side: 0, rank: 'FLAG' as const },
  { square: 70, side: 0, rank: 'SPY' as const },
  { square: 69, side: 0, rank: 'PVT' as const },
  { square: 0, side: 1 },
];

/** The server carries nothing out: it only counts versions. */
async function open(change: Partial<GeneralsGame>, state: Partial<GeneralsGame['state']> = {}) {
  const sent: Record<string, unknown>[] = [];
  // A function, so that the version is counted anew for every answer: 1 before the first action, 2
  // after it.
  const game = (): GeneralsGame => ({
    id: 7,
    code: 'ABC234',
    version: 1 + sent.length,
    status: 'setup',
    my_side: 0,
    players: [
      { id: 1, name: 'Ana', side: 0 },
      { id: 2, name: 'Ben', side: 1 },
    ],
    ...change,
    state: { pieces, moves: [], replay: [], turn: 0, ready: [false, true], ...state },
  });
  startTestServer(({ url, method, data }) => {
    if (url.endsWith('/actions') && method === 'post') sent.push(JSON.parse(data ?? '{}'));
    // The posted action is stored one line earlier, so the answer to it already carries the raised
    // version.
    if (/generals\/7(\/actions)?$/.test(url)) return { data: { data: game() } };
    return { data: { data: url.endsWith('/chat') ? [] : null } };
  });
  const { screen } = await openInWorkspace(<GeneralsPage />, '/games/generals?game=7');
  const square = (name: string) => screen.getByRole('button', { name, exact: true });
  return { screen, sent, square };
}

test('two taps swap two pieces, and the third one begins anew', async () => {
  const { sent, square } = await open({});
  await square('I1 Flag').click();
  await square('H1 Spy').click();
  await expect.poll(() => sent).toMatchObject([{ action: 'setup', from: 71, to: 70 }]);
  await expect.element(square('G1 Private')).toHaveAttribute('data-draggable');
  await square('G1 Private').click();
  await expect.element(square('G1 Private')).toHaveAttribute('aria-pressed', 'true');
  // Still one action: the third tap selected a piece and did not complete another swap.
  expect(sent).toHaveLength(1);
});

test('the second player has the own home rows at the bottom, and can’t move out of turn', async () => {
  const { screen, sent, square } = await open({ my_side: 1, status: 'active' }, { ready: [true, true] });
  const squares = () =>
    screen
      .getByRole('group', { name: 'Game of the Generals board' })
      .element()
      .querySelectorAll('[data-square]');
  // I1 has the highest number, 71, so finding it first in the document shows that the board is
  // turned round for side 1.
  await expect.poll(() => squares()[0]?.getAttribute('aria-label')).toBe('I1 Flag');
  await expect.element(square('A8 Hidden enemy piece')).toHaveAttribute('aria-disabled', 'true');
  expect(sent).toEqual([]);
});

/**
 * The two arguments of open, ready to be spread. The viewer keeps side 0, so turn 1 belongs to the
 * bot.
 */
const botsTurn = [
  { status: 'active', bot: true },
  { turn: 1, ready: [true, true] },
] as [object, object];

test('a bot is asked once for each board', async () => {
  const { sent } = await open(...botsTurn);
  // It goes on: each answer is another board.
  await expect
    .poll(() => sent.slice(0, 2))
    .toMatchObject([
      { action: 'bot', version: 1 },
      { action: 'bot', version: 2 },
    ]);
});

test('spectators leave the bot to the players', async () => {
  const [game, state] = botsTurn;
  const { sent, square } = await open({ ...game, my_side: null }, state);
  await expect.element(square('A8 Hidden enemy piece')).toBeVisible();
  // An action that never comes can't be polled for, so the test gives the page half a second to
  // send one.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(sent).toEqual([]);
});
