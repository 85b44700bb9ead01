/*
 * Checks that time costs nobody anything before all players have opened their match, in chess,
 * damath, scrabble and a tournament. Each test gets a fresh school, a host and a guest from
 * beforeEach, which the helpers share. A player comes by reading the match, and pass moves the
 * server's clock, so the order of reads and passes is what each test is about.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let host: Send;
let guest: Send;
beforeEach(async () => {
  school = openTestSchool();
  host = await school.signIn('learner');
  guest = await school.signIn('beadle');
});
afterEach(() => school.server.close());

const pass = (seconds: number) => {
  const { clock } = school.server;
  clock.set(new Date(clock.now().getTime() + seconds * 1000));
};
/**
 * Measured on the server's clock, not the real one: 0 means at this moment, and a negative number
 * lies in the past.
 */
const secondsUntil = (time: string) => (Date.parse(time) - school.server.clock.now().getTime()) / 1000;
/**
 * Gives pairs of title and link; the tests expect the latest notification first.
 */
const noticesOf = async (player: Send) =>
  (await player('GET', '/notifications')).data.items.map(({ title, link }: Record<string, string>) => [
    title,
    link,
  ]);

/** The host opens a room and does something else; the guest comes much later, and waits for ten minutes. */
async function waitForHost(kind: string, form: object) {
  const { data: room } = await host('POST', `/games/${kind}`, { first_player: 'host', ...form });
  const path = `/games/${kind}/${room.id}`;
  // The host has seen the empty room once. This must not count as having come to the match, which
  // begins only when the guest joins.
  await host('GET', path);
  for (let minute = 0; minute < 10; minute += 1) {
    pass(60);
    // The host is still online, only on another page.
    await host('GET', '/games/tournament-presence');
    // The guest has no seat yet, so this must not close the host's room; joining below depends on
    // it.
    await guest('POST', `/games/${kind}/${room.id}/dismiss-empty`);
  }
  await guest('POST', `/games/${kind}/join`, { code: room.code });
  // Ten minutes are far more than the 60 seconds of the blitz match, so a running clock would have
  // ended it.
  for (let minute = 0; minute < 10; minute += 1) {
    await guest('GET', path);
    pass(60);
  }
  expect((await noticesOf(host))[0]).toEqual([
    expect.stringMatching(/^Your match of .* has begun$/),
    `/games/${kind}?game=${room.id}`,
  ]);
  // One entry in `awaits`: the guest has come, and only the host is missing.
  expect((await guest('GET', path)).data).toMatchObject({ status: 'active', awaits: [expect.any(String)] });
  return path;
}

test('chess: the clock of a host who is elsewhere stands until they come', async () => {
  const path = await waitForHost('chess', { mode: 'blitz', time_seconds: 60 });
  const unread = async () => (await host('GET', '/notifications')).data.unread_count;
  const called = await unread();
  expect((await host('GET', path)).data).toMatchObject({ awaits: [], clocks: { w: 60, b: 60 } });
  // Opening the match also marks the call to it as read.
  expect(await unread()).toBe(called - 1);
  // White's time runs only from the host's arrival: 20 seconds leave 40, and the 41 after that
  // make 61 of 60.
  pass(20);
  expect((await guest('GET', path)).data.clocks).toEqual({ w: 40, b: 60 });
  pass(41);
  expect((await guest('GET', path)).data).toMatchObject({ status: 'finished', finish_reason: 'timeout' });
});

test('a host who has just left the waiting room is called when the match begins, one who reloaded it is not', async () => {
  for (const hasLeft of [true, false]) {
    const { data: room } = await host('POST', '/games/chess', { mode: 'blitz', time_seconds: 60 });
    const path = `/games/chess/${room.id}`;
    await host('GET', path);
    // Both rounds send this, since a reload looks like leaving at first. Only what follows tells
    // the two apart.
    await host('POST', `${path}/dismiss-empty`);
    // The board asks every second; its last request may arrive late.
    await host('GET', path);
    // The late request just above must not count as a return, while a read after these four
    // seconds does.
    pass(4);
    if (!hasLeft) await host('GET', path);
    await guest('POST', '/games/chess/join', { code: room.code });
    const links = (await noticesOf(host)).map(([, link = '']) => link);
    expect(links.includes(`/games/chess?game=${room.id}`)).toBe(hasLeft);
  }
});

