/**
 * Creates the tables and indexes for certificates, the honors threshold and faculty development.
 * Revoked rows stay, and partial unique indexes allow one valid certificate per combination;
 * `issueCertificate` repeats the first index's columns and condition, so change both together.
 * `session_id` is 0 rather than null because SQLite treats nulls in a unique index as different,
 * which would let duplicates in. Order counts: `attendance_marks` and `schedule_entries` must
 * exist before their indexes, and `sqlite_sequence` exists only once an AUTOINCREMENT table does.
 * Its row with 1 makes the first event stored get id 2.
 */
export const certificatesSchema = `
-- Certificates of learners. A revoked one stays, and another may be issued in its place.
CREATE TABLE certificates (
  id INTEGER PRIMARY KEY,
  kind TEXT NOT NULL CHECK (kind IN ('attendance', 'honors')),
  serial_number TEXT NOT NULL UNIQUE,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  section_id INTEGER NOT NULL REFERENCES sections(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  term INTEGER NOT NULL,
  -- What the certificate says, as JSON: later corrections of the records don't change it.
  snapshot TEXT NOT NULL,
  issued_at TEXT NOT NULL,
  issued_by INTEGER REFERENCES users(id),
  revoked_at TEXT,
  revoked_by INTEGER REFERENCES users(id),
  revocation_reason TEXT
);
CREATE INDEX certificates_by_learner ON certificates (learner_id, school_year_id, kind, term);
CREATE UNIQUE INDEX one_valid_certificate ON certificates (learner_id, school_year_id, kind, term)
  WHERE revoked_at IS NULL;
-- A class has some ten thousand marks a month, nearly all "present": who was away is found without reading those.
CREATE INDEX attendance_marks_not_present ON attendance_marks (section_id, date, learner_id, schedule_id, status)
  WHERE status IS NOT 'present';
CREATE INDEX schedule_entries_by_end ON schedule_entries (day, time_end);
CREATE TABLE award_settings (
  school_id INTEGER PRIMARY KEY REFERENCES schools(id),
  -- The general average from which on a learner has honors.
  honors_threshold REAL NOT NULL
);

-- Faculty development: an event with its sessions, and the teachers who take part.
CREATE TABLE lac_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  title TEXT NOT NULL,
  body TEXT,
  event_date TEXT NOT NULL,
  venue TEXT,
  archived_at TEXT
);
-- The client shows a note of its own with event 1, the one from before there were sessions.
INSERT INTO sqlite_sequence (name, seq) VALUES ('lac_events', 1);
CREATE INDEX lac_events_by_school ON lac_events (school_id, event_date);
CREATE TABLE lac_participants (
  event_id INTEGER NOT NULL REFERENCES lac_events(id),
  teacher_id INTEGER NOT NULL REFERENCES teachers(id),
  -- Whether the certificate is approved before it is earned.
  approved INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (event_id, teacher_id)
) WITHOUT ROWID;
CREATE TABLE lac_sessions (
  id INTEGER PRIMARY KEY,
  event_id INTEGER NOT NULL REFERENCES lac_events(id),
  topic TEXT NOT NULL,
  session_date TEXT NOT NULL,
  starts_at TEXT,
  ends_at TEXT,
  -- Of the facilitators' certificates; empty for those of the event.
  certificate_title TEXT,
  certificate_body TEXT,
  certificate_venue TEXT,
  archived_at TEXT
);
CREATE INDEX lac_sessions_by_event ON lac_sessions (event_id);
CREATE TABLE lac_facilitators (
  session_id INTEGER NOT NULL REFERENCES lac_sessions(id),
  teacher_id INTEGER NOT NULL REFERENCES teachers(id),
  PRIMARY KEY (session_id, teacher_id)
) WITHOUT ROWID;
CREATE TABLE lac_completions (
  session_id INTEGER NOT NULL REFERENCES lac_sessions(id),
  teacher_id INTEGER NOT NULL REFERENCES teachers(id),
  completed_at TEXT NOT NULL,
  PRIMARY KEY (session_id, teacher_id)
) WITHOUT ROWID;
CREATE TABLE lac_certificates (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  serial_number TEXT NOT NULL UNIQUE,
  event_id INTEGER NOT NULL REFERENCES lac_events(id),
  teacher_id INTEGER NOT NULL REFERENCES teachers(id),
  -- The session that the teacher facilitated; 0 for taking part in the event.
  session_id INTEGER NOT NULL DEFAULT 0,
  -- Whether the school has approved it in spite of an incomplete profile.
  approved INTEGER NOT NULL DEFAULT 0,
  -- What the teacher was when it was earned; the designations are joined by " | ", and empty for none.
  position TEXT,
  designations TEXT,
  -- Empty until the profile is complete or the certificate approved.
  issued_at TEXT,
  revoked_at TEXT,
  revocation_reason TEXT
);
CREATE UNIQUE INDEX one_valid_lac_certificate ON lac_certificates (event_id, teacher_id, session_id)
  WHERE revoked_at IS NULL;
CREATE INDEX lac_certificates_by_teacher ON lac_certificates (teacher_id);
`;
