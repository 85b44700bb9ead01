import { useState } from 'react';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { OutcomeNotice } from './OutcomeNotice';

function Issuing({ issued }: { issued: string[] }) {
  const [text, say] = useState('');
  return (
    <>
      <OutcomeNotice outcome={text ? { text, failed: false } : null} />
      {['Ana', 'Ben'].map((name) => (
        <button
          key={name}
          type="button"
          style={{ display: 'block', height: 40 }}
          onClick={() => {
            issued.push(name);
            say('Certificate issued.');
          }}
        >
          {name}
        </button>
      ))}
    </>
  );
}

test('when the notice moves the rows below, the second press of a double one falls on none of them', async () => {
  const issued: string[] = [];
  const screen = await render(<Issuing issued={issued} />);
  // The press lands halfway down the 40 pixel button, where Ana's could slide under the pointer
  // once the notice appears above.
  await userEvent.dblClick(screen.getByText('Ben'), { position: { x: 5, y: 20 } });
  await expect.element(screen.getByText('Certificate issued.')).toBeVisible();
  expect(issued).toEqual(['Ben']);
});
