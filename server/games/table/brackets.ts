/*
 * Runs small knockout tournaments on top of ordinary matches. Players enter until the organizer
 * starts, then `pair` opens a match for each slot of a round. Who has won is not stored here but
 * read from the results of the matches, and `advance` works out from the latest round whether to
 * replay, pair again or name a champion. In chess a request of its own triggers that; for the
 * other games, reading the list does.
 */
import type { BoardKind } from '../../../src/games/table/types.ts';
import type { Routes } from '../../core/api.ts';
import { everyone } from '../../core/callers.ts';
import { forbidden, invalid, notFound } from '../../core/errors.ts';
import { optional, readFields, text } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import { isStranger, mayMeet, strangersAmong } from './families.ts';
import { momentOf, refusing } from './matches.ts';
import type { Referee } from './referee.ts';
import { openMatch } from './rooms.ts';

/** Small tournaments, from before the competitions of the whole school: two players, in chess four. */
export const bracketSchema = `
CREATE TABLE game_brackets (
  id INTEGER PRIMARY KEY,
  kind TEXT NOT NULL,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  name TEXT NOT NULL,
  variant TEXT,
  status TEXT NOT NULL DEFAULT 'registration' CHECK (status IN ('registration', 'active', 'finished')),
  host_id INTEGER NOT NULL REFERENCES users(id),
  champion_id INTEGER REFERENCES users(id),
  created_at TEXT NOT NULL
);
CREATE TABLE game_bracket_entries (
  id INTEGER PRIMARY KEY,
  bracket_id INTEGER NOT NULL REFERENCES game_brackets(id),
  user_id INTEGER NOT NULL REFERENCES users(id),
  UNIQUE (bracket_id, user_id)
);
CREATE TABLE game_bracket_matches (
  id INTEGER PRIMARY KEY,
  bracket_id INTEGER NOT NULL REFERENCES game_brackets(id),
  round INTEGER NOT NULL,
  slot INTEGER NOT NULL,
  match_id INTEGER NOT NULL REFERENCES game_matches(id),
  UNIQUE (bracket_id, round, slot)
);
`;

/**
 * Narrows the kind to the board games, as `sizeOf` and the paths of the routes need it.
 */
type BoardReferee<Game> = Referee<Game> & { kind: BoardKind };
type Bracket = {
  id: number;
  name: string;
  variant: string | null;
  status: 'registration' | 'active' | 'finished';
  host_id: number;
  /**
   * Stays null too when the tournament was closed because its players may no longer meet.
   */
  champion_id: number | null;
};
type Entry = { user_id: number; name: string };
/** Whoever begins is white; a finished match without a winner is played again. */
type Pairing = {
  /**
   * The row of the slot, which stays the same through replays, while `game_id` changes to the
   * newest match.
   */
  id: number;
  round: number;
  slot: number;
  white_id: number;
  black_id: number;
  status: string;
  /**
   * Null while the match is running as well as after a draw; `status` tells the two apart.
   */
  winner_id: number | null;
  game_id: number;
};

/**
 * Both the most who can register and the fewest needed to start.
 */
const sizeOf = (kind: BoardKind) => (kind === 'chess' ? 4 : 2);

/**
 * In the order of registration, on which the pairing of the first round depends.
 */
const entriesOf = ({ db }: Call, bracket: number): Entry[] =>
  db.all<Entry>(
    `SELECT e.user_id, u.spoken_name AS name FROM game_bracket_entries e JOIN users u ON u.id = e.user_id
     WHERE e.bracket_id = ? ORDER BY e.id`,
    [bracket],
  );

/**
 * Side 0 is read as white and side 1 as black. The order by slot matters: `advance` pairs the
 * winners in the order in which they come from here.
 */
const pairingsOf = ({ db }: Call, bracket: number): Pairing[] =>
  db.all<Pairing>(
    `SELECT b.id, b.round, b.slot, white.user_id AS white_id, black.user_id AS black_id, m.status,
       (SELECT r.user_id FROM game_results r WHERE r.match_id = m.id AND r.result = 'win') AS winner_id,
       m.id AS game_id
     FROM game_bracket_matches b JOIN game_matches m ON m.id = b.match_id
     JOIN game_seats white ON white.match_id = m.id AND white.side = 0
     JOIN game_seats black ON black.match_id = m.id AND black.side = 1
     WHERE b.bracket_id = ? ORDER BY b.round, b.slot`,
    [bracket],
  );

/**
 * Finds the tournament of the request's path. A wrong number, another game, another school and a
 * stranger among the organizer and players all get the same answer.
 */
