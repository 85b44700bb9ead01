/*
 * Renders the board and reads back, by their labels, the squares that carry the 'due' mark. A jump
 * among the legal moves must mark the piece that can take, while plain steps leave the board
 * unmarked.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { DamaGame } from './api';
import { DamaBoard } from './DamaBoard';

const piece = (square: number, side: 0 | 1) => ({ square, side, king: false, value: 1 });

/** c3 and f2 belong to the player; d4 may stand in the way. */
async function open(pieces: ReturnType<typeof piece>[], legal: { from: number; to: number }[]) {
  const game = { legal, my_side: 0, version: 1 } as unknown as DamaGame;
  const screen = await render(
    <DamaBoard kind="dama" game={game} pieces={pieces} last={undefined} mayMove onMove={() => undefined} />,
  );
  return () =>
    [...screen.container.querySelectorAll('[data-marks~="due"]')].map(({ ariaLabel }) => ariaLabel);
}

test('the pieces that must take are marked, and none while all may move', async () => {
  // Squares count row by row from a8 as 0, so c3 is 5 * 8 + 2 = 42.
  const [c3, f2, d4, e5, b4, g3] = [42, 53, 35, 28, 33, 46] as const;
  const own = [piece(c3, 0), piece(f2, 0)];
  const due = await open([...own, piece(d4, 1)], [{ from: c3, to: e5 }]);
  expect(due()).toEqual(['c3 light piece']);
  const free = await open(own, [
    { from: c3, to: b4 },
    { from: f2, to: g3 },
  ]);
  expect(free()).toEqual([]);
});
