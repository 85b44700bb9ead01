/*
 * Lists, ends and deletes the scrabble matches of a school, and clears away short ones that don't
 * count. Whether a match counts is read from scrabble_scores, so keepNewScores runs before invalid
 * matches are picked. The conditions are pieces of SQL about game_matches under the name m, shared
 * by listing, counting and deleting. Deletions go through removeMatches.
 */
import { Reply } from '../../core/api.ts';
import type { Database } from '../../core/database.ts';
import { invalid } from '../../core/errors.ts';
import { readFields, text } from '../../core/fields.ts';
import { limitOf, pageOf } from '../../core/pages.ts';
import { type Call, pathId } from '../../core/request.ts';
import { matchOf, saveMatch } from '../table/matches.ts';
import { resultOf } from './records.ts';
import { scrabbleReferee } from './referee.ts';
import { completedRounds, finish, isValidResult, type ScrabbleRoom } from './room.ts';
import { keepNewScores } from './scores.ts';

const perPage = 20;
/** A game of less than four rounds disappears by itself so long after its end. */
const invalidStay = 5 * 60_000;

/**
 * The test for NULL matters where this is negated: with a NULL in the list, IN gives NULL instead
 * of false for a match that isn't there, and NOT would then drop the valid matches as well.
 */
const isInvalid = `m.status = 'finished' AND m.id IN
  (SELECT c.match_id FROM scrabble_scores c WHERE c.is_valid = 0 AND c.match_id IS NOT NULL)`;
/** A short match counts in its tournament, which may not have read its result yet. */
const isAwaited = `EXISTS (SELECT 1 FROM scrabble_season_matches t WHERE t.game_id = m.id AND t.status = 'active')
  OR EXISTS (SELECT 1 FROM tournament_matches t WHERE t.game_id = m.id AND t.status = 'active')`;
/**
 * The brackets put both halves of the OR under the NOT, so a match that either kind of tournament
 * still waits for is kept.
 */
const isRubbish = `${isInvalid} AND NOT (${isAwaited})`;

/**
 * These look at different fields, so they can overlap: a team match may also be timed or classic.
 */
const modes: Record<string, string> = {
  timed: "m.game ->> 'turn_minutes' IS NOT NULL AND m.game ->> 'game_type' = 'classic'",
  classic: "m.game ->> 'turn_minutes' IS NULL AND m.game ->> 'game_type' = 'classic'",
  ranked: "m.game ->> 'game_type' = 'ranked'",
  team: "m.game ->> 'play_mode' = 'team'",
};

/**
 * Times are compared as text, which works because ISO strings sort by time. A match that ended at
 * 10:00:00 goes with the first call after 10:05:00.
 */
export function removeOldInvalidGames({ db, now, viewer }: Call): void {
  keepNewScores(db);
  removeMatches(db, `${isRubbish} AND m.finished_at < ? AND +m.school_id = ?`, [
    new Date(now.getTime() - invalidStay).toISOString(),
    viewer.school_id,
  ]);
}

