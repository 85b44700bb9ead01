/*
 * Drives the board with real drags, keys and taps, and checks which of its callbacks reach the
 * game. The tests share one setup with a single piece, so that each square has a known part to
 * play.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { GameBoard } from './GameBoard';

/**
 * The squares are numbered in reading order, and only square 9 holds a piece that can be dragged.
 * With 8 columns it is the second square of the second row. Square 10, to its right, is the one
 * that refuses a drop.
 */
async function open(columns: number) {
  const game = { onTap: vi.fn(), onDragStart: vi.fn(), onDrop: vi.fn() };
  const screen = await render(
    <GameBoard
      label="Board"
      columns={columns}
      order={Array.from({ length: columns * columns }, (_, square) => square)}
      look={(square) => ({
        label: `Square ${square}`,
        isDark: false,
        piece: square === 9 && '●',
        canDrag: square === 9,
      })}
      dragDistance={8}
      canDrop={(_, to) => to !== 10}
      {...game}
    />,
  );
  const square = (number: number) => screen.getByRole('button', { name: `Square ${number}`, exact: true });
  return { screen, square, ...game };
}

test('a piece is dragged to where it may go, which is no tap', async () => {
  const { square, onTap, onDragStart, onDrop } = await open(8);
  await userEvent.dragAndDrop(square(9), square(10));
  expect(onDragStart).toHaveBeenCalledWith(9);
  await userEvent.dragAndDrop(square(9), square(17));
  // Nothing stands on square 20, so this drag must leave no trace in the list of drops below.
  await userEvent.dragAndDrop(square(20), square(21));
  expect(onDrop.mock.calls).toEqual([[9, 17]]);
  expect(onTap).not.toHaveBeenCalledWith(9);
  await square(9).click();
  expect(onTap).toHaveBeenLastCalledWith(9);
});

test('the keyboard reaches all squares, and none beyond the edge', async () => {
  const { square, onTap } = await open(8);
  await userEvent.tab();
  // Starting from square 0, left and up would leave the board and change nothing. Right then leads
  // to 1, and down to 1 + 8 = 9.
  await userEvent.keyboard('{ArrowLeft}{ArrowUp}{ArrowRight}{ArrowDown}');
  await expect.element(square(9)).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(onTap.mock.calls).toEqual([[9]]);
});

test('on a phone, the first tap brings the squares of a large board near', async () => {
  await page.viewport(390, 844);
  const { screen, square, onTap } = await open(14);
  // The board learns from the pointerdown that a finger is at work, and acts on the click. Both
  // are therefore sent, in this order.
  const tap = () => {
    const element = square(100).element();
    element.dispatchEvent(new PointerEvent('pointerdown', { pointerType: 'touch', bubbles: true }));
    element.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  };
  tap();
  await expect.element(screen.getByRole('button', { name: 'Whole board' })).toBeVisible();
  // The first tap only enlarges the board. The second, on squares now large enough to hit, is
  // passed on to the game.
  expect(square(100).element().getBoundingClientRect().width).toBeGreaterThan(40);
  expect(onTap).not.toHaveBeenCalled();
  tap();
  expect(onTap).toHaveBeenCalledWith(100);
});
