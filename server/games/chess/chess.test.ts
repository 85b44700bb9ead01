/*
 * Plays chess through the routes of a test school: whole matches between two accounts, clocks,
 * bots, draws, practice results and invitations. Each test opens a school of its own and closes
 * its server at the end, so no test sees the accounts or matches of another. Time is moved by
 * setting the server's clock, and the next request then shows what that has done. Most matches
 * begin in openMatch, which returns the signed-in players and the path of their match.
 */
import { expect, test } from 'vitest';
import { startPosition } from '../../../src/games/rules/chess/position.ts';
import { openTestSchool } from '../../testSchool.ts';

/** The shortest mate: black wins. */
const foolsMate = ['f3', 'e5', 'g4', 'Qh4#'];

/**
 * Seats the learner as white and the teacher as black, because the host begins. The form is spread
 * last, so a test can add a mode and a limit or replace the first player.
 */
async function openMatch(form: object = {}) {
  const school = openTestSchool();
  const white = await school.signIn('learner');
  const black = await school.signIn('teacher');
  const { data: room } = await white('POST', '/games/chess', { first_player: 'host', ...form });
  // The code is sent in lower case to show that joining does not depend on how it was typed.
  const { data: match } = await black('POST', '/games/chess/join', { code: room.code.toLowerCase() });
  const path = `/games/chess/${match.id}`;
  // The clocks stand until both players have opened the board. Without these reads the test of the
  // clock would see no time pass.
  for (const player of [white, black]) await player('GET', path);
  return { school, white, black, match, path };
}

test('two players play to the end, and learn from it once', async () => {
  const { school, white, black, match, path } = await openMatch();
  expect(match).toMatchObject({ status: 'active', my_color: 'b', fen: startPosition, clocks: { w: null } });

  // The board is the right one, so only the turn can be the reason for the refusal: white has not
  // moved yet.
  const early = await black('POST', `${path}/moves`, { san: 'e5', expected_fen: startPosition });
  expect(early).toMatchObject({ status: 422, message: 'It is not your turn.' });

  let { fen } = match;
  // Even turns are white's and odd ones black's: f3 is turn 0, and the mating Qh4# is turn 3.
  for (const [turn, san] of foolsMate.entries()) {
    const player = turn % 2 ? black : white;
    // Both sends carry the same request_id. It has to be recognised before the rules are asked,
    // since by then it is the other side's turn and the expected board is out of date.
    const move = { san, expected_fen: fen, request_id: `move-${turn}` };
    const { data } = await player('POST', `${path}/moves`, move);
    // The reply was lost, and the phone sends the same again.
    const again = await player('POST', `${path}/moves`, move);
    // After turn 0 there is one move, not two, though the move was sent twice.
    expect(again.data.moves).toHaveLength(turn + 1);
    fen = data.fen;
  }
  const { data: end } = await white('GET', path);
  expect(end).toMatchObject({ status: 'finished', winner: 'b', finish_reason: 'checkmate' });
  const profile = async (player: typeof white) => (await player('GET', '/games/chess/stats')).data.my_profile;
  // The mating move was sent twice as well, so 200 XP here would mean that the result had been
  // counted for each request.
  expect(await profile(black)).toMatchObject({ xp: 100, wins: 1, level: 2 });
  expect(await profile(white)).toMatchObject({ xp: 15, wins: 0, played: 1 });
  school.server.close();
});

