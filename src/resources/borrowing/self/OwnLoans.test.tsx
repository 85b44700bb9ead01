/*
 * Checks that a failed load of a learner's loans shows an unknown number rather than zero, and
 * that trying again brings the real one.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { SelfBorrowingPage } from './SelfBorrowingPage';

test('a learner whose loans can’t be read is not told that there are none', async () => {
  const options = { data: { data: { student: {}, schedules: [], items: [], purposes: [] } } };
  // Read anew by the server for each request, so assigning it later changes the next answer.
  let loans: object = { status: 500 };
  startTestServer(({ url }) => (url === '/borrowing/self' ? loans : options));
  const { screen } = await openInWorkspace(<SelfBorrowingPage />, '/inventory/transactions');
  await expect.element(screen.getByText('– items currently borrowed')).toBeVisible();
  loans = { data: { data: { items: [{ id: 7, return_status: 'active' }] } } };
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.element(screen.getByText('1 item currently borrowed')).toBeVisible();
});
