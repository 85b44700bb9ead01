import { randomInt } from 'node:crypto';
import type { GameKind } from '../../../src/games/table/types.ts';
import type { Database } from '../../core/database.ts';
import { invalid } from '../../core/errors.ts';
import { readFields, text } from '../../core/fields.ts';
import type { Call } from '../../core/request.ts';
import { isEmpty, noteSeen, whoIsHere } from '../presence.ts';
import { beginWhenFull } from './beginning.ts';
import { mayMeet, whoMeets } from './families.ts';
import {
  hasStrangers,
  isFree,
  matchOf,
  momentOf,
  presentMatch,
  readMatch,
  roomOf,
  type Stored,
  saveMatch,
  sideOf,
} from './matches.ts';
import type { Referee, Seat, SeatPlan } from './referee.ts';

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
  call: Call,
  referee: Referee<Game>,
  form: Record<string, unknown>,
  players: number[] = [call.viewer.account.id],
): Stored<Game> {
  const { db, now, viewer } = call;
  if (!mayMeet(db, players)) throw invalid({ players: [whoMeets] });
  const { game, seats } = referee.open(form, momentOf(call));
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
  beginWhenFull(call, referee, match);
  return saveMatch(db, referee, match, now);
}

function takeSeat(db: Database, match: number, side: number, plan: SeatPlan, user: number | null): void {
  const bot = plan.taker === 'bot' ? plan : null;
  db.run(
    `INSERT INTO game_seats (match_id, side, user_id, bot_name, bot_level, banner, has_come)
     VALUES (?, ?, ?, ?, ?, ?, 0)`,
    [match, side, user, bot?.name ?? null, bot?.level ?? null, plan.banner ?? null],
  );
}

/** The room that has the code which the viewer has typed. */
export function roomWithCode({ db, viewer, body }: Call, kind: GameKind): number {
  const code = readFields(body, { code: text(8) }).code.toUpperCase();
  const room = db.get<{ id: number }>(
    'SELECT id FROM game_matches WHERE code = ? AND kind = ? AND school_id = ?',
    [code, kind, viewer.school_id],
  );
  if (!room) throw invalid({ code: ['No room has this code.'] });
  if (hasStrangers(db, viewer.account.id, readMatch(db, kind, room.id))) throw invalid({ code: [whoMeets] });
  return room.id;
}

/** Whoever has given up the seat since, and comes again, means it anew. */
export const hasLeft = ({ db, viewer }: Call, { id }: { id: number }): boolean =>
  !db.get('SELECT 1 FROM game_seats WHERE match_id = ? AND user_id = ?', [id, viewer.account.id]);

export function joinRoom<Game>(call: Call, referee: Referee<Game>): Stored<Game> {
  closeEmptyRooms(call, referee);
  return takeFreeSeat(call, referee, roomWithCode(call, referee.kind));
}

/** By their signs the armies are told apart: one that is taken stays with its owner, and a free seat changes with this one. */
function giveBanner(
  db: Database,
  { id, seats }: Stored<unknown>,
  { side, banner }: Seat,
  wished: string,
): void {
  const holder = seats.find((seat) => seat.banner === wished);
  if (holder && !isFree(holder)) return;
  const paint = 'UPDATE game_seats SET banner = ? WHERE match_id = ? AND side = ?';
  if (holder) db.run(paint, [banner, id, holder.side]);
  db.run(paint, [wished, id, side]);
}

/** Seats the viewer; whoever sits there already only comes back. */
export function takeFreeSeat<Game>(call: Call, referee: Referee<Game>, id: number): Stored<Game> {
  const { db, now, viewer, body } = call;
  const match = presentMatch(call, referee, id);
  if (sideOf(match, viewer.account.id) !== null) return match;
  if (match.status === 'finished') throw invalid({ code: ['This room is closed.'] });
  const seat = match.seats.find(isFree);
  if (!seat || match.status !== 'waiting') throw invalid({ code: ['This room is full.'] });
  db.run('UPDATE game_seats SET user_id = ?, has_come = 0 WHERE match_id = ? AND side = ?', [
    viewer.account.id,
    match.id,
    seat.side,
  ]);
  if (referee.banners?.some((sign) => sign === body.banner)) giveBanner(db, match, seat, String(body.banner));
  // Whoever comes by the room's code isn't asked again.
  db.run(
    "UPDATE game_invitations SET status = 'accepted' WHERE match_id = ? AND user_id = ? AND status = 'pending'",
    [match.id, viewer.account.id],
  );
  noteSeen(db, now, viewer.account.id, roomOf(match));
  const joined = matchOf<Game>(call, referee.kind, match.id);
  beginWhenFull(call, referee, joined);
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
    `UPDATE game_seats SET user_id = NULL, done_requests = '', wants_bots = 0
     WHERE match_id = ? AND user_id = ?`,
    [match.id, viewer.account.id],
  );
  const left = matchOf<Game>(call, referee.kind, match.id);
  const side = sideOf(match, viewer.account.id);
  if (side !== null) referee.vacate?.(left, side, momentOf(call));
  return saveMatch(db, referee, left, now);
}

const minute = 60_000;
/** A phone that is locked or reloads comes back within this. */
const waitsForPlayers = 5 * minute;
/** A class may go on with its matches next week. */
const waitsForMove = 7 * 24 * 60 * minute;

/**
 * Closes the rooms in which nobody has been for long. A page asks for it when its player leaves; it does so too when it
 * reloads or a phone puts it away, so a room stays for a while. Whoever waits elsewhere in the client keeps the room.
 */
export function closeEmptyRooms<Game>({ db, now, viewer }: Call, referee: Referee<Game>): void {
  const before = (time: number) => new Date(now.getTime() - time).toISOString();
  const quiet = db.all<{ id: number; status: string }>(
    `SELECT id, status FROM game_matches WHERE kind = :kind AND school_id = :school
       AND status IN ('waiting', 'setup', 'active') AND changed_at < :waiting
       AND (status = 'waiting' OR changed_at < :begun)`,
    {
      kind: referee.kind,
      school: viewer.school_id,
      waiting: before(waitsForPlayers),
      begun: before(waitsForMove),
    },
  );
  const online = whoIsHere(db, now, 'school', waitsForPlayers);
  for (const room of quiet) {
    if (!isEmpty(db, now, roomOf(room), waitsForPlayers)) continue;
    const match = readMatch<Game>(db, referee.kind, room.id);
    const isAwaited = match.seats.some(({ user_id }) => user_id !== null && online.includes(user_id));
    if (room.status === 'waiting' && isAwaited) continue;
    referee.close(match, room.status === 'waiting' ? 'cancelled' : 'abandoned', momentOf({ now }));
    saveMatch(db, referee, match, now);
  }
}
