/*
 * Drives the hook through a small list whose buttons stand for a save, the closing of the dialog
 * and a fresh reading, and checks where the focus lands. Closing and reading come in both orders,
 * since either may be the last thing that the hook waits for.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useMeasuringInTurn } from './useMeasuringInTurn';

const setPage = vi.fn();

/** A colleague has measured 32 meanwhile, which the page learns with the next reading. */
function List() {
  const [covered, setCovered] = useState(true);
  // Read swaps this for a new array, which the hook takes for a newer reply because it compares by
  // identity. Saving 31 marks it as passed, the reading drops 32, and so 33 is the first button
  // left.
  const [due, setDue] = useState([31, 32, 33]);
  const goOnAfter = useMeasuringInTurn({
    covered,
    loading: false,
    reply: due,
    page: 1,
    pages: 1,
    shrinks: false,
    setPage,
  });
  return (
    <main>
      <button type="button" onClick={() => goOnAfter(31)}>
        Save
      </button>
      <button type="button" onClick={() => setCovered(false)}>
        Close
      </button>
      <button type="button" onClick={() => setDue([33])}>
        Read
      </button>
      {due.map((id) => (
        <button key={id} type="button" data-measure={id}>
          Measure {id}
        </button>
      ))}
    </main>
  );
}

test.each([
  ['after', ['Save', 'Close', 'Read']],
  ['before', ['Save', 'Read', 'Close']],
])(
  'the next learner has the focus, %s the dialog has closed, once the list was read anew',
  async (_, steps) => {
    await render(<List />);
    for (const step of steps) {
      expect(document.activeElement).not.toHaveAttribute('data-measure');
      await page.getByRole('button', { name: step }).click();
    }
    await expect.element(page.getByRole('button', { name: 'Measure 33' })).toHaveFocus();
  },
);
