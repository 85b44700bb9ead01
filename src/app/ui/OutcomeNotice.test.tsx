import { useState } from 'react';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { OutcomeNotice } from './OutcomeNotice';

function Certificate({ pressed }: { pressed: string[] }) {
  const [text, say] = useState('');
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
