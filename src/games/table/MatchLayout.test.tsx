/*
 * Measures a real board of 64 squares inside the match layout at several window sizes. One
 * rendered page serves all checks: each resize changes what the next expectation sees, so their
 * order matters.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { GameBoard } from './board/GameBoard';
import { MatchLayout } from './MatchLayout';
import { LandscapeHint } from './page/LandscapeHint';

test('the board takes the room that there is, and a phone is to be turned only for a larger one', async () => {
  const board = (
    <>
      <p>White to move</p>
      <GameBoard
        label="Board"
        columns={8}
        order={Array.from({ length: 64 }, (_, square) => square)}
        look={(square) => ({ label: `${square}`, isDark: false })}
        dragDistance={8}
        canDrop={() => false}
        onTap={() => undefined}
        onDrop={() => undefined}
      />
    </>
  );
  const screen = await render(
    // The page has a margin on each side.
    <div style={{ paddingInline: '1rem' }}>
      <LandscapeHint />
      <MatchLayout board={board}>Moves</MatchLayout>
    </div>,
  );
  // Leaves the window at the new size, which the checks on the hint rely on.
  const widthAt = async (width: number, height: number) => {
    await page.viewport(width, height);
    return screen.getByRole('group', { name: 'Board' }).element().getBoundingClientRect().width;
  };
  expect(await widthAt(1366, 650)).toBeGreaterThan(530);
  expect(screen.getByText('White to move').element().getBoundingClientRect().top).toBeLessThan(100);

  // The same phone is measured both ways, 360 by 780 and then 780 by 360. The hint may ask for a
  // turn only because the second board comes out wider.
  const upright = await widthAt(360, 780);
  await expect.element(screen.getByText(/Rotate your phone/)).toBeVisible();
  expect(await widthAt(780, 360)).toBeGreaterThan(upright);
  // Called for the size alone: an upright window as wide as a tablet gets no hint.
  await widthAt(768, 1024);
  await expect.element(screen.getByText(/Rotate your phone/)).not.toBeVisible();
});
