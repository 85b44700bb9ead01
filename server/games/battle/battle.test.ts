/*
 * Plays whole battles through the HTTP routes of a test school, with one signed-in sender per
 * player. The tests cover a battle against bots, an online room from its first seat to its last
 * army, and the signs of the armies. Each test opens its own school and closes its server at the
 * end. Within a test the order of requests matters, because each one moves the same battle on.
 */
import { expect, test } from 'vitest';
import { openTestSchool, type Send } from '../../testSchool.ts';

const path = '/games/battle-generals';
type Army = { side: number };

test('a learner fights three bots, and giving up ends the battle', async () => {
  const school = openTestSchool();
  const learner = await school.signIn('learner');
  const form = {
    format: 'allies',
    opponents: 'terrorist',
    banner: '🐉',
    bot_levels: ['major', 'random', 'general_5'],
  };
  const { data: battle } = await learner('POST', path, form);
  // Bots are numbered by seat, so the first one, on side 1, is "bot 2". Side 2 is the learner's
  // ally and has no faction even against "terrorist" opponents. Its name is not checked, because
  // its level was asked for as random.
  expect(battle).toMatchObject({
    status: 'setup',
    players: [
      { banner: '🐉', bot: false, faction: null },
      { name: 'Major bot 2', bot: true, faction: 'fictional' },
      { bot: true, faction: null },
      { name: 'General 5 bot 4', faction: 'fictional' },
    ],
    state: { teams: true, columns: 14, eliminated: [], ready: [false, true, true, true] },
  });
  // Collects the sides of which the learner sees at least one rank. In the allied format these are
  // the learner's own side 0 and the ally on side 2.
  const known = new Set(
    battle.state.pieces.filter(({ rank }: { rank?: string }) => rank).map(({ side }: Army) => side),
  );
  expect([...known].sort()).toEqual([0, 2]);
  const actions = `${path}/${battle.id}/actions`;
  // The bots were ready from the start, so this is the last army to lock and the battle begins.
  await learner('POST', actions, { action: 'ready' });
  const { data: end } = await learner('POST', actions, { action: 'resign' });
  // The ally on side 2 is not listed as eliminated, yet the battle is over. The winner reads -1
  // because no single army won.
  expect(end).toMatchObject({ status: 'finished', state: { winner: -1, eliminated: [0] } });
  // An unknown level refuses the whole request and is not replaced by a default.
  expect((await learner('POST', path, { ...form, bot_levels: ['marshal'] })).status).toBe(422);
  school.server.close();
});

test('armies lock only when every seat is taken, and the last one standing wins', async () => {
  const school = openTestSchool();
  const [host, second, third] = (await Promise.all(['learner', 'beadle', 'teacher'].map(school.signIn))) as [
    Send,
    Send,
    Send,
  ];
  const { data: room } = await host('POST', path, { format: 'three', opponents: 'online' });
  expect(room.players.map(({ name }: { name: string }) => name).slice(1)).toEqual(['Open seat', 'Open seat']);
  const actions = `${path}/${room.id}/actions`;
  // Two seats are still open, so the room is waiting and the host cannot lock yet.
  expect((await host('POST', actions, { action: 'ready' })).status).toBe(422);
  const { data: joined } = await second('POST', `${path}/join`, { code: room.code, banner: '🐺' });
  expect(joined.players[1]).toMatchObject({ banner: '🐺', side: 1 });
  await third('POST', `${path}/join`, { code: room.code, banner: 'not a sign' });
  // The third player is left out on purpose, which keeps the battle in setup for the next step.
  for (const player of [host, second]) await player('POST', actions, { action: 'ready' });
  // The first army leaves while the third one still deploys.
  await host('POST', actions, { action: 'resign' });
  const { data: begun } = await third('POST', actions, { action: 'ready' });
  // Side 0 is out before the first move, so the turn falls to side 1.
  expect(begun).toMatchObject({ status: 'active', state: { turn: 1, eliminated: [0] } });
  // Whoever wants to watch finds it in the list, and sees no rank.
  const watcher = await school.signIn('nurse');
  expect((await watcher('GET', path)).data).toMatchObject([{ id: room.id, status: 'active' }]);
  const { data: seen } = await watcher('GET', `${path}/${room.id}`);
  // Searching the whole text finds a rank at any depth of the answer, not just among the pieces.
  expect(JSON.stringify(seen)).not.toContain('"rank"');
  // An army that has already given up cannot do so again.
  expect((await host('POST', actions, { action: 'resign' })).status).toBe(422);
  const { data: end } = await second('POST', actions, { action: 'resign' });
  expect(end).toMatchObject({ status: 'finished', state: { winner: 2 } });
  school.server.close();
});

test('no two armies have the same sign', async () => {
  const school = openTestSchool();
  const [host, second, third] = (await Promise.all(['learner', 'beadle', 'teacher'].map(school.signIn))) as [
    Send,
    Send,
    Send,
  ];
  const { data: room } = await host('POST', path, { format: 'three', opponents: 'online', banner: '🚩' });
  const join = (player: Send, banner: string) => player('POST', `${path}/join`, { code: room.code, banner });
  const [, , last] = room.players;
  // The wanted sign was set aside for the open seat on side 2, and the player who joins on side 1
  // gets it all the same.
  expect((await join(second, last.banner)).data.players[1].banner).toBe(last.banner);
  const { data: full } = await join(third, '🚩');
  // The third player asks for the host's sign, and the seat's first sign has gone to the second
  // player. Three different signs show that another one was given.
  expect(new Set(full.players.map(({ banner }: { banner: string }) => banner)).size).toBe(3);
  school.server.close();
});
