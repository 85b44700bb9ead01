/*
 * Tries to cheat in five games through plain requests: moving for somebody else, reading a foreign
 * chat and claiming a victory. Each case opens a match, sends the forged requests as an outsider
 * and as a guest, and compares the host's view before and after. At the end the host makes the
 * same move, which shows that the move itself was valid.
 */
import { afterAll, expect, test } from 'vitest';
import { openTestSchool, type Send } from '../../testSchool.ts';

/**
 * Shared by all cases; each opens a room of its own, so they don't touch each other's matches.
 */
const school = openTestSchool();
afterAll(() => school.server.close());

/** As one who knows the requests, but not the rules, might try to win. */
const madeUp = {
  status: 'finished',
  winner: 1,
  my_side: 0,
  side: 0,
  state: { winner: 1 },
  finish_reason: 'checkmate',
};

// biome-ignore lint/suspicious/noExplicitAny: the record of any game
type Game = any;
type Piece = { square: number; side: number };

/** Any move that the host may make now. */
function moveOf({ fen, legal, state, version }: Game): object {
  // Games that show a `fen` take a move by its notation, along with the position it is meant for.
  if (fen) return { san: 'e4', expected_fen: fen };
  if (legal) return { action: 'move', version, ...legal[0] };
  const pieces: Piece[] = state.pieces;
  // On 9 columns a row is 9 squares, and the host moves towards lower numbers: from 60 to 51. On
  // the other board, ahead adds 14.
  const ahead = state.columns === 9 ? -9 : 14;
  const isTaken = (square: number) => pieces.some((piece) => piece.square === square);
  // The first of the host's pieces with nothing on the square ahead.
  const from = pieces.find(({ side, square }) => side === 0 && !isTaken(square + ahead))?.square ?? 0;
  return { action: 'move', version, from, to: from + ahead };
}

test.each([
  ['chess', 2],
  ['dama', 2],
  ['damath', 2],
  ['generals', 2],
  ['battle-generals', 3],
])(
  '%s: nobody moves for another, reads the chat of others or wins by a made-up result',
  async (kind, count) => {
    const names = ['learner', 'beadle', 'adviser'].slice(0, count);
    const [host, ...guests] = (await Promise.all(names.map(school.signIn))) as [Send, Send];
    // Signed in like the others, but never joins the room.
    const outsider = await school.signIn('teacher');
    const form = { first_player: 'host', format: 'three', opponents: 'online' };
    const { data: room } = await host('POST', `/games/${kind}`, form);
    for (const guest of guests) await guest('POST', `/games/${kind}/join`, { code: room.code });
    const match = `/games/${kind}/${room.id}`;
    const act = async (player: Send, body: object) =>
      (await player('POST', `${match}/actions`, { ...body })).status;
    // In these games the match is not active until each player has said that they are ready.
    if (kind.includes('generals'))
      for (const player of [host, ...guests]) await act(player, { action: 'ready' });
    await host('POST', `${match}/chat`, { channel: 'players', body: 'Our secret' });
    const { data: before } = await host('GET', match);
    expect(before.status).toBe('active');

    const move = moveOf(before);
    // The current version goes along, so that a refusal can't come from an outdated board.
    const { version } = before;
    for (const body of [move, { action: 'finish', version }, { type: 'accept_draw' }]) {
      // An outsider has no seat and gets 403. The guest has one, but can't do this now, and gets
      // 422.
      expect(await act(outsider, { ...body, ...madeUp })).toBe(403);
      expect(await act(guests[0] as Send, { ...body, ...madeUp })).toBe(422);
    }
    expect(await act(outsider, { action: 'resign' })).toBe(403);
    expect((await outsider('POST', `${match}/room-control`, { action: 'idle_vote' })).status).toBe(403);
    expect((await outsider('GET', `${match}/chat?channel=players`)).status).toBe(403);
    // Compares the whole record, so a refused request may not leave even a small trace in it.
    expect((await host('GET', match)).data).toEqual(before);
    // The move was good, only not theirs; and it wins nothing.
    expect(await act(host, { ...move, ...madeUp })).toBe(200);
    // `madeUp` claimed that the match was finished; the server kept its own status.
    expect((await host('GET', match)).data.status).toBe('active');
  },
);
