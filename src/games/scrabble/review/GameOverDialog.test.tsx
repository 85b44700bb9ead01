/*
 * Renders the dialog with a plain paragraph as the page's message and moves the store through the
 * turns of both, checking that one gives way to the other.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { newScrabblePractice } from '../../rules/scrabble/practice';
import { ScrabbleContext } from '../ScrabbleContext';
import { createScrabble } from '../scrabbleStore';
import { GameOverDialog } from './GameOverDialog';

test('the result and the page’s message never lie over each other; the first one stays', async () => {
  const scrabble = createScrabble(7, 'Ana', 'play');
  const screen = await render(
    <ScrabbleContext value={scrabble}>
      <GameOverDialog message={<p>The message</p>} />
    </ScrabbleContext>,
  );
  const result = screen.getByRole('dialog');
  const message = screen.getByText('The message');
  const practice = newScrabblePractice('over', '2026-10-06T09:00:00.000Z');

  // The message was there first, so the finished game has to wait until the notice is cleared.
  scrabble.set({ notice: 'Bot 1 passed.', game: { ...practice, status: 'finished' } });
  await expect.element(message).toBeVisible();
  expect(result.query()).toBeNull();

  scrabble.set({ notice: '' });
  await expect.element(result).toBeVisible();
  // Now the result is in sight, and a later notice stays hidden until the result is closed.
  scrabble.set({ notice: 'Practice saved · +8 XP' });
  await expect.element(message).not.toBeInTheDocument();
  await result.getByRole('button', { name: 'Review board' }).click();
  await expect.element(message).toBeVisible();
  expect(result.query()).toBeNull();
});