export function listGames(call: Call): Reply {
  const { db, viewer, query } = call;
  removeOldInvalidGames(call);
  // A filter that wasn't asked for leaves something falsy here and is dropped before the rest is
  // joined with AND.
  const where = [
    "m.kind = 'scrabble' AND m.school_id = :school",
    query.status && 'm.status = :status',
    query.validity && `m.status = 'finished' AND ${query.validity === 'invalid' ? '' : 'NOT '}(${isInvalid})`,
    modes[query.mode ?? ''],
    query.q?.trim() &&
      `(instr(m.code, upper(:q)) OR EXISTS (SELECT 1 FROM game_seats s JOIN users u ON u.id = s.user_id
        WHERE s.match_id = m.id AND instr(u.search_text, plain_text(:q))))`,
  ]
    .filter(Boolean)
    .join(' AND ');
  // Each value goes along only when its condition is in the SQL: without a status or a search,
  // :status and :q don't occur there.
  const values = {
    school: viewer.school_id,
    ...(query.status && { status: query.status }),
    ...(query.q?.trim() && { q: query.q.trim() }),
  };
  const total =
    db.get<{ n: number }>(`SELECT count(*) AS n FROM game_matches m WHERE ${where}`, values)?.n ?? 0;
  // The page needs the total, so the count is done before the rows are fetched.
  const pagination = pageOf(query, total, perPage);
  const ids = db.all<{ id: number }>(
    `SELECT m.id FROM game_matches m WHERE ${where} ORDER BY m.changed_at DESC ${limitOf(pagination)}`,
    values,
  );
  // Counts for the whole school, whatever the filters above say, with the condition that
  // deleteInvalidGames uses.
  const invalidGames = db.get<{ n: number }>(
    `SELECT count(*) AS n FROM game_matches m WHERE m.kind = 'scrabble' AND m.school_id = ? AND ${isRubbish}`,
    [viewer.school_id],
  );
  return new Reply({
    data: ids.map(({ id }) => rowOf(call, id)),
    pagination: { page: pagination.current_page, last_page: pagination.last_page, total },
    invalid_count: invalidGames?.n ?? 0,
  });
}

function rowOf(call: Call, id: number) {
  // A seat without a player in the game yet is shown with a score of 0.
  const match = matchOf<ScrabbleRoom>(call, 'scrabble', id);
  const { code, status, game, seats } = match;
  return {
    id,
    code,
    ...resultOf(match),
    game_type: game.game_type,
    completed_rounds: completedRounds(game),
    result_valid: status === 'finished' && isValidResult(game),
    players: seats.map(({ name, side }) => ({ name, seat: side, score: game.players[side]?.score ?? 0 })),
  };
}

export function endGame(call: Call): null {
  const match = matchOf<ScrabbleRoom>(call, 'scrabble', pathId(call));
  // Just finished matches are refused, so a room that still waits can be ended too.
  if (match.status === 'finished') throw invalid({ status: ['This game has ended.'] });
  // This changes the match in memory; nothing is stored until saveMatch.
  finish(match, 'admin_ended', call.now.toISOString());
  saveMatch(call.db, scrabbleReferee, match, call.now);
  return null;
}

/** With them go what their players have earned. */
export function removeMatches(db: Database, where: string, values: (string | number)[]): number {
  // The signs keep SQLite from going through all matches of the year for the few that are named.
  const ids = db.all<{ id: number }>(
    `SELECT m.id FROM game_matches m WHERE +m.kind = 'scrabble' AND ${where}`,
    values,
  );
  // The results are deleted by match id, before the match itself goes.
  for (const { id } of ids) {
    db.run('DELETE FROM game_results WHERE match_id = ?', [id]);
    db.run('DELETE FROM game_matches WHERE id = ?', [id]);
  }
  return ids.length;
}

export function deleteGame(call: Call): null {
  const { id, school_id } = matchOf<ScrabbleRoom>(call, 'scrabble', pathId(call));
  // Works for a match in any status, and takes its results along.
  removeMatches(call.db, 'm.id = ? AND m.school_id = ?', [id, school_id]);
  return null;
}

export function deleteInvalidGames({ db, viewer }: Call) {
  keepNewScores(db);
  return { deleted: removeMatches(db, `${isRubbish} AND m.school_id = ?`, [viewer.school_id]) };
}

export function dictionaryKey({ db, viewer }: Call) {
  // A school without a row here counts as not configured.
  const found = db.get<{ has_dictionary_key: number }>(
    'SELECT has_dictionary_key FROM scrabble_settings WHERE school_id = ?',
    [viewer.school_id],
  );
  return { configured: Boolean(found?.has_dictionary_key) };
}

export function saveDictionaryKey(call: Call) {
  readFields(call.body, { api_key: text(300) });
  call.db.run(
    `INSERT INTO scrabble_settings (school_id, has_dictionary_key) VALUES (?, 1)
     ON CONFLICT (school_id) DO UPDATE SET has_dictionary_key = 1`,
    [call.viewer.school_id],
  );
  return dictionaryKey(call);
}
