/*
 * Composes a room code the way a phone keyboard does, through browser commands, in two forms that
 * take one. Each must leave the half-typed text alone and then join once, with the code in
 * capitals.
 */
import { expect, test, vi } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NewGameCard, usualSetup } from '../chess/NewGameCard';
import { JoinForm } from './JoinForm';

const nothing = () => {};

test.each([
  [
    'most games',
    (join: () => void) => <JoinForm label="Room code" action="Join" busy={false} onJoin={join} />,
  ],
  [
    'chess',
    (join: () => Promise<boolean>) => (
      <NewGameCard
        setup={usualSetup}
        onSetup={nothing}
        busy={false}
        onPlayBot={nothing}
        onCreateRoom={nothing}
        onJoin={join}
      />
    ),
  ],
])('a code that a phone composes letter by letter opens the room: %s', async (_games, form) => {
  const join = vi.fn(async () => true);
  await render(form(join));
  const field = page.getByLabelText('Room code');
  await field.click();
  const code = 'abc234';
  // Each round replaces the composition with a longer beginning: 'a', 'ab', up to 'abc234'. The
  // field must show it letter for letter, still in small letters.
  for (let end = 1; end <= code.length; end += 1) {
    const text = code.slice(0, end);
    await cdp().send('Input.imeSetComposition', { text, selectionStart: end, selectionEnd: end });
    await expect.element(field).toHaveValue(text);
  }
  // Ends the composition with the whole code, so that the button press that follows finds settled
  // text.
  await cdp().send('Input.insertText', { text: code });
  await page.getByRole('button', { name: 'Join' }).click();
  expect(join).toHaveBeenCalledExactlyOnceWith('ABC234');
});
