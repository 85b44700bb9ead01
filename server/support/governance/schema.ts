/** What people have decided about the school's evidence, and why. Decisions are never changed. */
export const governanceSchema = `
CREATE TABLE support_decisions (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  rule_key TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('approved', 'deferred', 'dismissed')),
  reason TEXT NOT NULL,
  defer_until TEXT,
  -- The recommendation as it was decided on, as JSON.
  snapshot TEXT NOT NULL,
  decided_by INTEGER NOT NULL REFERENCES users(id),
  decided_at TEXT NOT NULL
);
CREATE INDEX support_decisions_by_learner ON support_decisions (learner_id, school_year_id, rule_key);
CREATE TABLE schedule_decisions (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  -- The ids of the contradicting schedule entries, joined by hyphens.
  records_key TEXT NOT NULL,
  title TEXT NOT NULL,
  action TEXT NOT NULL CHECK (action IN ('select_authoritative', 'merge', 'reject')),
  authoritative_id INTEGER NOT NULL REFERENCES schedule_entries(id),
  secondary_id INTEGER REFERENCES schedule_entries(id),
  reason TEXT NOT NULL,
  -- The records as they were and as the decision has left them, as JSON.
  before TEXT NOT NULL,
  after TEXT NOT NULL,
  decided_by INTEGER NOT NULL REFERENCES users(id),
  decided_at TEXT NOT NULL
);
CREATE INDEX schedule_decisions_by_year ON schedule_decisions (school_id, school_year_id);
-- What is being done about a finding of the data quality report.
CREATE TABLE interventions (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  section_id INTEGER REFERENCES sections(id),
  finding_id TEXT NOT NULL,
  finding_title TEXT NOT NULL,
  -- What the records said when the finding was chosen, as a JSON list.
  evidence_used TEXT NOT NULL,
  action_taken TEXT NOT NULL,
  assigned_to INTEGER REFERENCES users(id),
  target_date TEXT NOT NULL,
  supporting_notes TEXT,
  follow_up_result TEXT,
  status TEXT NOT NULL CHECK (status IN ('open', 'in_progress', 'completed', 'cancelled')),
  created_by INTEGER NOT NULL REFERENCES users(id),
  created_at TEXT NOT NULL
);
CREATE INDEX interventions_by_year ON interventions (school_id, school_year_id);
-- Timed runs of the school's work, before and after the system was put to use. No learner stands in them.
CREATE TABLE workflow_measurements (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  phase TEXT NOT NULL CHECK (phase IN ('before', 'after')),
  workflow_name TEXT NOT NULL,
  participant_code TEXT,
  task_completion_seconds INTEGER NOT NULL,
  manual_steps INTEGER NOT NULL,
  duplicate_entries INTEGER NOT NULL,
  -- In percent.
  inconsistency_rate REAL NOT NULL,
  synchronization_failures INTEGER NOT NULL,
  traceability_success INTEGER NOT NULL,
  usability_rating INTEGER NOT NULL,
  decision_usefulness_rating INTEGER NOT NULL,
  notes TEXT,
  recorded_by INTEGER NOT NULL REFERENCES users(id),
  created_at TEXT NOT NULL
);
CREATE INDEX workflow_measurements_by_year ON workflow_measurements (school_id, school_year_id);
`;
