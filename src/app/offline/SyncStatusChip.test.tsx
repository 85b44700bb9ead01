import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { putEdits } from '@/app/saving/placeEdits';
import { emptyOutbox } from '@/app/saving/testOutbox';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { scoresTarget } from '@/class-record/api';
import { SyncStatusChip } from './SyncStatusChip';
import { submitOrQueue } from './submitOrQueue';

const session = { user: { id: 5 }, authenticated: true } as AuthSession;
const online = vi.spyOn(navigator, 'onLine', 'get');

function connection(on: boolean): void {
  online.mockReturnValue(on);
  window.dispatchEvent(new Event(on ? 'online' : 'offline'));
}

const save = (description: string) =>
  submitOrQueue({
    actorId: 5,
    method: 'put',
    endpoint: '/tavrel/attendance/daily',
    payload: { section_id: description, records: [] },
    description,
  });

beforeEach(async () => {
  online.mockReturnValue(true);
  sessionStorage.clear();
  setAuthToken('token-5');
  await emptyOutbox(5);
  await render(
    <MemoryRouter>
      <AuthContext value={session}>
        <SyncStatusChip isStaff />
      </AuthContext>
    </MemoryRouter>,
  );
});

test('counts what waits without connection and sends it when the connection is back', async () => {
  const server = startTestServer();
  connection(false);
  await save('Attendance · Rizal');
  await save('Attendance · Mabini');
  const chip = page.getByRole('button', { name: 'Offline · 2 pending. Open synchronization details.' });
  await chip.click();
  await expect.element(page.getByText('Attendance · Mabini')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Sync now' })).toBeDisabled();

  connection(true);
  await expect.element(page.getByText('2 offline school-record actions synchronized.')).toBeVisible();
  expect(server.requests.filter(({ method }) => method === 'put')).toHaveLength(2);
});

test('names the edits that the server has refused, which it never hears', async () => {
  const server = startTestServer(({ method }) =>
    method === 'put' ? { status: 422, data: { message: 'The term is finalized.' } } : {},
  );
  const target = scoresTarget(7, 2);
  connection(false);
  const inWords = ({ score }: { score: number }) => `Abella, Sebastian Cruz · Quiz 2: ${score}`;
  putEdits(5, target, [{ student_id: 1 }]);
  putEdits(5, target, [{ student_id: 2, score: 21 }], { inWords });
  putEdits(5, target, [{ student_id: 2, score: 23 }], { inWords });
  await page.getByRole('button', { name: /^Offline · 1 pending/ }).click();
  const lines = page.getByRole('dialog').getByRole('listitem');
  expect(lines.elements()).toEqual([]);

  connection(true);
  await expect.element(lines.first()).toHaveTextContent('Abella, Sebastian Cruz · Quiz 2: 23');
  expect(lines.elements().map(({ textContent }) => textContent)).toEqual([
    'Abella, Sebastian Cruz · Quiz 2: 23',
    'and 1 more',
  ]);
  expect(server.requests.filter(({ method }) => method === 'put')).toHaveLength(1);
  expect(JSON.stringify(server.requests)).not.toContain('Abella');
});

test('lets go of a write that the server can never take', async () => {
  startTestServer(({ method }) => (method === 'put' ? { status: 500, data: { message: 'Broken.' } } : {}));
  connection(false);
  await save('Attendance · Rizal');
  await page.getByRole('button', { name: /^Offline · 1 pending/ }).click();
  await expect.element(page.getByRole('button', { name: 'Remove' })).not.toBeInTheDocument();

  connection(true);
  await expect.element(page.getByText('Broken.')).toBeVisible();
  await page.getByRole('button', { name: 'Remove' }).click();
  await expect.element(page.getByText('Synchronized. There are no pending offline changes.')).toBeVisible();
});
