import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { setClock } from '@/app/dates/clock';
import { listen } from '@/app/events';
import { setAuthToken } from '@/app/http/apiClient';
import { describeRequestError } from '@/app/http/reply';
import { selectScope } from '@/app/http/schoolScope';
import { startTestServer } from '@/app/http/testServer';
import { setWorkMode } from '@/app/http/workMode';
import {
  appendOfflineOperation,
  buildOfflineOperation,
  listOfflineOperations,
  removeOfflineOperation,
  retryOfflineOperation,
  updateOfflineOperation,
} from './operations';
import { replayOfflineQueue } from './replay';
import { submitOrQueue } from './submitOrQueue';
import type { OfflineOperation } from './types';
import { changeOfflineWorkspace } from './workspace';

const device = vi.hoisted(() => ({ records: new Map<string, string>(), broken: false, full: false }));

vi.mock('@/app/config/config', async (original) => ({
  ...(await original<typeof import('@/app/config/config')>()),
  isNativeShell: true,
}));
vi.mock('./workspaceStore', () => {
  const use = async <T>(action: () => T) => {
    if (device.broken) throw new Error('The store is broken.');
    return action();
  };
  return {
    offlineStoreAvailable: true,
    workspaceStore: {
      get: (name: string) => use(() => JSON.parse(device.records.get(name) ?? 'null')),
      set: (name: string, value: unknown) =>
        use(() => {
          if (device.full) throw new Error('The disk is full.');
          device.records.set(name, JSON.stringify(value));
        }),
      remove: (name: string) => use(() => void device.records.delete(name)),
    },
  };
});

const daily = '/tavrel/attendance/daily';
const scores = '/tavrel/class-records/7/scores';
const request = {
  actorId: 5,
  method: 'put',
  endpoint: daily,
  payload: { term: 1 },
  description: 'Attendance',
};
const navigator = { onLine: true, userAgent: 'Test phone' };

let server: ReturnType<typeof startTestServer>;
let announced: string[];

beforeEach(async () => {
  device.records.clear();
  device.broken = false;
  device.full = false;
  navigator.onLine = true;
  announced = [];
  const window = Object.assign(new EventTarget(), { location: { hash: '#/login' } });
  window.addEventListener('nimbra:tavrel-data-synced', ({ type }) => announced.push(type));
  vi.stubGlobal('window', window);
  vi.stubGlobal('navigator', navigator);
  setAuthToken('token-5');
  selectScope({ school_id: 1, school_year_id: 2025 });
  setWorkMode('adviser');
  server = startTestServer();
  await changeOfflineWorkspace(() => {});
});
afterEach(() => vi.unstubAllGlobals());

async function queue(...endpoints: string[]): Promise<OfflineOperation[]> {
  return Promise.all(
    endpoints.map((endpoint) => appendOfflineOperation(buildOfflineOperation({ ...request, endpoint }))),
  );
}

const waiting = () => listOfflineOperations(5);

