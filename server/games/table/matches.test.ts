/*
 * Plays matches through the table's routes as three signed-in players, each of them a function
 * that sends a method, a path and a body. A new table and new sign-ins come before each test, so
 * that no room or result of one test shows up in the lists or standings of the next. Several tests
 * start with `begin`, where ana opens a room and ben joins it: ana has side 0, ben side 1. From
 * there they send actions with the version they know, and check both the replies and what a later
 * request finds.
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
 * `match` is the record that ben got, with `my_side` 1, not ana's. The code goes out in lower case
 * between spaces, so these tests also need a join that tolerates both.
 */
async function begin(form: object = {}) {
  const { data: room } = await ana('POST', '', form);
  const { data: match } = await ben('POST', '/join', { code: ` ${room.code.toLowerCase()} ` });
  return { room, match, path: `/${room.id}`, actions: `/${room.id}/actions` };
}

test('a room waits for its guest, and then the match is on', async () => {
  const { data: room } = await ana('POST');
  expect(room).toMatchObject({ status: 'waiting', my_side: 0, bot: false, players: [{ side: 0 }] });
  // The host who enters the code of the own room takes no second seat: it goes on waiting for a
  // guest.
  expect((await ana('POST', '/join', { code: room.code })).data).toMatchObject({ status: 'waiting' });
  expect((await ben('GET')).data).toMatchObject([{ code: room.code, status: 'waiting' }]);
  const { data: match } = await ben('POST', '/join', { code: ` ${room.code.toLowerCase()} ` });
  expect(match).toMatchObject({ id: room.id, status: 'active', my_side: 1, players: [{}, { side: 1 }] });
  expect((await teacher('POST', '/join', { code: room.code })).message).toBe('This room is full.');
  // The match has left the waiting state and the teacher has no seat in it, so it is neither an
  // own match nor an open room.
  expect((await teacher('GET')).data).toEqual([]);
});

test('a move counts once, however often the phone sends it', async () => {
  const { match, actions } = await begin();
  const move = { action: 'move', by: 1, version: match.version, request_id: 'a' };
  const { data } = await ana('POST', actions, move);
  expect(data).toMatchObject({ version: match.version + 1, state: { moves: [1], turn: 1 } });
  // Ben's move carries the same `request_id` as ana's and still counts, so an id marks a
  // repetition only for the player who sent it.
  await ben('POST', actions, { ...move, version: data.version });
  // The first reply was lost, and the other one has moved meanwhile.
  expect((await ana('POST', actions, move)).data.state.moves).toEqual([1, 1]);
});

test('what was done on an older board, out of turn or by a stranger changes nothing', async () => {
  const { match, path, actions } = await begin();
  const move = { action: 'move', by: 1, version: match.version };
  // One version behind is refused with 409, before the same move is tried on the right version by
  // the wrong player.
  expect((await ana('POST', actions, { ...move, version: match.version - 1 })).status).toBe(409);
  expect(await ben('POST', actions, move)).toMatchObject({ status: 422, message: 'It is not your turn.' });
  expect((await ana('POST', actions, { ...move, by: 9 })).status).toBe(422);
  expect((await teacher('POST', actions, move)).status).toBe(403);
  // Within the school a stranger to the match gets 403; from another school even its existence is
  // denied, with 404.
  table.db.run("UPDATE users SET school_id = 2 WHERE username = 'teacher'");
  expect((await teacher('GET', path)).status).toBe(404);
  expect((await teacher('POST', actions, move)).status).toBe(404);
  // The version is compared too, so none of the refused requests has saved anything. Ana's look at
  // the board marks her as come, which leaves ben as the one awaited.
  expect((await ana('GET', path)).data).toEqual({
    ...match,
    my_side: 0,
    awaits: [match.players[1].name],
    state: expect.anything(),
  });
});

test('a poll that knows the present board gets a short answer', async () => {
  const { match, path, actions } = await begin();
  // The known version stays that of the beginning, so the same poll is up to date at first and
  // outdated after ana's move.
  const poll = async () => (await ben('GET', `${path}?known_version=${match.version}`)).data;
  expect(await poll()).toEqual({ id: match.id, version: match.version, unchanged: true });
  await ana('POST', actions, { action: 'move', by: 2, version: match.version });
  expect(await poll()).toMatchObject({ version: match.version + 1, state: { moves: [2] } });
});

test('a turn of a bot is played once, whoever asks for it', async () => {
  const { data: match } = await ana('POST', '', { players: 3, opponents: 'bots' });
  const actions = `/${match.id}/actions`;
  // The version names the turn that is asked for: a bot plays only if the match still stands
  // there.
  const ask = (version: number) => ana('POST', actions, { action: 'bot', version });
  // It is ana's turn at the beginning, so there is no bot to play and the list of moves stays
  // empty.
  expect((await ask(match.version)).data.state.moves).toEqual([]);
  const move = { action: 'move', by: 1, version: match.version };
  const { version } = (await ana('POST', actions, move)).data;
  expect((await ask(version)).data.state.moves).toEqual([1, 1]);
  // Another player asked for it too; the next turn belongs to the next bot.
  expect((await ask(version)).data.state.moves).toEqual([1, 1]);
  // The first bot's turn raised the version by one. With it the second bot plays, and the turn
  // goes from side 2 back to side 0.
  expect((await ask(version + 1)).data.state).toMatchObject({ moves: [1, 1, 1], turn: 0 });
});

test('a match teaches its players once, and one against bots counts for no standing', async () => {
  const { actions, path } = await begin();
  await ben('POST', actions, { action: 'resign' });
  expect((await ben('POST', actions, { action: 'resign' })).status).toBe(409);
  // Looking at the finished match must not add a second result; `played` stays 1 below.
  await ana('GET', path);
  const profile = async (player: Player) => (await player('GET', '/stats')).data.my_profile;
  // 60 points at 50 a step: 1 + floor(√1.2) = 2. Ben's 10 points give 1 + floor(√0.2) = 1.
  expect(await profile(ana)).toMatchObject({ xp: 60, level: 2, wins: 1, played: 1 });
  expect(await profile(ben)).toMatchObject({ xp: 10, level: 1, wins: 0, played: 1 });
  expect((await ana('GET', '/stats')).data.top).toMatchObject([{ wins: 1 }, { wins: 0 }]);

  const { data: practice } = await teacher('POST', '', { opponents: 'bots' });
  expect(practice).toMatchObject({ bot: true, status: 'active' });
  await teacher('POST', `/${practice.id}/actions`, { action: 'resign' });
  // With a single person at the board `keepResults` returns before it writes, so even the loss
  // leaves no trace.
  expect(await profile(teacher)).toMatchObject({ xp: 0, played: 0 });
});
