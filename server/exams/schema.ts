/**
 * What the connected learning system holds, and the attempts that the school passes on to it. The school has no real one
 * at hand, so its questions and results stand here too.
 */
export const examsSchema = `
CREATE TABLE exams (
  id INTEGER PRIMARY KEY,
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  subject_id INTEGER NOT NULL REFERENCES subjects(id),
  -- None when every section with the subject takes it.
  section_id INTEGER REFERENCES sections(id),
  term INTEGER NOT NULL,
  title TEXT NOT NULL,
  max_grade REAL NOT NULL,
  -- From page to page and never back.
  is_sequential INTEGER NOT NULL DEFAULT 0,
  available_from TEXT,
  available_until TEXT,
  requires_school_location INTEGER NOT NULL DEFAULT 0,
  location_radius_meters INTEGER
);
CREATE INDEX exams_by_subject ON exams (subject_id);
CREATE TABLE exam_questions (
  exam_id INTEGER NOT NULL REFERENCES exams(id),
  slot INTEGER NOT NULL,
  page INTEGER NOT NULL,
  -- As JSON, with its answers.
  question TEXT NOT NULL,
  PRIMARY KEY (exam_id, slot)
) WITHOUT ROWID;
CREATE TABLE exam_results (
  exam_id INTEGER NOT NULL REFERENCES exams(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  score REAL NOT NULL,
  PRIMARY KEY (exam_id, learner_id)
) WITHOUT ROWID;
-- When a learner was last allowed to open an examination.
CREATE TABLE exam_launches (
  exam_id INTEGER NOT NULL REFERENCES exams(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  launched_at TEXT NOT NULL,
  PRIMARY KEY (exam_id, learner_id)
) WITHOUT ROWID;
CREATE TABLE exam_attempts (
  id INTEGER PRIMARY KEY,
  exam_id INTEGER NOT NULL REFERENCES exams(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  -- When its questions were last opened anew.
  opened_at TEXT NOT NULL,
  page INTEGER NOT NULL DEFAULT 0,
  -- By the names of the form fields, as JSON.
  answers TEXT NOT NULL DEFAULT '{}',
  -- When the first submission came, and why unless the learner wanted it.
  submitted_at TEXT,
  integrity_reason TEXT,
  -- Once it is graded and recorded, nothing changes it any more.
  finished_at TEXT,
  UNIQUE (exam_id, learner_id)
);
CREATE TABLE lms_enrollments (
  course_id INTEGER NOT NULL REFERENCES lms_courses(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  PRIMARY KEY (course_id, learner_id)
) WITHOUT ROWID;
-- Tests make the learning system fail by naming a step here: launch, questions, grading or enrollment.
CREATE TABLE lms_outages (step TEXT PRIMARY KEY) WITHOUT ROWID;
`;
