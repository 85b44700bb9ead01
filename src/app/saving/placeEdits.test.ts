import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Entry, Target } from './edits';
import type { Typing } from './placeEdits';

/** A phone's store, which outlives its pages. */
const kept = vi.hoisted(() => new Map<string, unknown>());
const phone = vi.hoisted(() => ({ isFull: false, isSilent: false, hasStore: true, unreadable: '' }));

vi.mock('@/app/config/config', async (original) => ({
  ...(await original<typeof import('@/app/config/config')>()),
  isNativeShell: true,
}));
vi.mock('@/app/offline/workspaceStore', () => {
  const store = {
    get: async (name: string) => {
      if (name === phone.unreadable) throw new Error('It can’t be decrypted.');
      return kept.get(name) ?? null;
    },
    set: async (name: string, value: unknown) => {
      if (phone.isFull) throw new Error('The device is full.');
      if (phone.isSilent) await new Promise(() => {});
      kept.set(name, value);
    },
    remove: async (name: string) => void kept.delete(name),
  };
  return {
    get offlineStoreAvailable() {
      return phone.hasStore;
    },
    workspaceStore: store,
    secureStore: store,
  };
});

beforeEach(() => {
  vi.stubGlobal('window', Object.assign(new EventTarget(), { location: { hash: '' } }));
  vi.stubGlobal('navigator', { onLine: true });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  kept.clear();
  phone.isFull = false;
  phone.isSilent = false;
  phone.hasStore = true;
  phone.unreadable = '';
});

const teacher = 5;
const target: Target = {
  endpoint: '/tavrel/class-records/7/scores',
  body: { period: 2 },
  list: 'scores',
  cell: ['student_id'],
  description: 'Scores',
};

async function openPage(time: string) {
  vi.resetModules();
  const { setClock } = await import('@/app/dates/clock');
  setClock(() => new Date(`2026-10-06T${time}:00Z`));
  const { setAuthToken } = await import('@/app/http/apiClient');
  setAuthToken('token-5');
  const { startTestServer } = await import('@/app/http/testServer');
  const server = startTestServer();
  const { readOutbox } = await import('./outbox');
  await readOutbox();
  const { completeEdits, putEdits, standingAt, takeBackEdits, waitingEntries } = await import('./placeEdits');
  const { placeOf } = await import('./edits');
  const { watchOutbox } = await import('./outbox');
  /** What the open page says, which looks only when it is told to. */
  const page = { says: '' };
  watchOutbox(() => {
    page.says = standingAt(teacher, placeOf(target)).state;
  });
  const { replayOfflineQueue } = await import('./sender');
  const type = (student_id: number, score: number, typing?: Typing) =>
    putEdits(teacher, target, [{ student_id, score } as Entry], { typing });
  const takeBack = (typing: Typing) => takeBackEdits(teacher, target, typing);
  const waiting = () => waitingEntries(teacher, target);
  const typeAt = async (student_id: number, location: string) => {
    putEdits(teacher, target, [{ student_id } as Entry], { half: true });
    await completeEdits(teacher, target, async () => ({ location }));
  };
  const saveAt = (location: string) =>
    completeEdits(
      teacher,
      target,
      async (isAnew) => ({ location: isAnew ? location : 'known' }),
      (payload) => payload.location === 'vague',
    );
  return { type, takeBack, waiting, typeAt, saveAt, page, send: () => replayOfflineQueue(teacher), server };
}

test('a full device is told at once, and keeps everything as soon as it has space', async () => {
  vi.stubGlobal('navigator', { onLine: false });
  const { type, page } = await openPage('01:00');
  phone.isFull = true;
  type(1, 13);
  await vi.waitFor(() => expect(page.says).toBe('unkept'));
  type(2, 14);
  phone.isFull = false;
  const { keepAgain } = await import('./outbox');
  await keepAgain();
  expect(page.says).toBe('queued');
  const onPhone = JSON.stringify([...kept.values()]);
  for (const score of [13, 14]) expect(onPhone).toContain(`"score":${score}`);
});

test('what a store leaves unanswered stands in the page alone', async () => {
  vi.stubGlobal('navigator', { onLine: false });
  const { type, page } = await openPage('01:00');
  phone.isSilent = true;
  vi.useFakeTimers().setTimerTickMode('nextTimerAsync');
  type(1, 13);
  await vi.waitFor(() => expect(page.says).toBe('unkept'));
});

test('a browser that keeps nothing warns only of what has to wait', async () => {
  phone.hasStore = false;
  phone.isFull = true;
  const { type, page } = await openPage('01:00');
  const { unkeptCount } = await import('./unkept');
  type(1, 13);
  await vi.waitFor(() => expect(unkeptCount()).toBe(1));
  expect(page.says).toBe('waiting');
  vi.stubGlobal('navigator', { onLine: false });
  type(2, 14);
  await vi.waitFor(() => expect(unkeptCount()).toBe(2));
  expect(page.says).toBe('unkept');
});

