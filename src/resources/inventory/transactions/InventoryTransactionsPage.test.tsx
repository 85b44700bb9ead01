/*
 * Drives the records view of the transactions page to check that marking an item lost writes
 * nothing until the question is confirmed. The test server gives the same single active loan to
 * each request but the location rule, and the requests it keeps show which posts went out.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { InventoryTransactionsPage } from './InventoryTransactionsPage';

test('an item is written off as lost only after a question', async () => {
  const items = [{ id: 4, item_name: 'Globe', quantity: 2, borrower_name: 'Tala Lakan', status: 'active' }];
  // The write goes through `withLocation`, so the rule is answered here with no location needed.
  const server = startTestServer(({ url }) =>
    url === '/borrowing/location-rule'
      ? { data: { data: { needs_location: false } } }
      : { data: { data: { items } } },
  );
  const { screen } = await openInWorkspace(
    <InventoryTransactionsPage />,
    '/inventory/transactions?view=records',
  );
  // A function, because the list of requests grows while the test runs.
  const writes = () => server.requests.filter(({ method }) => method === 'post').map(({ url }) => url);
  // `exact` keeps this from also matching the "Mark as lost" button of the question.
  const lost = screen.getByRole('button', { name: 'Lost', exact: true });

  await lost.click();
  await expect.element(screen.getByText(/Globe × 2, borrowed by Tala Lakan/)).toBeVisible();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await lost.click();
  // By now the question has been cancelled once and stands open again, and neither may have posted
  // anything.
  expect(writes()).toEqual([]);
  await screen.getByRole('button', { name: 'Mark as lost' }).click();
  await expect.element(screen.getByText('Item marked lost')).toBeVisible();
  expect(writes()).toEqual(['/inventory/transactions/4/lost']);
});
