/**
 * Tables for tournaments, their players before the start, and the entries and matches made at the
 * start. Winners and champions refer to entries, not to users, because an entry may be a team.
 * Settings, members, participants and accepted are JSON text, so no foreign key guards the ids
 * inside them. Deleting a tournament takes its players, entries and matches along; deleting a game
 * only empties `game_id`, which takeResult reads as a match to be played again. The key of
 * tournament_players allows one row per user and tournament, and setStatus relies on it for its
 * upsert.
 */
export const tournamentSchema = `
CREATE TABLE game_tournaments (
  id INTEGER PRIMARY KEY,
  kind TEXT NOT NULL,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  created_by INTEGER NOT NULL REFERENCES users(id),
  name TEXT NOT NULL,
  phase TEXT NOT NULL DEFAULT 'registration'
    CHECK (phase IN ('registration', 'round_robin', 'playoffs', 'finished')),
  scope_type TEXT NOT NULL CHECK (scope_type IN ('subsection', 'section', 'grade', 'school')),
  section_id INTEGER REFERENCES sections(id),
  grade_level_id INTEGER REFERENCES grade_levels(id),
  -- Format, places and points, as the organiser has chosen them.
  settings TEXT NOT NULL,
  champion_id INTEGER REFERENCES tournament_entries(id),
  created_at TEXT NOT NULL
);
CREATE INDEX game_tournaments_by_kind ON game_tournaments (kind, school_id);
CREATE TABLE tournament_players (
  tournament_id INTEGER NOT NULL REFERENCES game_tournaments(id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES users(id),
  status TEXT NOT NULL CHECK (status IN ('invited', 'accepted', 'declined')),
  team TEXT,
  PRIMARY KEY (tournament_id, user_id)
) WITHOUT ROWID;
-- Who plays once the tournament has begun: a person, or a team of two.
CREATE TABLE tournament_entries (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  tournament_id INTEGER NOT NULL REFERENCES game_tournaments(id) ON DELETE CASCADE,
  team TEXT,
  -- JSON lists of accounts and, below, of entries.
  members TEXT NOT NULL
);
CREATE INDEX tournament_entries_by_tournament ON tournament_entries (tournament_id);
CREATE TABLE tournament_matches (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  tournament_id INTEGER NOT NULL REFERENCES game_tournaments(id) ON DELETE CASCADE,
  stage TEXT NOT NULL CHECK (stage IN ('round_robin', 'playoff')),
  round INTEGER NOT NULL,
  slot INTEGER NOT NULL,
  participants TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'scheduled' CHECK (status IN ('scheduled', 'active', 'finished')),
  winner_id INTEGER REFERENCES tournament_entries(id),
  replays INTEGER NOT NULL DEFAULT 0,
  game_id INTEGER REFERENCES game_matches(id) ON DELETE SET NULL,
  -- The proposed time and who has accepted it.
  is_proposed INTEGER NOT NULL DEFAULT 0,
  scheduled_at TEXT,
  accepted TEXT NOT NULL DEFAULT '[]'
);
CREATE INDEX tournament_matches_by_tournament ON tournament_matches (tournament_id);
`;
