/**
 * Defines the tables that hold seasons, registered players, invitations, entries and matches. With
 * foreign keys enforced, deleting a season takes its stages and dependent rows along, while a
 * deleted game or champion entry just leaves a null in the column that pointed to it. Keys keep a
 * player registered once per season and one invitation per sender and recipient; the reverse
 * direction is a separate row. Entry members are JSON text, so no foreign key ties them to
 * accounts. The references between seasons and entries run both ways, which SQLite accepts
 * although the second table is created later.
 */
export const seasonSchema = `
-- A season and its playoffs. One with a parent is a stage on the way to it: its champions play there.
CREATE TABLE scrabble_seasons (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  parent_id INTEGER REFERENCES scrabble_seasons(id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  scope_type TEXT NOT NULL CHECK (scope_type IN ('section', 'grade', 'school')),
  section_id INTEGER REFERENCES sections(id),
  grade_level_id INTEGER REFERENCES grade_levels(id),
  format TEXT NOT NULL CHECK (format IN ('individual', 'doubles')),
  teammate_mode TEXT CHECK (teammate_mode IN ('selection', 'random')),
  phase TEXT NOT NULL DEFAULT 'registration' CHECK (phase IN ('registration', 'season', 'playoffs', 'finished')),
  playoff_size INTEGER NOT NULL DEFAULT 4,
  turn_minutes INTEGER NOT NULL DEFAULT 3,
  starts_at TEXT,
  champion_entry_id INTEGER REFERENCES scrabble_season_entries(id) ON DELETE SET NULL,
  created_at TEXT NOT NULL
);
CREATE INDEX scrabble_seasons_by_parent ON scrabble_seasons (parent_id);
CREATE TABLE scrabble_season_players (
  season_id INTEGER NOT NULL REFERENCES scrabble_seasons(id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES users(id),
  PRIMARY KEY (season_id, user_id)
) WITHOUT ROWID;
-- Who asks whom to be a team; an answered one is gone.
CREATE TABLE scrabble_season_invitations (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  season_id INTEGER NOT NULL REFERENCES scrabble_seasons(id) ON DELETE CASCADE,
  sender_id INTEGER NOT NULL REFERENCES users(id),
  recipient_id INTEGER NOT NULL REFERENCES users(id),
  UNIQUE (season_id, sender_id, recipient_id)
);
CREATE TABLE scrabble_season_entries (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  season_id INTEGER NOT NULL REFERENCES scrabble_seasons(id) ON DELETE CASCADE,
  -- A JSON list of one or two accounts.
  members TEXT NOT NULL
);
CREATE INDEX scrabble_season_entries_by_season ON scrabble_season_entries (season_id);
CREATE TABLE scrabble_season_matches (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  season_id INTEGER NOT NULL REFERENCES scrabble_seasons(id) ON DELETE CASCADE,
  stage TEXT NOT NULL CHECK (stage IN ('season', 'playoff')),
  round INTEGER NOT NULL,
  position INTEGER NOT NULL,
  entry_a_id INTEGER NOT NULL REFERENCES scrabble_season_entries(id) ON DELETE CASCADE,
  entry_b_id INTEGER NOT NULL REFERENCES scrabble_season_entries(id) ON DELETE CASCADE,
  status TEXT NOT NULL DEFAULT 'scheduled' CHECK (status IN ('scheduled', 'active', 'finished')),
  score_a INTEGER,
  score_b INTEGER,
  winner_entry_id INTEGER,
  game_id INTEGER REFERENCES game_matches(id) ON DELETE SET NULL,
  decision_note TEXT
);
CREATE INDEX scrabble_season_matches_by_season ON scrabble_season_matches (season_id);
`;
