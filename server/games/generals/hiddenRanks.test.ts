/*
 * Tests that hidden ranks can't be read from any reply, by comparing instead of searching. Each
 * viewer asks for everything, the ranks of the first army are then changed in the database, and
 * everything is asked again: a reply that differs depends on a rank. Opponents and strangers must
 * get identical replies, while the owner and an ally must see a change, which proves that the swap
 * took effect. The last test checks that a seat left while waiting gets a new formation.
 */
import { expect, test } from 'vitest';
import type { ArmyGame, Piece } from '../../../src/games/rules/generals/game.ts';
import { rankCodes } from '../../../src/games/rules/generals/ranks.ts';
import { openTestSchool, type Send } from '../../testSchool.ts';

type School = ReturnType<typeof openTestSchool>;

/** Gives every piece of an army another rank, on the board and in the record. */
function reshuffle({ server }: School, match: number, side: number): void {
  const { game = '' } =
    server.db.get<{ game: string }>('SELECT game FROM game_matches WHERE id = ?', [match]) ?? {};
  // A match that doesn't exist fails here, because an empty text is no JSON.
  const state = JSON.parse(game) as ArmyGame;
  // Each rank moves four places on in the list of codes, and the remainder wraps the end around:
  // the last code becomes the one at index 3. Equal ranks stay equal, and the other armies aren't
  // touched.
  const change = <Entry extends Pick<Piece, 'side' | 'rank'>>(entries: Entry[]) =>
    entries.map((entry) =>
      entry.side === side
        ? { ...entry, rank: rankCodes[(rankCodes.indexOf(entry.rank) + 4) % rankCodes.length] }
        : entry,
    );
  // The pieces are also reversed, so that even their order in a reply must not depend on how they
  // are stored. Opening and moves change along with the board, which keeps the record consistent.
  const changed = {
    ...state,
    pieces: change(state.pieces).reverse(),
    opening: change(state.opening),
    moves: change(state.moves),
  };
  server.db.run('UPDATE game_matches SET game = ? WHERE id = ?', [JSON.stringify(changed), match]);
}

