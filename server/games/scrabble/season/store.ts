/*
 * Reads a season from the database with its players, entries, matches and stages as one nested
 * object. The season row is looked up first, within the viewer's school, and the lists follow by
 * its id. Stages are full seasons themselves, so loading goes down the tree until one has no
 * children.
 */
import { notFound } from '../../../core/errors.ts';
import type { Call } from '../../../core/request.ts';
import { shownName } from '../../table/families.ts';
import type { Scope } from '../../tournaments/scopes.ts';

type SeasonEntry = { id: number; members: number[]; label: string };
export type SeasonMatch = {
  id: number;
  stage: 'season' | 'playoff';
  round: number;
  position: number;
  entry_a_id: number;
  entry_b_id: number;
  status: 'scheduled' | 'active' | 'finished';
  score_a: number | null;
  score_b: number | null;
  winner_entry_id: number | null;
  game_id: number | null;
  decision_note: string | null;
};
type Row = Scope & {
  id: number;
  parent_id: number | null;
  name: string;
  format: 'individual' | 'doubles';
  teammate_mode: 'selection' | 'random' | null;
  phase: 'registration' | 'season' | 'playoffs' | 'finished';
  playoff_size: number;
  turn_minutes: number;
  starts_at: string | null;
  champion_entry_id: number | null;
};
export type Season = Row & {
  /** Registered by themselves: single players, and those who get a teammate by lot. */
  players: number[];
  entries: SeasonEntry[];
  matches: SeasonMatch[];
  stages: Season[];
};

/**
 * Individual seasons and pairs drawn by lot both give false; for those, players register singly.
 */
export const choosesTeammates = ({ format, teammate_mode }: Row) =>
  format === 'doubles' && teammate_mode === 'selection';

/**
 * A caller can pass its own readStage to have the stages loaded by another function; by default
 * this one calls itself.
 */
export function readSeason(
  call: Call,
  id: number,
  readStage: (call: Call, id: number) => Season = readSeason,
): Season {
  const { db, viewer } = call;
  const row = db.get<Row>('SELECT * FROM scrabble_seasons WHERE id = ? AND school_id = ?', [
    id,
    viewer.school_id,
  ]);
  // A tournament of another school gives the same answer as one that doesn't exist.
  if (!row) throw notFound('This tournament was not found.');
  // The SQL must return its column as id and take the season id as its one parameter.
  const ids = (sql: string) => db.all<{ id: number }>(sql, [id]).map((found) => found.id);
  // The label joins the members' names with ' & ', and a single player gets just the name. The
  // parameter own is bound for the shownName fragment. Ordering by id matters, because
  // seasonRecord passes the entries on as seeds, where earlier ones win full ties.
  const entries = db
    .all<{ id: number; members: string; label: string }>(
      `SELECT e.id, e.members, (SELECT group_concat(${shownName}, ' & ') FROM json_each(e.members) m
         JOIN users u ON u.id = m.value) AS label
       FROM scrabble_season_entries e WHERE e.season_id = :season ORDER BY e.id`,
      { season: id, own: viewer.account.id },
    )
    .map((entry) => ({ ...entry, members: JSON.parse(entry.members) as number[] }));
  return {
    ...row,
    players: ids('SELECT user_id AS id FROM scrabble_season_players WHERE season_id = ? ORDER BY user_id'),
    entries,
    matches: db.all<SeasonMatch>('SELECT * FROM scrabble_season_matches WHERE season_id = ? ORDER BY id', [
      id,
    ]),
    stages: ids('SELECT id FROM scrabble_seasons WHERE parent_id = ? ORDER BY id').map((stage) =>
      readStage(call, stage),
    ),
  };
}

/**
 * Returns the first entry by id that includes the user, or null. During registration by single
 * players there are no entries to find, so being registered must be read from players.
 */
export const entryOf = ({ entries }: Season, user: number) =>
  entries.find(({ members }) => members.includes(user)) ?? null;
