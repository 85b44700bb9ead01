import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useMeasuringInTurn } from './useMeasuringInTurn';

const setPage = vi.fn();

function List() {
  const [{ covered, due }, setState] = useState({ covered: true, due: [31, 32, 33] });
  const goOnAfter = useMeasuringInTurn({
    covered,
    loading: false,
    page: 1,
    pages: 1,
    shrinks: false,
    setPage,
  });
  const save = () => {
    goOnAfter(31);
    setState({ covered: false, due: [32, 33] });
  };
  return (
    <main>
      <button type="button" onClick={save}>
        Save
      </button>
      {due.map((id) => (
        <button key={id} type="button" data-measure={id}>
          Measure {id}
        </button>
      ))}
    </main>
  );
}

test('the next learner has the focus, though the list was read anew before the dialog had closed', async () => {
  await render(<List />);
  await page.getByRole('button', { name: 'Save' }).click();
  await expect.element(page.getByRole('button', { name: 'Measure 32' })).toHaveFocus();
});
