/** What happened in class: marks by learner, date and period, and who may take them beside the teacher. */
export const attendanceSchema = `
CREATE TABLE attendance_marks (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  date TEXT NOT NULL,
  -- The entry of the class program; 0 for a day that has none.
  schedule_id INTEGER NOT NULL,
  section_id INTEGER NOT NULL REFERENCES sections(id),
  -- A cleared mark stays as a row without a status, so that an older write can't bring it back.
  status TEXT CHECK (status IN ('present', 'absent', 'late', 'cutting_class')),
  time_in TEXT,
  remarks TEXT,
  -- Who wrote the remarks, which needn't be who made the mark; empty where that wasn't noted yet.
  remarks_by INTEGER REFERENCES users(id),
  -- A reason that the writer of the remarks isn't shown. It stands again once they take theirs back.
  covered_remarks TEXT,
  covered_remarks_by INTEGER REFERENCES users(id),
  recorded_by INTEGER REFERENCES users(id),
  -- Who confirmed what a learner had sent.
  approved_by INTEGER REFERENCES users(id),
  recorded_at TEXT NOT NULL,
  -- When the time and the remarks were last changed, be it after the mark: what was written before that leaves them alone.
  time_in_at TEXT,
  remarks_at TEXT,
  UNIQUE (learner_id, date, schedule_id)
);
CREATE INDEX attendance_marks_by_period ON attendance_marks (schedule_id, date, status, learner_id);
CREATE INDEX attendance_exceptions ON attendance_marks (section_id, learner_id, date)
  WHERE status IS NOT 'present';
CREATE TABLE attendance_requests (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  schedule_id INTEGER NOT NULL REFERENCES schedule_entries(id),
  date TEXT NOT NULL,
  requested_status TEXT NOT NULL,
  submission_source TEXT NOT NULL DEFAULT 'direct' CHECK (submission_source IN ('direct', 'offline')),
  requested_at TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'pending' CHECK (status IN ('pending', 'approved', 'rejected')),
  reviewed_by INTEGER REFERENCES users(id),
  reviewed_at TEXT
);
CREATE INDEX attendance_requests_by_learner ON attendance_requests (learner_id, date);
CREATE INDEX attendance_requests_pending ON attendance_requests (schedule_id) WHERE status = 'pending';
-- Learners whose absences have crossed a threshold, for which the school asks them and their families.
CREATE TABLE attendance_alerts (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  section_id INTEGER NOT NULL REFERENCES sections(id),
  kind TEXT NOT NULL CHECK (kind IN ('periods', 'days')),
  start_date TEXT NOT NULL,
  -- The last day so far.
  date TEXT NOT NULL,
  count INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  -- A correction has made it untrue: the next one is told again.
  is_over INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX attendance_alerts_by_learner ON attendance_alerts (learner_id, date);
CREATE TABLE beadles (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  section_id INTEGER NOT NULL REFERENCES sections(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  -- The section alone, or with all the other subsections of its name.
  scope_type TEXT NOT NULL DEFAULT 'subsection' CHECK (scope_type IN ('subsection', 'section')),
  nominated_by INTEGER REFERENCES users(id),
  -- What was marked before it may still wait on a device without signal.
  ended_at TEXT
);
CREATE UNIQUE INDEX present_beadles ON beadles (section_id, learner_id) WHERE ended_at IS NULL;
CREATE INDEX beadles_by_learner ON beadles (learner_id);
-- Where learners must be to take attendance on their own device.
CREATE TABLE school_boundaries (
  school_id INTEGER PRIMARY KEY REFERENCES schools(id),
  enabled INTEGER NOT NULL,
  camera_test_mode INTEGER NOT NULL DEFAULT 0,
  latitude REAL NOT NULL,
  longitude REAL NOT NULL,
  radius_meters INTEGER NOT NULL,
  max_accuracy_meters INTEGER NOT NULL
);
-- Attendance that was taken without a connection and came in later, with what became of it.
CREATE TABLE offline_changes (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  request_uuid TEXT NOT NULL,
  route TEXT NOT NULL CHECK (route IN ('daily', 'day-pattern', 'self')),
  user_id INTEGER NOT NULL REFERENCES users(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  section_id INTEGER REFERENCES sections(id),
  -- None where the request was about several learners.
  learner_id INTEGER REFERENCES learners(id),
  learners INTEGER NOT NULL,
  attendance_date TEXT,
  requested_status TEXT,
  device_name TEXT,
  status TEXT NOT NULL CHECK (status IN ('synchronized', 'failed', 'conflicting')),
  retry_count INTEGER NOT NULL DEFAULT 0,
  retry_status TEXT,
  -- What to send again, as JSON.
  body TEXT,
  last_sync TEXT NOT NULL
);
CREATE INDEX offline_changes_by_section ON offline_changes (school_year_id, section_id, status);
CREATE INDEX offline_changes_by_request ON offline_changes (request_uuid);
-- The proofs of camera checks that have been handed in: each counts once.
CREATE TABLE camera_proofs (nonce TEXT PRIMARY KEY);
`;
