import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as config from '@/app/config/config';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { fnv1aBase36, readInventoryCache, writeInventoryCache } from './inventoryCache';
import {
  buildInventoryOperation,
  enqueueInventoryOperation,
  listInventoryQueue,
  postOrQueueInventory,
} from './inventoryQueue';
import { sendInventoryQueue } from './inventorySender';

vi.mock('@/app/config/config', async (original) => ({
  ...(await original<typeof import('@/app/config/config')>()),
  isNativeShell: true,
}));

const release = { actorId: 5, endpoint: '/borrowing/releases/12', description: 'Release' };
const stored = new Map<string, string>();
const navigator = { onLine: true, userAgent: 'Test phone' };
let server: ReturnType<typeof startTestServer>;
let events: [string, unknown][];

beforeEach(() => {
  stored.clear();
  events = [];
  const window = Object.assign(new EventTarget(), {
    localStorage: {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: (key: string, value: string) => void stored.set(key, value),
      removeItem: (key: string) => void stored.delete(key),
    },
  });
  for (const name of ['queue-changed', 'sync-needed', 'data-synced']) {
    window.addEventListener(`nimbra:inventory-${name}`, (event) =>
      events.push([name, (event as CustomEvent).detail]),
    );
  }
  navigator.onLine = true;
  vi.stubGlobal('window', window);
  vi.stubGlobal('navigator', navigator);
  vi.spyOn(config, 'isNativeShell', 'get').mockReturnValue(true);
  setAuthToken('token-5');
  server = startTestServer();
});
afterEach(() => vi.unstubAllGlobals());

test.each([
  ['/borrowing/releases/bulk', true],
  ['/borrowing/releases/12/discard', true],
  ['/borrowing/returns/12/reject', true],
  ['/borrowing/releases/12/reject', false],
  ['/borrowing/returns/12/discard', false],
  ['/borrowing/requests/bulk', false],
  ['/borrowing/returns/12?force=1', false],
])('%s may be queued: %s', async (endpoint, allowed) => {
  const outcome = await postOrQueueInventory({ ...release, endpoint }).catch((error) => error.message);
  if (allowed) expect(outcome).toMatchObject({ queued: false });
  else expect(outcome).toBe('This action cannot be stored for offline synchronization.');
  expect(server.requests).toHaveLength(allowed ? 1 : 0);
});

test('the shell keeps a release that the connection failed; a browser reports the failure', async () => {
  server.answer = () => ({ status: 504 });
  expect(await postOrQueueInventory(release)).toMatchObject({ queued: true });
  expect(listInventoryQueue().map(({ id }) => id)).toEqual(server.header('Idempotency-Key'));
  expect(events).toEqual([
    ['queue-changed', { pending: 1 }],
    ['sync-needed', { pending: 1 }],
  ]);

  vi.spyOn(config, 'isNativeShell', 'get').mockReturnValue(false);
  await expect(postOrQueueInventory(release)).rejects.toThrow('504');
  expect(listInventoryQueue()).toHaveLength(1);
});

test('a full queue refuses the new release and keeps the old ones', () => {
  const first = enqueueInventoryOperation(buildInventoryOperation(release));
  for (let more = 1; more < 200; more += 1) enqueueInventoryOperation(buildInventoryOperation(release));
  expect(() => enqueueInventoryOperation(buildInventoryOperation(release))).toThrow(
    'Offline storage is full. Reconnect before recording more inventory actions.',
  );
  expect(listInventoryQueue()).toHaveLength(200);
  expect(listInventoryQueue()[0]).toEqual(first);
});

test('sends what waits, leaves what was refused, and tells the open lists', async () => {
  navigator.onLine = false;
  for (const endpoint of ['/borrowing/releases/1', '/borrowing/releases/2', '/borrowing/returns/bulk']) {
    await postOrQueueInventory({ ...release, endpoint });
  }
  await postOrQueueInventory({ ...release, actorId: 6 });
  navigator.onLine = true;
  server.answer = ({ url }) => ({ status: url?.endsWith('/2') ? 422 : 200, data: { message: 'Not yours.' } });

  await Promise.all([sendInventoryQueue(5), sendInventoryQueue(5)]);
  expect(server.requests.map(({ url, timeout }) => [url, timeout])).toEqual([
    ['/borrowing/releases/1', 45_000],
    ['/borrowing/releases/2', 45_000],
    ['/borrowing/returns/bulk', 120_000],
  ]);
  expect(listInventoryQueue()).toMatchObject([
    { actor_id: 5, status: 'failed', attempts: 1, last_error: 'Not yours.' },
    { actor_id: 6, status: 'pending' },
  ]);
  expect(events.at(-1)).toEqual(['data-synced', { processed: 2 }]);
});

test('a cached list answers only the identity that it was kept under', () => {
  expect([fnv1aBase36(''), fnv1aBase36('abc')]).toEqual(['ztntfp', '7aigaz']);
  expect(writeInventoryCache('releases', 5, 'page 1', [1])).toBe(true);
  expect(readInventoryCache('releases', 5, 'page 1')).toMatchObject({ data: [1] });
  const [key, text = ''] = [...stored][0] ?? [];
  stored.set(key ?? '', text.replace('page 1', 'page 2'));
  expect(readInventoryCache('releases', 5, 'page 1')).toBeNull();
});
