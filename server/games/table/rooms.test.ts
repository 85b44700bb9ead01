/*
 * Plays whole rooms through the requests a client would send, with the counting game of
 * testTable.ts as the board. Each test gets a fresh table and three signed-in people, opens a room
 * with `begin`, and then reads or posts below the path that this returns. Waiting is done by
 * moving the table's clock with `pass`, so the order of votes, passing minutes and readings is
 * what each test is about.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openCountingTable, type Player } from './testTable.ts';

let table: ReturnType<typeof openCountingTable>;
let ana: Player;
let ben: Player;
let teacher: Player;
beforeEach(async () => {
  table = openCountingTable();
  ana = await table.signIn('learner');
  ben = await table.signIn('beadle');
  teacher = await table.signIn('teacher');
});
afterEach(() => table.close());

/**
 * The first player opens the room and the others join by its code in turn, so they hold sides 0, 1
 * and so on. With as many seats as players the match is running on return; with more seats the
 * room still waits. The result begins with a slash, so it fits both behind the game's address and
 * behind `/watch`.
 */
async function begin(players: Player[] = [ana, ben], seats = players.length) {
  const [host, ...guests] = players;
  const { data: room } = await (host ?? ana)('POST', '', { players: seats });
  for (const guest of guests) await guest('POST', '/join', { code: room.code });
  return `/${room.id}`;
}
const vote = async (player: Player, room: string, action: string) =>
  (await player('POST', `${room}/room-control`, { action })).data;

test('bots fill the free seats when all who are in the room agree', async () => {
  const room = await begin([ana, ben], 3);
  await ana('GET', room);
  // A vote in the same moment in which the room was opened is answered but not counted; the same
  // vote a minute later is.
  expect(await vote(ana, room, 'fill_bots')).toMatchObject({ fill_votes: 0, my_fill_vote: false });
  table.pass(1);
  expect(await vote(ana, room, 'fill_bots')).toMatchObject({
    open_seats: 1,
    fill_votes: 1,
    fill_required: 2,
    my_fill_vote: true,
  });
  // The teacher holds no seat here: reading the control is allowed and shows no side, voting is
  // refused.
  expect((await teacher('GET', `${room}/room-control`)).data.my_side).toBeNull();
  expect((await teacher('POST', `${room}/room-control`, { action: 'fill_bots' })).status).toBe(403);
  // The second of two required votes takes effect at once, within the same reply.
  expect(await vote(ben, room, 'fill_bots')).toMatchObject({ open_seats: 0 });
  const { data } = await ben('GET', room);
  // The bot takes side 2, the third seat, and `standIn` names it after its side.
  expect(data).toMatchObject({ status: 'active', players: [{}, {}, { id: null, name: 'Bot 2' }] });
});

test('the votes of those who stay are enough once the last undecided player has left', async () => {
  const room = await begin([ana, ben, teacher], 4);
  table.pass(1);
  await vote(ana, room, 'fill_bots');
  // Three people sit on four seats, so two votes of three leave the room waiting.
  expect(await vote(ben, room, 'fill_bots')).toMatchObject({ fill_votes: 2, fill_required: 3 });
  // Before the match begins, resigning only gives up the seat. The teacher's vote is then no
  // longer required, and the two votes already cast suffice without a new one. Both empty seats
  // are filled, hence no open seat below.
  await teacher('POST', `${room}/actions`, { action: 'resign' });
  expect((await ana('GET', `${room}/room-control`)).data).toMatchObject({ open_seats: 0 });
  expect((await ben('GET', room)).data.status).toBe('active');
});

test('whoever has left the others waiting answers within five minutes, or resigns', async () => {
  const room = await begin();
  // It is side 0's turn, so Ben may vote against Ana, but a vote before she has kept him waiting
  // isn't counted.
  expect(await vote(ben, room, 'idle_vote')).toMatchObject({ can_vote_idle: true, my_idle_vote: false });
  table.pass(5);
  const flagged = await vote(ben, room, 'idle_vote');
  // The player to move has no say, so in a match of two a single vote is enough and starts the
  // time to answer.
  expect(flagged).toMatchObject({ idle_votes: 1, idle_required: 1, warning_for_me: false });
  expect(Date.parse(flagged.deadline) - Date.parse(flagged.server_now)).toBe(300_000);
  // Reading the control again while the deadline runs must not add a second notification; the list
  // below holds exactly one.
  await ben('GET', `${room}/room-control`);
  // Whoever is elsewhere reads it there, once.
  const told =
    "SELECT user_id, path FROM notifications WHERE title = 'Are you still playing?' AND read_at IS NULL";
  const { players } = (await ben('GET', room)).data;
  // `room` is a slash and the id, and `slice(1)` drops the slash for the address of the page.
  expect(table.db.all(told)).toEqual([{ user_id: players[0].id, path: `/games/dama?game=${room.slice(1)}` }]);
  expect((await ana('GET', `${room}/room-control`)).data).toMatchObject({
    warning_for_me: true,
    can_vote_idle: false,
  });
  // The answer takes back both the deadline and the votes, and the notification counts as read.
  expect(await vote(ana, room, 'respond')).toMatchObject({ deadline: null, idle_votes: 0 });
  expect(table.db.all(told)).toEqual([]);
  // The waiting starts anew with the answer, so a vote right after it isn't counted.
  expect(await vote(ben, room, 'idle_vote')).toMatchObject({ my_idle_vote: false });

  // Five minutes make the vote count and it sets a deadline five minutes on. After four of them
  // the match still runs; the fifth reaches the deadline. Side 0 then resigns, and (0 + 1) % 2
  // makes side 1 the winner.
  table.pass(5);
  await vote(ben, room, 'idle_vote');
  table.pass(4);
  expect((await ben('GET', room)).data.status).toBe('active');
  table.pass(1);
  expect((await ben('GET', room)).data).toMatchObject({
    status: 'finished',
    state: { winner: 1, reason: 'resignation' },
  });
});

