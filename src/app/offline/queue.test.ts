import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { setClock } from '@/app/dates/clock';
import { setAuthToken } from '@/app/http/apiClient';
import { formerValues, formerValuesHeader } from '@/app/http/formerValues';
import { describeRequestError } from '@/app/http/reply';
import { selectScope } from '@/app/http/schoolScope';
import { startTestServer } from '@/app/http/testServer';
import { setWorkMode } from '@/app/http/workMode';
import type { OfflineOperation } from '@/app/saving/offlineOperation';
import { changeOutbox, outboxOf } from '@/app/saving/outbox';
import { dropEdits, putEdits, waitingEntries } from '@/app/saving/placeEdits';
import { describeLeft } from '@/app/saving/sendBeforeLeaving';
import { replayOfflineQueue, sendAtOnce, sendNow } from '@/app/saving/sender';
import { emptyOutbox } from '@/app/saving/testOutbox';
import { removeOfflineOperation, retryOfflineOperation } from '@/app/saving/waitingList';
import { scoresTarget } from '@/class-record/api';
import { appendOfflineOperation, buildOfflineOperation, listOfflineOperations } from './operations';
import { rosterOf } from './rosterOf';
import { submitOrQueue } from './submitOrQueue';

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
  const store = {
    get: (name: string) => use(() => JSON.parse(device.records.get(name) ?? 'null')),
    set: (name: string, value: unknown) =>
      use(() => {
        if (device.full) throw new Error('The disk is full.');
        device.records.set(name, JSON.stringify(value));
      }),
    remove: (name: string) => use(() => void device.records.delete(name)),
  };
  return { offlineStoreAvailable: true, workspaceStore: store, secureStore: store };
});

