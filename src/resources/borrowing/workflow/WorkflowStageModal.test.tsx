/*
 * Drives the stage dialog in a browser-like workspace against a fake server, from ticking rows to
 * what the list shows afterwards. The handlers read variables such as items, fails and lost on
 * each request, so a test changes what the server says by reassigning them before the next click.
 * Covered are partly done bulk actions, failed loads, repeated writes and changes announced from
 * outside the dialog.
 */
import { expect, test, vi } from 'vitest';
import { announce } from '@/app/events';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { WorkflowStageModal } from './WorkflowStageModal';

/**
 * Only request 1 has a pending return report, so a bulk return of all three warns about 2
 * borrowers.
 */
const rows = [1, 2, 3].map((id) => ({
  id,
  borrower_name: `Learner ${id}`,
  return_status: 'active',
  return_request_status: id === 1 ? 'pending' : null,
}));

/**
 * For tests that don't look at the callbacks; the first test builds its own to watch onUpdated and
 * to pass a figure and a filter.
 */
const stage = (
  <WorkflowStageModal
    workflow={{ stage: 'active', title: 'Active' }}
    filters={{}}
    onClose={vi.fn()}
    onOpenRecord={vi.fn()}
    onPerson={vi.fn()}
    onUpdated={vi.fn()}
  />
);

// The post reply counts 2 processed and 1 failed but names no skipped ids, which is why nothing is
// ticked at the end.
test('a bulk return tells how many were left as they were, and lists them anew', async () => {
  const server = startTestServer(({ method }) =>
    method === 'post'
      ? { data: { data: { processed_count: 2, failed_count: 1 } } }
      : { data: { data: { items: rows, pagination: { total: 3 } } } },
  );
  const onUpdated = vi.fn();
  const { screen } = await openInWorkspace(
    <WorkflowStageModal
      workflow={{ stage: 'active', title: 'Active', value: 3 }}
      filters={{ q: 'proj' }}
      onClose={vi.fn()}
      onOpenRecord={vi.fn()}
      onPerson={vi.fn()}
      onUpdated={onUpdated}
    />,
    '/borrowing/returns',
  );
  await screen.getByLabelText('Select all visible').click();
  await screen.getByRole('button', { name: 'Approve selected' }).click();
  await expect
    .element(screen.getByText(/^The borrowers of 2 of these haven’t reported a return/))
    .toBeVisible();
  await screen.getByRole('button', { name: 'Approve selected returns' }).click();
  await expect
    .element(screen.getByText('2 record(s) processed. 1 record(s) remained unchanged.'))
    .toBeVisible();
  expect(onUpdated).toHaveBeenCalledOnce();
  // The second get is the reload that follows the write; without it the list would still show the
  // requests as they were before.
  expect(server.requests.map(({ method, url }) => `${method} ${url}`)).toEqual([
    'get /borrowing/returns',
    'post /borrowing/returns/bulk',
    'get /borrowing/returns',
  ]);
  // Nobody touched the fields, so the condition is the 'good' that an uninspected item starts
  // with.
  expect(JSON.parse(server.requests[1]?.data ?? '')).toMatchObject({
    ids: [1, 2, 3],
    action: 'approve',
    return_condition: 'good',
  });
  await expect.element(screen.getByText('0 selected')).toBeInTheDocument();
});

// Requests 2 and 3 are skipped for the same reason, so they share one line. Of these two only
// request 2 is in the new list, which makes the expected count 1 rather than 2.
test('what a desk leaves as it was says why, and is still ticked in the new list', async () => {
  const reason = 'This request is no longer at the stage that this step needs.';
  const skipped = [2, 3].map((id) => ({ id, reason }));
  let items = rows;
  startTestServer(({ method }) => {
    // The list is copied so that each reply has an array of its own.
    if (method !== 'post')
      return { data: { data: { items: [...items], pagination: { total: items.length } } } };
    // The third one is with a colleague by now.
    items = rows.slice(1, 2);
    return { data: { data: { processed_count: 1, failed_count: 2, skipped } } };
  });
  const { screen } = await openInWorkspace(stage, '/borrowing/returns');
  await screen.getByLabelText('Select all visible').click();
  await screen.getByRole('button', { name: 'Approve selected' }).click();
  await screen.getByRole('button', { name: 'Approve selected returns' }).click();
  await expect.element(screen.getByText(`#2, #3: ${reason}`)).toBeVisible();
  await screen.getByRole('button', { name: 'Okay' }).click();
  await expect.element(screen.getByText('1 selected')).toBeVisible();
  await expect.element(screen.getByLabelText('Select request 2')).toBeChecked();
});

// With 60 records at 25 a page there are three pages, so there is a next page to press. The flag
// must flip after the first load and before that press, since it is the second load that has to
// fail.
test('after a failed load nothing stays selected', async () => {
  let fails = false;
  startTestServer(() =>
    fails ? { status: 403 } : { data: { data: { items: rows, pagination: { total: 60 } } } },
  );
  const { screen } = await openInWorkspace(stage, '/borrowing/returns');
  await screen.getByLabelText('Select all visible').click();
  fails = true;
  await screen.getByRole('button', { name: 'Next page' }).click();
  await expect.element(screen.getByText('Workflow records could not be loaded.')).toBeVisible();
  await expect.element(screen.getByText('0 selected')).toBeInTheDocument();
});

// The first post gets no answer, so the client can't know whether it was carried out. Repeating it
// under the same key lets a server recognise it as the same write.
test('an action pressed again after its reply was lost is the same write', async () => {
  let lost = true;
  const server = startTestServer(({ method }) => {
    if (method !== 'post') return { data: { data: { items: rows, pagination: { total: 3 } } } };
    return lost ? 'unreachable' : { data: { data: { processed_count: 3, failed_count: 0 } } };
  });
  const { screen } = await openInWorkspace(stage, '/borrowing/returns');
  await screen.getByLabelText('Select all visible').click();
  await screen.getByRole('button', { name: 'Approve selected' }).click();
  const submit = screen.getByRole('button', { name: 'Approve selected returns' });
  await submit.click();
  // Closes the message about the failure; the form beneath is still open, so the same button can
  // be pressed again.
  await screen.getByRole('button', { name: 'Okay' }).click();
  lost = false;
  await submit.click();
  await expect.element(screen.getByText('Workflow updated')).toBeVisible();
  // Entries without a key are filtered out, which leaves those of the two posts. The check that
  // the first is truthy matters: two missing keys would also be equal.
  const [first, second] = server.header('Idempotency-Key').filter(Boolean);
  expect(first).toBeTruthy();
  expect(second).toBe(first);
});

// No button is pressed here. The server's list loses request 1 first and the event comes after, so
// the reload that the event causes already finds the shorter list.
test('what was done without signal leaves the list once the server has it', async () => {
  let items = rows;
  startTestServer(() => ({ data: { data: { items, pagination: { total: items.length } } } }));
  const { screen } = await openInWorkspace(stage, '/borrowing/returns');
  await expect.element(screen.getByText('Learner 1')).toBeVisible();
  items = rows.slice(1);
  announce('nimbra:inventory-data-synced', { processed: 1 });
  await expect.element(screen.getByText('Learner 1')).not.toBeInTheDocument();
  await expect.element(screen.getByText('Learner 2')).toBeVisible();
});
