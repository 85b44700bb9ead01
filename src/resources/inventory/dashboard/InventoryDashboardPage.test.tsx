/*
 * Runs the whole inventory dashboard against a test server and checks how ticked learners behave
 * across pages and reloads. The first test ticks two pages in turn and reads the count. The second
 * lets a learner drop out between ticking and recommending, then inspects the body that was
 * posted.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { AccountableStudent } from '../records';
import { InventoryDashboardPage } from './InventoryDashboardPage';

const learner = (student_id: number, student_name: string): AccountableStudent => ({
  student_id,
  student_name,
  lrn: `10822120000${student_id}`,
  items_summary: 'Globe',
  outstanding_item_count: 1,
  days_overdue: 3,
});

test('the learners of one page are ticked beside those of another', async () => {
  // Three more than the 20 learners that a page of the table holds, so page two has exactly three
  // rows.
  const accountability_students = Array.from({ length: 23 }, (_, index) =>
    learner(index + 1, `Learner ${index}`),
  );
  startTestServer(({ url }) =>
    url === '/inventory/dashboard' ? { data: { data: { accountability_students } } } : { data: {} },
  );
  const { screen } = await openInWorkspace(<InventoryDashboardPage />, '/inventory/dashboard');
  const all = screen.getByLabelText('Select all visible');
  await all.click();
  await expect.element(screen.getByText('20 selected')).toBeVisible();
  await screen.getByRole('button', { name: 'Next page' }).click();
  // On page two the same box adds 3 to the 20 ticked before. Pressed again, it takes off these 3
  // and leaves the 20 of page one.
  await all.click();
  await expect.element(screen.getByText('23 selected')).toBeVisible();
  await all.click();
  await expect.element(screen.getByText('20 selected')).toBeVisible();
});

test('only who still holds something overdue is recommended', async () => {
  // The server's handler reads this variable at each request, so assigning it later changes what
  // the next reload brings.
  let accountability_students = [learner(1, 'Reyes, Ana'), learner(2, 'Cruz, Ben')];
  const server = startTestServer(({ url, method }) => {
    // Answered by method before the address is looked at, so the recommendation gets its reply
    // whatever its address is.
    if (method === 'post')
      return { data: { data: { created_student_ids: [2], message: 'One was recorded.' } } };
    return url === '/inventory/dashboard' ? { data: { data: { accountability_students } } } : { data: {} };
  });
  const { screen } = await openInWorkspace(<InventoryDashboardPage />, '/inventory/dashboard');
  await screen.getByLabelText('Select all visible').click();
  await expect.element(screen.getByText('2 selected')).toBeVisible();

  // Ana is gone from the next answer although her tick was set. The count must fall from 2 to 1
  // without anyone unticking her.
  accountability_students = [learner(2, 'Cruz, Ben')];
  await screen.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(screen.getByText('1 selected')).toBeVisible();
  await screen.getByRole('button', { name: 'Recommend as one action' }).click();
  await expect
    .element(screen.getByRole('dialog', { name: 'Recommend 1 learner as one action' }))
    .toBeVisible();
  await screen.getByRole('button', { name: 'Record grouped recommendation' }).click();
  await expect.element(screen.getByText('One was recorded.')).toBeVisible();
  const sent = server.requests.find(({ method }) => method === 'post');
  // Only learner 2 may be sent: the ids come from the ticks that still match a listed learner.
  expect(JSON.parse(sent?.data ?? '')).toMatchObject({ student_ids: [2] });
});
