/** The parents' association. */
export const familySchema = `
CREATE TABLE pta_meetings (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  date TEXT NOT NULL,
  time TEXT,
  title TEXT NOT NULL,
  type TEXT,
  venue TEXT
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
