/*
 * Runs the filter hook inside a memory router and checks what it shows as well as what it writes
 * to the address. A small list component prints the hook's state as `search|type|page`, which each
 * test awaits after a click, typing or a step back. What the output doesn't print is read from the
 * router's own location.
 */
import { createMemoryRouter, RouterProvider } from 'react-router';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useAddressFilters } from './useAddressFilters';

function List() {
  // `room` is named without a list, so it takes any text and choosing it adds a history entry.
  // `search` isn't named at all, so its changes replace the current entry.
  const { filters, set, page, setPage } = useAddressFilters(
    { search: '', type: 'all', room: '' },
    { type: ['all', 'holiday', 'activity'], room: undefined },
  );
  return (
    <>
      <input
        aria-label="Search"
        value={filters.search}
        onChange={({ target }) => set({ search: target.value })}
      />
      <button type="button" onClick={() => set({ type: 'holiday' })}>
        Holidays
      </button>
      <button type="button" onClick={() => set({ room: '4' })}>
        Room 4
      </button>
      <button type="button" onClick={() => setPage(page + 1)}>
        Next
      </button>
      <output>{`${filters.search}|${filters.type}|${page}`}</output>
    </>
  );
}

async function open(address: string) {
  const router = createMemoryRouter([{ path: '/list', element: <List /> }], { initialEntries: [address] });
  await render(<RouterProvider router={router} />);
  const shows = (text: string) => expect.element(page.getByRole('status')).toHaveTextContent(text);
  return { router, shows };
}

test('a link, a choice, typing and going back all end at the list they name', async () => {
  const { router, shows } = await open('/list?search=wika&page=2#events');
  await shows('wika|all|2');
  await page.getByRole('button', { name: 'Holidays' }).click();
  await shows('wika|holiday|1');
  await page.getByRole('button', { name: 'Next' }).click();
  await shows('wika|holiday|2');

  await page.getByLabelText('Search').click();
  // From the first letter on, typing replaces the entry that Next pushed and drops its `page=2`.
  // One step back therefore lands on `wika|holiday|1`, not on page 2 or a half-typed word.
  await userEvent.keyboard(' ng Buwan');
  await shows('wika ng Buwan|holiday|1');
  await expect.poll(() => router.state.location.search).toBe('?search=wika+ng+Buwan&type=holiday');
  expect(router.state.location.hash).toBe('#events');

  await router.navigate(-1);
  await shows('wika|holiday|1');
  await router.navigate(-1);
  await shows('wika|all|2');
});

test('going back takes back a choice whose list only the server knows', async () => {
  const { router, shows } = await open('/list?search=wika');
  await page.getByRole('button', { name: 'Room 4' }).click();
  // The output has no room in it, so only the address can tell that the choice arrived.
  await expect.poll(() => router.state.location.search).toBe('?search=wika&room=4');
  await router.navigate(-1);
  await expect.poll(() => router.state.location.search).toBe('?search=wika');
  await shows('wika|all|1');
});

// `party` is not in the list of types and -3 is not above 0, so both fall back. 1.5 fails the
// integer check, and `other` is never read.
test.each([
  ['?type=party&page=-3', '|all|1'],
  ['?page=1.5&other=1', '|all|1'],
])('%s shows what the list knows', async (search, text) => {
  const { shows } = await open(`/list${search}`);
  await shows(text);
});