test('a clock runs on the server, and ends the match of whoever has left', async () => {
  const { school, white, black, path } = await openMatch({ mode: 'blitz', time_seconds: 60 });
  const { clock } = school.server;
  // Sets the clock relative to its present time, so calls add up: 20, 5 and 56 seconds make 81.
  const later = (seconds: number) => clock.set(new Date(clock.now().getTime() + seconds * 1000));
  later(20);
  const { data } = await white('POST', `${path}/moves`, { san: 'e4', expected_fen: startPosition });
  // White has thought for 20 of 60 seconds. Black's clock is untouched, as only the side to move
  // loses time.
  expect(data.clocks).toEqual({ w: 40, b: 60 });
  later(5);
  // Black already knows this version, yet the poll must still bring clocks that have run on.
  const poll = await black('GET', `${path}?known_version=${data.version}`);
  expect(poll.data.clocks).toEqual({ w: 40, b: 55 });
  // With the 5 seconds before, black has now thought for 61 of 60. White's read alone must end the
  // match, and the clock stops at 0 instead of going below it.
  later(56);
  const { data: end } = await white('GET', path);
  expect(end).toMatchObject({ winner: 'w', finish_reason: 'timeout', clocks: { w: 40, b: 0 } });
  // The match is over, so the request conflicts with its state; this is a 409, not the 422 of a
  // broken rule.
  expect((await black('POST', `${path}/actions`, { type: 'resign' })).status).toBe(409);
  school.server.close();
});

test('a bot takes the seat of an opponent who never comes, and answers by itself', async () => {
  const school = openTestSchool();
  const player = await school.signIn('learner');
  const { data: room } = await player('POST', '/games/chess', { first_player: 'host' });
  const path = `/games/chess/${room.id}`;
  const { clock } = school.server;
  const later = (seconds: number) => clock.set(new Date(clock.now().getTime() + seconds * 1000));
  later(60);
  await player('POST', `${path}/room-control`, { action: 'fill_bots' });
  const { data } = await player('POST', `${path}/moves`, { san: 'e4', expected_fen: startPosition });
  // The bot has not answered yet: no time has passed on the server's clock since the move, and it
  // pauses for 800 milliseconds.
  expect(data).toMatchObject({ bot: true, players: [{}, { id: null, color: 'b' }], moves: [{ san: 'e4' }] });
  // One second is longer than the bot's pause, so the next read finds its answer as the second
  // move.
  later(1);
  expect((await player('GET', path)).data.moves).toHaveLength(2);
  school.server.close();
});

test('a draw needs both', async () => {
  const { school, white, black, path } = await openMatch();
  await white('POST', `${path}/actions`, { type: 'offer_draw' });
  // White's own offer stands, and accepting looks for one from the other side. Only black's
  // acceptance below can end the match.
  expect((await white('POST', `${path}/actions`, { type: 'accept_draw' })).status).toBe(422);
  const { data } = await black('POST', `${path}/actions`, { type: 'accept_draw' });
  expect(data).toMatchObject({ status: 'finished', winner: null, finish_reason: 'draw' });
  school.server.close();
});

test('a result against a bot counts once, and only when it can be replayed', async () => {
  const school = openTestSchool();
  const learner = await school.signIn('learner');
  // The client sends moves and its colour but claims no result; that has to follow from the
  // replay.
  const game = (moves: string[], client_id = 'solo-1') => ({
    client_id,
    player_color: 'b',
    bot_level: 'random',
    moves: moves.map((san) => ({ san })),
  });
  const send = (body: object) => learner('POST', '/games/chess/practice', { ...body });
  // Black mates in these moves, which is worth the 100 XP of a win, but the profile's count of
  // wins stays at 0 for a game against a bot.
  expect((await send(game(foolsMate))).data).toMatchObject({
    xp_awarded: 100,
    profile: { xp: 100, wins: 0 },
  });
  // The same client_id again: the answer repeats the 100 XP awarded, and the total does not grow
  // to 200.
  expect((await send(game(foolsMate))).data).toMatchObject({ xp_awarded: 100, profile: { xp: 100 } });
  // Without the mating move the game is unfinished, so there is no result to record.
  expect((await send(game(foolsMate.slice(0, 3), 'solo-2'))).status).toBe(422);
  // After e4 it is black's turn, and no black king can reach e4 from e8.
  expect((await send(game(['e4', 'Ke4'], 'solo-3'))).status).toBe(422);
  school.server.close();
});