describe('submitOrQueue', () => {
  test.each([
    ['patch', daily],
    ['put', '/tavrel/attendance'],
    ['put', '/tavrel/loads/7'],
  ])('refuses %s %s before anything is sent', async (method, endpoint) => {
    await expect(submitOrQueue({ ...request, method, endpoint })).rejects.toThrow(
      'This action is not approved for offline synchronization.',
    );
    expect(server.requests).toHaveLength(0);
  });

  test.each([
    ['unreachable' as const, true],
    [{ status: 503 }, true],
    [{ status: 401 }, true],
    [{ status: 500 }, false],
    [{ status: 422 }, false],
  ])('answered with %j, the write is kept: %s', async (answer, kept) => {
    server.answer = () => answer;
    const outcome = await submitOrQueue(request).catch(() => null);
    expect(outcome?.queued ?? false).toBe(kept);
    // The replay must be recognised as the write that may already have arrived.
    expect((await waiting()).map(({ id }) => id)).toEqual(kept ? server.header('Idempotency-Key') : []);
  });

  test('offline it keeps the write at once, and a failing store is no success', async () => {
    navigator.onLine = false;
    expect(await submitOrQueue(request)).toMatchObject({ queued: true });
    device.broken = true;
    await expect(submitOrQueue(request)).rejects.toThrow('This device could not keep the change.');
    device.broken = false;
    expect(await waiting()).toHaveLength(1);
    expect(server.requests).toHaveLength(0);
  });

  test('a page that is hidden before the answer leaves the write on the device, and takes it back after', async () => {
    const page = Object.assign(new EventTarget(), { hidden: false });
    vi.stubGlobal('document', page);
    let whileHidden: string[] = [];
    server.answer = async () => {
      page.hidden = true;
      page.dispatchEvent(new Event('visibilitychange'));
      whileHidden = (await waiting()).map(({ id }) => id);
      return { data: {} };
    };
    expect(await submitOrQueue(request)).toMatchObject({ queued: false });
    expect(whileHidden).toEqual(server.header('Idempotency-Key'));
    expect(await waiting()).toEqual([]);
  });

  test('a hidden page that gets no answer never takes the write off the device', async () => {
    vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: true }));
    const stored: number[] = [];
    const stop = listen('nimbra:tavrel-offline-changed', () => {
      const [document = '{}'] = device.records.values();
      stored.push(JSON.parse(document).operations.length);
    });
    server.answer = async () => {
      await vi.waitFor(() => expect(stored).toEqual([1]));
      return 'unreachable' as const;
    };
    expect(await submitOrQueue(request)).toMatchObject({ queued: true });
    stop();
    expect(new Set(stored)).toEqual(new Set([1]));
  });

  test('a hidden page keeps what a failing server has not taken', async () => {
    vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: true }));
    server.answer = () => ({ status: 500 });
    expect(await submitOrQueue(request)).toMatchObject({ queued: true });
    expect(await waiting()).toHaveLength(1);
  });

  test('a write without an answer that the device could not keep is known again, and no other is taken for it', async () => {
    server.answer = () => 'unreachable';
    device.broken = true;
    const other = { ...request, payload: { term: 2 } };
    for (const write of [request, request, other, request]) {
      await expect(submitOrQueue(write)).rejects.toThrow('This device could not keep the change.');
    }
    const [first, again, changed, back] = server.header('Idempotency-Key');
    expect(again).toBe(first);
    expect(new Set([first, changed, back]).size).toBe(3);
  });

  test('a full queue refuses the new write and gives up none of the old', async () => {
    await changeOfflineWorkspace(({ operations }) => {
      for (let number = 0; number < 1000; number += 1) operations.push(buildOfflineOperation(request));
    });
    const before = await waiting();
    navigator.onLine = false;
    const refusal = await submitOrQueue(request).catch(describeRequestError);
    expect(refusal).toContain('Offline storage is full. Reconnect before recording more');
    expect(await waiting()).toEqual(before);
  });
});

