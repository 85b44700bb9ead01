/*
 * Plays two small tournaments from sign-up to champion through real requests, one at the counting
 * table with two players and one in chess with four. The steps of a test build on each other,
 * since each request changes the state that the next one expects. The server a test opens leaves
 * its closing in `close`, which runs after that test.
 */
import { afterEach, expect, test } from 'vitest';
import { openTestSchool, type Send } from '../../testSchool.ts';
import { openCountingTable } from './testTable.ts';

/**
 * Does nothing at first, so that the hook can run even when a test fails before it has opened a
 * server.
 */
let close = () => {};
afterEach(() => close());

test('two players meet, and the winner is the champion', async () => {
  const table = openCountingTable();
  close = table.close;
  const ana = await table.signIn('learner');
  const ben = await table.signIn('beadle');
  const teacher = await table.signIn('teacher');
  const event = async () => (await ana('GET', '/tournaments')).data[0];
  // With its spaces the name has 4 characters and would pass the minimum of 3; it is refused
  // because only `ab` counts.
  expect((await ana('POST', '/tournaments', { name: ' ab ' })).status).toBe(422);
  const { data } = await ana('POST', '/tournaments', { name: 'Intramurals' });
  const path = `/tournaments/${data.id}`;
  // Whoever creates a tournament for two is entered at once, so there is one player of two here.
  expect((await ana('POST', `${path}/start`)).status).toBe(422);
  await ben('POST', `${path}/registration`);
  // Sent again, the registration takes no second place and is no error.
  await ben('POST', `${path}/registration`);
  expect((await teacher('POST', `${path}/registration`)).status).toBe(422);
  expect(await event()).toMatchObject({ status: 'registration', challenger_id: expect.any(Number) });
  expect((await ben('POST', `${path}/start`)).status).toBe(403);
  await ana('POST', `${path}/start`);
  // The second start finds the tournament active and opens no other match.
  await ana('POST', `${path}/start`);
  const { game_id, challenger_id } = await event();
  expect((await ben('GET', '')).data).toMatchObject([{ id: game_id, status: 'active' }]);
  await ana('POST', `/${game_id}/actions`, { action: 'resign' });
  // Nobody asked to advance: reading the list does that for games of two.
  expect(await event()).toMatchObject({ status: 'finished', champion_id: challenger_id, game_id });
});

test('four chess players meet in semifinals and a final; a draw is played again with the colours turned', async () => {
  const school = openTestSchool();
  close = () => school.server.close();
  const names = ['learner', 'beadle', 'teacher', 'adviser'];
  const ids = names.map(
    (name) => school.server.db.get<{ id: number }>('SELECT id FROM users WHERE username = ?', [name])?.id,
  );
  const players: Send[] = [];
  for (const name of names) players.push(await school.signIn(name));
  const [ana, ben, tess, pat] = players as [Send, Send, Send, Send];
  const path = '/games/chess/tournaments';
  const { data } = await ana('POST', path, { name: 'Castle Cup' });
  for (const player of players) await player('POST', `${path}/${data.id}/registration`);
  await ana('POST', `${path}/${data.id}/start`);
  const matches = async () => (await ana('GET', path)).data[0].matches;
  const act = (player: Send, game: number, type: string) =>
    player('POST', `/games/chess/${game}/actions`, { type });

  // Entered as ana, ben, tess, pat, so the first meets the last: ana plays pat, and ben plays
  // tess.
  const [first, second] = await matches();
  expect(first).toMatchObject({ white_id: ids[0], black_id: ids[3], status: 'active', winner: null });
  await act(pat, first.game_id, 'resign');
  await act(ben, second.game_id, 'offer_draw');
  await act(tess, second.game_id, 'accept_draw');
  expect(await matches()).toMatchObject([{ winner: 'w' }, { status: 'finished', winner: null }]);

  // Ben is not the organizer, yet may advance. One match has no winner, so it is replayed and no
  // final is paired.
  await ben('POST', `${path}/${data.id}/advance`);
  const [, replay] = await matches();
  expect(replay).toMatchObject({ id: second.id, white_id: ids[2], black_id: ids[1], status: 'active' });
  await act(tess, replay.game_id, 'resign');
  // The first call pairs the final, the second finds it still running and changes nothing.
  await ben('POST', `${path}/${data.id}/advance`);
  await ben('POST', `${path}/${data.id}/advance`);
  const [, , final] = await matches();
  expect(final).toMatchObject({ round: 2, white_id: ids[0], black_id: ids[1] });
  await act(ana, final.game_id, 'resign');
  await ben('POST', `${path}/${data.id}/advance`);
  expect((await ana('GET', path)).data[0]).toMatchObject({ status: 'finished', champion_id: ids[1] });
});
