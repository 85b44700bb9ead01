/** The class records of the teaching loads: weights, items and scores. */
export const classRecordSchema = `
CREATE TABLE load_weights (
  load_id INTEGER NOT NULL REFERENCES teaching_loads(id),
  period INTEGER NOT NULL,
  written_work REAL NOT NULL,
  performance_task REAL NOT NULL,
  quarterly_exam REAL NOT NULL,
  recorded_at TEXT NOT NULL,
  PRIMARY KEY (load_id, period)
);
CREATE TABLE grade_items (
  id INTEGER PRIMARY KEY,
  load_id INTEGER NOT NULL REFERENCES teaching_loads(id),
  period INTEGER NOT NULL,
  component TEXT NOT NULL,
  title TEXT NOT NULL,
  highest_possible_score REAL NOT NULL,
  date_given TEXT,
  recorded_at TEXT NOT NULL
);
CREATE INDEX grade_items_by_load ON grade_items (load_id, period);
CREATE TABLE grade_scores (
  item_id INTEGER NOT NULL REFERENCES grade_items(id) ON DELETE CASCADE,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  score REAL,
  recorded_at TEXT NOT NULL,
  PRIMARY KEY (item_id, learner_id)
);
`;
