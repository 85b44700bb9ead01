/*
 * Runs the notifications page in a test workspace against a small server whose notices change as
 * they are read. openPage builds page, server and event listener; tests that need other family
 * replies wrap server.answer and pass the remaining requests on. Between them the tests cover
 * which rows stay or go, where a notice leads, what a family decision sends and says, and when a
 * failed read is shown.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { listen } from '@/app/events';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { NotificationsPage } from './NotificationsPage';

/**
 * An unread warning whose message is "About" and its title, so a test can tell the text of the row
 * from that of the dialog.
 */
const item = (id: number, title: string, link: string) => ({
  ...{ id, title, link, type: 'warning', message: `About ${title}`, created_at: '2026-10-06T01:00:00Z' },
  is_read: false,
});

/**
 * Does nothing until openPage puts the listener's own stop here. afterEach calls through the
 * variable, so it ends the listener of the test that just ran.
 */
let stop = () => {};
afterEach(() => stop());

/** A server whose health submissions still wait when their notices have been read. */
async function openPage() {
  // Three links for three ways of opening: a page of the client with a query, an address that
  // browsers would take to another host because they read the backslash as a slash, and a family
  // request.
  const items = [
    item(1, 'A measurement', '/health?student=4&review=9'),
    item(2, 'A foreign page', '/\\evil.example'),
    item(3, 'A family', '/parents?family_request=12'),
  ];
  // Collects the unread counts that the page announces, in order.
  const counts: unknown[] = [];
  stop = listen('nimbra:notifications-updated', (detail) => void counts.push(detail?.unreadCount));
  // Answers for the family, for marking one notice and for the list. The family address is matched
  // first, since its reply has another shape.
  const server = startTestServer(({ url, method }) => {
    if (url.startsWith('/family-profile')) {
      return { data: { data: { learner: { name: 'Ana Cruz' }, status: 'pending', members: [] } } };
    }
    const read = items.find(({ id }) => url === `/notifications/${id}/read`);
    // Changes the shared item, so later lists leave it out as well.
    if (read) read.is_read = true;
    const unread = items.filter(({ is_read }) => !is_read);
    // Holds unread notices only, in a fresh array. The health count stays at 2 whatever is read,
    // which keeps the approval button on the page.
    const list = { items: [...unread], health_approval_count: 2, pagination: { total: unread.length } };
    // A post gets just unread_count, because spreading false adds nothing.
    return { data: { data: { unread_count: unread.length, ...(method === 'get' && list) } } };
  });
  const { screen, router } = await openInWorkspace(<NotificationsPage />, '/notifications');
  return { screen, router, counts, server, items };
}

test('a notice that was read keeps its place until Refresh, and what waits for approval still waits', async () => {
  const { screen, counts } = await openPage();
  // Marks item 1. Two of the three buttons should remain, since the label of the read row changes
  // to "Read".
  await screen.getByRole('button', { name: 'Mark read' }).first().click();
  const marks = screen.getByRole('button', { name: 'Mark read' });
  await expect.poll(() => marks.elements().length).toBe(2);
  await expect.element(screen.getByText('A measurement', { exact: true })).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Approve all health (2)' })).toBeVisible();
  // The first announcement comes from loading three unread notices, the last follows from one
  // being read.
  expect(counts[0]).toBe(3);
  expect(counts.at(-1)).toBe(2);
  // Only this read may drop the row: the server has left it out since the press.
  await screen.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(screen.getByText('A measurement', { exact: true })).not.toBeInTheDocument();
});

test('only a page of the client is opened', async () => {
  const { screen, router } = await openPage();
  await screen.getByText('A foreign page', { exact: true }).click();
  await expect.element(screen.getByRole('dialog')).toHaveTextContent('About A foreign page');
  // The message has to be closed before another row can be pressed.
  await screen.getByRole('button', { name: 'Okay' }).click();
  await screen.getByText('A measurement', { exact: true }).click();
  await expect.element(screen.getByText('Another page')).toBeVisible();
  // The query must survive the navigation whole, as the page it leads to depends on it.
  expect(router.state.location.search).toBe('?student=4&review=9');
});

test('a family goes back to the learner only with a note', async () => {
  const { screen, server } = await openPage();
  await screen.getByText('A family', { exact: true }).click();
  // Spaces alone trim to an empty note, so this press must be stopped in the dialog.
  await screen.getByLabelText(/^Correction note/).fill('   ');
  await screen.getByRole('button', { name: 'Request correction' }).click();
  await expect.element(screen.getByText('Add a correction note before returning')).toBeVisible();
  await screen.getByLabelText(/^Correction note/).fill(' Whose aunt? ');
  await screen.getByRole('button', { name: 'Request correction' }).click();
  await expect.element(screen.getByRole('heading', { name: 'Correction requested' })).toBeVisible();
  // A single entry proves that the blank attempt sent nothing. The note is trimmed, takes_back is
  // absent because the request was pending, and version is dropped by JSON.stringify because this
  // server gives none.
  const sent = server.requests.filter(({ url }) => url.endsWith('/review')).map(({ data }) => data);
  expect(sent).toEqual([JSON.stringify({ decision: 'rejected', note: 'Whose aunt?' })]);
});

