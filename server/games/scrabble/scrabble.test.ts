/*
 * Plays whole matches through the server's routes, with several signed-in users and a clock that
 * the tests move by hand. openMatch brings a match to a known start; where playing on would take
 * too long, rewrite or plain SQL puts the stored state in place, and the next request has to cope
 * with it. Much is checked by sending a request twice or too late, because the answer then depends
 * on what the server has stored. Time passes only through later, so the order of the calls is part
 * of each case.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openTestSchool, type Send } from '../../testSchool.ts';
import type { ScrabbleRoom } from './room.ts';

/**
 * Opened anew for each test, so database and clock start over. Some queries below rely on this and
 * name no match.
 */
let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

/**
 * The order decides the seats: openMatch seats the first user as host at 0, and the others follow.
 * With two racks, 'adviser' and 'principal' are free to watch.
 */
const users = ['learner', 'teacher', 'adviser', 'principal'];

/** A match in which each player holds the racks given; the first one begins. */
async function openMatch(racks: string[], form: object = {}) {
  const players = await Promise.all(users.slice(0, racks.length).map((user) => school.signIn(user)));
  const [host] = players as [Send];
  const { data: room } = await host('POST', '/games/scrabble', { players: racks.length, ...form });
  // One after the other and not with Promise.all, because the order of joining gives the seats
  // that the racks and expectations refer to.
  for (const guest of players.slice(1)) await guest('POST', '/games/scrabble/join', { code: room.code });
  // Racks and first turn are written over whatever the server dealt, so the plays below don't
  // depend on chance.
  rewrite(room.id, (game) => {
    game.turn = 0;
    for (const [seat, rack] of racks.entries()) Object.assign(game.players[seat] ?? {}, { rack: [...rack] });
  });
  for (const player of players) await player('GET', `/games/scrabble/${room.id}`);
  return { players, id: room.id as number, path: `/games/scrabble/${room.id}` };
}

/**
 * Goes past the rules of the game: the callback changes the parsed object in place, its return
 * value is ignored, and the whole object is written back.
 */
function rewrite(id: number, change: (game: ScrabbleRoom) => void): void {
  const { db } = school.server;
  const game = JSON.parse(
    db.get<{ game: string }>('SELECT game FROM game_matches WHERE id = ?', [id])?.game ?? '',
  );
  change(game);
  db.run('UPDATE game_matches SET game = ? WHERE id = ?', [JSON.stringify(game), id]);
}

/**
 * Counts from the time the clock shows now, so several calls add up.
 */
const later = (seconds: number) => {
  const { clock } = school.server;
  clock.set(new Date(clock.now().getTime() + seconds * 1000));
};

/**
 * C, A and T on the neighbouring squares 112, 113 and 114. The letters are worth 3 + 1 + 1,
 * doubled for the opening play, which makes the 10 points expected below.
 */
const cat = [...'CAT'].map((letter, at) => ({ index: 112 + at, tile: letter, letter }));

test('a play counts once, and nobody else sees a rack', async () => {
  const { players, path, id } = await openMatch(['CATZZZZ', 'QQQQQQQ']);
  const [host, guest] = players as [Send, Send];
  // The count of moves is right here, so the refusal can come from the turn alone.
  const { status, message } = await guest('POST', `${path}/actions`, { type: 'pass', moves: 0 });
  expect([status, message]).toEqual([422, 'It is not your turn.']);

  const play = { type: 'play', placement: cat, moves: 0 };
  const { data } = await host('POST', `${path}/actions`, play);
  expect(data).toMatchObject({ turn: 1, seat: 0, moves: [{ words: 'CAT', points: 10 }] });
  // The same play with the same count of moves is taken for a repetition: it is answered normally,
  // and the list still has one move.
  expect((await host('POST', `${path}/actions`, play)).data.moves).toHaveLength(1);

  const watcher = await school.signIn('adviser');
  const watch = `/games/scrabble/watch/${id}`;
  // Two views are searched at once, that of the opponent and that of a watcher. The host still
  // holds four Z, while the guest was given nothing but Q, so a "Z" standing alone as a tile would
  // come from the host's rack.
  const seen = JSON.stringify([(await guest('GET', path)).data, (await watcher('GET', watch)).data]);
  expect(seen).toContain('CAT');
  expect(seen).not.toContain('"Z"');
  // A user without a seat is turned away from the player's route, even though watching is allowed.
  expect((await watcher('GET', path)).status).toBe(403);

  const { data: watched } = await watcher('POST', `${watch}/messages`, { body: 'There is a place for QI.' });
  expect(watched.spectator_messages).toHaveLength(1);
  // A watcher's hint must not reach a player: the seated guest gets an empty list from the very
  // route that shows the message to the watcher.
  expect((await guest('GET', watch)).data.spectator_messages).toEqual([]);

  // Everybody reads the play first; then the turn's own time begins.
  expect((await guest('POST', `${path}/actions`, { type: 'pass' })).message).toMatch(/being reviewed/);
  // Eleven seconds are enough for the review to be over, and the same pass that was refused before
  // goes through.
  later(11);
  expect((await guest('POST', `${path}/actions`, { type: 'pass' })).status).toBe(200);
});