test('what was typed under a fast clock is sent once it is right, and a correction replaces it', async () => {
  const fast = await openPage('01:50');
  fast.type(1, 13);
  fast.type(2, 14);
  await vi.waitFor(() => expect(JSON.stringify([...kept.values()])).toContain('"score":14'));

  const next = await openPage('01:00');
  next.type(1, 15);
  next.type(3, 16);
  await next.send();
  const { scores } = JSON.parse(next.server.requests[0]?.data ?? '{}');
  const typed = scores.map(({ student_id, score, recorded_at }: Record<string, string>) => [
    student_id,
    score,
    recorded_at?.slice(11, 16),
  ]);
  expect(typed.sort()).toEqual([
    [1, 15, '01:50'],
    [2, 14, '01:50'],
    [3, 16, '01:00'],
  ]);
});

test('what is taken back leaves no trace, or is corrected at its own time if it has left', async () => {
  const { type, takeBack, waiting, send } = await openPage('01:00');
  const slip = (): Typing => ({ former: [{ student_id: 1, score: 15 } as Entry] });
  type(1, 15);
  const before = waiting();
  const unsent = slip();
  type(1, 1, unsent);
  type(1, 12, unsent);
  takeBack(unsent);
  expect(waiting()).toEqual(before);

  const halfSent = slip();
  type(1, 1, halfSent);
  await send();
  const { setClock } = await import('@/app/dates/clock');
  setClock(() => new Date('2026-10-06T01:05:00Z'));
  type(1, 12, halfSent);
  takeBack(halfSent);
  // What another device has recorded in between is newer.
  expect(waiting()).toMatchObject([{ score: 15, recorded_at: expect.stringContaining('T01:00') }]);
});

test('an edit that the last release has kept is sent with its correction, whatever else is damaged', async () => {
  const { placeOf } = await import('./edits');
  const entry = { student_id: 1, score: 13, recorded_at: '2026-10-05T01:00:00.000Z' };
  const at = { place: placeOf(target), target, scope: { school_id: 1 }, created_at: entry.recorded_at };
  kept.set('outbox', 50).set('outbox:1', { id: 'former', actor_id: teacher, ...at, entry, with: { day: 3 } });
  phone.unreadable = 'school-records-offline-v1';
  const { type, send, server } = await openPage('01:00');
  type(2, 14);
  await send();
  expect(server.requests).toHaveLength(1);
  const { scores, ...rest } = JSON.parse(server.requests[0]?.data ?? '{}');
  expect(scores).toMatchObject([entry, { student_id: 2, score: 14 }]);
  expect(rest).toMatchObject({ period: 2, day: 3 });
});

test('an edit that the server refused beside others stands on, with the reason', async () => {
  const { type, send, page, server } = await openPage('01:00');
  type(1, 13);
  type(2, 14);
  server.answer = () => ({
    data: {
      message: 'Saved.',
      refused: { entries: [{ student_id: 2 }], message: 'Another teacher has it.' },
    },
  });
  await send();
  expect(JSON.parse(server.requests[0]?.data ?? '{}')).toMatchObject({ keeps_refused: true });
  expect(page.says).toBe('refused');
  const { outboxOf } = await import('./outbox');
  expect(outboxOf(teacher)).toMatchObject([
    { payload: { scores: [{ student_id: 2, score: 14 }] }, last_error: 'Another teacher has it.' },
  ]);
});

test('a position counts for its own edits, and for those that were refused with another one', async () => {
  const { typeAt, send, page, server } = await openPage('01:00');
  const sent = () =>
    server.requests.map(({ data = '{}' }) => {
      const { location, scores } = JSON.parse(data);
      return [location, scores.map((entry: { student_id: number }) => entry.student_id).sort()];
    });
  const tooFar = { status: 422, data: { message: 'Too far.', code: 'not_at_school' } };
  server.answer = ({ data }) => (data?.includes('far') ? tooFar : {});
  await typeAt(1, 'gate');
  await typeAt(2, 'far');
  await typeAt(3, 'far');
  await send();
  expect(sent()).toEqual([
    ['gate', [1]],
    ['far', [2, 3]],
  ]);
  expect(page.says).toBe('refused');

  await typeAt(4, 'room');
  await send();
  expect(sent().slice(2)).toEqual([['room', [2, 3, 4]]]);
  expect(page.says).toBe('saved');

  // What was refused for another reason still was made where it was.
  server.answer = () => ({ status: 422, data: { message: 'Check in first.', code: null } });
  await typeAt(5, 'room');
  await send();
  server.answer = () => ({});
  await typeAt(6, 'home');
  await send();
  expect(sent().slice(4)).toEqual([
    ['home', [6]],
    ['room', [5]],
  ]);
});

test('what is saved by hand gets another position if its own proves nothing, tried before or not', async () => {
  const { typeAt, saveAt, send, server } = await openPage('01:00');
  server.answer = () => 'unreachable';
  await typeAt(1, 'vague');
  await send();
  await typeAt(2, 'vague');
  await typeAt(3, 'room');
  const [tried] = server.requests;
  await saveAt('yard');
  server.answer = () => ({});
  await send();
  const sent = server.requests.slice(1).map(({ data = '{}', headers }) => {
    const { location, scores } = JSON.parse(data);
    expect(headers.get('Idempotency-Key')).not.toBe(tried?.headers.get('Idempotency-Key'));
    return [location, scores.map((entry: { student_id: number }) => entry.student_id).sort()];
  });
  expect(sent.sort()).toEqual([
    ['room', [3]],
    ['yard', [1, 2]],
  ]);
});
