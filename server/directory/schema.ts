/** The school's master data: places, people and who belongs where in which school year. */
export const directorySchema = `
CREATE TABLE districts (id INTEGER PRIMARY KEY, name TEXT NOT NULL, division_name TEXT NOT NULL, region_name TEXT NOT NULL);
CREATE TABLE schools (
  id INTEGER PRIMARY KEY,
  district_id INTEGER NOT NULL REFERENCES districts(id),
  school_code TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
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
CREATE TABLE tracks (id INTEGER PRIMARY KEY, name TEXT NOT NULL);
CREATE TABLE strands (id INTEGER PRIMARY KEY, track_id INTEGER NOT NULL REFERENCES tracks(id), name TEXT NOT NULL);
CREATE TABLE specializations (id INTEGER PRIMARY KEY, strand_id INTEGER NOT NULL REFERENCES strands(id), name TEXT NOT NULL);
CREATE TABLE rooms (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  room_name TEXT NOT NULL,
  building TEXT,
  room_type TEXT NOT NULL DEFAULT 'classroom',
  capacity INTEGER,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE teachers (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  employee_id TEXT NOT NULL UNIQUE,
  firstname TEXT NOT NULL,
  middlename TEXT,
  lastname TEXT NOT NULL,
  suffix TEXT,
  sex TEXT NOT NULL,
  birthdate TEXT,
  position TEXT NOT NULL DEFAULT 'Teacher I',
  subject_area TEXT,
  designations TEXT,
  employment_status TEXT NOT NULL DEFAULT 'active',
  email TEXT,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE sections (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  grade_level_id INTEGER NOT NULL REFERENCES grade_levels(id),
  base_name TEXT NOT NULL,
  subsection TEXT,
  section_name TEXT NOT NULL,
  adviser_id INTEGER REFERENCES teachers(id),
  room_id INTEGER REFERENCES rooms(id),
  curriculum TEXT NOT NULL DEFAULT 'matatag',
  strand_id INTEGER REFERENCES strands(id),
  is_active INTEGER NOT NULL DEFAULT 1,
  UNIQUE (school_id, school_year_id, grade_level_id, section_name)
);
CREATE TABLE subjects (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  code TEXT NOT NULL,
  name TEXT NOT NULL,
  curriculum TEXT NOT NULL,
  category TEXT NOT NULL,
  subject_type TEXT NOT NULL,
  grade_level_id INTEGER NOT NULL REFERENCES grade_levels(id),
  offered_terms TEXT NOT NULL DEFAULT '[1,2,3]',
  weekly_hours REAL NOT NULL DEFAULT 4,
  is_active INTEGER NOT NULL DEFAULT 1,
  UNIQUE (school_id, code)
);
CREATE TABLE learners (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  lrn TEXT NOT NULL UNIQUE CHECK (length(lrn) = 12),
  firstname TEXT NOT NULL,
  middlename TEXT,
  lastname TEXT NOT NULL,
  suffix TEXT,
  sex TEXT NOT NULL,
  birthdate TEXT NOT NULL,
  email TEXT,
  learner_tags TEXT NOT NULL DEFAULT '{}',
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE enrollments (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  section_id INTEGER NOT NULL REFERENCES sections(id),
  enrolled_on TEXT NOT NULL,
  exit_type TEXT,
  exit_date TEXT,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE UNIQUE INDEX one_active_enrollment ON enrollments (learner_id, school_year_id) WHERE is_active = 1;
CREATE INDEX enrollments_by_section ON enrollments (section_id);
CREATE INDEX enrollments_by_learner ON enrollments (learner_id);
CREATE TABLE parents (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  firstname TEXT NOT NULL,
  middlename TEXT,
  lastname TEXT NOT NULL,
  suffix TEXT,
  sex TEXT,
  contact_number TEXT,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE family_links (
  id INTEGER PRIMARY KEY,
  parent_id INTEGER NOT NULL REFERENCES parents(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  relationship TEXT NOT NULL,
  UNIQUE (parent_id, learner_id)
);
CREATE INDEX family_links_by_learner ON family_links (learner_id);
`;