test('a play that comes after its time is refused, not taken for one that was sent again', async () => {
  const { players, path } = await openMatch(['CATZZZZ', 'AAAAAAA'], { turn_minutes: 2 });
  const [host, guest] = players as [Send, Send];
  const play = { type: 'play', placement: cat, moves: 0 };
  // One second more than the two minutes of the turn.
  later(121);
  const late = await host('POST', `${path}/actions`, play);
  expect([late.status, late.message]).toEqual([422, 'It is not your turn.']);
  // The timeout is itself a move. The late play still says 0 moves while there is one now, which
  // looks much like a repetition; hence the check that it was refused.
  expect((await guest('GET', path)).data).toMatchObject({ turn: 1, moves: [{ type: 'timeout', seat: 0 }] });

  // A round later it is the player's turn again, on a board that the player hasn't seen.
  await guest('POST', `${path}/actions`, { type: 'pass', moves: 1 });
  // Timeout and pass make two moves, so a play that was planned at 0 is stale although the turn is
  // right. With the count set to 2 the same tiles are accepted as the third move.
  const stale = await host('POST', `${path}/actions`, play);
  expect([stale.status, stale.message]).toEqual([409, 'The board has changed. Look at it again.']);
  expect((await host('POST', `${path}/actions`, { ...play, moves: 2 })).data.moves).toHaveLength(3);
});

test('the clock runs on the server, stands still in a pause, and passes for whoever is late', async () => {
  const { players, path } = await openMatch(['AAAAAAA', 'AAAAAAA'], { turn_minutes: 2 });
  const [host, guest] = players as [Send, Send];
  later(30);
  const { data: paused } = await guest('POST', `${path}/pause`, { action: 'pause' });
  expect(paused.pause).toMatchObject({ seat: 1, is_mine: true });
  expect((await host('POST', `${path}/actions`, { type: 'pass' })).message).toBe('The game is paused.');
  // After 61 seconds the pause has ended by itself, and the turn is still the host's. The guest
  // can't pause a second time.
  later(61);
  expect((await host('GET', path)).data).toMatchObject({ pause: null, turn: 0, moves: [] });
  expect((await guest('POST', `${path}/pause`, { action: 'pause' })).status).toBe(422);
  // Before the pause 30 seconds were used, and now 90 more: exactly the two minutes. Had the pause
  // counted, the turn would have been lost long before.
  later(90);
  expect((await host('GET', path)).data).toMatchObject({ turn: 1, moves: [{ type: 'timeout', seat: 0 }] });
  // One request after an hour has to catch up on all the turns missed in between. Seven A at one
  // point each give the -7.
  later(3600);
  // Who was late loses what the own rack is worth, as after passes.
  expect((await host('GET', path)).data).toMatchObject({
    status: 'finished',
    finish_reason: 'passes',
    players: [{ score: -7 }, { score: -7 }],
  });
});

test('bots don’t play on when the last player has left', async () => {
  const { players, path, id } = await openMatch(['AAAAAAA', 'AAAAAAA', 'AAAAAAA']);
  const [host] = players as [Send];
  // Turns the two guests into bots behind the server's back, which leaves the host as the last
  // person. The match must then end at once, with no vote and no further bot moves.
  school.server.db.run(
    "UPDATE game_seats SET user_id = NULL, bot_level = 'elementary' WHERE match_id = ? AND side > 0",
    [id],
  );
  expect((await host('POST', `${path}/leave`)).data).toMatchObject({ finish_reason: 'resignation' });
});

