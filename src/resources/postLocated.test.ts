import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { postLocated } from './postLocated';

const at = (latitude: number) => ({
  latitude,
  longitude: 121.4,
  accuracy_meters: 12,
  captured_at: '2026-10-06T01:05:00Z',
});

test('sent again from a step further after a lost reply, it is the same write and ends as the first did', async () => {
  const server = startTestServer(() => 'unreachable');
  const send = (latitude: number) =>
    postLocated('/borrowing/self', { ...{ item_id: 3 }, location: at(latitude) });
  await expect(send(14.1)).rejects.toThrow();
  server.answer = () => ({ status: 409, data: { data: { request: { id: 8 } } } });
  expect(await send(14.2)).toEqual({ request: { id: 8 } });
  const [first, second] = server.header('Idempotency-Key');
  expect(second).not.toBe(first);
});
