import { RuleViolation } from '../../../src/games/rules/ruleViolation.ts';
import type { BoardKind } from '../../../src/games/table/types.ts';
import type { Routes } from '../../core/api.ts';
import { everyone, inPlay } from '../../core/callers.ts';
import { forbidden, invalid, notFound, overtaken, RequestError } from '../../core/errors.ts';
import { readFields, text } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import {
  beginWhenFull,
  isFree,
  matchOf,
  momentOf,
  openMatch,
  recordOf,
  type Stored,
  saveMatch,
  sideOf,
} from './matches.ts';
import type { Referee } from './referee.ts';
import { leaderboard, playerProfile } from './results.ts';

/** The requests that every board has: its matches, its rooms, its moves and its standings. */
export function matchRoutes<Game>(referee: Referee<Game> & { kind: BoardKind }): Routes {
  const { kind } = referee;
  return {
    [`GET /games/${kind}`]: everyone((call) => listMatches(call, referee)),
    [`POST /games/${kind}`]: everyone((call) =>
      recordOf(
        call,
        referee,
        refusing(() => openMatch(call, referee, call.body)),
      ),
    ),
    [`POST /games/${kind}/join`]: everyone((call) => joinMatch(call, referee)),
    [`GET /games/${kind}/stats`]: everyone(({ db, viewer }) => ({
      my_profile: playerProfile(db, kind, viewer.account.id),
      top: leaderboard(db, kind, viewer.school_id),
      can_admin: viewer.capabilities.has('governance.manage'),
    })),
    [`GET /games/${kind}/:id`]: everyone((call) => showMatch(call, referee)),
    [`POST /games/${kind}/:id/actions`]: inPlay(everyone((call) => act(call, referee))),
    ...(kind === 'chess' && {
      'POST /games/chess/:id/moves': inPlay(everyone((call) => act(call, referee))),
    }),
  };
}

export function refusing<Result>(work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    if (error instanceof RuleViolation) throw new RequestError(422, error.message);
    throw error;
  }
}

/** The match as it stands now: a clock may have run out while nobody looked. */
export function presentMatch<Game>(call: Call, referee: Referee<Game>, id: number): Stored<Game> {
  const match = matchOf<Game>(call, referee.kind, id);
  if (!referee.settle || match.status !== 'active') return match;
  return referee.settle(match, momentOf(call)) ? saveMatch(call.db, referee, match, call.now) : match;
}

function showMatch<Game>(call: Call, referee: Referee<Game>) {
  const match = presentMatch(call, referee, pathId(call));
  noteSeen(call, match.id);
  return recordOf(call, referee, match);
}

/** Rooms without anyone are closed by this; to the minute is enough, and a poll every second writes nothing. */
function noteSeen({ db, now, viewer }: Call, match: number): void {
  const minuteAgo = new Date(now.getTime() - 60_000).toISOString();
  const seat = db.get(
    'SELECT 1 FROM game_seats WHERE match_id = ? AND user_id = ? AND coalesce(seen_at, ?) < ?',
    [match, viewer.account.id, '', minuteAgo],
  );
  if (!seat) return;
  db.run('UPDATE game_seats SET seen_at = ? WHERE match_id = ? AND user_id = ?', [
    now.toISOString(),
    match,
    viewer.account.id,
  ]);
}

/** One's own matches, the newest first, and the rooms of schoolmates that still have a seat. */
function listMatches<Game>(call: Call, referee: Referee<Game>) {
  const { db, viewer } = call;
  const ids = db.all<{ id: number }>(
    `SELECT m.id FROM game_matches m
     WHERE m.kind = :kind AND m.school_id = :school
       AND (EXISTS (SELECT 1 FROM game_seats s WHERE s.match_id = m.id AND s.user_id = :user)
         OR (:rooms AND m.status = 'waiting'))
     ORDER BY m.changed_at DESC LIMIT 30`,
    {
      kind: referee.kind,
      school: viewer.school_id,
      user: viewer.account.id,
      rooms: referee.kind !== 'chess',
    },
  );
  return ids.map(({ id }) => {
    const match = matchOf<Game>(call, referee.kind, id);
    const record = recordOf(call, referee, match);
    if (referee.kind === 'chess') return record;
    const { state: _board, legal: _moves, ...summary } = record;
    return { ...summary, bot_level: match.seats.find(({ bot_level }) => bot_level)?.bot_level ?? null };
  });
}

