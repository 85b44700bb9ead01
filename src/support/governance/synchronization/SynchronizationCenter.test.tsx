/*
 * Checks that each card of the Synchronization Center runs its own retry: one that hangs must not
 * block another, and a refusal shows on the card it belongs to.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { SynchronizationRecord } from './records';
import { SynchronizationCenter } from './SynchronizationCenter';

/**
 * The fields that may be null are left null, except requested_status, so the cards are also drawn
 * with their fallback texts.
 */
const failed = (id: number, student: string): SynchronizationRecord => ({
  id,
  student,
  uuid: `change-${id}`,
  status: 'failed',
  section: 'Narra',
  attendance_date: '2026-10-05',
  requested_status: 'late',
  device: 'Phone',
  user: null,
  last_sync: null,
  retry_count: 0,
  retry_status: null,
  resolution_rule: null,
});

test('a change can be tried again while another one is under way, and says why it was refused', async () => {
  const records = [failed(1, 'Cruz, Ana'), failed(2, 'Reyes, Ben')];
  // Anything but a post gets the ledger. Retries are told apart by the id in their path: '/1/' is
  // in the one that ends in /1/retry, not in /2/retry.
  const server = startTestServer(({ method, url }) => {
    if (method !== 'post') return { data: { data: { records, summary: { failed: 2 } } } };
    // The first one never ends.
    return url?.includes('/1/')
      ? new Promise(() => {})
      : { status: 403, data: { message: 'Not your class.' } };
  });
  const { screen } = await openInWorkspace(<SynchronizationCenter />, '/synchronization');
  const cardOf = (name: string) => screen.getByRole('region', { name });
  await cardOf('Cruz, Ana').getByRole('button', { name: 'Safe retry' }).click();
  // Still waiting for its reply, which sets the scene for the second click.
  await expect.element(cardOf('Cruz, Ana').getByRole('button', { name: 'Checking…' })).toBeDisabled();
  await cardOf('Reyes, Ben').getByRole('button', { name: 'Safe retry' }).click();
  await expect.element(cardOf('Reyes, Ben').getByText('Not your class.')).toBeVisible();
  // Both retries reached the server, the second while the first was open.
  expect(server.requests.filter(({ method }) => method === 'post')).toHaveLength(2);
});
