/*
 * Hands savedOrReread a save that has already failed, with a spy in place of the reload.
 */
import { expect, test, vi } from 'vitest';
import { RequestError } from '@/app/http/send';
import { savedOrReread } from './savedOrReread';

test.each([
  ['is refused', 409, 1],
  ['breaks the server', 500, 0],
  ['never gets there', null, 0],
])('after a save that %s (%j), the page is read anew %i times', async (_, status, times) => {
  // A null status makes an error without any response, as when the server is never reached.
  const failure = new RequestError('No', status ? { status, data: null } : undefined);
  const reload = vi.fn(async () => {});
  // The very same error must come out, so that the caller can still tell why it failed.
  await expect(savedOrReread(Promise.reject(failure), reload)).rejects.toBe(failure);
  expect(reload).toHaveBeenCalledTimes(times);
});
