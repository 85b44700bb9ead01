/*
 * Drives the borrowing requests page against a fake server and checks what a bulk review does to
 * messages, the release step and the ticked rows. Each test opens the page through openDesk with
 * the reply it wants for posts, clicks as staff would, then reads the screen or the requests the
 * server recorded. Tests that need a failure replace server.answer once the page is open.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { BorrowingRequestsPage } from './BorrowingRequestsPage';

const reason = 'This request no longer waits for a decision.';
/**
 * Two rows suffice for a split result: the server can process one and skip the other.
 */
const rows = [4, 5].map((id) => ({ id, borrower_name: `Learner ${id}`, approval_status: 'pending' }));

/**
 * The server starts before the page opens, so the first load is already answered. The opening is
 * returned as a promise, which each test awaits.
 */
function openDesk(reviewed: object) {
  const server = startTestServer(({ method, url }) => {
    // Checked before the address, so a review and a release get the same reply.
    if (method === 'post') return { data: { data: reviewed } };
    if (url === '/borrowing/requests') return { data: { data: { items: rows, pagination: { total: 2 } } } };
    return { data: { data: {} } };
  });
  return { server, opened: openInWorkspace(<BorrowingRequestsPage />, '/borrowing/requests') };
}

test('declining many tells which were left as they were', async () => {
  const { server, opened } = openDesk({ processed_ids: [4], skipped: [{ id: 5, reason }] });
  const { screen } = await opened;
  await screen.getByLabelText('Select all visible').click();
  // The selection bar and the row menus share this label; the bar comes first on the page.
  await screen.getByRole('button', { name: 'Not approve' }).first().click();
  await expect
    .element(screen.getByText('1 request(s) were marked as not approved; 1 remained unchanged.'))
    .toBeVisible();
  await expect.element(screen.getByText(`#5: ${reason}`)).toBeVisible();
  const sent = server.requests.find(({ method }) => method === 'post');
  expect(JSON.parse(sent?.data ?? '')).toEqual({ ids: [4, 5], action: 'reject' });
});

test('approving many offers to release those that were approved, and no others', async () => {
  const { server, opened } = openDesk({ processed_ids: [5], skipped: [{ id: 4, reason }] });
  const { screen } = await opened;
  await screen.getByLabelText('Select all visible').click();
  await screen.getByRole('button', { name: 'Approve selected' }).click();
  // Request 4 was skipped, so a warning has to be dismissed before the release can be confirmed.
  await screen.getByRole('button', { name: 'Okay' }).click();
  await screen.getByRole('button', { name: 'Release selected' }).click();
  await expect.poll(() => server.urls()).toContain('/borrowing/releases/bulk');
  const release = server.requests.find(({ url }) => url === '/borrowing/releases/bulk');
  expect(JSON.parse(release?.data ?? '')).toMatchObject({ ids: [5], action: 'release' });
});

test('what is ticked stays so after a review without an answer, though the list is read anew', async () => {
  const { server, opened } = openDesk({});
  const { screen } = await opened;
  // The first answer is kept so that reads go on working while posts fail.
  const { answer } = server;
  server.answer = (request) => (request.method === 'post' ? { status: 502 } : answer(request));
  await screen.getByLabelText('Select all visible').click();
  const readings = () => server.urls().filter((url) => url === '/borrowing/requests').length;
  // Counted relative to this point, so earlier loads don't matter.
  const before = readings();
  await screen.getByRole('button', { name: 'Approve selected' }).click();
  await screen.getByRole('button', { name: 'Okay' }).click();
  await expect.poll(readings).toBe(before + 1);
  await expect.element(screen.getByText('2 selected')).toBeVisible();
  // Refresh, unlike the reading after a lost answer, drops the selection.
  await screen.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(screen.getByText('0 selected')).toBeVisible();
});

test('after a failed load nothing is selected that can’t be seen', async () => {
  const { server, opened } = openDesk({});
  const { screen } = await opened;
  await screen.getByLabelText('Select all visible').click();
  await expect.element(screen.getByText('2 selected')).toBeVisible();
  server.answer = () => ({ status: 500 });
  await screen.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(screen.getByText('Borrowing requests could not be loaded.')).toBeVisible();
  await expect.element(screen.getByText('0 selected')).toBeVisible();
});