describe('replayOfflineQueue', () => {
  test('sends each write once, in the school, year and work mode in which it was made', async () => {
    const restore = setClock(() => new Date('2026-01-12T23:30:00Z'));
    const [write] = await queue(daily);
    restore();
    const restoreAgain = setClock(() => new Date('2026-01-13T23:30:00Z'));
    selectScope({ school_id: 1, school_year_id: 2026 });
    setWorkMode('librarian');

    const [first, second] = await Promise.all([replayOfflineQueue(5), replayOfflineQueue(5)]);
    expect([first, second]).toEqual([
      { processed: 1, pending: 0 },
      { processed: 1, pending: 0 },
    ]);
    expect(server.requests).toHaveLength(1);
    expect(server.requests[0]).toMatchObject({
      method: 'put',
      params: { school_id: 1, school_year_id: 2025 },
    });
    expect(Object.fromEntries(server.requests[0]?.headers ?? [])).toMatchObject({
      'idempotency-key': write?.id,
      'x-nimbra-work-mode': 'adviser',
      'x-offline-recorded-at': '2026-01-12T23:30:00.000Z',
      'x-offline-reconcile': '1',
      'x-device-name': 'Test phone',
    });
    expect(announced).toHaveLength(1);
    restoreAgain();
  });

  test.each([
    [
      'the connection fails',
      'unreachable' as const,
      2,
      [
        ['pending', 1],
        ['pending', 0],
      ],
    ],
    [
      'the server fails',
      { status: 500 },
      2,
      [
        ['pending', 1],
        ['pending', 0],
      ],
    ],
    ['the server refuses it', { status: 422, data: { message: 'No class.' } }, 3, [['failed', 1]]],
    [
      'the sign-in has ended',
      { status: 401 },
      2,
      [
        ['pending', 0],
        ['pending', 0],
      ],
    ],
  ])('when %s for the second of three writes', async (_case, answer, tried, left) => {
    await queue(daily, scores, '/tavrel/class-records/7/weights');
    server.answer = ({ url }) => (url === scores ? answer : undefined);
    expect(await replayOfflineQueue(5)).toEqual({ processed: 3 - left.length, pending: left.length });
    expect(server.requests).toHaveLength(tried);
    expect((await waiting()).map(({ status, attempts }) => [status, attempts])).toEqual(left);
  });

  test('sends the older write first, and none from the future, though the clock was set back between them', async () => {
    const stops = [setClock(() => new Date('2026-01-12T08:00:00Z'))];
    await queue(daily);
    stops.push(setClock(() => new Date('2026-01-12T07:00:00Z')));
    await queue(scores);
    expect((await waiting()).map(({ endpoint }) => endpoint)).toEqual([daily, scores]);
    await replayOfflineQueue(5);
    expect(server.urls()).toEqual([daily, scores]);
    expect(server.header('X-Offline-Recorded-At')).toEqual(Array(2).fill('2026-01-12T07:00:00.000Z'));
    for (const stop of stops) stop();
  });

  test('delivers every write once from a device that is too full to note it', async () => {
    await queue(daily, scores);
    device.full = true;
    expect(await replayOfflineQueue(5)).toEqual({ processed: 2, pending: 2 });
    device.full = false;
    expect(await replayOfflineQueue(5)).toEqual({ processed: 0, pending: 0 });
    expect(server.requests.map(({ url }) => url)).toEqual([daily, scores]);
  });

  test('stops when another user signs in meanwhile', async () => {
    await queue(daily, scores);
    server.answer = () => {
      setAuthToken('token-6');
      return undefined;
    };
    expect(await replayOfflineQueue(5)).toEqual({ processed: 1, pending: 1 });
    expect(server.requests).toHaveLength(1);
  });

  test('sends nothing when the next user signs in before the first write is read', async () => {
    await queue(daily);
    const run = replayOfflineQueue(5);
    setAuthToken('token-6');
    expect(await run).toEqual({ processed: 0, pending: 1 });
    expect(server.requests).toHaveLength(0);
  });

  test('leaves what others do during the run as it is', async () => {
    const [, removed, changed] = await queue(daily, scores, scores);
    server.answer = async ({ url }) => {
      if (url !== daily) return;
      await removeOfflineOperation(5, removed?.id ?? '');
      await updateOfflineOperation(5, changed?.id ?? '', () => ({ payload: 'newer' }));
      await queue('/tavrel/class-records/8/scores');
    };
    expect(await replayOfflineQueue(5)).toEqual({ processed: 2, pending: 1 });
    expect(server.requests.map(({ url, data }) => [url, data])).toEqual([
      [daily, '{"term":1}'],
      [scores, '"newer"'],
    ]);
  });

  test('sends a write refused for its class period once more, and then no longer', async () => {
    const [write] = await queue(daily);
    await changeOfflineWorkspace(({ operations }) => {
      Object.assign(operations[0] ?? {}, { status: 'failed', last_error: 'No Scheduled class.' });
    });
    server.answer = () => ({ status: 422, data: { message: 'No scheduled class.' } });
    await replayOfflineQueue(5);
    await replayOfflineQueue(5);
    expect(server.requests).toHaveLength(1);

    await retryOfflineOperation(5, write?.id ?? '');
    expect(await waiting()).toMatchObject([
      { status: 'pending', attempts: 0, last_error: '', schedule_reconciliation_attempted: true },
    ]);
  });
});
