import { personColumns } from '../core/personColumns.ts';
import { staysViews } from './staysViews.ts';

/** The school's master data: places, people and who belongs where in which school year. */
export const directorySchema = `
CREATE TABLE districts (id INTEGER PRIMARY KEY, name TEXT NOT NULL, division_name TEXT NOT NULL, region_name TEXT NOT NULL);
CREATE TABLE schools (
  id INTEGER PRIMARY KEY,
  district_id INTEGER NOT NULL REFERENCES districts(id),
  school_code TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  barangay_name TEXT,
  city_name TEXT NOT NULL,
  province_name TEXT NOT NULL,
  latitude REAL,
  longitude REAL,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE school_years (
  id INTEGER PRIMARY KEY,
  label TEXT NOT NULL UNIQUE,
  start_date TEXT NOT NULL,
  end_date TEXT NOT NULL,
  is_current INTEGER NOT NULL DEFAULT 0
);
CREATE TABLE terms (
  id INTEGER PRIMARY KEY,
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  term INTEGER NOT NULL CHECK (term BETWEEN 1 AND 3),
  start_date TEXT NOT NULL,
  end_date TEXT NOT NULL,
  UNIQUE (school_year_id, term)
);
CREATE TABLE grade_levels (id INTEGER PRIMARY KEY, level INTEGER NOT NULL UNIQUE, name TEXT NOT NULL);
CREATE TABLE tracks (id INTEGER PRIMARY KEY, code TEXT NOT NULL, name TEXT NOT NULL);
CREATE TABLE strands (
  id INTEGER PRIMARY KEY,
  track_id INTEGER NOT NULL REFERENCES tracks(id),
  code TEXT NOT NULL,
  name TEXT NOT NULL
);
CREATE TABLE specializations (
  id INTEGER PRIMARY KEY,
  strand_id INTEGER NOT NULL REFERENCES strands(id),
  code TEXT NOT NULL,
  name TEXT NOT NULL,
  nc_level TEXT
);
CREATE TABLE rooms (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  room_name TEXT NOT NULL,
  building TEXT,
  floor TEXT,
  location_name TEXT,
  description TEXT,
  room_type TEXT NOT NULL DEFAULT 'classroom',
  capacity INTEGER,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE teachers (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  employee_id TEXT UNIQUE,${personColumns},
  sex TEXT,
  birthdate TEXT,
  position TEXT,
  subject_area TEXT,
  designations TEXT,
  -- The class programs in which the teacher may be scheduled: jhs, shs or both.
  program_pool TEXT,
  civil_status TEXT,
  date_hired TEXT,
  highest_education TEXT,
  -- A JSON list.
  education_credentials TEXT NOT NULL DEFAULT '[]',
  appointment_status TEXT,
  vocational_training TEXT,
  national_certificates TEXT,
  major_specialization TEXT,
  license_number TEXT,
  employment_status TEXT NOT NULL DEFAULT 'active',
  employment_status_date TEXT,
  employment_status_reason TEXT,
  contact_number TEXT,
  email TEXT,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE sections (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  grade_level_id INTEGER NOT NULL REFERENCES grade_levels(id),
  base_name TEXT NOT NULL COLLATE NOCASE,
  subsection TEXT,
  section_name TEXT NOT NULL,
  adviser_id INTEGER REFERENCES teachers(id),
  room_id INTEGER REFERENCES rooms(id),
  curriculum TEXT NOT NULL DEFAULT 'matatag',
  -- The placement of Grades 11 and 12.
  curriculum_code TEXT,
  track_id INTEGER REFERENCES tracks(id),
  strand_id INTEGER REFERENCES strands(id),
  specialization_id INTEGER REFERENCES specializations(id),
  specialization_subject_id INTEGER REFERENCES subjects(id),
  is_active INTEGER NOT NULL DEFAULT 1,
  -- The moment; unknown for some that have long been closed.
  closed_at TEXT
);
-- A name or code is free again once its record is deactivated.
CREATE UNIQUE INDEX one_section_name
  ON sections (school_id, school_year_id, grade_level_id, section_name COLLATE NOCASE)
  WHERE is_active = 1;
-- Who was adviser of a section, or head of a school or department, up to a day; a present adviser has no row.
CREATE TABLE former_advisers (
  section_id INTEGER NOT NULL REFERENCES sections(id),
  until TEXT NOT NULL,
  teacher_id INTEGER NOT NULL REFERENCES teachers(id),
  PRIMARY KEY (section_id, until)
) WITHOUT ROWID;
CREATE TABLE former_heads (
  school_id INTEGER NOT NULL REFERENCES schools(id),
  -- As the designation is called.
  office TEXT NOT NULL DEFAULT 'School Principal',
  until TEXT NOT NULL,
  teacher_id INTEGER NOT NULL REFERENCES teachers(id),
  -- Whom papers named when these days ended; null in what releases until December 2026 wrote down.
  evening_id INTEGER REFERENCES teachers(id),
  -- When a day was typed that says somebody else did.
  typed_on TEXT,
  PRIMARY KEY (school_id, office, until)
) WITHOUT ROWID;
CREATE TABLE subjects (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  code TEXT NOT NULL,
  name TEXT NOT NULL,
  curriculum TEXT NOT NULL,
  category TEXT NOT NULL,
  subject_type TEXT NOT NULL,
  -- None for a subject of all grades.
  grade_level_id INTEGER REFERENCES grade_levels(id),
  -- A JSON list.
  offered_terms TEXT NOT NULL DEFAULT '[1,2,3]',
  units REAL,
  weekly_hours REAL,
  description TEXT,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE UNIQUE INDEX one_subject_code ON subjects (school_id, code) WHERE is_active = 1;
CREATE TABLE learners (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  lrn TEXT NOT NULL UNIQUE CHECK (length(lrn) = 12),${personColumns},
  sex TEXT NOT NULL,
  birthdate TEXT NOT NULL,
  contact_number TEXT,
  email TEXT,
  learner_tags TEXT NOT NULL DEFAULT '{}',
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE INDEX learners_by_birthdate ON learners (birthdate);
-- The stays of learners in classes, which are history: a change adds or ends one. No day belongs to two of them.
CREATE TABLE enrollments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  section_id INTEGER NOT NULL REFERENCES sections(id),
  enrollment_status TEXT NOT NULL DEFAULT 'enrolled',
  -- The first and, after an exit, the last day that counts in the section, and how they came.
  enrolled_on TEXT NOT NULL,
  entry_type TEXT,
  -- The day on which the stay was written, which nothing changes. Unknown for those of earlier releases.
  entered_on TEXT,
  -- Neither this class nor the one before had attendance in between, as in the holidays.
  follows_on INTEGER NOT NULL DEFAULT 0,
  -- Besides the official ways out: moved_section, and removed for who was taken off the class list.
  exit_type TEXT,
  exit_reason_code TEXT,
  exit_reason_note TEXT,
  exit_date TEXT,
  -- The newest of the learner's year, unless it was removed.
  is_active INTEGER NOT NULL DEFAULT 1,
  CHECK (exit_date >= enrolled_on),
  CHECK (exit_type IS NULL OR exit_date IS NOT NULL)
);
CREATE UNIQUE INDEX one_active_enrollment ON enrollments (learner_id, school_year_id) WHERE is_active = 1;
CREATE INDEX enrollments_by_section ON enrollments (section_id);
CREATE UNIQUE INDEX enrollments_by_learner ON enrollments (learner_id, school_year_id, enrolled_on);
-- A stay without records disappears, but a device that was offline may still send its learner with the class.
CREATE TABLE withdrawn_stays (
  section_id INTEGER NOT NULL REFERENCES sections(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  -- Whoever is put back on a list has still come from another school, if the last one says so.
  is_transferee INTEGER,
  PRIMARY KEY (section_id, learner_id)
) WITHOUT ROWID;
CREATE TRIGGER stay_withdrawn AFTER DELETE ON enrollments BEGIN
  UPDATE withdrawn_stays SET is_transferee = 0 WHERE learner_id = OLD.learner_id;
  INSERT OR REPLACE INTO withdrawn_stays
  VALUES (OLD.section_id, OLD.learner_id, OLD.enrollment_status = 'transferred_in' AND OLD.entry_type IS NOT 'regular');
END;
${staysViews}
CREATE TABLE parents (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),${personColumns},
  sex TEXT,
  contact_number TEXT,
  email TEXT,
  occupation TEXT,
  education_level TEXT,
  monthly_income TEXT,
  address TEXT,
  is_deceased INTEGER NOT NULL DEFAULT 0,
  -- Such as widowed; none for most.
  family_status TEXT,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE family_links (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  parent_id INTEGER NOT NULL REFERENCES parents(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  relationship TEXT NOT NULL,
  -- What a guardian is to the learner, such as an aunt.
  guardian_relationship TEXT,
  UNIQUE (parent_id, learner_id)
);
CREATE INDEX family_links_by_learner ON family_links (learner_id);
-- How it stands between two parents, when there is something to say. The smaller id comes first.
CREATE TABLE parent_unions (
  parent_one_id INTEGER NOT NULL REFERENCES parents(id),
  parent_two_id INTEGER NOT NULL REFERENCES parents(id),
  status TEXT NOT NULL,
  PRIMARY KEY (parent_one_id, parent_two_id),
  CHECK (parent_one_id < parent_two_id)
) WITHOUT ROWID;
-- What learners say of their families, until the school has judged it.
CREATE TABLE family_requests (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  -- A JSON list.
  members TEXT NOT NULL,
  status TEXT NOT NULL,
  review_note TEXT,
  -- Whom the approval has put on the learner's record, as JSON. None before approvals kept them.
  put_on_record TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX family_requests_by_learner ON family_requests (learner_id);
CREATE TABLE sf1_imports (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  filename TEXT NOT NULL,
  grade_level INTEGER,
  section_name TEXT,
  imported_records INTEGER NOT NULL DEFAULT 0,
  skipped_records INTEGER NOT NULL DEFAULT 0,
  error_records INTEGER NOT NULL DEFAULT 0,
  status TEXT NOT NULL,
  created_at TEXT NOT NULL
);
-- In the order in which they are read; teachers.designations has their names.
CREATE TABLE teacher_designations (
  teacher_id INTEGER NOT NULL REFERENCES teachers(id),
  place INTEGER NOT NULL,
  key TEXT NOT NULL,
  name TEXT NOT NULL,
  effective_start TEXT,
  effective_end TEXT,
  -- Whether an officer in charge signs by it though a head is on record; those of earlier releases don't.
  is_in_charge INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (teacher_id, place)
) WITHOUT ROWID;
-- The subject areas that school leadership has assigned.
CREATE TABLE teacher_subject_areas (
  teacher_id INTEGER NOT NULL REFERENCES teachers(id),
  key TEXT NOT NULL,
  -- Who says so: the leadership, or the teacher's own profile.
  source TEXT NOT NULL CHECK (source IN ('head_teacher', 'self')),
  PRIMARY KEY (teacher_id, key, source)
) WITHOUT ROWID;
-- The courses of the connected learning system, and the subjects that hold their examinations there.
CREATE TABLE lms_courses (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  fullname TEXT NOT NULL,
  shortname TEXT
);
CREATE TABLE subject_lms_links (
  subject_id INTEGER PRIMARY KEY REFERENCES subjects(id),
  provider TEXT NOT NULL,
  course_id TEXT
);
CREATE TABLE subject_exam_teachers (
  subject_id INTEGER NOT NULL REFERENCES subjects(id),
  place INTEGER NOT NULL,
  teacher_id INTEGER NOT NULL REFERENCES teachers(id),
  PRIMARY KEY (subject_id, place)
) WITHOUT ROWID;
-- What a school has added to the standard positions, coordinatorships, subject areas and committees.
CREATE TABLE staff_catalog_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  type TEXT NOT NULL,
  name TEXT NOT NULL COLLATE NOCASE,
  UNIQUE (school_id, type, name)
);
-- Who holds which office: of a section's family by its first section, or of the school's own bodies.
CREATE TABLE officers (
  body TEXT NOT NULL,
  scope_id INTEGER NOT NULL,
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  position TEXT NOT NULL,
  person_id INTEGER NOT NULL,
  PRIMARY KEY (body, scope_id, school_year_id, position),
  UNIQUE (body, scope_id, school_year_id, person_id)
) WITHOUT ROWID;
CREATE INDEX officers_by_person ON officers (person_id, school_year_id);
`;
