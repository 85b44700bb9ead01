/*
 * Plays dama and damath over HTTP against a school opened for each test. The first test sends a
 * refused move, a legal one and two simultaneous requests for the bot's turn, then counts the
 * recorded moves. The second sets the server clock forward and reads the room, since the reading
 * itself brings turn and match up to date.
 */
import { expect, test } from 'vitest';
import { openTestSchool, type Send } from '../../testSchool.ts';

type Legal = { from: number; to: number };

test('a learner plays the bot, whose turn is played once however many ask for it', async () => {
  const school = openTestSchool();
  const learner = await school.signIn('learner');
  const { data: game } = await learner('POST', '/games/dama', {
    bot: true,
    bot_level: 'college',
    first_player: 'host',
  });
  expect(game).toMatchObject({ status: 'active', bot: true, my_side: 0, state: { turn: 0 } });
  const path = `/games/dama/${game.id}/actions`;
  // The version is the current one, so the refusal comes from the rules of the game.
  const wrong = await learner('POST', path, { action: 'move', from: 40, to: 17, version: game.version });
  expect(wrong).toMatchObject({ status: 422, message: 'That move is not allowed.' });

  const [first] = game.legal as Legal[];
  const { data: moved } = await learner('POST', path, { action: 'move', ...first, version: game.version });
  expect(moved.state).toMatchObject({ turn: 1, moves: [{ side: 0 }] });
  // Both requests carry the version from before the bot's move; the second must get the finished
  // turn, not another move.
  const asked = await Promise.all(
    [1, 2].map(() => learner('POST', path, { action: 'bot', version: moved.version })),
  );
  expect(asked.map(({ data }) => data.state.moves.length)).toEqual([2, 2]);
  // Two moves give three positions: the opening and the board after each move.
  expect(asked[0]?.data.state.replay).toHaveLength(3);
  school.server.close();
});

test('in damath the minute of a turn and the match’s own time run on the server', async () => {
  const school = openTestSchool();
  const { clock } = school.server;
  const [host, guest] = (await Promise.all(['learner', 'teacher'].map(school.signIn))) as [Send, Send];
  const { data: room } = await host('POST', '/games/damath', { first_player: 'host', variant: 'integer' });
  await guest('POST', '/games/damath/join', { code: room.code });
  for (const player of [host, guest]) await player('GET', `/games/damath/${room.id}`);
  const later = async (minutes: number) => {
    clock.set(new Date(clock.now().getTime() + minutes * 60_000));
    return (await guest('GET', `/games/damath/${room.id}`)).data;
  };
  expect((await later(0.5)).state.turn).toBe(0);
  // 0.5 and 0.6 add up to 1.1 minutes, just past the one minute of a turn.
  expect((await later(0.6)).state.turn).toBe(1);
  const end = await later(20);
  expect(end).toMatchObject({ status: 'finished', state: { reason: 'time_up', winner: null } });
  school.server.close();
});