test('an invited schoolmate is seated, and nobody else is asked', async () => {
  const school = openTestSchool();
  const host = await school.signIn('learner');
  const guest = await school.signIn('teacher');
  const { data: room } = await host('POST', '/games/chess', {});
  const account = "SELECT id, lastname FROM users WHERE username = 'teacher'";
  const teacher = school.server.db.get<{ id: number; lastname: string }>(account);
  const search = `/games/chess/players?q=${teacher?.lastname}`;
  const found = (await host('GET', search)).data.find(({ id }: { id: number }) => id === teacher?.id);
  // Invites the guest anew and returns the path for the answer. It runs twice for the same room,
  // before and after the guest has declined.
  const ask = async () => {
    await host('POST', `/games/chess/${room.id}/invitations`, { user_id: found.id });
    const { invitations } = (await guest('GET', '/games/chess/presence')).data;
    // Arrays must match in length too, so exactly one invitation is pending, even after the second
    // asking.
    expect(invitations).toMatchObject([{ mode: 'classic', time_seconds: null }]);
    return `/games/chess/invitations/${invitations[0].id}/respond`;
  };
  const declined = await ask();
  const told = async () =>
    (await host('GET', '/notifications')).data.items.filter(({ title }: { title: string }) =>
      title.endsWith(' declined your challenge'),
    );
  // A repeated answer must not tell the host twice: one notification is expected below.
  for (const _ of ['sent', 'sent again']) {
    await guest('POST', declined, { decision: 'decline', message: 'After class, please.' });
  }
  expect(await told()).toMatchObject([
    { message: '“After class, please.”', link: `/games/chess?game=${room.id}` },
  ]);
  const answer = await ask();
  // The client shows no invitation twice.
  expect(answer).not.toBe(declined);
  // The host sent the invitation but is not the one invited, so for them it does not exist.
  expect((await host('POST', answer, { decision: 'accept' })).status).toBe(404);
  expect((await guest('POST', answer, { decision: 'accept' })).data).toEqual({ game_id: room.id });
  expect((await guest('GET', '/games/chess/presence')).data.invitations).toEqual([]);
  const parent = await school.signIn('parent');
  // The parent is allowed to search but gets an empty list.
  expect((await parent('GET', '/games/chess/players?q=ocampo')).data).toEqual([]);
  school.server.close();
});

test.each([
  ['ends the match without a result', false],
  ['changes nothing for who has been at the board', true],
])('declining what was accepted without an answer %s', async (_what, hasCome) => {
  const school = openTestSchool();
  const { db } = school.server;
  const host = await school.signIn('learner');
  const guest = await school.signIn('teacher');
  const { data: room } = await host('POST', '/games/chess', {});
  const invited = db.get<{ id: number }>("SELECT id FROM users WHERE username = 'teacher'");
  await host('POST', `/games/chess/${room.id}/invitations`, { user_id: invited?.id });
  const { invitations } = (await guest('GET', '/games/chess/presence')).data;
  const respond = (decision: string) =>
    guest('POST', `/games/chess/invitations/${invitations[0].id}/respond`, { decision });
  await respond('accept');
  // Reading the match is what counts as having been at the board; accepting alone does not.
  if (hasCome) await guest('GET', `/games/chess/${room.id}`);
  // Both declines get the same answer, whether or not the first has changed anything.
  for (const _ of ['sent', 'sent again']) expect((await respond('decline')).data).toEqual({ game_id: null });
  expect((await host('GET', `/games/chess/${room.id}`)).data).toMatchObject(
    hasCome ? { status: 'active' } : { status: 'finished', finish_reason: 'cancelled', winner: null },
  );
  const told = db.all("SELECT 1 FROM notifications WHERE title LIKE '% declined your challenge'");
  // One notification for two declines if the guest never came, and none if the match goes on.
  expect(told).toHaveLength(hasCome ? 0 : 1);
  // A cancelled match leaves no result for either player, and one that still runs has none yet.
  expect(db.all('SELECT 1 FROM game_results WHERE match_id = ?', [room.id])).toEqual([]);
  school.server.close();
});
