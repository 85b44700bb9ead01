/** What the clinic knows of learners: measurements, visits and the medicines they were given. */
export const healthSchema = `
CREATE TABLE health_measurements (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  term INTEGER NOT NULL,
  measurement_date TEXT NOT NULL,
  height_cm REAL NOT NULL,
  weight_kg REAL NOT NULL,
  bmi REAL NOT NULL,
  bmi_category TEXT,
  review_status TEXT NOT NULL DEFAULT 'pending' CHECK (review_status IN ('pending', 'approved', 'rejected'))
);
CREATE INDEX health_measurements_by_learner ON health_measurements (learner_id, school_year_id);
CREATE TABLE health_services (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  service_date TEXT NOT NULL,
  category_name TEXT NOT NULL,
  findings TEXT,
  result TEXT
);
CREATE INDEX health_services_by_learner ON health_services (learner_id, school_year_id);
CREATE TABLE medicine_releases (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  medicine_name TEXT NOT NULL,
  quantity INTEGER NOT NULL,
  unit TEXT,
  transaction_at TEXT NOT NULL
);
CREATE INDEX medicine_releases_by_learner ON medicine_releases (learner_id, school_year_id);
`;
