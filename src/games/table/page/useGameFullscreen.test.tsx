/*
 * Plays through what happens when the browser refuses full screen: the game fills the window
 * instead, and Escape leaves it step by step. `Page` joins the hook, the stage and a dialog as a
 * game's page would, so real clicks and key presses try how they share the Escape key.
 */
import { useRef, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { GameStage } from './GameStage';
import { useGameFullscreen } from './useGameFullscreen';

afterEach(() => void vi.restoreAllMocks());

function Page() {
  const root = useRef<HTMLDivElement>(null);
  const [asks, setAsks] = useState(false);
  const { fullscreen, toggleFullscreen, exitFullscreen } = useGameFullscreen(root);
  return (
    <GameStage ref={root} fullscreen={fullscreen} onExit={exitFullscreen}>
      <button type="button" onClick={toggleFullscreen}>
        Full screen
      </button>
      <button type="button" onClick={() => setAsks(true)}>
        Resign
      </button>
      <ModalDialog open={asks} title="Resign?" onClose={() => setAsks(false)} />
    </GameStage>
  );
}

test('a browser that refuses its screen gives its window; Escape closes a dialog first', async () => {
  // With the refusal no element becomes `fullscreenElement`, so leaving by Escape is up to the
  // hook and not to the browser.
  vi.spyOn(Element.prototype, 'requestFullscreen').mockRejectedValue(new TypeError('refused'));
  const screen = await render(<Page />);
  const exit = screen.getByRole('button', { name: 'Exit full screen' });
  await screen.getByRole('button', { name: 'Full screen' }).click();
  await expect.element(exit).toBeVisible();
  expect(document.body.style.overflow).toBe('hidden');
  await screen.getByRole('button', { name: 'Resign' }).click();
  // This first Escape belongs to the dialog; the stage has to outlast it.
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(exit).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(exit).not.toBeInTheDocument();
  // The scroll lock has to go together with the full window, or the page could no longer be
  // scrolled.
  expect(document.body.style.overflow).toBe('');
});