test('damath: neither turn nor match time passes before the host has come', async () => {
  const path = await waitForHost('damath', {});
  // Keeps the version from before the host came, for the poll further down.
  const { data: waiting } = await guest('GET', path);
  expect(waiting.state).toMatchObject({ started_at: null, turn: 0 });
  const { state } = (await host('GET', path)).data;
  expect(state.turn).toBe(0);
  // The match counts from the host's arrival, not from when the guest joined ten minutes earlier.
  expect(secondsUntil(state.started_at)).toBe(0);
  // The guest's page shows the same board, but learns that the clocks run.
  const { data } = await guest('GET', `${path}?known_version=${waiting.version}`);
  expect(data.state.started_at).toBe(state.started_at);
  // Now that both have come, 61 seconds are enough to pass the turn to the guest, which ten
  // minutes of waiting did not do.
  pass(61);
  expect((await guest('GET', path)).data.state.turn).toBe(1);
});

test('scrabble: nobody misses a turn before all have come', async () => {
  const path = await waitForHost('scrabble', { turn_minutes: 2 });
  expect((await guest('GET', path)).data).toMatchObject({ moves: [], turn: 0, turn_ends_at: null });
  const { data } = await host('GET', path);
  // The two minutes of the form, counted in full from the moment the host comes.
  expect(secondsUntil(data.turn_ends_at)).toBe(120);
  // One second past the limit, so the host's turn at seat 0 is recorded as missed.
  pass(121);
  expect((await guest('GET', path)).data.moves).toMatchObject([{ type: 'timeout', seat: 0 }]);
});

test('a move made meanwhile starts no clock, and counts though the other comes just then', async () => {
  const { data: room } = await host('POST', '/games/damath', { first_player: 'opponent' });
  const path = `/games/damath/${room.id}`;
  await guest('POST', '/games/damath/join', { code: room.code });
  pass(300);
  const { data: shown } = await guest('GET', path);
  // The host comes between the guest's read and move, which starts the clocks. The move still
  // carries the version read before and must be taken all the same.
  await host('GET', path);
  const move = { action: 'move', version: shown.version, ...shown.legal[0] };
  expect((await guest('POST', `${path}/actions`, move)).status).toBe(200);

  // No time is given, so the default of 300 seconds holds.
  const { data: next } = await host('POST', '/games/chess', { mode: 'blitz', first_player: 'opponent' });
  await guest('POST', '/games/chess/join', { code: next.code });
  const san = { san: 'e4', expected_fen: (await guest('GET', `/games/chess/${next.id}`)).data.fen };
  await guest('POST', `/games/chess/${next.id}/moves`, san);
  // Twice the limit passes after the guest's move. The host, now to move as black, must still find
  // the full 300 seconds.
  pass(600);
  expect((await host('GET', `/games/chess/${next.id}`)).data.clocks).toEqual({ w: 300, b: 300 });
});

test('in a tournament, no time passes before both players have found their match', async () => {
  const principal = await school.signIn('principal');
  const { data: cup } = await principal('POST', '/games/chess/competitions', {
    name: 'Blitz Cup',
    scope_type: 'school',
    format: 'individual',
    eligibility: 'students',
    entry_mode: 'all',
    max_entries: 8,
    playoff_limit: 2,
    win_points: 3,
    draw_points: 1,
    loss_points: 0,
    chess_mode: 'blitz',
    time_seconds: 60,
  });
  const path = `/games/chess/competitions/${cup.id}`;
  // Both have to accept before the principal starts the competition, which then pairs them in a
  // match.
  for (const player of [host, guest]) await player('POST', `${path}/registration`, { action: 'accept' });
  const { data: begun } = await principal('POST', `${path}/start`);
  const appointment = `${path}/matches/${begun.matches[0].id}`;
  // The game exists only after one has proposed, the other has agreed and the match is started;
  // then it has a game_id.
  await host('POST', appointment, { action: 'propose' });
  await guest('POST', appointment, { action: 'accept' });
  const { game_id } = (await guest('POST', appointment, { action: 'start' })).data.matches[0];
  // Five minutes with nobody at the board, then five more with only the guest there. Either would
  // use up a clock of 60 seconds.
  pass(300);
  await guest('GET', `/games/chess/${game_id}`);
  pass(300);
  expect((await noticesOf(host))[0]).toEqual([
    'Your match of Chess has begun',
    `/games/chess?game=${game_id}`,
  ]);
  // The host's first read starts the time, so both clocks are still full.
  expect((await host('GET', `/games/chess/${game_id}`)).data).toMatchObject({
    status: 'active',
    clocks: { w: 60, b: 60 },
  });
});
