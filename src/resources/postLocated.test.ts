import { expect, test } from 'vitest';
import { describeRequestError } from '@/app/http/reply';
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

test.each([
  ['the same remarks', 'loose stand', { id: 8 }],
  ['other remarks', 'new stand', 'Your first try was saved.'],
])('sent again by its form with %s after a lost reply', async (_, remarks, outcome) => {
  const server = startTestServer(() => 'unreachable');
  const send = (latitude: number, text: string) =>
    postLocated(
      '/inventory/transactions',
      { ...{ remarks: text }, location: at(latitude) },
      { about: remarks },
    );
  await expect(send(14.1, 'loose stand')).rejects.toThrow();
  server.answer = () => ({ status: 409, data: { message: 'Your first try was saved.', data: { id: 8 } } });
  expect(await send(14.2, remarks).catch(describeRequestError)).toEqual(outcome);
});
