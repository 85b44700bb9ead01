/** The parents' association, the school's campaigns, and how learners read. */
export const familySchema = `
CREATE TABLE pta_meetings (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  type TEXT NOT NULL CHECK (type IN ('gpta', 'hrpta', 'glpta', 'classroom')),
  -- None for a meeting of the whole school.
  section_id INTEGER REFERENCES sections(id),
  date TEXT NOT NULL,
  time TEXT,
  title TEXT NOT NULL,
  description TEXT,
  venue TEXT,
  agenda TEXT,
  agenda_file_id INTEGER REFERENCES files(id),
  archived_at TEXT
);
-- Which parent came for which learner. Of what several devices say, the newest counts.
CREATE TABLE pta_attendance (
  meeting_id INTEGER NOT NULL REFERENCES pta_meetings(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  parent_id INTEGER NOT NULL REFERENCES parents(id),
  is_present INTEGER NOT NULL,
  recorded_by INTEGER NOT NULL REFERENCES users(id),
  recorded_at TEXT NOT NULL,
  PRIMARY KEY (meeting_id, learner_id, parent_id)
) WITHOUT ROWID;
-- Whoever came for a learner without being on the family's record.
CREATE TABLE pta_walk_ins (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  meeting_id INTEGER NOT NULL REFERENCES pta_meetings(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  attendee_name TEXT NOT NULL,
  relationship TEXT NOT NULL,
  notes TEXT,
  recorded_by INTEGER NOT NULL REFERENCES users(id),
  recorded_at TEXT NOT NULL
);
CREATE INDEX pta_walk_ins_by_meeting ON pta_walk_ins (meeting_id, learner_id);
CREATE TABLE brigada_campaigns (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  title TEXT NOT NULL,
  notes TEXT,
  start_date TEXT NOT NULL,
  end_date TEXT NOT NULL,
  coordinator TEXT,
  status TEXT NOT NULL CHECK (status IN ('draft', 'active', 'completed')),
  donations INTEGER NOT NULL DEFAULT 0,
  volunteers INTEGER NOT NULL DEFAULT 0,
  activities INTEGER NOT NULL DEFAULT 0,
  CHECK (end_date >= start_date)
);
-- How learners read: levels, screenings and the support that they got.
CREATE TABLE reading_periods (
  id INTEGER PRIMARY KEY,
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  type TEXT NOT NULL CHECK (type IN ('pre', 'mid', 'post')),
  label TEXT NOT NULL
);
CREATE TABLE reading_levels (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  period_id INTEGER NOT NULL REFERENCES reading_periods(id),
  level TEXT NOT NULL,
  assessed_at TEXT,
  UNIQUE (learner_id, period_id)
);
CREATE TABLE reading_screenings (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  period_id INTEGER NOT NULL REFERENCES reading_periods(id),
  language TEXT NOT NULL,
  total_score INTEGER NOT NULL,
  maximum_score INTEGER NOT NULL DEFAULT 40,
  score_band TEXT NOT NULL,
  literal_score INTEGER,
  inferential_score INTEGER,
  critical_score INTEGER,
  assessed_at TEXT,
  UNIQUE (learner_id, period_id, language)
);
CREATE TABLE reading_support (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  intervention_date TEXT NOT NULL,
  component TEXT NOT NULL,
  strategy TEXT,
  duration_minutes INTEGER,
  teacher_id INTEGER REFERENCES teachers(id)
);
CREATE INDEX reading_support_by_learner ON reading_support (learner_id, school_year_id);
`;
