import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as config from '@/app/config/config';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { changeOutbox, outboxOf } from '@/app/saving/outbox';
import { replayOfflineQueue } from '@/app/saving/sender';
import {
  buildInventoryOperation,
  enqueueInventoryOperation,
  listInventoryQueue,
  postOrQueueInventory,
} from './inventoryQueue';

const device = vi.hoisted(() => ({ records: new Map<string, string>() }));

vi.mock('@/app/config/config', async (original) => ({
  ...(await original<typeof import('@/app/config/config')>()),
  isNativeShell: true,
}));
vi.mock('./workspaceStore', () => {
  const store = {
    get: async (name: string) => JSON.parse(device.records.get(name) ?? 'null'),
    set: async (name: string, value: unknown) => void device.records.set(name, JSON.stringify(value)),
    remove: async (name: string) => void device.records.delete(name),
  };
  return { offlineStoreAvailable: true, workspaceStore: store, secureStore: store };
});

const release = { actorId: 5, endpoint: '/borrowing/releases/12', description: 'Release' };
const stored = new Map<string, string>();
const navigator = { onLine: true, userAgent: 'Test phone' };
let server: ReturnType<typeof startTestServer>;
let events: [string, unknown][];

beforeEach(async () => {
  events = [];
  const window = Object.assign(new EventTarget(), {
    location: { hash: '#/login' },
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
afterEach(async () => {
  await changeOutbox({ removed: [...outboxOf(5), ...outboxOf(6)].map(({ id }) => id) });
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const endpoints = () => listInventoryQueue(5).map(({ endpoint }) => endpoint);

// The first to run, since a page looks for them once.
test('what earlier releases kept beside the outbox is taken over, and sent once', async () => {
  const former = { ...release, actor_id: 5, id: 'former-1', status: 'pending', attempts: 0, payload: {} };
  stored.set(
    'nimbra.inventory.offline-queue.v1',
    JSON.stringify([{ ...former, created_at: '2026-10-05T01:00:00Z' }]),
  );
  await replayOfflineQueue(5);
  await replayOfflineQueue(5);
  expect(server.header('Idempotency-Key')).toEqual(['former-1']);
  expect(stored.size).toBe(1);
  expect(stored.has('nimbra.inventory.offline-queue.v1')).toBe(false);
});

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

test('the app keeps a release that the connection failed; a browser reports the failure', async () => {
  server.answer = () => ({ status: 504 });
  expect(await postOrQueueInventory(release)).toMatchObject({ queued: true });
  expect(listInventoryQueue(5).map(({ id }) => id)).toEqual(server.header('Idempotency-Key'));
  expect(events).toEqual([
    ['queue-changed', { pending: 1 }],
    ['sync-needed', { pending: 1 }],
  ]);

  vi.spyOn(config, 'isNativeShell', 'get').mockReturnValue(false);
  await expect(postOrQueueInventory({ ...release, endpoint: '/borrowing/releases/13' })).rejects.toThrow(
    '504',
  );
  expect(endpoints()).toEqual([release.endpoint]);
});

test('a request with an unsent write takes no second one, alone or among others', async () => {
  navigator.onLine = false;
  const bulk = { ...release, endpoint: '/borrowing/releases/bulk', payload: { ids: [12, 13] } };
  await postOrQueueInventory(bulk);
  for (const second of [release, { ...bulk, payload: { ids: [14, 13] } }]) {
    await expect(postOrQueueInventory(second)).rejects.toThrow(/already has an action that waits/);
  }
  await postOrQueueInventory({ ...release, endpoint: '/borrowing/releases/15' });
  expect(endpoints()).toEqual([bulk.endpoint, '/borrowing/releases/15']);
});

test('what the school left out of a list that had waited stands on, until something is done with it', async () => {
  navigator.onLine = false;
  const bulk = { ...release, endpoint: '/borrowing/releases/bulk', payload: { ids: [12, 13, 14] } };
  await postOrQueueInventory(bulk);
  navigator.onLine = true;
  server.answer = () => ({ data: { data: { processed_count: 1, failed_count: 2, processed_ids: [13] } } });
  await replayOfflineQueue(5);
  const left = () => listInventoryQueue(5).map(({ status, payload }) => ({ status, payload }));
  expect(left()).toEqual([{ status: 'failed', payload: { ids: [12, 14] } }]);
  await replayOfflineQueue(5);
  expect(server.requests).toHaveLength(1);
  await postOrQueueInventory(release);
  expect(left()).toEqual([{ status: 'failed', payload: { ids: [14] } }]);
  await postOrQueueInventory({ ...bulk, payload: { ids: [14] } });
  expect(left()).toEqual([]);
});

test('a full queue refuses the new release and keeps the old ones', async () => {
  const first = await enqueueInventoryOperation(buildInventoryOperation(release));
  for (let more = 1; more < 200; more += 1) await enqueueInventoryOperation(buildInventoryOperation(release));
  await expect(enqueueInventoryOperation(buildInventoryOperation(release))).rejects.toThrow(
    'Offline storage is full. Reconnect before recording more inventory actions.',
  );
  expect(listInventoryQueue(5)).toHaveLength(200);
  expect(listInventoryQueue(5)[0]).toEqual(first);
});

test('what waits leaves in order; one that fails holds up the next, one that is refused does not', async () => {
  let moment = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => moment);
  navigator.onLine = false;
  const pressed = ['/borrowing/releases/1', '/borrowing/releases/2', '/borrowing/returns/bulk'];
  for (const endpoint of pressed) await postOrQueueInventory({ ...release, endpoint });
  await postOrQueueInventory({ ...release, actorId: 6 });
  navigator.onLine = true;
  const sent = () => server.requests.map(({ url }) => url);

  server.answer = () => ({ status: 500 });
  await replayOfflineQueue(5);
  expect(sent()).toEqual(pressed.slice(0, 1));
  expect(endpoints()).toEqual(pressed);

  moment += 60_000;
  server.answer = ({ url }) => ({ status: url?.endsWith('/2') ? 422 : 200, data: { message: 'Not yours.' } });
  await replayOfflineQueue(5);
  await replayOfflineQueue(5);
  expect(sent()).toEqual([pressed[0], ...pressed]);
  expect(new Set(server.header('Idempotency-Key')).size).toBe(3);
  expect(listInventoryQueue(5)).toMatchObject([
    { endpoint: pressed[1], status: 'failed', last_error: 'Not yours.' },
  ]);
  expect(listInventoryQueue(6)).toHaveLength(1);
  expect(events.filter(([name]) => name === 'data-synced')).toEqual([
    ['data-synced', { processed: 1 }],
    ['data-synced', { processed: 1 }],
  ]);
});
