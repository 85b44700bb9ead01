/*
 * Opens the releases page in a browser against a test server that knows three requests, and none
 * for school year 9. One test cuts the connection and checks the list kept on the device; the
 * other fills the outbox before opening and checks what each row then allows. Token, outbox and
 * offline workspace outlive a page, so they are cleared after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { asBorrowingWrite } from '@/app/offline/borrowingLine';
import { lockWorkspace, wipeOfflineWorkspace } from '@/app/offline/workspace';
import { buildWrite } from '@/app/saving/offlineOperation';
import { changeOutbox, outboxOf } from '@/app/saving/outbox';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { ItemReleasesPage } from './DeskPage';

/**
 * The ids come out as 11, 12 and 13; the outbox test refers to the first two.
 */
const requests = ['Juan Dela Cruz', 'Heart Dimalanta', 'Renz Esguerra'].map((borrower_name, index) => ({
  id: index + 11,
  borrower_name,
  items_summary: 'Projector',
  approval_status: 'approved',
  release_status: 'pending',
}));

function openSchool() {
  setAuthToken('token');
  return startTestServer(({ url, params }) => {
    // Any other address gets a 404, so the tests rest on the list alone.
    if (url !== '/borrowing/releases') return { status: 404 };
    const items = params.school_year_id === 9 ? [] : requests;
    return { data: { data: { items, pagination: { total: items.length, current_page: 1 } } } };
  });
}

const address = '/borrowing/releases?view=records';

afterEach(async () => {
  // 1 is the actor under whom the release helper below builds its writes.
  await changeOutbox({ removed: outboxOf(1).map(({ id }) => id) });
  await wipeOfflineWorkspace();
  setAuthToken(null);
});

test('without connection the kept list is shown, and a search looks through it', async () => {
  await page.viewport(1366, 650);
  const server = openSchool();
  const first = await openInWorkspace(<ItemReleasesPage />, address);
  await expect.element(first.screen.getByText('Renz Esguerra')).toBeVisible();
  // The copy is being written.
  await lockWorkspace(async () => undefined);
  await first.screen.unmount();

  // Kept so that the same server can come back later in the test.
  const { answer } = server;
  server.answer = () => 'unreachable';
  const { screen } = await openInWorkspace(<ItemReleasesPage />, address);
  const offline = screen.getByText('Offline release workspace');
  await expect.element(offline).toBeVisible();
  await expect.element(screen.getByText('Renz Esguerra')).toBeVisible();
  // Lower case and the words in reverse order: a plain search for this text within the name would
  // find nothing.
  await screen.getByLabelText('Search releases').fill('dimalanta heart');
  await expect.element(screen.getByText('Renz Esguerra')).not.toBeInTheDocument();
  await expect.element(screen.getByText('Heart Dimalanta')).toBeVisible();

  // This server ignores the search text, so all three requests come back although the box is still
  // filled.
  server.answer = answer;
  // Changing the answer gives the page no signal; this event does.
  window.dispatchEvent(new Event('online'));
  await expect.element(offline).not.toBeInTheDocument();
  // The server has its own way to search.
  await expect.element(screen.getByText('Renz Esguerra')).toBeVisible();
  await screen.unmount();

  server.answer = () => 'unreachable';
  // Another year's list is none of these.
  const other = await openInWorkspace(<ItemReleasesPage />, address, {
    context: { school_year: { id: 9 } },
  });
  await expect.element(other.screen.getByRole('button', { name: 'Try again' })).toBeVisible();
  await expect.element(other.screen.getByText('Heart Dimalanta')).not.toBeInTheDocument();
});

test('a request whose release waits takes no second one; one that was refused says why', async () => {
  openSchool();
  const release = (id: number) =>
    asBorrowingWrite(
      buildWrite({ actorId: 1, endpoint: `/borrowing/releases/${id}`, description: 'Release' }),
    );
  // Request 11 has a waiting release, 12 a refused one, and 13 none at all.
  await changeOutbox({
    put: [release(11), { ...release(12), status: 'failed', last_error: 'No unit is left.' }],
  });
  const { screen } = await openInWorkspace(<ItemReleasesPage />, address);
  const row = (name: string) => screen.getByRole('row').filter({ hasText: name });

  await expect.element(row('Juan Dela Cruz').getByText('Waits on this device')).toBeVisible();
  await expect.element(row('Juan Dela Cruz').getByRole('checkbox')).toBeDisabled();
  // elements() looks once without waiting, so it comes after the awaited checks that show the row
  // is drawn.
  expect(row('Juan Dela Cruz').getByRole('button', { name: 'Release' }).elements()).toHaveLength(0);
  await expect.element(row('Heart Dimalanta').getByText('Not accepted: No unit is left.')).toBeVisible();
  await expect.element(row('Heart Dimalanta').getByRole('button', { name: 'Release' })).toBeEnabled();

  // Of three rows, the one with the waiting release is left out, which makes 2; the refused one
  // can be ticked again.
  await screen.getByLabelText('Select all visible').click();
  await expect.element(screen.getByText('2 selected')).toBeVisible();
});
