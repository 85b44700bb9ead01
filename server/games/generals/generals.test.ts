/*
 * Plays the classic game of the Generals over HTTP, once between two learners and once against the
 * bot. The first test follows the status from waiting through setup to active and tries actions
 * that come too early or twice. The second plays one move for each side, resigns and compares the
 * record with the final board.
 */
import { expect, test } from 'vitest';
import { openTestSchool, type Send } from '../../testSchool.ts';

const path = '/games/generals';

/**
 * The learner hosts on side 0 and has the first turn, unless `form` says otherwise.
 */
async function openRoom(form: object = {}) {
  const school = openTestSchool();
  const [host, guest] = (await Promise.all(['learner', 'beadle'].map(school.signIn))) as [Send, Send];
  const { data: room } = await host('POST', path, { first_player: 'host', ...form });
  return { school, host, guest, room, actions: `${path}/${room.id}/actions` };
}

test('both armies deploy, and the game begins when the second one is ready', async () => {
  const { school, host, guest, room, actions } = await openRoom();
  expect(room).toMatchObject({ status: 'waiting', my_side: 0, state: { ready: [false, false] } });
  const front = room.state.pieces.find(({ side }: { side: number }) => side === 0);
  const { data: moved } = await host('POST', actions, { action: 'setup', from: front.square, to: 71 });
  expect(moved.state.pieces.find(({ square }: { square: number }) => square === 71)).toEqual({
    ...front,
    square: 71,
  });
  expect((await host('POST', actions, { action: 'setup', from: 71, to: 40 })).status).toBe(422);
  // The host gets ready before anyone has joined, and the mark must outlast the join.
  await host('POST', actions, { action: 'ready' });
  const { data: joined } = await guest('POST', `${path}/join`, { code: room.code });
  expect(joined).toMatchObject({ status: 'setup', my_side: 1, state: { ready: [true, false] } });
  // The version is the current one, so the move is refused for coming before the battle and not
  // for being outdated.
  const early = await host('POST', actions, { action: 'move', from: 45, to: 36, version: joined.version });
  expect(early.message).toBe('It is not your turn.');
  const { data: begun } = await guest('POST', actions, { action: 'ready' });
  expect(begun).toMatchObject({ status: 'active', state: { turn: 0, moves: [] } });
  // Out of turn, nobody can make the board anew under the opponent's move.
  expect((await guest('POST', actions, { action: 'ready' })).status).toBe(422);
  // An equal version shows that the refused 'ready' left nothing behind in the match.
  const { data: unchanged } = await host('GET', `${path}/${room.id}`);
  expect(unchanged.version).toBe(begun.version);
  school.server.close();
});

test('a match against the bot goes to its end, and the record can be replayed', async () => {
  const { school, host, room, actions } = await openRoom({ bot: true, bot_level: 'sergeant' });
  expect(room).toMatchObject({
    status: 'setup',
    bot: true,
    players: [{ side: 0 }, { name: 'Sergeant bot' }],
  });
  let { data: game } = await host('POST', actions, { action: 'ready' });
  expect(game.status).toBe('active');
  // The board has 9 columns and side 0 moves towards lower numbers. A piece below square 54 stands
  // in its front row, for example on 45, with 36 free ahead.
  const mine = game.state.pieces.find(
    ({ square, side }: { square: number; side: number }) => side === 0 && square < 54,
  );
  game = (
    await host('POST', actions, {
      action: 'move',
      from: mine.square,
      to: mine.square - 9,
      version: game.version,
    })
  ).data;
  // Both requests name the same version, and the bot may still move only once.
  const ask = { action: 'bot', version: game.version };
  const asked = await Promise.all([host('POST', actions, ask), host('POST', actions, ask)]);
  expect(asked.map(({ data }) => data.state.moves.length)).toEqual([2, 2]);
  const { data: end } = await host('POST', actions, { action: 'resign' });
  expect(end).toMatchObject({ status: 'finished', state: { winner: 1, reason: 'resignation' } });
  const { data: watched } = await host('GET', `${path}/watch/${room.id}`);
  // The opening and two moves make three positions; the resignation adds none.
  expect(watched.state.replay).toHaveLength(3);
  // sort() compares numbers as text, which does no harm here, since both lists are ordered the
  // same way.
  const squares = (pieces: { square: number }[]) => pieces.map(({ square }) => square).sort();
  expect(squares(watched.state.replay.at(-1).pieces)).toEqual(squares(end.state.pieces));
  school.server.close();
});
