/*
 * Checks that useCorrectAddress completes the address of the page it is used on, and does nothing
 * once the router has moved on while that page is still on screen. The second page never finishes
 * loading, so the first stays clickable after the navigation.
 */
import { lazy, useState } from 'react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { OpenRouter } from './openRouter';
import { useCorrectAddress } from './useCorrectAddress';

function Classes() {
  const correct = useCorrectAddress();
  const [chosen, choose] = useState(0);
  return (
    <button
      type="button"
      onClick={() => {
        choose(chosen + 1);
        void correct({ search: `?class=${chosen + 1}` });
      }}
    >
      {`Chosen ${chosen}`}
    </button>
  );
}

test('a page completes its address, but calls nobody back who has left for another page', async () => {
  const Slow = lazy(() => new Promise<never>(() => {}));
  const router = createMemoryRouter([
    { path: '/', element: <Classes /> },
    { path: '/slow', element: <Slow /> },
  ]);
  const page = await render(
    <OpenRouter value={router}>
      <RouterProvider router={router} />
    </OpenRouter>,
  );
  await page.getByRole('button', { name: 'Chosen 0' }).click();
  expect(router.state.location.search).toBe('?class=1');

  await router.navigate('/slow');
  await page.getByRole('button', { name: 'Chosen 1' }).click();
  // The new label proves that the second click was handled. Without the hook's check, that click
  // would have led back to `/?class=2`.
  await expect.element(page.getByRole('button', { name: 'Chosen 2' })).toBeVisible();
  expect(router.state.location.pathname).toBe('/slow');
});
