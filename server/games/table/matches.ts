import { randomInt } from 'node:crypto';
import type { GameKind, GameStatus } from '../../../src/games/table/types.ts';
import type { Database } from '../../core/database.ts';
import { notFound } from '../../core/errors.ts';
import type { Call } from '../../core/request.ts';
import type { Match, Moment, Referee, Seat, SeatPlan } from './referee.ts';
import { keepResults } from './results.ts';

/** A match with what the rules needn't know. */
export type Stored<Game> = Match<Game> & { code: string; version: number; school_id: number };

type Row = { id: number; code: string; status: GameStatus; version: number; school_id: number; game: string };

export const momentOf = ({ now }: Pick<Call, 'now'>): Moment => ({ now, random: Math.random });

export function readMatch<Game>(db: Database, kind: GameKind, id: number): Stored<Game> {
  const row = db.get<Row>(
    'SELECT id, code, status, version, school_id, game FROM game_matches WHERE id = ? AND kind = ?',
    [id, kind],
  );
  if (!row) throw notFound('This match was not found.');
  return { ...row, seats: seatsOf(db, id), game: JSON.parse(row.game) };
}

/** A match of another school is none of the viewer's business. */
export function matchOf<Game>({ db, viewer }: Call, kind: GameKind, id: number): Stored<Game> {
  const match = readMatch<Game>(db, kind, id);
  if (match.school_id !== viewer.school_id) throw notFound('This match was not found.');
  return match;
}

function seatsOf(db: Database, match: number): Seat[] {
  return db.all<Seat>(
    `SELECT s.side, s.user_id, coalesce(u.spoken_name, s.bot_name, 'Open seat') AS name, s.bot_level, s.banner
     FROM game_seats s LEFT JOIN users u ON u.id = s.user_id WHERE s.match_id = ? ORDER BY s.side`,
    [match],
  );
}

export const sideOf = ({ seats }: Pick<Match<unknown>, 'seats'>, user: number): number | null =>
  seats.find(({ user_id }) => user_id === user)?.side ?? null;

export const isFree = ({ user_id, bot_level }: Seat) => user_id === null && bot_level === null;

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

export function beginWhenFull<Game>(referee: Referee<Game>, match: Match<Game>, moment: Moment): void {
  if (match.status === 'waiting' && !match.seats.some(isFree)) referee.begin(match, moment);
}

/** Writes what the rules have made of the match. Its players learn from it when it has just ended. */
export function saveMatch<Game>(
  db: Database,
  referee: Referee<Game>,
  match: Stored<Game>,
  now: Date,
): Stored<Game> {
  const time = now.toISOString();
  const version = match.version + 1;
  db.run(
    `UPDATE game_matches SET status = :status, version = :version, game = :game, changed_at = :time,
       finished_at = CASE WHEN :status = 'finished' THEN coalesce(finished_at, :time) END
     WHERE id = :id`,
    { id: match.id, status: match.status, version, game: JSON.stringify(match.game), time },
  );
  const saved = { ...match, version };
  if (match.status === 'finished') keepResults(db, referee.kind, saved, referee.outcomeOf(saved), time);
  return saved;
}

/** The match as the viewer may see it. */
export function recordOf<Game>(
  { now, viewer }: Pick<Call, 'now' | 'viewer'>,
  referee: Referee<Game>,
  match: Stored<Game>,
): Record<string, unknown> {
  const { id, code, version, status, seats } = match;
  const side = sideOf(match, viewer.account.id);
  const people = seats.filter(({ user_id }) => user_id !== null);
  return {
    id,
    code,
    version,
    status,
    bot: people.length === 1 && !seats.some(isFree),
    my_side: side,
    players: seats
      .filter((seat) => !isFree(seat))
      .map(({ user_id, name, side }) => ({ id: user_id, name, side })),
    ...referee.view(match, side, momentOf({ now })),
  };
}
