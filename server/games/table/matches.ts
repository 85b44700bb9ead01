import { RuleViolation } from '../../../src/games/rules/ruleViolation.ts';
import type { GameKind, GameStatus } from '../../../src/games/table/types.ts';
import type { Database } from '../../core/database.ts';
import { notFound, RequestError } from '../../core/errors.ts';
import type { Call } from '../../core/request.ts';
import { noteSeen } from '../presence.ts';
import { strangersAmong } from './families.ts';
import type { Match, Moment, Referee, Seat } from './referee.ts';
import { keepResults } from './results.ts';

/** A seat with what its room remembers of it. */
type StoredSeat = Seat & {
  done_requests: string;
  wants_bots: number;
  idle_vote: number | null;
  has_come: number;
};

type Row = {
  id: number;
  code: string;
  status: GameStatus;
  version: number;
  school_id: number;
  created_at: string;
  changed_at: string;
  answer_by: string | null;
};

/** A match with what the rules needn't know. */
export type Stored<Game> = Omit<Match<Game>, 'seats'> & Row & { seats: StoredSeat[] };

export const momentOf = ({ now }: Pick<Call, 'now'>): Moment => ({ now, random: Math.random });

export function refusing<Result>(work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    if (error instanceof RuleViolation) throw new RequestError(422, error.message);
    throw error;
  }
}

export function readMatch<Game>(db: Database, kind: GameKind, id: number): Stored<Game> {
  const row = db.get<Row & { game: string }>(
    `SELECT id, code, status, version, school_id, created_at, changed_at, answer_by, game
     FROM game_matches WHERE id = ? AND kind = ?`,
    [id, kind],
  );
  if (!row) throw notFound('This match was not found.');
  return { ...row, seats: seatsOf(db, id), game: JSON.parse(row.game) };
}

/** A match of another school is none of the viewer's business, nor is one with players whom the viewer may not meet. */
export function matchOf<Game>({ db, viewer }: Call, kind: GameKind, id: number): Stored<Game> {
  const match = readMatch<Game>(db, kind, id);
  const isOpen = match.school_id === viewer.school_id && !hasStrangers(db, viewer.account.id, match);
  if (!isOpen) throw notFound('This match was not found.');
  return match;
}

export const hasStrangers = (db: Database, user: number, { seats }: Pick<Match<unknown>, 'seats'>) =>
  strangersAmong(
    db,
    user,
    seats.map(({ user_id }) => user_id),
  ).size > 0;

function seatsOf(db: Database, match: number): StoredSeat[] {
  return db.all<StoredSeat>(
    `SELECT s.side, s.user_id, coalesce(u.spoken_name, s.bot_name, 'Open seat') AS name, s.bot_level, s.banner,
       s.done_requests, s.wants_bots, s.idle_vote, s.has_come
     FROM game_seats s LEFT JOIN users u ON u.id = s.user_id WHERE s.match_id = ? ORDER BY s.side`,
    [match],
  );
}

export const sideOf = ({ seats }: Pick<Match<unknown>, 'seats'>, user: number): number | null =>
  seats.find(({ user_id }) => user_id === user)?.side ?? null;

/** The players who haven't seen the board since the match began. */
export const awaitedIn = ({ status, seats }: Pick<Stored<unknown>, 'status' | 'seats'>): StoredSeat[] =>
  status === 'setup' || status === 'active'
    ? seats.filter(({ user_id, has_come }) => user_id !== null && !has_come)
    : [];

export const isFree = ({ user_id, bot_level }: Seat) => user_id === null && bot_level === null;

/** Where its players are seen. */
export const roomOf = ({ id }: { id: number }) => `room-${id}`;

/** Where what calls a player to the board leads. */
export const boardOf = (kind: GameKind, { id }: { id: number }) => `/games/${kind}?game=${id}`;

/** Nobody is called to a board any more where they are or where all is over. What else they were told stays unread. */
export function endCalls(
  { db, now }: Pick<Call, 'db' | 'now'>,
  kind: GameKind,
  match: { id: number },
  player: number | null = null,
): void {
  db.run(
    `UPDATE notifications SET read_at = :now WHERE path = :path AND read_at IS NULL AND tone <> 'info'
       AND user_id = coalesce(:player, user_id)`,
    { now: now.toISOString(), path: boardOf(kind, match), player },
  );
}

