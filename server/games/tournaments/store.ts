/*
 * Reads a tournament with its players, entries and matches into one object, and writes new
 * matches. The lists of members, participants and acceptances are stored as JSON text and parsed
 * on the way out. What comes back depends on the viewer: the school limits which tournament is
 * found, and names and teams are selected for that account. The players are read first because the
 * names of the entries are built from them.
 */
import type { GameKind } from '../../../src/games/table/types.ts';
import type { Database } from '../../core/database.ts';
import { notFound } from '../../core/errors.ts';
import { type Call, pathId } from '../../core/request.ts';
import { isStranger, shownName } from '../table/families.ts';
import type { Fixture } from './fixtures.ts';
import type { Scope } from './scopes.ts';
import type { Settings } from './settings.ts';

/**
 * A null team means either that there is none or that this viewer may not see it.
 */
type Player = {
  user_id: number;
  name: string;
  status: string;
  team: string | null;
};
type Entry = { id: number; name: string; members: number[] };
export type TournamentMatch = Fixture & {
  replays: number;
  game_id: number | null;
  is_proposed: number;
  scheduled_at: string | null;
  accepted: number[];
};
export type Tournament = Scope & {
  id: number;
  kind: GameKind;
  name: string;
  phase: 'registration' | 'round_robin' | 'playoffs' | 'finished';
  created_by: number;
  champion_id: number | null;
  settings: Settings;
  players: Player[];
  entries: Entry[];
  matches: TournamentMatch[];
};

/**
 * Does no checking beyond the parsing, so the columns must hold JSON arrays of numbers, as
 * addMatches writes them for participants.
 */
const listed = (text: unknown): number[] => JSON.parse(String(text));

/**
 * The id alone isn't enough: a tournament of another game or another school gives the same "not
 * found" as one that doesn't exist.
 */
export function readTournamentOf({ db, viewer }: Call, kind: GameKind, id: number): Tournament {
  const row = db.get<Omit<Tournament, 'settings' | 'players' | 'entries' | 'matches'> & { settings: string }>(
    'SELECT * FROM game_tournaments WHERE id = ? AND kind = ? AND school_id = ?',
    [id, kind, viewer.school_id],
  );
  if (!row) throw notFound('This tournament was not found.');
  // The parameter own doesn't appear in the text written here; it serves the SQL fragments that
  // are put into the query.
  const players = db.all<Player>(
    `SELECT p.user_id, ${shownName} AS name, p.status, iif(${isStranger}, NULL, p.team) AS team
     FROM tournament_players p JOIN users u ON u.id = p.user_id WHERE p.tournament_id = :tournament
     ORDER BY u.spoken_name`,
    { tournament: id, own: viewer.account.id },
  );
  // A member without a row among the players still gets a word to show.
  const nameOf = (user: number) => players.find(({ user_id }) => user_id === user)?.name ?? 'Player';
  const entries = db
    .all<{ id: number; team: string | null; members: string }>(
      'SELECT id, team, members FROM tournament_entries WHERE tournament_id = ? ORDER BY id',
      [id],
    )
    .map((entry) => {
      const members = listed(entry.members);
      // The hidden teams are already null in these rows, so comparing them with the entry's team
      // tells whether the viewer may read it.
      const people = players.filter(({ user_id }) => members.includes(user_id));
      // Teams are often called after their players: who may not read these doesn't read that name either.
      const team = people.every((player) => player.team === entry.team) ? entry.team : null;
      // Without a readable team name the entry is called after its members, joined with a plus
      // sign in their stored order.
      return { id: entry.id, name: team ?? members.map(nameOf).join(' + '), members };
    });
  const matches = db
    .all<TournamentMatch>('SELECT * FROM tournament_matches WHERE tournament_id = ? ORDER BY id', [id])
    .map((match) => ({
      ...match,
      participants: listed(match.participants),
      accepted: listed(match.accepted),
    }));
  // The spread brings settings as text, so the parsed value has to follow it.
  return { ...row, settings: JSON.parse(row.settings), players, entries, matches };
}

export const tournamentOf = (call: Call, kind: GameKind) => readTournamentOf(call, kind, pathId(call));

/**
 * Inserts in the order given, and readTournamentOf sorts by id, so that order matters to whoever
 * reads the matches. An empty list writes nothing.
 */
export function addMatches(
  db: Database,
  tournament: number,
  stage: Fixture['stage'],
  fixtures: Pick<Fixture, 'round' | 'slot' | 'participants'>[],
): void {
  for (const { round, slot, participants } of fixtures) {
    db.run(
      'INSERT INTO tournament_matches (tournament_id, stage, round, slot, participants) VALUES (?, ?, ?, ?, ?)',
      [tournament, stage, round, slot, JSON.stringify(participants)],
    );
  }
}