const daily = '/tavrel/attendance/daily';
/** Of another class record in each test: a place at which the server has failed rests for a while. */
let scores = '/tavrel/class-records/100/scores';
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
  scores = scores.replace(/\d+/, (load) => String(Number(load) + 1));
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
  await emptyOutbox(5);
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

  test('the device holds a write as long as it is on its way, under the key by which the server knows it', async () => {
    const stored = () => [...device.records.values()].join();
    let meanwhile = '';
    server.answer = async () => {
      await vi.waitFor(() => expect(stored()).toContain(daily));
      meanwhile = stored();
      return { data: {} };
    };
    expect(await submitOrQueue(request)).toMatchObject({ queued: false });
    expect(meanwhile).toContain(server.header('Idempotency-Key')[0]);
    await vi.waitFor(() => expect(stored()).not.toContain(daily));
  });

  test('a hidden page keeps what a failing server has not taken', async () => {
    vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: true }));
    server.answer = () => ({ status: 500 });
    expect(await submitOrQueue(request)).toMatchObject({ queued: true });
    expect(await waiting()).toHaveLength(1);
  });

  test('a full queue refuses the new write and gives up none of the old', async () => {
    await changeOutbox({ put: Array.from({ length: 1000 }, () => buildOfflineOperation(request)) });
    const before = await waiting();
    const stored = device.records.size;
    server.answer = () => 'unreachable';
    const refusal = await submitOrQueue(request).catch(describeRequestError);
    expect(refusal).toContain('Offline storage is full. Reconnect before recording more');
    expect(await waiting()).toEqual(before);
    expect(device.records.size).toBe(stored);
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
    ['the server fails', { status: 500 }, 3, [['pending', 1]]],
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

  test('sends the older write first, though the clock was set back between them', async () => {
    const stops = [setClock(() => new Date('2026-01-12T08:00:00Z'))];
    await queue(daily);
    stops.push(setClock(() => new Date('2026-01-12T07:00:00Z')));
    await queue(scores);
    expect((await waiting()).map(({ endpoint }) => endpoint)).toEqual([daily, scores]);
    await replayOfflineQueue(5);
    expect(server.urls()).toEqual([daily, scores]);
    for (const stop of stops) stop();
  });

  test('delivers every write once from a device that is too full to note it', async () => {
    await queue(daily, scores);
    device.full = true;
    expect(await replayOfflineQueue(5)).toEqual({ processed: 2, pending: 0 });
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

  test('takes part in what others do during the run', async () => {
    const [, removed] = await queue(daily, scores, '/tavrel/class-records/7/weights');
    server.answer = async ({ url }) => {
      if (url !== daily) return;
      await removeOfflineOperation(5, removed?.id ?? '');
      await queue('/tavrel/class-records/8/scores');
    };
    expect(await replayOfflineQueue(5)).toEqual({ processed: 3, pending: 0 });
    expect(server.urls()).toEqual([
      daily,
      '/tavrel/class-records/7/weights',
      '/tavrel/class-records/8/scores',
    ]);
  });

  test('sends a write refused for its class period once more, and then no longer', async () => {
    const write = buildOfflineOperation({ ...request, endpoint: daily });
    await appendOfflineOperation({ ...write, status: 'failed', last_error: 'No Scheduled class.' });
    server.answer = () => ({ status: 422, data: { message: 'No scheduled class.' } });
    await replayOfflineQueue(5);
    await replayOfflineQueue(5);
    expect(server.requests).toHaveLength(1);

    await retryOfflineOperation(5, write.id);
    expect(await waiting()).toMatchObject([
      { status: 'pending', attempts: 0, last_error: '', schedule_reconciliation_attempted: true },
    ]);
  });

  const marksOf = (section_id: number) => ({
    ...{ endpoint: daily, body: { section_id }, description: 'Marks' },
    ...{ list: 'records', cell: ['student_id'] },
  });

  function putMarks(target: ReturnType<typeof marksOf>, learners: number[], status: string, half = false) {
    const marks = learners.map((student_id) => ({ student_id, status }));
    putEdits(5, target, marks, { half });
  }

  test.each([
    [
      'once more when a code says so',
      { message: 'Not on that day.', code: 'not_scheduled' },
      [undefined, '1'],
    ],
    ['once more for the words of the last release', { message: 'No scheduled class.' }, [undefined, '1']],
    [
      'no more for other reasons',
      { message: 'Class schedule id must be a number.', code: null },
      [undefined],
    ],
  ])('sends refused marks %s', async (_when, data, sent) => {
    server.answer = () => ({ status: 422, data });
    putMarks(marksOf(7), [1], 'absent');
    for (let run = 0; run < 3; run += 1) await replayOfflineQueue(5);
    expect(server.header('X-Offline-Reconcile')).toEqual(sent);
  });

  /** The server fails at each request that has such a mark in it. */
  function failAt(isBad: (mark: { student_id: number; status: string }) => boolean) {
    const arrived: string[] = [];
    server.answer = ({ data }) => {
      const marks: Parameters<typeof isBad>[0][] = JSON.parse(data ?? '').records;
      if (marks.some(isBad)) return { status: 500 };
      arrived.push(...marks.map(({ student_id, status }) => `${student_id} ${status}`));
      return undefined;
    };
    return arrived;
  }

  test('marks at which the server keeps failing hold up no other of their class', async () => {
    const target = marksOf(7);
    const mark = (...learners: number[]) => putMarks(target, learners, 'absent');
    const left = () =>
      waitingEntries<{ student_id: number }>(5, target)
        .map(({ student_id }) => student_id)
        .sort();
    mark(1, 2, 3, 4, 5);
    // A lost connection is no reason to send them in parts.
    server.answer = () => 'unreachable';
    for (let run = 0; run < 3; run++) await sendNow(5);
    expect(new Set(server.header('Idempotency-Key')).size).toBe(1);

    let arrived = failAt(({ student_id }) => student_id <= 3);
    await sendNow(5);
    expect([arrived, left()]).toEqual([
      ['4 absent', '5 absent'],
      [1, 2, 3],
    ]);
    mark(6);
    await sendNow(5);
    expect([arrived.at(-1), left()]).toEqual(['6 absent', [1, 2, 3]]);

    arrived = failAt(() => false);
    await sendNow(5);
    expect([arrived.sort(), left(), await waiting()]).toEqual([['1 absent', '2 absent', '3 absent'], [], []]);
  });

  test('a mark at which the server keeps failing ends with the newer one of its learner, and not before', async () => {
    const target = marksOf(9);
    const mark = (status: string, half = false) => putMarks(target, [1], status, half);
    const arrived = failAt(({ status }) => status === 'late');
    mark('late');
    await sendNow(5);
    await sendNow(5);
    // A correction that was begun and given up.
    mark('absent', true);
    dropEdits(5, target);
    expect(waitingEntries(5, target)).toMatchObject([{ status: 'late' }]);

    mark('present');
    await sendNow(5);
    expect([arrived, waitingEntries(5, target)]).toEqual([['1 present'], []]);
  });

  test('a half-filled rubric is completed in its class record', () => {
    putEdits(5, scoresTarget(7, 2), [{ student_id: 1 }], { half: true });
    expect(outboxOf(5).map(rosterOf)).toEqual(['/class-record?load=7&period=2']);
  });

  test('what is half done is not said to leave with the next sign-in alone', async () => {
    putMarks(marksOf(10), [1], 'late', true);
    expect(await describeLeft(5)).toBe(
      '1 mark waits on this device for you. Sign in again to complete and send what waits.',
    );
  });

  test('a server that fails at everything is not asked for each mark at once', async () => {
    const target = marksOf(8);
    putMarks(target, [...Array(40).keys()], 'absent');
    failAt(() => true);
    for (let run = 0; run < 3; run++) await sendNow(5);
    // What comes by itself after a run.
    await new Promise((resolve) => setTimeout(resolve, 200));
    expect(server.requests.length).toBeLessThan(10);
    expect(waitingEntries(5, target)).toHaveLength(40);

    // Whoever leaves once it is well again has no time for a request for each mark.
    const before = server.requests.length;
    const arrived = failAt(() => false);
    sendAtOnce(5);
    await vi.waitFor(() => expect(waitingEntries(5, target)).toEqual([]));
    expect(arrived).toHaveLength(40);
    expect(server.requests.length - before).toBeLessThan(12);
  });

  test('a mark that was corrected while it was on its way does not come back when its request is lost', async () => {
    const target = marksOf(10);
    putMarks(target, [1, 2], 'absent');
    let lose = () => {};
    server.answer = () =>
      new Promise((resolve) => {
        lose = () => resolve('unreachable');
      });
    const run = replayOfflineQueue(5);
    await vi.waitFor(() => expect(server.requests).toHaveLength(1));

    const arrived = failAt(() => false);
    putMarks(target, [1], 'present');
    sendAtOnce(5);
    await vi.waitFor(() => expect(arrived).toEqual(['1 present']));
    lose();
    await run;
    expect(waitingEntries(5, target)).toMatchObject([{ student_id: 2, status: 'absent' }]);
    await sendNow(5);
    expect(arrived).toEqual(['1 present', '2 absent']);
  });

  test('a change that a colleague was faster with waits for the user, whose retry then stands', async () => {
    const item = '/tavrel/class-records/7/items/9';
    const headers = formerValues({ title: 'Quiz 1', description: 'Matter' });
    await appendOfflineOperation(buildOfflineOperation({ ...request, endpoint: item, headers }));
    const conflicts = { title: { stored: 'First quiz', sent: 'Quiz one' } };
    server.answer = () => ({ status: 409, data: { message: 'Changed.', conflicts } });
    await replayOfflineQueue(5);
    await replayOfflineQueue(5);
    expect(server.requests).toHaveLength(1);
    const [refused] = await waiting();
    expect(refused?.last_error).toContain('Someone else saved “First quiz” as the title.');

    await retryOfflineOperation(5, refused?.id ?? '');
    await replayOfflineQueue(5);
    const seen = formerValues({ title: 'First quiz', description: 'Matter' });
    expect(server.header(formerValuesHeader)).toEqual([...Object.values(headers), ...Object.values(seen)]);
  });
});