function joinMatch<Game>(call: Call, referee: Referee<Game>) {
  const { db, viewer, body } = call;
  const code = readFields(body, { code: text(8) }).code.toUpperCase();
  const room = db.get<{ id: number }>(
    'SELECT id FROM game_matches WHERE code = ? AND kind = ? AND school_id = ?',
    [code, referee.kind, viewer.school_id],
  );
  if (!room) throw invalid({ code: ['No room has this code.'] });
  return recordOf(call, referee, takeFreeSeat(call, referee, room.id));
}

/** Seats the viewer; whoever sits there already only comes back. */
export function takeFreeSeat<Game>(call: Call, referee: Referee<Game>, id: number): Stored<Game> {
  const { db, now, viewer, body } = call;
  const match = presentMatch(call, referee, id);
  if (sideOf(match, viewer.account.id) !== null) return match;
  const seat = match.seats.find(isFree);
  if (!seat || match.status !== 'waiting') throw invalid({ code: ['This room is full.'] });
  const banner = typeof body.banner === 'string' ? body.banner.slice(0, 8) : seat.banner;
  db.run('UPDATE game_seats SET user_id = ?, banner = ? WHERE match_id = ? AND side = ?', [
    viewer.account.id,
    banner,
    match.id,
    seat.side,
  ]);
  const joined = matchOf<Game>(call, referee.kind, match.id);
  beginWhenFull(referee, joined, momentOf(call));
  return saveMatch(db, referee, joined, now);
}

/** Requests that a seat remembers: a phone sends one again until it has an answer. */
const remembered = 20;

function act<Game>(call: Call, referee: Referee<Game>) {
  const { db, now, viewer, body } = call;
  const match = presentMatch(call, referee, pathId(call));
  const side = sideOf(match, viewer.account.id);
  if (side === null) throw forbidden('Only players can do this.');
  const request = typeof body.request_id === 'string' ? body.request_id.slice(0, 64) : '';
  const done = doneRequests(call, match.id, side);
  if (request && done.includes(request)) return recordOf(call, referee, match);

  const moment = momentOf(call);
  if (body.action === 'bot') {
    const turn = match.status === 'active' ? referee.turnOf(match) : null;
    // Several players ask for the same turn of a bot; the first one gets it played.
    if (turn === null || !match.seats[turn]?.bot_level) return recordOf(call, referee, match);
    refusing(() => referee.playBot(match, turn, moment));
  } else {
    if (match.status === 'finished') throw overtaken('This match has ended.');
    if (body.action === 'move' && body.version !== match.version) {
      throw overtaken('The board has changed. Look at it again.');
    }
    if (body.action === 'resign') referee.resign(match, side, moment);
    else refusing(() => referee.act(match, side, body, moment));
  }
  if (request) {
    db.run('UPDATE game_seats SET done_requests = ? WHERE match_id = ? AND side = ?', [
      [...done, request].slice(-remembered).join(' '),
      match.id,
      side,
    ]);
  }
  return recordOf(call, referee, saveMatch(db, referee, match, now));
}

function doneRequests({ db }: Call, match: number, side: number): string[] {
  const seat = db.get<{ done_requests: string }>(
    'SELECT done_requests FROM game_seats WHERE match_id = ? AND side = ?',
    [match, side],
  );
  if (!seat) throw notFound();
  return seat.done_requests.split(' ').filter(Boolean);
}