test('a turn goes on when somebody else resigns meanwhile', async () => {
  const { players, path, id } = await openMatch(['CATZZZZ', 'AAAAAAA', 'AAAAAAA']);
  const [host, guest] = players as [Send, Send];
  school.server.db.run(
    "UPDATE game_seats SET user_id = NULL, bot_level = 'elementary' WHERE match_id = ? AND side = 2",
    [id],
  );
  // The guest leaves during the host's turn. The resignation is entered after the play, when the
  // turn comes to that seat, and the host isn't held up by a vote.
  await guest('POST', `${path}/leave`);
  const { data } = await host('POST', `${path}/actions`, { type: 'play', placement: cat, moves: 0 });
  expect(data.moves).toMatchObject([{ words: 'CAT' }, { type: 'resign', seat: 1 }]);
});

test('a match against bots alone stands in no ranking, and says so', async () => {
  const { players, path, id } = await openMatch(['CATSSSS', 'AAAAAAA']);
  const [host] = players as [Send];
  // No match is named, which works because this test has a single one.
  school.server.db.run("UPDATE game_seats SET user_id = NULL, bot_level = 'elementary' WHERE side = 1");
  await host('POST', `${path}/actions`, { type: 'play', placement: cat });
  // Eight copies of the one real play, by turns for seats 0 and 1, make the match long enough to
  // count. Four passes are already noted, so the next one ends it, and the review is cleared so
  // that this pass is accepted at once.
  rewrite(id, (game) => {
    const [play] = game.moves;
    if (play) game.moves = Array.from({ length: 8 }, (_, at) => ({ ...play, seat: at % 2 }));
    Object.assign(game, { passes: 4, turn: 0, review_ends_at: null });
  });
  const { data } = await host('POST', `${path}/actions`, { type: 'pass' });
  expect(data).toMatchObject({ status: 'finished', result_valid: true, players: [{ xp_earned: 0 }, {}] });
  // The clock is set to 'all' so that the empty list can't come from the filter on minutes. It
  // comes from the category 'bots', under which the match was stored.
  const { my_profile, top } = (await host('GET', '/games/scrabble/stats?turn_minutes=all')).data;
  expect([my_profile.xp, top]).toEqual([0, []]);
});

test('a player who looks elsewhere while waiting still waits for the same answer', async () => {
  const { players, path } = await openMatch(['AAAAAAA', 'AAAAAAA']);
  const [, guest] = players as [Send, Send];
  const control = async () => (await guest('GET', `${path}/room-control`)).data;
  // The guest waits 240 seconds, looks away, and waits 60 more. The idle vote after that must rest
  // on the whole 300 seconds; the second look away must then leave the deadline where it is.
  later(240);
  await guest('POST', `${path}/focus-loss`, { event_id: 'a' });
  later(60);
  await guest('POST', `${path}/room-control`, { action: 'idle_vote' });
  const { deadline } = await control();
  expect(deadline).not.toBeNull();
  await guest('POST', `${path}/focus-loss`, { event_id: 'b' });
  expect((await control()).deadline).toBe(deadline);
});

test('the fourth switch away forfeits, and each counts once', async () => {
  const { players, path } = await openMatch(['AAAAAAA', 'AAAAAAA']);
  const [host, guest] = players as [Send, Send];
  const lose = (event_id: string) => host('POST', `${path}/focus-loss`, { event_id });
  // Four reports but three events, since 'a' is sent twice. The count stays at 3, one below the
  // forfeit.
  for (const event of ['a', 'a', 'b', 'c']) await lose(event);
  expect((await host('GET', path)).data.players[0].focus_losses).toBe(3);
  const { data } = await lose('d');
  expect(data).toMatchObject({ status: 'finished', finish_reason: 'focus_forfeit', winner_seats: [1] });
  // Leaving a match that is over is no resignation, and the answer says so.
  expect((await guest('POST', `${path}/leave`)).data.resigned).toBe(false);
});

