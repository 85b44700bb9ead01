/*
 * Runs `approveAll` over three requests against a test server that answers the second one
 * differently in each case. Both the sentence and the list of finished requests are compared,
 * since a failure must also stop the run.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { type AttendanceApproval, reviewAttendanceRequest } from './api';
import { approveAll } from './approveAll';

const requests = ['Reyes, Ana', 'Cruz, Ben', 'Lim, Cora'].map(
  (name, index) => ({ id: index + 1, student: { name } }) as AttendanceApproval,
);
const approved = { data: { data: { written: true } } };

test.each([
  [approved, '3 attendance confirmations approved.', [1, 2, 3]],
  [
    { data: { data: { written: false } } },
    '2 attendance confirmations approved. Marked after the check-in, and left as marked: Cruz, Ben.',
    [1, 2, 3],
  ],
  [{ status: 404 }, '2 attendance confirmations approved. Closed already: 1.', [1, 2, 3]],
  [
    { status: 500, data: { message: 'The disk is full.' } },
    'The disk is full. Before that: 1 attendance confirmation approved.',
    [1],
  ],
])('when the second one is answered by %o, it says so', async (reply, text, decided) => {
  // Only the review address of request 2 contains "/2/"; the others are answered as approved.
  startTestServer(({ url = '' }) => (url.includes('/2/') ? reply : approved));
  const done: number[] = [];
  const approve = async ({ id }: AttendanceApproval) => (await reviewAttendanceRequest(id, 'approve')).data;
  // A thrown error's message is compared in the same way as a returned text, so one table covers
  // both endings.
  const said = await approveAll(requests, approve, ({ id }) => done.push(id)).catch(({ message }) => message);
  expect([said, done]).toEqual([text, decided]);
});
