/** Matches on the boards that the server referees, and what their players have learnt. */
export const gameTableSchema = `
CREATE TABLE game_matches (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  kind TEXT NOT NULL,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  code TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL CHECK (status IN ('waiting', 'setup', 'active', 'finished')),
  version INTEGER NOT NULL DEFAULT 1,
  -- Position, moves and settings as JSON, in the form of its own rules.
  game TEXT NOT NULL,
  created_at TEXT NOT NULL,
  changed_at TEXT NOT NULL,
  finished_at TEXT,
  -- The others have voted that the player to move is gone: until then that one may answer.
  answer_by TEXT,
  -- The scores of a Scrabble match stand in the records of its players.
  is_scored INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX game_matches_by_status ON game_matches (kind, school_id, status, changed_at);
CREATE INDEX game_matches_by_time ON game_matches (kind, school_id, changed_at);
CREATE TABLE game_seats (
  match_id INTEGER NOT NULL REFERENCES game_matches(id) ON DELETE CASCADE,
  side INTEGER NOT NULL,
  user_id INTEGER REFERENCES users(id),
  bot_name TEXT,
  bot_level TEXT,
  banner TEXT,
  -- The newest requests that have been carried out, so that a repeated one is not played twice.
  done_requests TEXT NOT NULL DEFAULT '',
  -- Votes: to fill the free seats with bots, and that the player to move is gone, at this version of the match.
  wants_bots INTEGER NOT NULL DEFAULT 0,
  idle_vote INTEGER,
  -- Whether this player has seen the board since the match began: no clock runs before all of them have.
  has_come INTEGER NOT NULL DEFAULT 1,
  PRIMARY KEY (match_id, side)
) WITHOUT ROWID;
CREATE INDEX game_seats_by_user ON game_seats (user_id, match_id);
CREATE TABLE game_results (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES users(id),
  kind TEXT NOT NULL,
  match_id INTEGER REFERENCES game_matches(id) ON DELETE SET NULL,
  -- Of a practice game that a device has sent.
  client_id TEXT,
  result TEXT NOT NULL CHECK (result IN ('win', 'draw', 'loss')),
  xp INTEGER NOT NULL,
  finished_at TEXT NOT NULL,
  UNIQUE (user_id, kind, client_id)
);
CREATE INDEX game_results_by_kind ON game_results (kind, user_id);
`;
