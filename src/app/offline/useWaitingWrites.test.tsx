/*
 * Checks that the hook recovers from a failed read of the outbox and that a steady stream of
 * change events can't starve its list.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { announce } from '@/app/events';
import { buildWrite } from '@/app/saving/offlineOperation';
import { changeOutbox, readOutbox } from '@/app/saving/outbox';
import { useWaitingWrites } from './useWaitingWrites';

// With `spy`, the real functions keep running, so a test can make a single call fail.
vi.mock('@/app/saving/outbox', { spy: true });

test('a store that could not be read for a while is not called unreadable for good', async () => {
  vi.mocked(readOutbox).mockRejectedValueOnce(new Error('The disk is busy.'));
  const { result } = await renderHook(() => useWaitingWrites(5));
  await vi.waitFor(() => expect(result.current.outbox).toBe('unreadable'));
  // As when the next run of the sender has read it.
  announce('nimbra:tavrel-offline-changed');
  await vi.waitFor(() => expect(result.current.outbox).toBe('read'));
});

test('a write that waits is shown while the daily download keeps one copy after another', async () => {
  const { result } = await renderHook(() => useWaitingWrites(5));
  await vi.waitFor(() => expect(result.current.outbox).toBe('read'));
  // Events come every 50 ms, faster than the hook's pause of 150 ms. A timer that started over
  // with each event would never fire; the hook lets the first one run out.
  const download = setInterval(() => announce('nimbra:tavrel-offline-changed'), 50);
  const write = buildWrite({ actorId: 5, endpoint: '/tavrel/attendance/daily', description: 'Attendance' });
  void changeOutbox({ put: [{ ...write, attempts: 1 }] });
  await vi
    .waitFor(() => expect(result.current.writes).toHaveLength(1))
    .finally(() => clearInterval(download));
});