function bracketOf(call: Call, kind: BoardKind): Bracket {
  const found = call.db.get<Bracket>(
    'SELECT * FROM game_brackets WHERE id = ? AND kind = ? AND school_id = ?',
    [pathId(call), kind, call.viewer.school_id],
  );
  const people = found ? [found.host_id, ...entriesOf(call, found.id).map(({ user_id }) => user_id)] : [];
  if (!found || strangersAmong(call.db, call.viewer.account.id, people).size > 0) {
    throw notFound('This tournament was not found.');
  }
  return found;
}

function listBrackets<Game>(call: Call, referee: BoardReferee<Game>) {
  const { db, viewer } = call;
  const { kind } = referee;
  // A function, because the list is read again after `advance` may have changed the status and
  // champion.
  const list = () =>
    db.all<Bracket>(
      `SELECT id, name, variant, status, host_id, champion_id FROM game_brackets b
       WHERE kind = :kind AND school_id = :school AND NOT EXISTS (SELECT 1 FROM users u
         WHERE (u.id = b.host_id OR u.id IN (SELECT user_id FROM game_bracket_entries WHERE bracket_id = b.id))
           AND ${isStranger})
       ORDER BY id DESC LIMIT 30`,
      { kind, school: viewer.school_id, own: viewer.account.id },
    );
  // Chess leaves before the loop below, so reading its list changes nothing.
  if (kind === 'chess') return list().map((bracket) => chessRecord(call, bracket));
  // Nobody has a button for that where two players meet once.
  for (const bracket of list()) if (bracket.status === 'active') advance(call, referee, bracket);
  return list().map(({ variant: _, ...bracket }) => {
    // The host was entered on creation, so the other entry is the challenger; there is none until
    // somebody registers.
    const rival = entriesOf(call, bracket.id).find(({ user_id }) => user_id !== bracket.host_id);
    // Two players have one slot in one round. A draw replaces the match in that row, so this leads
    // to the replay.
    const [match] = pairingsOf(call, bracket.id);
    return { ...bracket, challenger_id: rival?.user_id ?? null, game_id: match?.game_id ?? null };
  });
}

function chessRecord(call: Call, { variant: _, ...bracket }: Bracket) {
  // Turns the winner's account into a colour: with white 7 and black 9, winner 9 becomes 'b'. Null
  // means undecided or drawn.
  const matches = pairingsOf(call, bracket.id).map(({ winner_id, ...match }) => ({
    ...match,
    winner: winner_id === null ? null : winner_id === match.white_id ? 'w' : 'b',
  }));
  return { ...bracket, entries: entriesOf(call, bracket.id), matches };
}

function createBracket<Game>(call: Call, referee: BoardReferee<Game>) {
  const { db, now, viewer, body } = call;
  const { name, variant } = readFields(body, { name: text(100), variant: optional(text(20)) });
  if (name.length < 3) throw invalid({ name: ['Name must have at least 3 characters.'] });
  // What its matches can't be played with is refused now.
  refusing(() => referee.open({ variant }, momentOf(call)));
  const { id } = db.run(
    'INSERT INTO game_brackets (kind, school_id, name, variant, host_id, created_at) VALUES (?, ?, ?, ?, ?, ?)',
    [referee.kind, viewer.school_id, name, variant, viewer.account.id, now.toISOString()],
  );
  // Four players may have an organizer who only looks on.
  if (sizeOf(referee.kind) === 2) enter(call, id);
  return { id };
}

/**
 * The unique pair of tournament and user turns a repeated entry into nothing. Status and free
 * places are for the caller to check.
 */
const enter = ({ db, viewer }: Call, bracket: number) =>
  db.run('INSERT OR IGNORE INTO game_bracket_entries (bracket_id, user_id) VALUES (?, ?)', [
    bracket,
    viewer.account.id,
  ]);

function register(call: Call, kind: BoardKind): null {
  const { id, status } = bracketOf(call, kind);
  const entries = entriesOf(call, id);
  // Comes before the check for room: otherwise the last player to enter, sending the request
  // again, would hear that the tournament is full.
  if (entries.some(({ user_id }) => user_id === call.viewer.account.id)) return null;
  if (status !== 'registration' || entries.length >= sizeOf(kind)) {
    throw invalid({ name: ['This tournament is full.'] });
  }
  enter(call, id);
  return null;
}