test('after a resignation the others vote; a majority ends the match', async () => {
  const { players, path } = await openMatch(['AAAAAAA', 'AAAAAAA', 'AAAAAAA', 'AAAAAAA']);
  const [host, one, two, three] = players as [Send, Send, Send, Send];
  // Leaving twice gives the same answer both times; the match goes on for now, so finish_reason is
  // null.
  for (const _ of ['sent', 'sent again']) {
    expect((await host('POST', `${path}/leave`)).data).toEqual({ finish_reason: null, resigned: true });
  }
  expect((await host('GET', '/games/scrabble')).data).toEqual([]);
  // Until the vote is decided nobody can move. Whoever resigned has no say in it, as the 422 for
  // the host shows.
  expect((await one('POST', `${path}/actions`, { type: 'pass' })).message).toMatch(/voting/);
  const vote = (player: Send, decision: string) => player('POST', `${path}/resignation-vote`, { decision });
  expect((await vote(host, 'end')).status).toBe(422);
  await vote(one, 'end');
  await vote(two, 'continue');
  const { data } = await vote(three, 'end');
  // Two of three votes are enough. The win goes to all three who stayed, including the one who
  // wanted to continue.
  expect(data).toMatchObject({ status: 'finished', finish_reason: 'vote_end', winner_seats: [1, 2, 3] });
});

test('a finished match stands in the records, and goes with them', async () => {
  const { players, path, id } = await openMatch(['CATSSSS', 'AAAAAAA']);
  const [host] = players as [Send];
  await host('POST', `${path}/actions`, { type: 'play', placement: cat });
  // Four times a pass of seat 1 followed by the host's CAT makes eight moves, enough for the
  // result to count. The host's leaving then ends the match of two.
  rewrite(id, (game) => {
    const [play] = game.moves;
    const pass = {
      seat: 1,
      type: 'pass' as const,
      words: '',
      word_scores: [],
      points: 0,
      tiles_used: 0,
      created_at: '',
    };
    if (play) game.moves = Array.from({ length: 4 }, () => [pass, play]).flat();
  });
  await host('POST', `${path}/leave`);
  const principal = await school.signIn('principal');
  // Nothing else puts the match into the records: the request for statistics does it before it
  // reads them.
  const stats = async (send: Send) => (await send('GET', '/games/scrabble/stats?turn_minutes=all')).data;
  // Whoever resigns earns nothing; the other has played no word.
  expect(await stats(host)).toMatchObject({ my_profile: { xp: 0, level: 1 }, highest_word: { word: 'CAT' } });
  expect((await host('GET', '/games/scrabble/admin/games')).status).toBe(403);
  const { data: games } = await principal('GET', '/games/scrabble/admin/games?status=finished');
  expect(games).toMatchObject([{ id, result_valid: true }]);
  // Deleting the match takes its score rows along. The leaders were already read once, so this
  // also shows that a remembered answer doesn't outlive the deletion.
  await principal('DELETE', `/games/scrabble/admin/games/${id}`);
  expect((await stats(host)).highest_word).toBeNull();
});

test('whoever takes the seat of a guest who has left has not voted yet', async () => {
  const [host, guest, next] = (await Promise.all(users.slice(0, 3).map(school.signIn))) as [Send, Send, Send];
  const { data: room } = await host('POST', '/games/scrabble', { players: 3 });
  const path = `/games/scrabble/${room.id}`;
  await guest('POST', '/games/scrabble/join', { code: room.code });
  later(61);
  await host('GET', path);
  // The vote belongs to the guest, not to the seat: the next player who takes the free place must
  // start without one.
  const { data } = await guest('POST', `${path}/room-control`, { action: 'fill_bots' });
  expect(data.my_fill_vote).toBe(true);
  // The room is still waiting for its third player, so leaving gives the place back and is no
  // resignation; the answer has no resigned field.
  expect((await guest('POST', `${path}/leave`)).data).toEqual({ finish_reason: null });
  await next('POST', '/games/scrabble/join', { code: room.code });
  expect((await next('GET', `${path}/room-control`)).data).toMatchObject({
    my_fill_vote: false,
    open_seats: 1,
  });
});

