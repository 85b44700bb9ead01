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
  recorded_by INTEGER REFERENCES users(id),
  -- Who confirmed what a learner had sent.
  approved_by INTEGER REFERENCES users(id),
  recorded_at TEXT NOT NULL,
  UNIQUE (learner_id, date, schedule_id)
);
CREATE INDEX attendance_marks_by_period ON attendance_marks (schedule_id, date, status);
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
  reviewed_by INTEGER REFERENCES users(id)
);
CREATE INDEX attendance_requests_by_learner ON attendance_requests (learner_id, date);
CREATE INDEX attendance_requests_pending ON attendance_requests (schedule_id) WHERE status = 'pending';
CREATE TABLE beadles (
  id INTEGER PRIMARY KEY,
  section_id INTEGER NOT NULL REFERENCES sections(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  -- The section alone, or with all the other subsections of its name.
  scope_type TEXT NOT NULL DEFAULT 'subsection' CHECK (scope_type IN ('subsection', 'section')),
  nominated_by INTEGER REFERENCES users(id),
  UNIQUE (section_id, learner_id)
);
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
-- The proofs of camera checks that have been handed in: each counts once.
CREATE TABLE camera_proofs (nonce TEXT PRIMARY KEY);
`;