test('a move answers the others too', async () => {
  const room = await begin();
  table.pass(5);
  await vote(ben, room, 'idle_vote');
  const { version } = (await ana('GET', room)).data;
  // The move carries the version just read, and no separate `respond` is sent.
  await ana('POST', `${room}/actions`, { action: 'move', by: 1, version });
  expect(table.db.all("SELECT * FROM notifications WHERE tone = 'danger' AND read_at IS NULL")).toEqual([]);
  table.pass(5);
  // This is the very moment at which the old deadline would have run out, so the match is still
  // active only because the move withdrew it.
  expect((await ben('GET', room)).data.status).toBe('active');
});

test('a reload or a locked phone closes no room; one that stays empty closes', async () => {
  // One room waits with a free seat, the other is a running match of the same age. They are swept
  // together but have different limits.
  const room = await begin([ana], 2);
  const running = await begin();
  const dismiss = () => ana('POST', `${room}/dismiss-empty`);
  await ana('GET', room);
  expect((await dismiss()).status).toBe(200);
  // Four minutes after its last change the room is still younger than the five minutes that
  // `closeEmptyRooms` grants. Six more make it ten, and six since Ana last looked in.
  table.pass(4);
  await dismiss();
  expect((await ana('GET', room)).data.status).toBe('waiting');
  table.pass(6);
  await dismiss();
  // A second dismissal finds the room finished already, and the sweep doesn't pick such rooms up
  // again.
  await dismiss();
  expect((await ana('GET', room)).data).toMatchObject({ status: 'finished', state: { reason: 'cancelled' } });
  // A match that has begun may lie still for seven days, so ten minutes don't touch it.
  expect((await ben('GET', running)).data.status).toBe('active');
  // The array must match in length too, so the cancelled room is no longer in the list.
  expect((await ana('GET')).data).toMatchObject([{ status: 'active' }]);
});

test('resigning before the match begins frees the seat, and the last one closes the room', async () => {
  const room = await begin([ana, ben], 3);
  const resign = { action: 'resign', request_id: 'r' };
  const left = await ben('POST', `${room}/actions`, resign);
  // Free seats aren't listed among the players, so only side 0 remains.
  expect(left.data).toMatchObject({ status: 'waiting', my_side: null, players: [{ side: 0 }] });
  // A repeated request gets the same reply, though Ben has no seat any more by then.
  expect(await ben('POST', `${room}/actions`, resign)).toEqual(left);
  // Ana sends the same `request_id`, yet it isn't taken for Ben's. Nobody else is seated, so the
  // room closes.
  expect((await ana('POST', `${room}/actions`, resign)).data.status).toBe('finished');
});

test('players and spectators have a chat each, and read only their own', async () => {
  const room = await begin();
  const write = (player: Player, channel: string, body = 'Good luck!') =>
    player('POST', `${room}/chat`, { channel, body });
  expect((await write(ana, 'players')).data).toMatchObject([
    { body: 'Good luck!', name: expect.any(String) },
  ]);
  expect((await ben('GET', `${room}/chat?channel=players`)).data).toHaveLength(1);
  // The reply holds the messages of the one channel: Ana's greeting to the players isn't in it.
  expect((await write(teacher, 'spectators', 'Nice.')).data).toMatchObject([{ body: 'Nice.' }]);
  // Each is sent to the channel of the other side, and both reading and writing are refused there.
  for (const [player, channel] of [
    [teacher, 'players'],
    [ana, 'spectators'],
  ] as const) {
    expect((await player('GET', `${room}/chat?channel=${channel}`)).status).toBe(403);
    expect((await write(player, channel)).status).toBe(403);
  }
  expect((await write(ana, 'players', 'x'.repeat(301))).status).toBe(422);
});

test('the school watches its matches without their secrets, until they end', async () => {
  const room = await begin();
  const waiting = await begin([teacher], 2);
  // The teacher's own room still waits for a player, so it is neither listed nor open to watching.
  expect((await teacher('GET', '/watch')).data).toMatchObject([{ status: 'active', players: [{}, {}] }]);
  expect((await teacher('GET', `/watch${waiting}`)).status).toBe(404);
  // A player who watches the own match may show it to others.
  for (const viewer of [teacher, ana]) {
    // Sides 0 and 1 hold 'salt' and 'sand'. Ana sees neither here, not even her own, which her
    // ordinary view shows her below.
    expect(JSON.stringify((await viewer('GET', `/watch${room}`)).data)).not.toMatch(/salt|sand/);
  }
  expect(JSON.stringify((await ana('GET', room)).data)).toMatch(/salt/);
  await ana('POST', `${room}/actions`, { action: 'resign' });
  // Once the match is finished the view gives every rank, also to those who only watch.
  expect(JSON.stringify((await teacher('GET', `/watch${room}`)).data)).toMatch(/sand/);
});

test('only the office administers', async () => {
  await begin();
  expect((await teacher('GET', '/admin')).status).toBe(403);
  const principal = await table.signIn('principal');
  expect((await principal('GET', '/stats')).data.can_admin).toBe(true);
  // The match has one row and two seated people, which gives one running game and two players.
  expect((await principal('GET', '/admin')).data).toMatchObject({
    counts: { Running: 1, Finished: 0, Players: 2 },
    games: [{ status: 'active' }],
  });
});
