import type { GameKind, GameStatus } from '../../../src/games/table/types.ts';
import { notFound } from '../../core/errors.ts';
import { type Call, pathId } from '../../core/request.ts';
import { hasStranger } from './families.ts';
import { isFree, matchOf, presentMatch, recordOf, settledMatch } from './matches.ts';
import type { Referee, Seat } from './referee.ts';
import { closeEmptyRooms } from './rooms.ts';

type Line = { id: number; code: string; status: GameStatus };
type Listed = Line & { bot_level: string | null; bot: boolean; players: object[] };

const most = 30;
const week = 7 * 24 * 60 * 60_000;
const isOwn = 'm.id IN (SELECT s.match_id FROM game_seats s WHERE s.user_id = :own)';
const isOwnOrOpen = `m.id IN (SELECT s.match_id FROM game_seats s WHERE s.user_id = :own
  UNION SELECT w.id FROM game_matches w WHERE w.kind = :kind AND w.school_id = :school AND w.status = 'waiting')`;
/** Of a room that has closed before it was full, nobody needs to hear again. */
const hasHappened = `(m.status <> 'finished' OR NOT EXISTS
  (SELECT 1 FROM game_seats s WHERE s.match_id = m.id AND s.user_id IS NULL AND s.bot_level IS NULL))`;

/** Matches of the viewer's school, those that go on first; their boards stay in the database. */
function listOf({ db, now, viewer }: Call, kind: GameKind, where: string): Listed[] {
  // The sign keeps SQLite from going through all matches of the year for the few that are named.
  const plus = where.startsWith('m.id IN') ? '+' : '';
  const lines = db.all<Line>(
    `SELECT m.id, m.code, m.status FROM game_matches m
     WHERE ${plus}m.kind = :kind AND ${plus}m.school_id = :school AND ${hasHappened} AND ${where} AND NOT ${hasStranger}
     ORDER BY m.changed_at DESC LIMIT ${most}`,
    {
      kind,
      school: viewer.school_id,
      own: viewer.account.id,
      ...(where.includes(':lately') && { lately: new Date(now.getTime() - week).toISOString() }),
    },
  );
  const seats = db.all<Seat & { match_id: number }>(
    `SELECT s.match_id, s.side, s.user_id, coalesce(u.spoken_name, s.bot_name) AS name, s.bot_level, s.banner
     FROM game_seats s LEFT JOIN users u ON u.id = s.user_id
     WHERE s.match_id IN (SELECT value FROM json_each(?)) ORDER BY s.side`,
    [JSON.stringify(lines.map(({ id }) => id))],
  );
  lines.sort((one, other) => Number(one.status === 'finished') - Number(other.status === 'finished'));
  return lines.map((line) => {
    const own = seats.filter(({ match_id }) => match_id === line.id);
    const taken = own.filter((seat) => !isFree(seat));
    return {
      ...line,
      bot: taken.length === own.length && taken.filter(({ user_id }) => user_id !== null).length === 1,
      bot_level: taken.find(({ bot_level }) => bot_level)?.bot_level ?? null,
      players: taken.map(({ user_id, name, side, banner }) => ({ id: user_id, name, side, banner })),
    };
  });
}

const isBetweenPeople =
  '(SELECT count(*) FROM game_seats s WHERE s.match_id = m.id AND s.user_id IS NOT NULL) > 1';

/** One's own matches and the rooms of schoolmates that still have a seat. A chess match is shown with its clocks. */
export function listMatches<Game>(call: Call, referee: Referee<Game>) {
  closeEmptyRooms(call, referee);
  if (referee.kind === 'battle-generals') return listBattles(call);
  if (referee.kind !== 'chess') return listOf(call, referee.kind, isOwnOrOpen);
  return listOf(call, 'chess', isOwn).map(({ id }) =>
    recordOf(call, referee, settledMatch(call, referee, matchOf<Game>(call, 'chess', id))),
  );
}

/** Battles are watched from the same list from which they are played. */
function listBattles(call: Call): Listed[] {
  const own = listOf(call, 'battle-generals', isOwnOrOpen);
  const others = listOf(
    call,
    'battle-generals',
    `m.status <> 'waiting' AND m.changed_at > :lately AND ${isBetweenPeople}`,
  );
  return [...own, ...others.filter(({ id }) => !own.some((match) => match.id === id))];
}

/** What the school may watch; and one's own practice, to learn from it. */
export const listWatchable = (call: Call, kind: GameKind): Listed[] =>
  listOf(call, kind, `m.status <> 'waiting' AND (${isBetweenPeople} OR ${isOwn})`);

/** As spectators see it, even if the viewer plays in it. */
export function watchMatch<Game>(call: Call, referee: Referee<Game>) {
  const match = presentMatch(call, referee, pathId(call));
  if (match.status === 'waiting') throw notFound('This match was not found.');
  return recordOf(call, referee, match, null);
}

const labels: Record<GameStatus, string> = {
  waiting: 'Waiting rooms',
  setup: 'Deploying',
  active: 'Running',
  finished: 'Finished',
};

export function administrate(call: Call, kind: GameKind) {
  const { db, viewer } = call;
  const found = db.all<{ status: GameStatus; n: number }>(
    `SELECT m.status, count(*) AS n FROM game_matches m
     WHERE m.kind = :kind AND m.school_id = :school AND ${hasHappened} GROUP BY m.status`,
    { kind, school: viewer.school_id },
  );
  const players = db.get<{ n: number }>(
    `SELECT count(DISTINCT s.user_id) AS n FROM game_seats s JOIN game_matches m ON m.id = s.match_id
     WHERE m.kind = ? AND m.school_id = ?`,
    [kind, viewer.school_id],
  );
  const counts = Object.entries(labels)
    .filter(([status]) => status !== 'setup' || kind.includes('generals'))
    .map(([status, label]) => [label, found.find((row) => row.status === status)?.n ?? 0]);
  return {
    counts: { ...Object.fromEntries(counts), Players: players?.n ?? 0 },
    games: listOf(call, kind, '1'),
  };
}
