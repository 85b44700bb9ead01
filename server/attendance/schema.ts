/** What happened in class: marks by learner, date and period, and who may take them beside the teacher. */
export const attendanceSchema = `
CREATE TABLE attendance_marks (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  section_id INTEGER NOT NULL REFERENCES sections(id),
  date TEXT NOT NULL,
  -- Which period of the day, as 'class_schedule:12'; empty for a mark of the whole day.
  period_key TEXT NOT NULL DEFAULT '',
  term INTEGER NOT NULL,
  -- A cleared mark stays as a row without a status, so that an older write can't bring it back.
  status TEXT,
  time_in TEXT,
  remarks TEXT,
  recorded_by INTEGER REFERENCES users(id),
  recorded_at TEXT NOT NULL,
  UNIQUE (learner_id, date, period_key)
);
CREATE INDEX attendance_marks_by_day ON attendance_marks (section_id, date);
CREATE TABLE beadles (
  section_id INTEGER NOT NULL REFERENCES sections(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  PRIMARY KEY (section_id, learner_id)
);
`;
