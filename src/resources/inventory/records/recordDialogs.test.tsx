/*
 * Runs the pile of record dialogs in a browser against a stubbed server. The tests follow a
 * request to its borrower and back, open a reply that lacks the request, and hold a release in the
 * outbox to see the button give way to a badge. All of them start from one small page that opens
 * request 8 in releases mode.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { startTestServer } from '@/app/http/testServer';
import { asBorrowingWrite } from '@/app/offline/borrowingLine';
import { buildWrite } from '@/app/saving/offlineOperation';
import { changeOutbox } from '@/app/saving/outbox';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { WorkflowAction } from '../../borrowing/workflow/actions';
import { useRecordDialogs } from './useRecordDialogs';

/**
 * Approved but not yet released, so the workflow offers Release. The ids 8 and 5 return in the
 * addresses expected below.
 */
const request = {
  id: 8,
  borrower_name: 'Lakan, Tala',
  borrower_student_id: 5,
  approval_status: 'approved',
  release_status: 'pending',
  items: [{ id: 21, item_name: 'Projector' }],
};

/**
 * Stands in for a page: it has to render records.dialogs itself, or nothing would open.
 */
function Desk({ onAction }: { onAction: (action: WorkflowAction) => void }) {
  const records = useRecordDialogs({ onAction });
  return (
    <>
      <button type="button" onClick={() => records.openBorrowing({ id: 8 }, 'releases')}>
        Open
      </button>
      {records.dialogs}
    </>
  );
}

test('a request leads to its borrower and on to the same request, and back step by step', async () => {
  // Answers by address: no photo, a profile for people, and the request for the rest.
  const server = startTestServer(({ url }) => {
    if (url?.endsWith('/photo')) return { status: 404 };
    if (url?.startsWith('/inventory/people/')) {
      // The loan has the same number as the first request, so the path leads back to a request
      // already on the pile.
      return { data: { data: { identity: { full_name: 'Tala Lakan' }, borrowing: [{ id: 8 }] } } };
    }
    return { data: { data: { request } } };
  });
  const onAction = vi.fn();
  const { screen } = await openInWorkspace(<Desk onAction={onAction} />, '/borrowing/releases');
  // Counts the covered dialogs too, since those below stay mounted.
  const dialogs = () => screen.getByRole('dialog').all().length;

  await screen.getByRole('button', { name: 'Open' }).click();
  await screen.getByRole('button', { name: 'Release', exact: true }).click();
  // The action carries the loaded request, not the bare id that the dialog was opened with.
  expect(onAction).toHaveBeenCalledWith({ kind: 'release', record: request });

  await screen.getByRole('button', { name: 'Lakan, Tala' }).click();
  await screen.getByRole('tab', { name: 'Borrowing 1' }).click();
  await screen.getByRole('cell', { name: '#8' }).click();
  // Request, person and request again make three.
  await expect.poll(dialogs).toBe(3);
  // Request 8 is loaded twice, first as a release and then as a request, because the history table
  // opens its rows in requests mode. Photos are left out of the comparison.
  expect(server.urls().filter((url) => !url?.endsWith('/photo'))).toEqual([
    '/borrowing/releases/8',
    '/inventory/people/student/5',
    '/borrowing/requests/8',
  ]);

  // Closes the top dialog alone. The person below still has the Borrowing tab selected, which
  // shows that it was kept and not built again.
  await userEvent.keyboard('{Escape}');
  await expect.poll(dialogs).toBe(2);
  await expect
    .element(screen.getByRole('tab', { name: 'Borrowing 1' }))
    .toHaveAttribute('aria-selected', 'true');
  await userEvent.keyboard('{Escape}');
  await expect.poll(dialogs).toBe(1);
});

test('a reply without the request prints no slip', async () => {
  // The reply has data but no request, so the body draws from the bare id while the footer stays
  // empty.
  startTestServer(() => ({ data: { data: {} } }));
  const { screen } = await openInWorkspace(<Desk onAction={vi.fn()} />, '/borrowing/releases');
  await screen.getByRole('button', { name: 'Open' }).click();
  // Waiting for the body first matters: during loading the print button is absent anyway, and the
  // next check would prove nothing.
  await expect.element(screen.getByText('No matching class schedule')).toBeVisible();
  expect(screen.getByRole('button', { name: 'Print combined slip' }).query()).toBeNull();
});

test('a request whose release waits on the device offers no second one', async () => {
  startTestServer(({ url }) => (url?.endsWith('/photo') ? { status: 404 } : { data: { data: { request } } }));
  // The write is put in the outbox before the dialog opens, and its address ends in the request's
  // id.
  const endpoint = '/borrowing/releases/8';
  const write = asBorrowingWrite(buildWrite({ actorId: 1, endpoint, description: 'Release' }));
  await changeOutbox({ put: [write] });
  const { screen } = await openInWorkspace(<Desk onAction={vi.fn()} />, '/borrowing/releases');
  await screen.getByRole('button', { name: 'Open' }).click();
  await expect.element(screen.getByText('Waits on this device')).toBeVisible();
  const release = screen.getByRole('button', { name: 'Release', exact: true });
  expect(release.query()).toBeNull();
  // Taking the write out brings the button back in the open dialog, without opening it again.
  await changeOutbox({ removed: [write.id] });
  await expect.element(release).toBeVisible();
});