/** All that someone is told who asks for everything, and tries what is forbidden. */
async function allReplies(ask: Send, kind: string, id: number, foreign: number): Promise<string[]> {
  // The order of the replies matters: index 1 is the match itself, and the tests below name it by
  // that number.
  const path = `/games/${kind}`;
  // `foreign` is a square with a piece of the first army, so that the refusals, too, are checked
  // for what they tell.
  const move = { from: foreign, to: foreign + 1, version: 0 };
  const replies = [
    await ask('GET', path),
    await ask('GET', `${path}/${id}`),
    await ask('GET', `${path}/${id}/room-control`),
    await ask('GET', `${path}/watch`),
    await ask('GET', `${path}/watch/${id}`),
    await ask('POST', `${path}/${id}/actions`, { action: 'setup', ...move }),
    await ask('POST', `${path}/${id}/actions`, { action: 'move', ...move }),
  ];
  // The server's time differs from one call to the next and would make equal replies look changed.
  return replies.map((reply) => JSON.stringify(reply).replace(/"server_now":"[^"]*"/, ''));
}

/** The replies that differ; their texts are too long for a report. */
const changes = (before: string[], after: string[]) =>
  before.flatMap((reply, index) => (reply === after[index] ? [] : [index]));

async function openClassic(school: School) {
  const [host, guest, stranger] = (await Promise.all(
    ['learner', 'beadle', 'teacher'].map(school.signIn),
  )) as [Send, Send, Send];
  const { data: room } = await host('POST', '/games/generals', { first_player: 'host' });
  await guest('POST', '/games/generals/join', { code: room.code });
  // The ranks have to stay hidden in a running battle, so both armies get ready here.
  for (const player of [host, guest]) {
    await player('POST', `/games/generals/${room.id}/actions`, { action: 'ready' });
  }
  return { id: room.id as number, host, others: [guest, stranger] };
}

async function openBattle(school: School) {
  const [host, foe, ally, last, stranger] = (await Promise.all(
    ['learner', 'beadle', 'teacher', 'adviser', 'nurse'].map(school.signIn),
  )) as [Send, Send, Send, Send, Send];
  const form = { format: 'allies', opponents: 'online' };
  const { data: room } = await host('POST', '/games/battle-generals', form);
  // They join one after another, because the order gives the seats: the teacher comes third, on
  // side 2, as the host's ally.
  for (const player of [foe, ally, last]) {
    await player('POST', '/games/battle-generals/join', { code: room.code });
  }
  for (const player of [host, foe, ally, last]) {
    await player('POST', `/games/battle-generals/${room.id}/actions`, { action: 'ready' });
  }
  return { id: room.id as number, host, ally, others: [foe, last, stranger] };
}

/** Any step of the first army. */
async function step(player: Send, kind: string, id: number) {
  const { data: game } = await player('GET', `/games/${kind}/${id}`);
  const { pieces, columns } = game.state as { pieces: Piece[]; columns: number };
  const taken = new Set(pieces.map(({ square }) => square));
  // The first army marches towards lower squares in the classic game and towards higher ones in
  // the battle.
  const forward = kind === 'generals' ? -columns : columns;
  // Takes the first piece with a free square ahead, so the step never starts a challenge.
  const piece = pieces.find(({ side, square }) => side === 0 && !taken.has(square + forward)) as Piece;
  const move = { action: 'move', from: piece.square, to: piece.square + forward, version: game.version };
  expect((await player('POST', `/games/${kind}/${id}/actions`, move)).status).toBe(200);
  // The new square is handed back so that the others can try to move the piece standing there.
  return move.to;
}

test('an opponent, a spectator and a stranger learn no rank while the match runs', async () => {
  const school = openTestSchool();
  const { id, host, others } = await openClassic(school);
  const moved = await step(host, 'generals', id);
  // Gives seven replies for each viewer in a fixed order, so the lists before and after can be
  // compared by index.
  const askAll = async () =>
    (await Promise.all(others.map((ask) => allReplies(ask, 'generals', id, moved)))).flat();
  // Everything is asked before the swap; the replies from then are the measure for those after it.
  const before = await askAll();
  const own = await allReplies(host, 'generals', id, 0);
  reshuffle(school, id, 0);
  expect(changes(before, await askAll())).toEqual([]);
  // The host sees the own ranks change, and only in the match itself: the list, the room control
  // and the watch pages stay the same.
  expect(changes(own, await allReplies(host, 'generals', id, 0))).toEqual([1]);

  await host('POST', `/games/generals/${id}/actions`, { action: 'resign' });
  const { data: end } = await (others[0] as Send)('GET', `/games/generals/${id}`);
  // Once the match is over, the opponent may see every rank.
  expect(end.state.pieces.every(({ rank }: Piece) => rank)).toBe(true);
  school.server.close();
});

test('in a battle only allies know each other’s ranks', async () => {
  const school = openTestSchool();
  const { id, host, ally, others } = await openBattle(school);
  const moved = await step(host, 'battle-generals', id);
  const askAll = async () =>
    (await Promise.all(others.map((ask) => allReplies(ask, 'battle-generals', id, moved)))).flat();
  const before = await askAll();
  // The ally asks about square 0, since only the change in the view of the match counts here.
  const known = await allReplies(ally, 'battle-generals', id, 0);
  reshuffle(school, id, 0);
  expect(changes(before, await askAll())).toEqual([]);
  // The ally's view changes with the host's ranks, just as the host's own does in the classic
  // game.
  expect(changes(known, await allReplies(ally, 'battle-generals', id, 0))).toEqual([1]);
  school.server.close();
});

test('who leaves a waiting battle takes no knowledge of its formation along', async () => {
  const school = openTestSchool();
  const [host, guest] = (await Promise.all(['learner', 'beadle'].map(school.signIn))) as [Send, Send];
  const { data: room } = await host('POST', '/games/battle-generals', { opponents: 'online' });
  const path = '/games/battle-generals';
  const armyOf = (game: { state: { pieces: Piece[] } }) => game.state.pieces.filter(({ side }) => side === 1);
  const { data: joined } = await guest('POST', `${path}/join`, { code: room.code });
  // Resigning while the room still waits gives the seat back, so the same guest can join again.
  await guest('POST', `${path}/${room.id}/actions`, { action: 'resign' });
  const { data: again } = await guest('POST', `${path}/join`, { code: room.code });
  expect(armyOf(again)).toHaveLength(21);
  // The new army has the full 21 pieces but stands differently, so what the guest saw the first
  // time is worth nothing.
  expect(armyOf(again)).not.toEqual(armyOf(joined));
  school.server.close();
});
