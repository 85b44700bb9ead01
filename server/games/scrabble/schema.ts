/**
 * Creates the tables behind the scrabble records, and the indexes that their frequent lookups rely
 * on. A score row comes either from a match or from a practice game, told apart by match_id and
 * client_id. SQLite lets NULLs repeat in a UNIQUE constraint, so the two constraints don't disturb
 * each other: one stops a second row for a player of a match, the other a second row for a
 * repeated practice report. A query can use a partial index only if its own conditions imply those
 * of the index.
 */
export const scrabbleSchema = `
-- What the leaderboards and records are made of: one row for each player of a finished game.
CREATE TABLE scrabble_scores (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES users(id),
  -- None for a practice game.
  match_id INTEGER REFERENCES game_matches(id) ON DELETE CASCADE,
  client_id TEXT,
  seat INTEGER NOT NULL DEFAULT 0,
  play_mode TEXT NOT NULL DEFAULT 'individual',
  category TEXT NOT NULL CHECK (category IN ('classic', 'ranked', 'bots')),
  turn_minutes INTEGER,
  bot_level TEXT,
  is_valid INTEGER NOT NULL,
  score INTEGER NOT NULL,
  xp INTEGER NOT NULL,
  best_word TEXT,
  best_word_points INTEGER NOT NULL DEFAULT 0,
  best_play TEXT,
  best_play_points INTEGER NOT NULL DEFAULT 0,
  longest_word TEXT,
  -- By threshold, how many words have reached it.
  achievements TEXT NOT NULL DEFAULT '{}',
  UNIQUE (match_id, user_id),
  UNIQUE (user_id, client_id)
);
CREATE INDEX scrabble_scores_by_user ON scrabble_scores (user_id);
CREATE INDEX scrabble_scores_invalid ON scrabble_scores (match_id) WHERE is_valid = 0 AND match_id IS NOT NULL;
-- Every open lobby asks for these again and again.
CREATE INDEX scrabble_matches_to_score ON game_matches (id)
  WHERE kind = 'scrabble' AND status = 'finished' AND is_scored = 0;
CREATE INDEX scrabble_matches_to_watch ON game_matches (school_id, status = 'finished', changed_at DESC)
  WHERE kind = 'scrabble' AND status <> 'waiting' AND game ->> 'started_at' IS NOT NULL;
CREATE TABLE scrabble_settings (
  school_id INTEGER PRIMARY KEY REFERENCES schools(id),
  -- The key itself is only ever handed on to the dictionary.
  has_dictionary_key INTEGER NOT NULL DEFAULT 0
);
CREATE TABLE scrabble_guides_seen (user_id INTEGER PRIMARY KEY REFERENCES users(id));
`;
