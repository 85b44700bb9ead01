/*
 * Drives a game's sync through its public methods, with a stubbed storage, faked timers and a test
 * server that answers as each test says. Most tests put a board into the storage, open it, submit
 * a move and then compare three things: the store's state, the entry left on the device and the
 * posts that went out. Replies held back in a list let a test choose the order in which answers
 * arrive. A second sync on the same storage plays another tab.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setClock } from '@/app/dates/clock';
import { setAuthToken } from '@/app/http/apiClient';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { forgetGameBoards } from '@/app/session/gameBoards';
import { gameCacheKey, keepOpenedBoard, readGameCache, writeGameCache } from './gameCache';
import { createGameSync, sendUnsentActions } from './gameSync';
import { someGame, stubStorage } from './testTable';

const move = { action: 'move', from: 40, to: 33 };
const owner = 'dama:1';
/**
 * The server's board after `move`: one version above the 3 of `someGame()`, with the other side to
 * play.
 */
const later = someGame({ version: 4 }, { pieces: [{ square: 33, side: 0 }], turn: 1 });
let storage: Record<string, string>;

beforeEach(() => {
  storage = stubStorage();
  vi.useFakeTimers();
});
// The token and the globals are shared by the tests, so a sign-in or an offline `navigator` would
// otherwise leak into the next one.
afterEach(() => {
  setAuthToken(null);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** The board is open, as the device kept it. */
function open(answer: Parameters<typeof startTestServer>[0]) {
  const server = startTestServer(answer);
  // The kept entry is read right here, so a test that wants a board must write it before it calls
  // `open`.
  const sync = createGameSync<ReturnType<typeof someGame>>('dama', 1, 7);
  const end = sync.start();
  const moves = () => server.requests.filter(({ method }) => method === 'post');
  return { server, sync, end, moves, state: sync.store.get };
}
/**
 * Advancing by nothing still lets waiting promises run, without bringing the next retry nearer.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);
const isMove = ({ method }: SentRequest) => method === 'post';

test('an accepted move is on the board at once, and then as the server has it', async () => {
  writeGameCache(owner, someGame());
  const { sync, state, moves } = open(() => ({ data: { data: later } }));
  expect(state().status).toBe('Loaded from this device · Syncing…');
  sync.submit(move);
  // Dropped, since one action is already pending: hence the single post below.
  sync.submit({ ...move, to: 35 });
  // Checked before anything is awaited: `submit` changes the store synchronously. The version
  // stays at 3 until the server's record replaces the shown board.
  expect(state()).toMatchObject({
    status: 'Saved on this device · Syncing…',
    game: { version: 3, state: { turn: 1, moves: [{ from: 40, to: 33 }] } },
  });
  await settled();
  expect(state()).toEqual({ status: 'Synced', error: '', isStuck: false, pending: null, game: later });
  expect(moves()).toHaveLength(1);
  expect(readGameCache(owner, 7)).toMatchObject({ pending: null, game: { version: 4 } });
});

// 401 belongs here too: the move waits for the next session of its account instead of being rolled
// back.
test.each([401, 408, 425, 429, 500, 503, 'unreachable'] as const)(
  'a move that met %s stays, and goes out as the same one',
  async (trouble) => {
    writeGameCache(owner, someGame());
    let isOver = false;
    const { sync, state, moves } = open(() => {
      if (isOver) return { data: { data: later } };
      return trouble === 'unreachable' ? trouble : { status: trouble };
    });
    sync.submit(move);
    await settled();
    expect(state()).toMatchObject({ status: 'Saved on this device · Will retry when connected', error: '' });
    expect(readGameCache(owner, 7)).toMatchObject({ pending: { data: move }, game: { state: { turn: 1 } } });
    isOver = true;
    // `true` skips the pause that the failure has begun.
    sync.proceed(true);
    await settled();
    expect(state()).toMatchObject({ status: 'Synced', pending: null });
    const [first, second] = moves();
    // The very same text is sent, with the same `request_id`, so a server that took the first post
    // can recognise the second as a repeat.
    expect(second?.data).toBe(first?.data);
    expect(second?.headers.get('Idempotency-Key')).toBe(JSON.parse(first?.data ?? '').request_id);
  },
);

test('a server in trouble is asked ever more rarely', async () => {
  writeGameCache(owner, someGame());
  const { sync, moves } = open(() => ({ status: 500 }));
  sync.submit(move);
  // 50 beats of 1200 ms make one minute. A post at every beat would give 51 with the first one;
  // the growing pause must leave 6 to 9.
  for (let beat = 0; beat < 50; beat += 1) {
    await vi.advanceTimersByTimeAsync(1200);
    sync.proceed();
  }
  expect(moves().length).toBeGreaterThan(5);
  expect(moves().length).toBeLessThan(10);
});

test('a move at which the server fails for good can be taken back', async () => {
  writeGameCache(owner, someGame());
  const { sync, state, moves } = open((request) =>
    isMove(request) ? { status: 500 } : { data: { data: someGame() } },
  );
  sync.submit(move);
  await settled();
  expect(state().isStuck).toBe(false);
  // One failure isn't enough to be stuck, so the beats go on until the retry pause says so.
  while (!state().isStuck) {
    await vi.advanceTimersByTimeAsync(1200);
    sync.proceed();
  }
  // Puts back the board from before the move and then reads the match anew, which this server does
  // answer.
  sync.takeBack();
  await settled();
  expect(state()).toMatchObject({
    status: 'Synced',
    isStuck: false,
    pending: null,
    game: { state: { turn: 0 } },
  });
  expect(readGameCache(owner, 7)?.pending).toBeNull();
  // The post fails again here; what counts is that the sync accepts and sends a new move after the
  // old one was given up.
  const sent = moves().length;
  sync.submit({ ...move, to: 35 });
  await settled();
  expect(moves()).toHaveLength(sent + 1);
});

test('a resignation that meets another action follows it', async () => {
  writeGameCache(owner, someGame());
  // `over` is declared further down, which works because this callback runs only once a request
  // has been sent.
  const { sync, state, moves } = open(() => ({ data: { data: moves().length > 1 ? over : later } }));
  const over = { ...later, version: 5, status: 'finished' as const };
  sync.submit(move);
  // Set aside while the move is pending, and submitted by `settle` once that is answered.
  sync.submit({ action: 'resign' });
  await settled();
  // The resignation was submitted while the move's `flush` still counted as sending, so its own
  // `flush` returned at once. This beat is what sends it.
  sync.proceed();
  await settled();
  // The resignation carries version 4, that of the board it was submitted on, not the 3 that was
  // shown when the player resigned.
  expect(moves().map(({ data }) => JSON.parse(data ?? ''))).toMatchObject([
    { action: 'move' },
    { action: 'resign', version: 4 },
  ]);
  expect(state()).toMatchObject({ pending: null, game: { status: 'finished' } });
});

test('a refused move leaves the board, with the server’s word for it', async () => {
  writeGameCache(owner, someGame());
  const { sync, state } = open((request) =>
    isMove(request) ? { status: 409, data: { message: 'It is not your turn.' } } : { data: { data: later } },
  );
  sync.submit(move);
  await settled();
  // The reload brings the newer board but leaves the error standing: `refresh` clears it only when
  // there was no board.
  expect(state()).toMatchObject({ error: 'It is not your turn.', pending: null, game: later });
  expect(state().status).toBe('Synced');
});

test('the reload after a refused move does not touch the next one', async () => {
  writeGameCache(owner, someGame());
  const replies: (() => void)[] = [];
  const { sync, state, moves } = open(async (request) => {
    // Only the first post is refused. The second meets a 503, so it stays pending while the old
    // reload is answered.
    if (isMove(request)) return { status: moves().length === 1 ? 409 : 503 };
    await new Promise<void>((resolve) => replies.push(resolve));
    return { data: { data: later } };
  });
  sync.submit(move);
  await settled();
  // Submitting drops the reload that is still under way, so its board, version 4, must not replace
  // the one that shows this move.
  sync.submit({ ...move, to: 35 });
  replies[0]?.();
  await settled();
  expect(state()).toMatchObject({ pending: { data: { to: 35 } }, game: { version: 3 } });
  expect(readGameCache(owner, 7)).toMatchObject({ pending: { data: { to: 35 } } });
});

test('a poll tells what is on the screen, and takes nothing older', async () => {
  // The second answer has no board, and the third is version 3, older than the 4 on the screen;
  // neither may change what is shown.
  const answers = [later, { id: 7, version: 4, unchanged: true }, someGame()];
  const { server, sync, state } = open(() => ({ data: { data: answers.shift() } }));
  expect(state().status).toBe('Checking connection…');
  // Without a board there is no version to tell, so the first request asks for the whole record.
  for (const known of [undefined, 4, 4]) {
    await sync.refresh();
    expect(server.requests.at(-1)?.params.known_version).toBe(known);
    expect(state()).toMatchObject({ status: 'Synced', game: later });
  }
});

test('without a connection, a match that the device hasn’t kept says so, and opens later', async () => {
  vi.stubGlobal('navigator', { onLine: false });
  const { sync, state } = open(() => ({ data: { data: later } }));
  await sync.refresh();
  // `refresh` gives up before asking the server, and reports an error only because there is no
  // board to show.
  expect(state()).toMatchObject({ game: null, error: expect.stringContaining('isn’t on this device yet') });
  vi.stubGlobal('navigator', { onLine: true });
  await sync.refresh();
  expect(state()).toMatchObject({ game: later, error: '' });
});

test('what another tab has not sent yet stays on the device', async () => {
  writeGameCache(owner, someGame());
  const { sync } = open(() => 'unreachable');
  sync.submit(move);
  const other = createGameSync('dama', 1, 7);
  other.setGame(later);
  // `setGame` reads the stored action again before it writes, so the new board goes in beside the
  // move.
  expect(readGameCache(owner, 7)).toMatchObject({ game: { version: 4 }, pending: { data: move } });
  // Opened again from a list.
  keepOpenedBoard(owner, someGame());
  // `keepOpenedBoard` writes nothing while an action waits, so version 4 isn't replaced by the 3
  // of `someGame()`.
  expect(readGameCache(owner, 7)).toMatchObject({ game: { version: 4 }, pending: { data: move } });
});

test('a late answer to a move that another tab has settled leaves its next move on the device', async () => {
  writeGameCache(owner, someGame());
  const replies: (() => void)[] = [];
  const { sync } = open(async () => {
    await new Promise<void>((resolve) => replies.push(resolve));
    return { data: { data: later } };
  });
  sync.submit(move);
  // Takes the same stored move into a second sync, so two posts with one `request_id` now wait in
  // `replies`.
  sendUnsentActions('dama', 1);
  await settled();
  replies[0]?.();
  await settled();
  const next = { ...move, from: 42, to: 35 };
  sync.submit(next);
  // This reply belongs to the first move. `settle` finds another `request_id` on the device and
  // leaves that entry alone.
  replies[1]?.();
  await settled();
  expect(readGameCache(owner, 7)).toMatchObject({ pending: { data: next } });
});

test('at sign-out the board leaves the device, and an unsent move goes out after the next sign-in', async () => {
  setAuthToken('first session');
  writeGameCache(owner, someGame());
  // A second game with nothing unsent, which must be gone altogether after the sign-out.
  writeGameCache(owner, someGame({ id: 8 }));
  const before = open(() => 'unreachable');
  before.sync.submit(move);
  await settled();
  setAuthToken(null);
  forgetGameBoards();
  expect(Object.keys(storage)).toEqual([gameCacheKey(owner, 7)]);
  expect(Object.values(storage).join()).not.toContain('COL');

  // Reads fail, so the board at the end can only have come from the reply to the move.
  const server = startTestServer((request) => (isMove(request) ? { data: { data: later } } : 'unreachable'));
  sendUnsentActions('dama', 1);
  await settled();
  // The move is the first request because `proceed` calls `flush` before `refresh`.
  expect(JSON.parse(server.requests[0]?.data ?? '')).toMatchObject(move);
  expect(readGameCache(owner, 7)).toMatchObject({ pending: null, game: { version: 4 } });
});

test('a reply that comes after the sign-out is kept nowhere', async () => {
  setAuthToken('first session');
  let answer = () => {};
  const { sync } = open(async () => {
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    return { data: { data: later } };
  });
  void sync.refresh();
  // `refresh` noted the token before its first wait, so the reply now finds a different session
  // and is dropped before anything is written.
  setAuthToken(null);
  answer();
  await settled();
  expect(storage).toEqual({});
});

test('what the device keeps is read for a week, and only by its own name', () => {
  const restore = setClock(() => new Date('2026-10-05T08:00:00Z'));
  writeGameCache(owner, someGame());
  // Game 7's entry under the key of game 8: the id inside doesn't match the one asked for, so it
  // isn't read.
  storage[gameCacheKey(owner, 8)] = storage[gameCacheKey(owner, 7)] ?? '';
  storage[gameCacheKey(owner, 9)] = '{ torn';
  expect([7, 8, 9].map((id) => readGameCache(owner, id) !== null)).toEqual([true, false, false]);
  // One millisecond over seven days. Exactly seven days would be too old as well, since the age
  // must be below the limit.
  setClock(() => new Date('2026-10-12T08:00:00.001Z'));
  expect(readGameCache(owner, 7)).toBeNull();
  restore();
});

test('whoever signs in finds no board of another account', () => {
  // 12 contains both other ids, so comparing only part of an id would keep or remove the wrong
  // board.
  for (const user of [1, 2, 12]) writeGameCache(`dama:${user}`, someGame());
  forgetGameBoards(2);
  expect(Object.keys(storage)).toEqual([gameCacheKey('dama:2', 7)]);
});
