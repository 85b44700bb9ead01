/*
 * Runs the whole issuances page in a browser against a test server, and judges it by what is
 * visible and by which requests went out. Each test starts its own server and opens the page at an
 * address, so filters and page number can be given in the query.
 */
import { expect, test, vi } from 'vitest';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { IssuancesPage } from './IssuancesPage';
import type { Issuance } from './records';

/**
 * The null texts and `cached: false` lead to the fallback wording of the card and the viewer.
 */
const order: Issuance = {
  id: 7,
  type: 'morvad_order',
  source: 'Central office',
  title: 'Order on textbooks',
  description: null,
  search_snippet: null,
  issued_at: null,
  cached: false,
  source_url: 'https://morvad.example/orders',
};
/**
 * Its type isn't in `issuanceTypes`, so the card shows the source instead, and its address isn't
 * one of the web.
 */
const circular = {
  ...order,
  id: 8,
  type: 'circular',
  title: 'Circular',
  source_url: 'javascript:alert(1)',
};

/**
 * The numbers agree with each other: 30 records at 12 a page make 3 pages. `current_page` stays 1
 * whatever page was asked for.
 */
const listOf = (...data: Issuance[]) => ({
  data: { data: { data, current_page: 1, last_page: 3, per_page: 12, total: 30 }, meta: {} },
});
const queries = (requests: SentRequest[]) =>
  requests
    .filter(({ url }) => url === '/issuances')
    .map(({ params }) => new URLSearchParams(params as never).toString());

const access = { canViewIssuances: true, canManageRecords: true };

test('an account without the right is told so, and asks for nothing', async () => {
  const server = startTestServer();
  const { screen } = await openInWorkspace(<IssuancesPage />, '/issuances', { access: {} });
  await expect
    .element(screen.getByText('Official issuances are available to authenticated school personnel.'))
    .toBeVisible();
  // The loading hook sits in the inner component, which isn't mounted without the right.
  expect(server.requests).toEqual([]);
});

test('a search asks once, from the first page on, and keeps what was found until the reply', async () => {
  const server = startTestServer(() => listOf(order));
  const { screen } = await openInWorkspace(<IssuancesPage />, '/issuances?page=3', { access });
  await expect.element(screen.getByText('Order on textbooks')).toBeVisible();
  // This reply never comes, so whatever the list shows from here on is the earlier one.
  server.answer = () => new Promise(() => undefined);
  await screen.getByLabelText('Search title').fill('abc');
  await vi.waitFor(() => expect(server.requests).toHaveLength(2));
  // The new search drops page 3 for page 1. The empty dates are left out of both queries.
  expect(queries(server.requests)).toEqual([
    'search=&type=all&sort=newest&cache=all&page=3&per_page=12',
    'search=abc&type=all&sort=newest&cache=all&page=1&per_page=12',
  ]);
  await expect.element(screen.getByText('Order on textbooks')).toBeVisible();
});

test('a card opens its PDF; its link to the source does only that, and leads to the web alone', async () => {
  const server = startTestServer(() => listOf(order, circular));
  const { screen } = await openInWorkspace(<IssuancesPage />, '/issuances', { access });
  // Only the circular shows these words, as the order's card says 'Morvad order'.
  await expect.element(screen.getByText('Central office')).toBeVisible();
  const source = screen.getByRole('link', { name: 'Source' });
  expect(source.elements()).toHaveLength(1);
  const viewer = screen.getByRole('dialog', { name: order.title });
  // Bubbles up to any key handler around the link, but being dispatched by script it doesn't
  // follow the link.
  source.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  await expect.element(viewer).not.toBeInTheDocument();

  await screen.getByRole('button', { name: 'View Order on textbooks' }).click();
  await expect.element(viewer).toHaveTextContent('Will cache on this first view');
  expect(server.urls().at(-1)).toBe('/issuances/7/pdf');
  await screen.getByRole('button', { name: 'Close dialog' }).click();
  // Closing the viewer reads the list again.
  await vi.waitFor(() => expect(server.urls().at(-1)).toBe('/issuances'));
});

test('a failed synchronization leaves the list, which is read anew, and trying again does no more', async () => {
  const server = startTestServer(({ method }) => (method === 'post' ? { status: 502 } : listOf(order)));
  const { screen } = await openInWorkspace(<IssuancesPage />, '/issuances', { access });
  await screen.getByRole('button', { name: 'Sync sources' }).click();
  await expect.element(screen.getByText('Issuance sync failed.')).toBeVisible();
  await expect.element(screen.getByText('Order on textbooks')).toBeVisible();
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.element(screen.getByText('Issuance sync failed.')).not.toBeInTheDocument();
  // The sync appears once, so 'Try again' repeated the reading and not the synchronization.
  await vi.waitFor(() =>
    expect(server.urls()).toEqual(['/issuances', '/issuances/sync', '/issuances', '/issuances']),
  );
});
