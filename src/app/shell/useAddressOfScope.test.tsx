/*
 * Checks that the query of an address survives the first render and goes once the school year
 * changes. A button in the outer route changes the year, which the page's hook reads through the
 * Outlet's context.
 */
import { useState } from 'react';
import { createMemoryRouter, Outlet, RouterProvider } from 'react-router';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useAddressOfScope } from './useAddressOfScope';

function Workspace() {
  const [year, setYear] = useState(2);
  return (
    <>
      <button type="button" onClick={() => setYear(1)}>
        Last year
      </button>
      <Outlet context={{ nimbraContext: { school_year: { id: year } } }} />
    </>
  );
}

function Page() {
  useAddressOfScope();
  return null;
}

test('what an address names is kept until another school year is chosen', async () => {
  const routes = [{ element: <Workspace />, children: [{ path: '/evidence', element: <Page /> }] }];
  const router = createMemoryRouter(routes, { initialEntries: ['/evidence?grade=7&section=12'] });
  const screen = await render(<RouterProvider router={router} />);
  // The first scope is no change: clearing here would break every opened link that carries a
  // query.
  expect(router.state.location.search).toBe('?grade=7&section=12');
  await screen.getByRole('button', { name: 'Last year' }).click();
  // The hook clears the query in an effect after the click, hence the polling.
  await expect.poll(() => router.state.location.search).toBe('');
  expect(router.state.location.pathname).toBe('/evidence');
});