/** The match that the viewer looks at, as it stands now. */
export function presentMatch<Game>(call: Call, referee: Referee<Game>, id: number): Stored<Game> {
  const { db, now, viewer } = call;
  const match = matchOf<Game>(call, referee.kind, id);
  if (sideOf(match, viewer.account.id) !== null) noteSeen(db, now, viewer.account.id, roomOf(match));
  return settledMatch(call, referee, withViewerCome(call, referee, match));
}

/** The last one to come starts the clocks. That is no new version: a move that is under way still counts. */
function withViewerCome<Game>(
  { db, now, viewer }: Call,
  referee: Referee<Game>,
  match: Stored<Game>,
): Stored<Game> {
  const own = awaitedIn(match).find(({ user_id }) => user_id === viewer.account.id);
  if (!own) return match;
  db.run('UPDATE game_seats SET has_come = 1 WHERE match_id = ? AND side = ?', [match.id, own.side]);
  endCalls({ db, now }, referee.kind, match, viewer.account.id);
  own.has_come = 1;
  if (awaitedIn(match).length > 0) return match;
  referee.setClocks?.(match, now);
  const changed_at = now.toISOString();
  db.run('UPDATE game_matches SET game = ?, changed_at = ? WHERE id = ?', [
    JSON.stringify(match.game),
    changed_at,
    match.id,
  ]);
  return { ...match, changed_at };
}

/** A clock may have run out while nobody looked. */
export function settledMatch<Game>(call: Call, referee: Referee<Game>, match: Stored<Game>): Stored<Game> {
  const { db, now } = call;
  if (match.status === 'waiting' || match.status === 'finished') return match;
  const moment = momentOf(call);
  const isSettled = match.status === 'active' && referee.settle?.(match, moment);
  const leaver = match.answer_by && match.answer_by <= now.toISOString() ? referee.turnOf(match) : null;
  if (!isSettled && leaver !== null) referee.resign(match, leaver, moment);
  return isSettled || leaver !== null ? saveMatch(db, referee, match, now) : match;
}

/** Writes what a player has made of the match. Who only waits for another one doesn't answer in that one's place. */
export function changedBy<Game>(
  { db, now }: Pick<Call, 'db' | 'now'>,
  referee: Referee<Game>,
  match: Stored<Game>,
  side: number,
  work: () => void,
): Stored<Game> {
  const awaited = referee.turnOf(match);
  refusing(work);
  const isStillAwaited = awaited !== null && awaited !== side && referee.turnOf(match) === awaited;
  return saveMatch(db, referee, match, now, isStillAwaited);
}

/**
 * Writes what the rules have made of the match. Its players learn from it when it has just ended. `isStillAwaited`: the
 * player to move has not been heard of, and what the others have voted about that holds.
 */
export function saveMatch<Game>(
  db: Database,
  referee: Referee<Game>,
  match: Stored<Game>,
  now: Date,
  isStillAwaited = false,
): Stored<Game> {
  const time = now.toISOString();
  const version = match.version + 1;
  const changed_at = isStillAwaited ? match.changed_at : time;
  const answer_by = isStillAwaited ? match.answer_by : null;
  if (awaitedIn(match).length > 0) referee.setClocks?.(match, null);
  db.run(
    `UPDATE game_matches SET status = :status, version = :version, game = :game, changed_at = :changed_at,
       answer_by = :answer_by, finished_at = CASE WHEN :status = 'finished' THEN coalesce(finished_at, :time) END
     WHERE id = :id`,
    {
      id: match.id,
      status: match.status,
      version,
      game: JSON.stringify(match.game),
      changed_at,
      answer_by,
      time,
    },
  );
  if (isStillAwaited) {
    db.run('UPDATE game_seats SET idle_vote = ? WHERE match_id = ? AND idle_vote = ?', [
      version,
      match.id,
      match.version,
    ]);
  }
  const saved = { ...match, version, changed_at, answer_by };
  const isAnswered = match.answer_by !== null && answer_by === null && awaitedIn(match).length === 0;
  if (match.status === 'finished' || isAnswered) endCalls({ db, now }, referee.kind, match);
  if (match.status === 'finished') keepResults(db, referee.kind, saved, referee.outcomeOf(saved), time);
  return saved;
}

/** The match as the viewer may see it; a spectator's view hides what only the players know. */
export function recordOf<Game>(
  { now, viewer }: Pick<Call, 'now' | 'viewer'>,
  referee: Referee<Game>,
  match: Stored<Game>,
  side = sideOf(match, viewer.account.id),
): Record<string, unknown> {
  const { id, code, version, status, seats } = match;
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
    awaits: awaitedIn(match).map(({ name }) => name),
    ...referee.view(match, side, momentOf({ now })),
  };
}
