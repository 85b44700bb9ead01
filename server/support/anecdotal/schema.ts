/** What happened to learners in school, and what was done about it. */
export const anecdotalSchema = `
CREATE TABLE anecdotal_records (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  section_id INTEGER NOT NULL REFERENCES sections(id),
  report_no TEXT NOT NULL,
  incident_level TEXT NOT NULL CHECK (incident_level IN ('minor', 'major')),
  offense_category TEXT NOT NULL,
  subject_id INTEGER REFERENCES subjects(id),
  class_schedule_id INTEGER REFERENCES schedule_entries(id),
  observation_date TEXT NOT NULL,
  observation_time TEXT,
  location_setting TEXT,
  narrative_description TEXT NOT NULL,
  action_taken TEXT NOT NULL,
  recommendations_notes TEXT,
  -- What the reporter chose, as JSON, and on which day: the evidence of a record doesn't grow with the year.
  evidence_selection TEXT NOT NULL,
  evidence_day TEXT NOT NULL,
  -- The subjects whose grades whoever chose it may know, as JSON; not kept from the start.
  evidence_subjects TEXT,
  status TEXT NOT NULL DEFAULT 'pending'
    CHECK (status IN ('pending', 'reviewed', 'for_guidance', 'monitoring', 'resolved', 'closed')),
  -- The function in which it was reported.
  creator_context TEXT NOT NULL,
  reported_by INTEGER NOT NULL REFERENCES users(id),
  created_at TEXT NOT NULL,
  reviewed_at TEXT,
  endorsed_to INTEGER REFERENCES users(id),
  resolution_summary TEXT,
  -- Who signs it, as JSON: kept from when it is settled.
  signatories TEXT,
  archived_at TEXT,
  UNIQUE (school_id, report_no)
);
CREATE INDEX anecdotal_records_by_year ON anecdotal_records (school_year_id, section_id);
CREATE TABLE anecdotal_learners (
  record_id INTEGER NOT NULL REFERENCES anecdotal_records(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  PRIMARY KEY (record_id, learner_id)
) WITHOUT ROWID;
CREATE INDEX anecdotal_learners_by_learner ON anecdotal_learners (learner_id);
CREATE TABLE anecdotal_steps (
  id INTEGER PRIMARY KEY,
  record_id INTEGER NOT NULL REFERENCES anecdotal_records(id),
  type TEXT NOT NULL,
  user_id INTEGER NOT NULL REFERENCES users(id),
  notes TEXT,
  -- What a correction replaced, as JSON.
  former TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX anecdotal_steps_by_record ON anecdotal_steps (record_id);
`;
