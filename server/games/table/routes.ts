/*
 * Ties the addresses of the table games to the functions that answer them. A referee goes in, and
 * a record of routes for its kind of game comes out, with the room requests merged into those of
 * the board. The wrappers around a handler decide who may call it and how a repeated call is
 * treated. Handlers that yield a match pass it through `recordOf`, which makes the reply, and
 * nothing is kept here between requests.
 */
import type { BoardKind, UnchangedGame } from '../../../src/games/table/types.ts';
import type { Routes } from '../../core/api.ts';
import { everyone, inPlay, managers } from '../../core/callers.ts';
import { type Call, pathId } from '../../core/request.ts';
import { undoable } from '../../core/undoable.ts';
import { noteLeft } from '../presence.ts';
import { act } from './actions.ts';
import { bracketRoutes } from './brackets.ts';
import { sendMessage, showChat } from './chat.ts';
import { withoutStrangers } from './families.ts';
import { administrate, listMatches, listWatchable, watchMatch } from './lists.ts';
import { presentMatch, recordOf, refusing, roomOf } from './matches.ts';
import type { Referee } from './referee.ts';
import { leaderboard, playerProfile } from './results.ts';
import { controlRoom, showRoomControl } from './roomControl.ts';
import { closeEmptyRooms, hasLeft, joinRoom, openMatch } from './rooms.ts';

/** What every room has, whatever its players are told of the game. */
export function roomRoutes<Game>(referee: Referee<Game>): Routes {
  // For the kind 'dama' the first key below becomes 'GET /games/dama/:id/room-control'.
  const room = `/games/${referee.kind}/:id` as const;
  return {
    [`GET ${room}/room-control`]: everyone((call) => showRoomControl(call, referee)),
    [`POST ${room}/room-control`]: inPlay(everyone((call) => controlRoom(call, referee))),
    [`POST ${room}/dismiss-empty`]: inPlay(everyone((call) => leavePage(call, referee))),
  };
}

function leavePage<Game>(call: Call, referee: Referee<Game>): void {
  // The leaving is noted before the sweep, because the sweep asks who is still present and would
  // otherwise count this player in the room.
  noteLeft(call.db, call.now, call.viewer.account.id, roomOf({ id: pathId(call) }));
  // This looks at all quiet rooms of this kind in the viewer's school, not just the one that was
  // left. A waiting room that changed less than five minutes ago stays, so a page that reloads
  // finds it again.
  closeEmptyRooms(call, referee);
}

/** Each open board asks every second, mostly for nothing new. */
function showMatch<Game>(call: Call, referee: Referee<Game>): Record<string, unknown> | UnchangedGame {
  // The match is fetched before the versions are compared, so a short reply also depends on the
  // viewer being admitted to it.
  const match = presentMatch(call, referee, pathId(call));
  const { id, version } = match;
  // A board that knows version 7 of a match at version 7 gets the short reply. Without
  // `known_version` the number is NaN and equals nothing, and an empty one gives 0, while versions
  // start at 1, so both lead to the full record. A referee whose `showsClocks` holds for the match
  // also gets the full record each time.
  if (Number(call.query.known_version) === version && !referee.showsClocks?.(match)) {
    return { id, version, unchanged: true };
  }
  return recordOf(call, referee, match);
}

/** The requests that every board has: its matches, its rooms, its moves and its standings. */
export function matchRoutes<Game>(referee: Referee<Game> & { kind: BoardKind }): Routes {
  const { kind } = referee;
  // Spreading `false` adds no keys: 'battle-generals' gets no bracket routes, and the extra
  // 'moves' address exists for chess alone, where it runs the same `act` as 'actions'. Joining is
  // paired with `hasLeft`, so that a player who gave up the seat and joins again is not answered
  // as if the first request had merely been repeated.
  return {
    ...roomRoutes(referee),
    ...(kind !== 'battle-generals' && bracketRoutes(referee)),
    [`GET /games/${kind}`]: everyone((call) => listMatches(call, referee)),
    [`POST /games/${kind}`]: everyone((call) =>
      recordOf(
        call,
        referee,
        refusing(() => openMatch(call, referee, call.body)),
      ),
    ),
    [`POST /games/${kind}/join`]: undoable(
      everyone((call) => recordOf(call, referee, joinRoom(call, referee))),
      hasLeft,
    ),
    [`GET /games/${kind}/stats`]: everyone((call) => ({
      my_profile: playerProfile(call.db, kind, call.viewer.account.id),
      top: withoutStrangers(call, leaderboard(call.db, kind, call.viewer.school_id)),
      can_admin: managers.include(call.viewer),
    })),
    [`GET /games/${kind}/watch`]: everyone((call) => listWatchable(call, kind)),
    [`GET /games/${kind}/watch/:id`]: everyone((call) => watchMatch(call, referee)),
    [`GET /games/${kind}/admin`]: managers((call) => administrate(call, kind)),
    [`GET /games/${kind}/:id`]: everyone((call) => showMatch(call, referee)),
    [`GET /games/${kind}/:id/chat`]: everyone((call) => showChat(call, referee)),
    [`POST /games/${kind}/:id/chat`]: everyone((call) => sendMessage(call, referee)),
    [`POST /games/${kind}/:id/actions`]: inPlay(
      everyone((call) => recordOf(call, referee, act(call, referee))),
    ),
    ...(kind === 'chess' && {
      'POST /games/chess/:id/moves': inPlay(everyone((call) => recordOf(call, referee, act(call, referee)))),
    }),
  };
}
