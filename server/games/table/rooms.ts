import { randomInt } from 'node:crypto';
import type { Database } from '../../core/database.ts';
import { invalid } from '../../core/errors.ts';
import { readFields, text } from '../../core/fields.ts';
import type { Call } from '../../core/request.ts';
import {
  beginWhenFull,
  isFree,
  matchOf,
  minutesAgo,
  momentOf,
  presentMatch,
  readMatch,
  type Stored,
  saveMatch,
  sideOf,
} from './matches.ts';
import type { Referee, SeatPlan } from './referee.ts';

/** Without letters and digits that look alike on a blackboard. */
const codeSigns = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789';

function freeCode(db: Database): string {
  for (;;) {
    const code = Array.from({ length: 6 }, () => codeSigns[randomInt(codeSigns.length)]).join('');
    if (!db.get('SELECT 1 FROM game_matches WHERE code = ?', [code])) return code;
  }
}

/** Opens a room. `players` are seated in its free places, the host first. */
export function openMatch<Game>(
  { db, now, viewer }: Pick<Call, 'db' | 'now' | 'viewer'>,
  referee: Referee<Game>,
  form: Record<string, unknown>,
  players: number[] = [viewer.account.id],
): Stored<Game> {
  const moment = momentOf({ now });
  const { game, seats } = referee.open(form, moment);
  const time = now.toISOString();
  const { id } = db.run(
    `INSERT INTO game_matches (kind, school_id, code, status, game, created_at, changed_at)
     VALUES (?, ?, ?, 'waiting', ?, ?, ?)`,
    [referee.kind, viewer.school_id, freeCode(db), JSON.stringify(game), time, time],
  );
  const [host, ...guests] = players;
  for (const [side, plan] of seats.entries()) {
    const user = plan.taker === 'host' ? host : plan.taker === 'free' ? guests.shift() : null;
    takeSeat(db, id, side, plan, user ?? null);
  }
  const match = readMatch<Game>(db, referee.kind, id);
  beginWhenFull(referee, match, moment);
  return saveMatch(db, referee, match, now);
}

function takeSeat(db: Database, match: number, side: number, plan: SeatPlan, user: number | null): void {
  const bot = plan.taker === 'bot' ? plan : null;
  db.run(
    'INSERT INTO game_seats (match_id, side, user_id, bot_name, bot_level, banner) VALUES (?, ?, ?, ?, ?, ?)',
    [match, side, user, bot?.name ?? null, bot?.level ?? null, plan.banner ?? null],
  );
}

/** The room that has the code which the viewer has typed. */
export function joinRoom<Game>(call: Call, referee: Referee<Game>): Stored<Game> {
  const { db, viewer, body } = call;
  closeEmptyRooms(call, referee);
  const code = readFields(body, { code: text(8) }).code.toUpperCase();
  const room = db.get<{ id: number }>(
    'SELECT id FROM game_matches WHERE code = ? AND kind = ? AND school_id = ?',
    [code, referee.kind, viewer.school_id],
  );
  if (!room) throw invalid({ code: ['No room has this code.'] });
  return takeFreeSeat(call, referee, room.id);
}

/** Seats the viewer; whoever sits there already only comes back. */
export function takeFreeSeat<Game>(call: Call, referee: Referee<Game>, id: number): Stored<Game> {
  const { db, now, viewer, body } = call;
  const match = presentMatch(call, referee, id);
  if (sideOf(match, viewer.account.id) !== null) return match;
  if (match.status === 'finished') throw invalid({ code: ['This room is closed.'] });
  const seat = match.seats.find(isFree);
  if (!seat || match.status !== 'waiting') throw invalid({ code: ['This room is full.'] });
  const banner = typeof body.banner === 'string' ? body.banner.slice(0, 8) : seat.banner;
  db.run('UPDATE game_seats SET user_id = ?, banner = ?, seen_at = ? WHERE match_id = ? AND side = ?', [
    viewer.account.id,
    banner,
    now.toISOString(),
    match.id,
    seat.side,
  ]);
  const joined = matchOf<Game>(call, referee.kind, match.id);
  beginWhenFull(referee, joined, momentOf(call));
  return saveMatch(db, referee, joined, now);
}

/** Whoever gives up before the match has begun only frees a seat; the last one closes the room. */
export function leaveRoom<Game>(call: Call, referee: Referee<Game>, match: Stored<Game>): Stored<Game> {
  const { db, now, viewer } = call;
  const others = match.seats.filter(({ user_id }) => user_id !== null && user_id !== viewer.account.id);
  if (others.length === 0) {
    referee.close(match, 'cancelled', momentOf(call));
    return saveMatch(db, referee, match, now);
  }
  db.run(
    `UPDATE game_seats SET user_id = NULL, seen_at = NULL, done_requests = '', wants_bots = 0
     WHERE match_id = ? AND user_id = ?`,
    [match.id, viewer.account.id],
  );
  return saveMatch(db, referee, matchOf<Game>(call, referee.kind, match.id), now);
}

/** A phone that is locked or reloads comes back within this; a class may go on with its matches next week. */
const minutesUntilEmpty = { waiting: 5, begun: 7 * 24 * 60 };

/**
 * Closes the rooms in which nobody has been for long. A page asks for it when its player leaves; it does so too when it
 * reloads or a phone puts it away, so a room stays for a while.
 */
export function closeEmptyRooms<Game>({ db, now, viewer }: Call, referee: Referee<Game>): void {
  const empty = db.all<{ id: number }>(
    `SELECT m.id FROM game_matches m
     WHERE m.kind = :kind AND m.school_id = :school
       AND ((m.status = 'waiting' AND m.changed_at < :waiting)
         OR (m.status IN ('setup', 'active') AND m.changed_at < :begun))
       AND NOT EXISTS (SELECT 1 FROM game_seats s WHERE s.match_id = m.id
         AND s.seen_at >= CASE m.status WHEN 'waiting' THEN :waiting ELSE :begun END)`,
    {
      kind: referee.kind,
      school: viewer.school_id,
      waiting: minutesAgo(now, minutesUntilEmpty.waiting),
      begun: minutesAgo(now, minutesUntilEmpty.begun),
    },
  );
  for (const { id } of empty) {
    const match = readMatch<Game>(db, referee.kind, id);
    referee.close(match, match.status === 'waiting' ? 'cancelled' : 'abandoned', momentOf({ now }));
    saveMatch(db, referee, match, now);
  }
}