test('coming by the code answers the invitation; leaving again finds the match begun without the player', async () => {
  const people = await Promise.all(users.map(school.signIn));
  const [host, guest, next, last] = people as [Send, Send, Send, Send];
  const { data: room } = await host('POST', '/games/scrabble', { players: 3 });
  const path = `/games/scrabble/${room.id}`;
  const invited = school.server.db.get<{ id: number }>("SELECT id FROM users WHERE username = 'teacher'");
  const invite = () => host('POST', `${path}/invitations`, { user_ids: [invited?.id] });
  const asked = async () => (await guest('POST', '/games/scrabble/presence')).data.invitations;
  await invite();
  expect(await asked()).toHaveLength(1);
  await guest('POST', '/games/scrabble/join', { code: room.code });
  expect(await asked()).toEqual([]);
  // The guest is seated by now, so a second invitation neither shows up for the guest nor adds a
  // line to the host's list, where the first stands as accepted.
  await invite();
  expect(await asked()).toEqual([]);
  expect((await host('GET', path)).data.invitations).toMatchObject([{ status: 'accepted' }]);

  await guest('POST', `${path}/leave`);
  // The two others fill the three seats, and the match begins. The guest, who no longer has a
  // seat, presses leave once more; this must not count as a resignation or start a vote among the
  // players.
  for (const player of [next, last]) await player('POST', '/games/scrabble/join', { code: room.code });
  expect((await guest('POST', `${path}/leave`)).data).toEqual({ finish_reason: null });
  expect((await host('GET', path)).data).toMatchObject({ status: 'active', resignation_vote: null });
});

test('a seat that was given up without an answer is free, and taken anew by the same press', async () => {
  const [host, guest] = (await Promise.all(users.slice(0, 2).map(school.signIn))) as [Send, Send];
  const { data: room } = await host('POST', '/games/scrabble', { players: 3 });
  const path = `/games/scrabble/${room.id}`;
  const seated = async () => (await host('GET', path)).data.players.length;
  const invited = school.server.db.get<{ id: number }>('SELECT id FROM users WHERE username = ?', [
    users[1] ?? '',
  ]);
  await host('POST', `${path}/invitations`, { user_ids: [invited?.id] });
  const { invitations } = (await guest('POST', '/games/scrabble/presence')).data;
  const respond = (decision: string) =>
    guest('POST', `/games/scrabble/invitations/${invitations[0].id}/respond`, { decision });
  await respond('accept');
  expect(await seated()).toBe(2);
  // Declining after accepting gives the seat back, so the count falls from 2 to 1.
  await respond('decline');
  expect(await seated()).toBe(1);

  // The key is the same for every press. A stored answer may serve the second press, but after the
  // guest has left, the same key must lead to a new seat, not to the old answer.
  const join = () =>
    guest('POST', '/games/scrabble/join', { code: room.code }, { 'Idempotency-Key': `join ${room.code}` });
  await join();
  await join();
  expect(await seated()).toBe(2);
  await guest('POST', `${path}/leave`);
  await join();
  expect(await seated()).toBe(2);
});

test('a ranked room has the rules of all ranked rooms, and only players of its level come in', async () => {
  const host = await school.signIn('learner');
  const guest = await school.signIn('teacher');
  const form = { players: 2, game_type: 'ranked', turn_minutes: 60, listed: true };
  // Without any XP the host isn't admitted to ranked play. Once rewarded, the same form works, and
  // the 60 minutes asked for become 1.
  expect((await host('POST', '/games/scrabble', form)).status).toBe(422);
  const idOf = (name: string) =>
    school.server.db.get<{ id: number }>('SELECT id FROM users WHERE username = ?', [name])?.id ?? 0;
  // Writes XP straight into the results that levels are reckoned from, without playing for it.
  const reward = (name: string) =>
    school.server.db.run(
      `INSERT INTO game_results (user_id, kind, client_id, result, xp, finished_at)
       VALUES (?, 'scrabble', 'earlier', 'win', 12000, '')`,
      [idOf(name)],
    );
  reward('learner');
  const { data: room } = await host('POST', '/games/scrabble', form);
  expect(room.turn_minutes).toBe(1);
  const invite = () =>
    host('POST', `/games/scrabble/${room.id}/invitations`, { user_ids: [idOf('teacher')] });
  const lobby = async () => (await guest('GET', '/games/scrabble/lobby')).data;
  // While the teacher's level is too low, every way in is closed: invitation, list of rooms and
  // code.
  expect((await invite()).status).toBe(422);
  expect(await lobby()).toMatchObject({ rooms: [], invitations: [] });
  expect((await guest('POST', '/games/scrabble/join', { code: room.code })).status).toBe(422);
  reward('teacher');
  await invite();
  const { invitations, rooms } = await lobby();
  expect(rooms).toMatchObject([{ id: room.id }]);
  const accept = () =>
    guest('POST', `/games/scrabble/invitations/${invitations[0].id}/respond`, { decision: 'accept' });
  // The office may delete a game with its XP meanwhile.
  school.server.db.run('DELETE FROM game_results WHERE user_id = ?', [idOf('teacher')]);
  // The invitation was valid when it was sent, but the level is looked at again on acceptance.
  // With the XP restored the same invitation works.
  expect((await accept()).status).toBe(422);
  reward('teacher');
  expect((await accept()).data).toEqual({ game_id: room.id });
});

