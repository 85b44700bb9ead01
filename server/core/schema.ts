/** What the core keeps for every feature. */
export const coreSchema = `
CREATE TABLE idempotency_keys (
  user_id INTEGER NOT NULL,
  key TEXT NOT NULL,
  method TEXT NOT NULL,
  path TEXT NOT NULL,
  status INTEGER NOT NULL,
  reply TEXT NOT NULL,
  created_at TEXT NOT NULL,
  PRIMARY KEY (user_id, key)
);
CREATE INDEX idempotency_keys_by_age ON idempotency_keys (created_at);
CREATE TABLE audit_events (
  id INTEGER PRIMARY KEY,
  user_id INTEGER,
  school_id INTEGER,
  action TEXT NOT NULL,
  subject TEXT,
  subject_id TEXT,
  details TEXT,
  client_source TEXT,
  device_id TEXT,
  device_name TEXT,
  ip_address TEXT,
  recorded_at TEXT NOT NULL,
  created_at TEXT NOT NULL,
  search_text TEXT GENERATED ALWAYS AS (plain_text(concat_ws(' ', action, details, ip_address))) STORED
);
CREATE INDEX audit_events_by_user ON audit_events (user_id);
CREATE INDEX audit_events_by_school ON audit_events (school_id, user_id, created_at);
CREATE INDEX audit_events_by_action ON audit_events (school_id, action, user_id);
CREATE INDEX audit_events_by_subject ON audit_events (subject, subject_id);
-- Who was let to which records, and who was not.
CREATE TABLE authorization_decisions (
  id INTEGER PRIMARY KEY,
  user_id INTEGER NOT NULL,
  work_mode TEXT,
  http_method TEXT NOT NULL,
  -- The address as it was asked for: it names the record.
  route TEXT NOT NULL,
  outcome TEXT NOT NULL CHECK (outcome IN ('granted', 'denied')),
  response_status INTEGER NOT NULL,
  reason TEXT NOT NULL,
  school_id INTEGER,
  school_year_id INTEGER,
  section_id INTEGER,
  teacher_load_id INTEGER,
  -- What then linked the account to the records, as JSON.
  relationship_evidence TEXT NOT NULL,
  decided_at TEXT NOT NULL,
  -- None for what is kept for good.
  kept_until TEXT,
  -- How often an account has read the same on this day, the last time in decided_at.
  requests INTEGER NOT NULL DEFAULT 1,
  first_at TEXT,
  -- A digest of what makes two reads the same; none for what has a row of its own.
  same_read TEXT
);
CREATE INDEX authorization_decisions_by_user ON authorization_decisions (user_id, decided_at);
CREATE INDEX authorization_decisions_by_school ON authorization_decisions (school_id, decided_at);
CREATE UNIQUE INDEX authorization_decisions_by_read ON authorization_decisions (same_read)
  WHERE same_read IS NOT NULL;
CREATE INDEX authorization_decisions_by_end ON authorization_decisions (kept_until);
CREATE TABLE files (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  media_type TEXT NOT NULL,
  bytes BLOB NOT NULL,
  created_at TEXT NOT NULL
);
`;
