/*
 * Checks the approval list when the server carries out a decision but its answer is lost. The
 * request is then gone from the next reading, yet its row must stay where it was, without its
 * approve button, so that nobody presses the wrong learner.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import { ApprovalReview } from './ApprovalReview';

test('who was approved without an answer stays in the open list, with nothing left to press', async () => {
  const request = (id: number, name: string) => ({
    id,
    student: { name },
    section: { name: 'Narra' },
    period: { subject: 'Science', time_start: '07:30', time_end: '08:15' },
    requested_status: 'present',
    requested_at: '2026-10-05T07:31:00+08:00',
  });
  let requests = [request(1, 'Ana Cruz'), request(2, 'Ben Diaz')];
  startTestServer(({ method, url }) => {
    if (method === 'get') return { data: { data: { requests } } };
    // The decision takes effect: approving request 1 posts to a path that ends in /1/review, which
    // leaves only Ben Diaz to be read.
    requests = requests.filter(({ id }) => !url.endsWith(`/${id}/review`));
    // Only the reply fails, so the screen can't know whether it was done and has to say so.
    return 'unreachable';
  });
  const screen = await render(<ApprovalReview userId={7} every={600_000} />);
  await screen.getByRole('button', { name: '2 attendance approvals' }).click();
  await screen.getByRole('button', { name: 'Approve Ana Cruz' }).click();
  await expect.element(screen.getByText(/It may have been done all the same/)).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Approve Ana Cruz' })).not.toBeInTheDocument();
  const names = screen.getByRole('listitem').getByRole('heading');
  // Both names in their old order prove that the row was held, though the server now lists one.
  expect(names.elements().map(({ textContent }) => textContent)).toEqual(['Ana Cruz', 'Ben Diaz']);
});