test('what nobody looked at has ended all the same, and a match too short to count goes by itself', async () => {
  const { players, id } = await openMatch(['AAAAAAA', 'AAAAAAA']);
  const [host] = players as [Send];
  const watchable = async () => (await host('GET', '/games/scrabble/watch')).data;
  expect(await watchable()).toMatchObject([{ id, status: 'active' }]);
  later(3600);
  // The list of matches to watch settles what is overdue before it answers; no player has opened
  // the match in that hour. The ended match is still shown at first, and is gone 301 seconds
  // later.
  expect(await watchable()).toMatchObject([{ id, status: 'finished', finish_reason: 'abandoned' }]);
  later(301);
  expect(await watchable()).toEqual([]);
});

test('a pair is one team on the leaderboard, wherever the two have sat', async () => {
  const { db } = school.server;
  const { id: match } = await openMatch(['AAAAAAA', 'AAAAAAA']);
  const other = await openMatch(['AAAAAAA', 'AAAAAAA']);
  const [one, two] = db.all<{ id: number }>("SELECT id FROM users WHERE username IN ('learner', 'beadle')");
  // Seats 0 and 2 form one side, 1 and 3 the other. The same two people sit on different sides in
  // the two matches and in swapped order: 100 + 50 = 150 and 70 + 60 = 130, together 280.
  for (const [user, room, seat, score] of [
    [one?.id, match, 0, 100],
    [two?.id, match, 2, 50],
    [two?.id, other.id, 1, 70],
    [one?.id, other.id, 3, 60],
  ]) {
    // The rows leave turn_minutes NULL, which is what the statistics look for when the request
    // names no minutes. The matches are real, because match_id refers to them.
    db.run(
      `INSERT INTO scrabble_scores (user_id, match_id, seat, play_mode, category, is_valid, score, xp)
       VALUES (?, ?, ?, 'team', 'classic', 1, ?, 0)`,
      [user ?? 0, room ?? 0, seat ?? 0, score ?? 0],
    );
  }
  const [host] = other.players as [Send];
  const { data } = await host('GET', '/games/scrabble/stats?play_mode=team');
  expect(data.top_teams).toMatchObject([{ total_score: 280 }]);
  expect(data.highest_team_game).toMatchObject({ score: 150 });
});

test('practice teaches by its level, once, and by no made-up score', async () => {
  const learner = await school.signIn('learner');
  const report = {
    client_id: 'one',
    opponent_type: 'bot',
    bot_level: 'expert',
    score: 300,
    opponent_score: 200,
    turns: 30,
    players: 2,
    bingos: 1,
    finish_reason: 'tiles_out',
  };
  const send = (change: object = {}) => learner('POST', '/games/scrabble/practice', { ...report, ...change });
  // Expert practice pays 35 percent of the score: 105 of 300, and 25 for the bingo.
  expect((await send()).data).toEqual({ result_valid: true, xp_awarded: 105 + 25 });
  // The same client_id is the same game, so the XP is reported again but not added again; the
  // profile stays at 130.
  expect((await send()).data.xp_awarded).toBe(130);
  expect((await learner('GET', '/games/scrabble/stats')).data.my_profile).toMatchObject({
    xp: 130,
    level: 2,
  });
  expect((await send({ client_id: 'two', score: 99_999 })).status).toBe(422);
  // Five turns of two players pass the check of the figures, as three own turns can hold one bingo
  // and 300 points. They are too few rounds to count, so the game is accepted without XP.
  expect((await send({ client_id: 'three', turns: 5 })).data).toEqual({ result_valid: false, xp_awarded: 0 });
});
