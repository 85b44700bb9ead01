/*
 * Makes two lists of scrabble matches: the viewer's own, and those in the school that can be
 * watched. Each query picks at most 40 light lines, and summariesOf fills them in. Matches that
 * have ended are read together without their bulky parts; the others are loaded and settled one by
 * one.
 */
import { groupedBy } from '../../core/lists.ts';
import type { Call } from '../../core/request.ts';
import { hasStranger } from '../table/families.ts';
import { isFree, matchOf, settledMatch, sideOf } from '../table/matches.ts';
import type { Seat } from '../table/referee.ts';
import { removeOldInvalidGames } from './admin.ts';
import { resultOf, type ScrabbleResult, watchersOf } from './records.ts';
import { scrabbleReferee } from './referee.ts';
import type { ScrabbleRoom } from './room.ts';

/**
 * What both list queries select. The time of change is carried along because the summary of a
 * running match takes it from here.
 */
type Line = { id: number; code: string; status: ScrabbleResult['status']; changed_at: string };
type Summary = ScrabbleResult & Line;

/** Those that go on come first. */
const newest = "ORDER BY m.status = 'finished', m.changed_at DESC LIMIT 40";

/** A match that goes on is brought up to date. Of one that has ended, only what a list tells is read. */
function summariesOf(call: Call, lines: Line[]): Summary[] {
  const ended = endedMatches(
    call,
    lines.filter(({ status }) => status === 'finished'),
  );
  // Going through the lines keeps the order of the query. A match missing from the map hasn't
  // ended, so it is loaded here.
  return lines.map(
    (line) =>
      ended.get(line.id) ?? {
        ...settledMatch(call, scrabbleReferee, matchOf<ScrabbleRoom>(call, 'scrabble', line.id)),
        changed_at: line.changed_at,
      },
  );
}

function endedMatches({ db }: Call, lines: Line[]): Map<number, Summary> {
  // The ids travel as one JSON text, so the statement stays the same for any number of them; an
  // empty list gives '[]' and no rows.
  const ids = [JSON.stringify(lines.map(({ id }) => id))];
  // SQLite cuts out the large parts before the text is parsed. Code that works on a summary
  // therefore can't count on moves, board, bag or drafts.
  const games = db.all<{ id: number; game: string }>(
    `SELECT id, json_remove(game, '$.moves', '$.board', '$.bag', '$.drafts') AS game
     FROM game_matches WHERE id IN (SELECT value FROM json_each(?))`,
    ids,
  );
  // The left join keeps the seats of bots and free seats, which have no user; their name is the
  // bot's or 'Open seat'.
  const seats = groupedBy(
    db.all<Seat & { match_id: number }>(
      `SELECT s.match_id, s.side, s.user_id, coalesce(u.spoken_name, s.bot_name, 'Open seat') AS name, s.bot_level,
         s.banner
       FROM game_seats s LEFT JOIN users u ON u.id = s.user_id
       WHERE s.match_id IN (SELECT value FROM json_each(?)) ORDER BY s.side`,
      ids,
    ),
    ({ match_id }) => match_id,
  );
  const gameOf = new Map(games.map(({ id, game }) => [id, game]));
  return new Map(
    lines.map((line) => [
      line.id,
      { ...line, seats: seats.get(line.id) ?? [], game: JSON.parse(gameOf.get(line.id) ?? '') },
    ]),
  );
}

export function listOwnMatches(call: Call) {
  const { db, viewer } = call;
  const user = viewer.account.id;
  // The plus signs keep SQLite from using an index on kind or school, so it can start from the
  // viewer's own seats.
  const lines = db.all<Line>(
    `SELECT m.id, m.code, m.status, m.changed_at FROM game_matches m
     WHERE +m.kind = 'scrabble' AND +m.school_id = :school
       AND m.id IN (SELECT s.match_id FROM game_seats s WHERE s.user_id = :own) AND NOT ${hasStranger} ${newest}`,
    { school: viewer.school_id, own: user },
  );
  // Nobody comes back to a match that they have resigned from; once it has ended, its result is theirs as well.
  const hasResigned = ({ status, game, seats }: Summary) =>
    status === 'active' && Boolean(game.players[sideOf({ seats }, user) ?? -1]?.resigned_at);
  // Done after the matches were brought up to date, so a match that has ended just now is kept
  // even for those who resigned.
  const own = summariesOf(call, lines).filter((match) => !hasResigned(match));
  return own.map((match) => {
    // Bots stay among the players, but without a user id they get no profile below.
    const people = match.seats.filter((seat) => !isFree(seat));
    return {
      id: match.id,
      code: match.code,
      ...resultOf(match),
      your_turn: match.status === 'active' && match.game.turn === sideOf(match, user),
      players: people.map(({ name }) => name),
      player_profiles: people.flatMap(({ user_id, name }) =>
        user_id === null ? [] : [{ id: user_id, name }],
      ),
      updated_at: match.changed_at,
    };
  });
}

export function listWatchable(call: Call) {
  // Clearing first keeps short games past their time from taking up places among the 40.
  removeOldInvalidGames(call);
  // A match without started_at is a private game that nobody has begun, which watching refuses as
  // well.
  const lines = call.db.all<Line>(
    `SELECT m.id, m.code, m.status, m.changed_at FROM game_matches m
     WHERE m.kind = 'scrabble' AND m.school_id = :school AND m.status <> 'waiting'
       AND m.game ->> 'started_at' IS NOT NULL AND NOT ${hasStranger} ${newest}`,
    { school: call.viewer.school_id, own: call.viewer.account.id },
  );
  return summariesOf(call, lines).map((match) => ({
    id: match.id,
    code: match.code,
    ...resultOf(match),
    players: match.seats.map(({ name, side }) => ({
      name,
      seat: side,
      score: match.game.players[side]?.score ?? 0,
      resigned: Boolean(match.game.players[side]?.resigned_at),
    })),
    watchers_count: watchersOf(call, match.id),
  }));
}