function start<Game>(call: Call, referee: BoardReferee<Game>): null {
  const bracket = bracketOf(call, referee.kind);
  if (bracket.host_id !== call.viewer.account.id) throw forbidden('Only the organizer can start it.');
  // A start sent again ends here, before it could pair the first round twice.
  if (bracket.status !== 'registration') return null;
  const players = entriesOf(call, bracket.id).map(({ user_id }) => user_id);
  if (players.length < sizeOf(referee.kind)) throw invalid({ name: ['This tournament needs more players.'] });
  call.db.run("UPDATE game_brackets SET status = 'active' WHERE id = ?", [bracket.id]);
  pair(call, referee, bracket, 1, players);
  return null;
}

/** The first meets the last, and so on to the middle. */
function pair<Game>(
  call: Call,
  referee: BoardReferee<Game>,
  bracket: Bracket,
  round: number,
  players: number[],
) {
  // Four players a, b, c, d give slot 1 a–d and slot 2 b–c; two players give a single slot. The
  // first of each pair gets white.
  for (let slot = 1; slot <= players.length / 2; slot++) {
    const match = meet(call, referee, bracket, [players[slot - 1] as number, players.at(-slot) as number]);
    call.db.run('INSERT INTO game_bracket_matches (bracket_id, round, slot, match_id) VALUES (?, ?, ?, ?)', [
      bracket.id,
      round,
      slot,
      match,
    ]);
  }
}

/**
 * With 'host' no chance decides who begins, so the order of `players` sets the colours. The replay
 * of a draw relies on this when it swaps them.
 */
const meet = <Game>(
  call: Call,
  referee: BoardReferee<Game>,
  { variant }: Bracket,
  players: number[],
): number => openMatch(call, referee, { variant, first_player: 'host' }, players).id;

/** Plays draws again with the colours turned, and lets the winners meet until one is left. */
function advance<Game>(call: Call, referee: BoardReferee<Game>, bracket: Bracket): void {
  const { db } = call;
  const players = entriesOf(call, bracket.id).map(({ user_id }) => user_id);
  // They entered when parents and learners still met here, or a teacher has left and is a parent only.
  if (!mayMeet(db, players)) {
    // Closed without a champion, and no further match is opened.
    db.run("UPDATE game_brackets SET status = 'finished' WHERE id = ?", [bracket.id]);
    return;
  }
  const pairings = pairingsOf(call, bracket.id);
  // Earlier rounds are settled, so the highest one alone decides. Once a next round is paired it
  // becomes the highest, which keeps a repeated call from pairing it twice.
  const round = Math.max(...pairings.map((pairing) => pairing.round));
  const last = pairings.filter((pairing) => pairing.round === round);
  for (const { id, status, winner_id, white_id, black_id } of last) {
    // Passes over matches that are running or won. One that ended without a winner for another
    // reason than a draw is replayed as well.
    if (status !== 'finished' || winner_id !== null) continue;
    const replay = meet(call, referee, bracket, [black_id, white_id]);
    // The slot's row is kept and pointed at the new match, since a second row for the same round
    // and slot would break the unique rule. The old match no longer counts here.
    db.run('UPDATE game_bracket_matches SET match_id = ? WHERE id = ?', [replay, id]);
  }
  // Drops the matches without a winner. These rows were read before the replays were opened, so a
  // drawn match still counts as undecided.
  const winners = last.flatMap(({ winner_id }) => winner_id ?? []);
  // With one winner from two matches, 1 < 2, and the round has to wait.
  if (winners.length < last.length) return;
  // The winners keep the order of their slots, so the winner of slot 1 gets white in a final of
  // two.
  if (winners.length > 1) pair(call, referee, bracket, round + 1, winners);
  else {
    db.run("UPDATE game_brackets SET status = 'finished', champion_id = ? WHERE id = ?", [
      winners[0] ?? null,
      bracket.id,
    ]);
  }
}

/**
 * Gives each board game the same routes under its own path; the one for advancing exists in chess
 * alone.
 */
export function bracketRoutes<Game>(referee: BoardReferee<Game>): Routes {
  const { kind } = referee;
  const path = `/games/${kind}/tournaments` as const;
  return {
    [`GET ${path}`]: everyone((call) => listBrackets(call, referee)),
    [`POST ${path}`]: everyone((call) => createBracket(call, referee)),
    [`POST ${path}/:id/registration`]: everyone((call) => register(call, kind)),
    [`POST ${path}/:id/start`]: everyone((call) => start(call, referee)),
    ...(kind === 'chess' && {
      [`POST ${path}/:id/advance`]: everyone((call) => {
        const bracket = bracketOf(call, kind);
        // Whoever can see the tournament may send this, as the outcome follows from the stored
        // results. Before the start and after the end it does nothing.
        if (bracket.status === 'active') advance(call, referee, bracket);
        return null;
      }),
    }),
  };
}
