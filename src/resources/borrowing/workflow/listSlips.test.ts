/*
 * Checks how slips are gathered from several lists: ids are merged without repeats, the requests
 * are then loaded a limited number at a time, and one bad answer fails the whole load.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { listDesk } from '../api';
import { loadSlipsForSources } from './listSlips';

const releases = [
  (page: object) => listDesk('releases', page),
  (page: object) => listDesk('releaseHistory', page),
];

test('a request in two lists gives one slip, and twelve are asked for at a time', async () => {
  let open = 0;
  let most = 0;
  startTestServer(async ({ url = '' }) => {
    if (url.startsWith('/borrowing/requests/')) {
      open += 1;
      most = Math.max(most, open);
      // Holds each answer back for a turn of the event loop, so that requests sent together
      // overlap and are counted as open together.
      await new Promise((resolve) => setTimeout(resolve));
      open -= 1;
      return { data: { data: { request: { id: Number(url.split('/').at(-1)) } } } };
    }
    // The lists hold 1 to 16 and 10 to 25. Seven ids are in both, so 32 entries make 25 slips.
    const first = url.endsWith('history') ? 10 : 1;
    const items = Array.from({ length: 16 }, (_, place) => ({ id: first + place }));
    return { data: { data: { items, pagination: { last_page: 1 } } } };
  });
  const slips = await loadSlipsForSources(releases, { name: 'Mabini High' });
  expect(most).toBe(12);
  expect(slips.map(({ subtitle }) => subtitle?.split(' · ')[0])).toEqual(
    Array.from({ length: 25 }, (_, place) => `Request #${place + 1}`),
  );
});

test('a request without an answer gives no empty slip', async () => {
  startTestServer(({ url }) =>
    url === '/borrowing/requests/3' ? { data: { data: {} } } : { data: { data: { items: [{ id: 3 }] } } },
  );
  await expect(loadSlipsForSources(releases, {})).rejects.toThrow('Request #3 could not be loaded');
});
