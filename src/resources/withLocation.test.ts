/*
 * Runs a write on a device that yields no position, against a test server that answers the
 * question whether the school needs one.
 */
import { expect, it, vi } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { withLocation } from './withLocation';

it('lends from a device without a position only where the school doesn’t ask for one', async () => {
  const server = startTestServer();
  const write = vi.fn(async () => 'written');
  // An unreachable server counts the same as a rule that demands a location: the original failure
  // is thrown and the write never starts.
  for (const reply of ['unreachable', { data: { data: { needs_location: true } } }] as const) {
    server.answer = () => reply;
    await expect(withLocation(write)).rejects.toThrow('Location services are not available');
  }
  expect(write).not.toHaveBeenCalled();
  server.answer = () => ({ data: { data: { needs_location: false } } });
  expect(await withLocation(write)).toBe('written');
  expect(write).toHaveBeenCalledWith(null);
});