test('a family that was approved without an answer is shown so, and the message says to look', async () => {
  const { screen, server } = await openPage();
  // Kept so that requests other than those for the family still reach the first server.
  const answer = server.answer;
  let status = 'pending';
  server.answer = (request) => {
    if (!request.url.startsWith('/family-profile')) return answer(request);
    if (request.method === 'get')
      return { data: { data: { learner: { name: 'Ana Cruz' }, status, members: [] } } };
    // The approval takes effect although its answer is lost, so the next get already reports it.
    status = 'approved';
    return 'unreachable';
  };
  await screen.getByText('A family', { exact: true }).click();
  await screen.getByRole('button', { name: 'Approve for all reviewers' }).click();
  const dialog = screen.getByRole('dialog');
  // Appears only because a failed decision makes the dialog load the request again.
  await expect.element(dialog.getByText('Ana Cruz · approved')).toBeVisible();
  await expect.element(dialog.getByText(/Look at the page first\.$/)).toBeVisible();
});

// The last value is how often the hint about taking back should appear: once for a member without
// a parent_id, not at all for one with parent_id 3.
test.each([
  ['a mother', {}, 1],
  ['a surname', { parent_id: 3 }, 0],
])('the message after the approval of %s says how it is taken back, if it can be', async (_, known, said) => {
  const { screen, server } = await openPage();
  const answer = server.answer;
  const members = [{ relationship: 'mother', lastname: 'Cruz', ...known }];
  server.answer = (request) =>
    request.url.startsWith('/family-profile')
      ? { data: { data: { learner: { name: 'Ana Cruz' }, status: 'pending', members } } }
      : answer(request);
  await screen.getByText('A family', { exact: true }).click();
  await screen.getByRole('button', { name: 'Approve for all reviewers' }).click();
  await expect.element(screen.getByText(/^The family record is approved/)).toBeVisible();
  expect(screen.getByText(/open this notification again, under “Read only”/).elements()).toHaveLength(said);
});

test('an approval is taken back by a correction, unless it was about a surname', async () => {
  const { screen, server } = await openPage();
  const answer = server.answer;
  const mother = { relationship: 'mother', lastname: 'Cruz' };
  // The server reads this variable at each request, so assigning it anew below changes what the
  // second opening shows.
  let members: object[] = [{ ...mother, parent_id: 3 }];
  server.answer = (request) =>
    request.url.startsWith('/family-profile')
      ? { data: { data: { learner: { name: 'Ana Cruz' }, status: 'approved', members } } }
      : answer(request);
  await screen.getByText('A family', { exact: true }).click();
  await expect.element(screen.getByText(/surname correction/)).toBeVisible();
  // query looks once without waiting. The line before has already waited for the loaded request,
  // so a missing button means something here.
  expect(screen.getByRole('button', { name: 'Request correction' }).query()).toBeNull();
  await screen.getByRole('dialog').getByRole('button', { name: 'Close' }).last().click();

  members = [mother];
  await screen.getByText('A family', { exact: true }).click();
  await screen.getByLabelText(/^Correction note/).fill('Who is she?');
  await screen.getByRole('button', { name: 'Request correction' }).click();
  await expect.element(screen.getByText(/are off the learner’s record/)).toBeVisible();
  const sent = server.requests.filter(({ url }) => url.endsWith('/review')).map(({ data }) => data);
  // takes_back is sent because the status was approved when the dialog loaded it.
  expect(sent).toEqual([JSON.stringify({ decision: 'rejected', note: 'Who is she?', takes_back: true })]);
});

test('what has come since the page was opened stands in it, as the bell counts it', async () => {
  const { screen, items, server } = await openPage();
  await expect.element(screen.getByText('A family', { exact: true })).toBeVisible();
  // The server filters this same array at each request, so the new notice is in its next list.
  items.push(item(4, 'A registration', '/settings/accounts'));
  // Stands for a return to the tab, which makes the page read without a press.
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.element(screen.getByText('A registration', { exact: true })).toBeVisible();

  // A weak network moves no row, and the user's own press is answered.
  server.answer = () => ({ status: 422 });
  const asked = server.requests.length;
  document.dispatchEvent(new Event('visibilitychange'));
  const refresh = screen.getByRole('button', { name: 'Refresh' });
  // Waits until the read has gone out; the button could still be enabled from before it.
  await vi.waitFor(() => expect(server.requests.length).toBeGreaterThan(asked));
  // Refresh is disabled during loading, so an enabled button means that the failed read has ended.
  // Only then does the missing message prove anything.
  await expect.element(refresh).toBeEnabled();
  const failure = screen.getByText('Notifications could not be loaded.');
  await expect.element(failure).not.toBeInTheDocument();
  // The server fails in the same way, but this time the user asked.
  await refresh.click();
  await expect.element(failure).toBeVisible();
});
