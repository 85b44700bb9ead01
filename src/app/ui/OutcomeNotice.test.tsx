/*
 * Checks what happens to presses in a browser when an outcome message arrives. The second half of
 * a double click must not reach the button that has taken the first one's place, and a press
 * already under way elsewhere must still end in a click. Both tests collect what was heard in an
 * array, so that order and count are compared at once.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { OutcomeNotice } from './OutcomeNotice';

function Certificate({ pressed }: { pressed: string[] }) {
  const [text, say] = useState('');
  // The label is also the button's key, so the first press mounts a new button in the same spot.
  const label = text ? 'Revoke' : 'Issue';
  return (
    <>
      <button
        key={label}
        type="button"
        onClick={() => {
          pressed.push(label);
          say('Certificate issued.');
        }}
      >
        {label}
      </button>
      <OutcomeNotice outcome={text ? { text, failed: false } : null} />
    </>
  );
}

test('the second press of a double one doesn’t undo what the first has done', async () => {
  const pressed: string[] = [];
  const screen = await render(<Certificate pressed={pressed} />);
  await userEvent.dblClick(screen.getByText('Issue'), { position: { x: 5, y: 5 } });
  await expect.element(screen.getByText('Certificate issued.')).toBeVisible();
  expect(pressed).toEqual(['Issue']);
});

test('a message that comes while something else is pressed swallows no press', async () => {
  // A press that does nothing is tried again.
  const heard: string[] = [];
  const hear = ({ type }: { type: string }) => heard.push(type);
  const page = (text: string) => (
    <>
      <button type="button" onPointerDown={hear} onClick={hear}>
        School Calendar
      </button>
      <OutcomeNotice outcome={text ? { text, failed: false } : null} />
    </>
  );
  const screen = await render(page(''));
  // Not awaited yet: the button is held for 300 ms, and the message has to come within that time.
  const pressing = userEvent.click(screen.getByText('School Calendar'), { delay: 300 });
  // Without this wait the message could be drawn before the button is down.
  await expect.poll(() => document.querySelector('button:active')).not.toBeNull();
  await screen.rerender(page('Beadle nominated.'));
  await pressing;
  expect(heard).toEqual(['pointerdown', 'click']);
});
