/*
 * Drives the page against a fake server to check that a refused return still leads to a fresh
 * list. The server answers each post with 422 and builds the list from a variable that the test
 * changes half way.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { SelfBorrowingPage } from './SelfBorrowingPage';

test('after a refused return the list shows what the school has recorded meanwhile', async () => {
  const loan = { id: 4, item_name: 'Laptop', approval_status: 'approved', release_status: 'released' };
  // Read anew at each list request, so a change shows only after the page has loaded the list
  // again.
  let return_status = 'active';
  startTestServer(({ method, url }) => {
    if (method === 'post') {
      return { status: 422, data: { errors: { condition: ['You don’t have this item any more.'] } } };
    }
    if (url === '/borrowing/self') return { data: { data: { items: [{ ...loan, return_status }] } } };
    const options = { schedules: [], items: [], purposes: [], geofence: { enabled: false } };
    return { data: { data: url === '/borrowing/self/options' ? options : { needs_location: false } } };
  });
  const { screen } = await openInWorkspace(<SelfBorrowingPage />, '/borrowing/transactions');
  await screen.getByRole('button', { name: 'Laptop, Borrowed · click to return' }).click();
  // This button is in the view dialog and opens the return form; the second press below submits
  // that form.
  await screen.getByRole('button', { name: 'Record return' }).click();
  // The custodian takes it back by hand.
  return_status = 'returned';
  await screen.getByRole('button', { name: 'Record return' }).click();
  await expect.element(screen.getByText('Returned', { exact: true })).toBeInTheDocument();
  await expect.element(screen.getByText('Return could not be recorded')).toBeVisible();
});
