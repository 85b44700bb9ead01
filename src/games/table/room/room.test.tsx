/*
 * Checks the votes panel, the chat and the hook for leaving a room against a test server. In the
 * first two tests a local variable steers the server's answers, so that one request can change
 * what the next one meets. The last test watches two channels: the test server for ordinary
 * requests, and `window.fetch` for the one sent as the page closes.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render, renderHook } from 'vitest-browser-react';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { someGame } from '../sync/testTable';
import { MatchChat } from './MatchChat';
import { type AnyRoom, RoomVotesPanel } from './RoomVotesPanel';
import { useDismissEmptyRoom } from './useDismissEmptyRoom';

afterEach(() => {
  setAuthToken(null);
  vi.restoreAllMocks();
});

const at = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString();

test('who is warned answers with one key, and goes on playing', async () => {
  let isWarned = true;
  const server = startTestServer(({ method }) => {
    // Cleared before the reply is built, so the answer to the post itself carries no warning and
    // closes the dialog, with no poll needed.
    if (method === 'post') isWarned = false;
    // Seats and votes are left out: `undefined > 0` is false, so the panel offers neither vote.
    return {
      data: { data: { server_now: at(0), deadline: isWarned ? at(200) : null, warning_for_me: isWarned } },
    };
  });
  const screen = await render(<RoomVotesPanel kind="dama" game={someGame()} />);
  const warning = screen.getByRole('alertdialog', { name: 'Are you still playing?' });
  await expect.element(warning.getByRole('button')).toHaveFocus();
  await warning.getByRole('button').click();
  await expect.element(warning).not.toBeInTheDocument();
  // The panel may have asked for news since.
  expect(server.requests.filter(({ method }) => method === 'post')).toMatchObject([
    { url: '/games/dama/7/room-control', data: '{"action":"respond"}' },
  ]);
});

test('a message that was not sent can be sent again; another chat starts without it', async () => {
  let isLost = true;
  startTestServer(({ method, data = '' }) => {
    if (method === 'post' && isLost) return 'unreachable';
    // Echoes the posted fields as a stored message, while a read finds an empty chat.
    return { data: { data: method === 'post' ? [{ id: 1, name: 'Ana', ...JSON.parse(data) }] : [] } };
  });
  const screen = await render(<MatchChat kind="dama" id={7} channel="players" />);
  const field = screen.getByLabelText('players message');
  const send = screen.getByRole('button', { name: 'Send' });
  await field.fill(' Good game! ');
  await send.click();
  await expect.element(screen.getByRole('alert')).toBeVisible();
  // The text must survive the failure exactly as typed, spaces included.
  await expect.element(field).toHaveValue(' Good game! ');
  isLost = false;
  await send.click();
  await expect.element(screen.getByRole('log')).toHaveTextContent('Ana Good game!');
  await expect.element(field).toHaveValue('');
  await field.fill('Again?');
  await screen.rerender(<MatchChat kind="dama" id={8} channel="players" />);
  await expect.element(field).toHaveValue('');
});

test('a room hears that its player has gone, also when the page is closed', async () => {
  const server = startTestServer();
  const beacon = vi.spyOn(window, 'fetch').mockResolvedValue(new Response());
  setAuthToken('secret');
  const practice: AnyRoom = { id: 'solo-1', status: 'active', local: true };
  const page = await renderHook((game) => useDismissEmptyRoom('dama', game ?? null), {
    initialProps: practice,
  });
  window.dispatchEvent(new Event('pagehide'));
  // A local game leaves the hook's ref at null, so there is nobody to tell.
  expect(beacon).not.toHaveBeenCalled();
  // The kind stays the same, so the effect isn't set up anew: the listener finds the new id in the
  // ref, which is set at each render.
  await page.rerender(someGame());
  window.dispatchEvent(new Event('pagehide'));
  const headers = { Authorization: 'Bearer secret', Accept: 'application/json' };
  // `keepalive` lets the request outlive the page that sent it.
  expect(beacon.mock.calls).toEqual([
    [
      expect.objectContaining({ pathname: '/api/v1/games/dama/7/dismiss-empty' }),
      { method: 'POST', keepalive: true, headers },
    ],
  ]);
  await page.unmount();
  // Only the unmount went through the ordinary client; the page's end was caught by the spy.
  expect(server.urls()).toEqual(['/games/dama/7/dismiss-empty']);
});
