/** What the clinic knows of learners, and its medicines. A BMI and its category follow from the height, weight and age. */
export const healthSchema = `
CREATE TABLE health_measurements (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  term INTEGER NOT NULL,
  measurement_date TEXT NOT NULL,
  height_cm REAL NOT NULL,
  weight_kg REAL NOT NULL,
  height_remark TEXT,
  weight_remark TEXT,
  blood_pressure TEXT,
  vision_left TEXT,
  vision_right TEXT,
  remarks TEXT,
  -- A height that doesn't agree with the others was measured again, and why it counts.
  height_override INTEGER NOT NULL DEFAULT 0,
  height_override_reason TEXT,
  review_status TEXT NOT NULL DEFAULT 'pending' CHECK (review_status IN ('pending', 'approved', 'rejected')),
  review_notes TEXT,
  -- A learner's change of this measurement, which stays as it is until the change is approved.
  revises INTEGER REFERENCES health_measurements(id),
  self_edits_used INTEGER NOT NULL DEFAULT 0,
  recorded_by INTEGER REFERENCES users(id),
  reviewed_by INTEGER REFERENCES users(id)
);
CREATE INDEX health_measurements_by_learner ON health_measurements (learner_id, school_year_id);
CREATE INDEX health_measurements_by_year ON health_measurements (school_year_id);
CREATE TABLE health_service_categories (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  name TEXT NOT NULL,
  code TEXT NOT NULL,
  audience_type TEXT NOT NULL DEFAULT 'all' CHECK (audience_type IN ('all', 'grade')),
  grade_level INTEGER,
  result_mode TEXT NOT NULL DEFAULT 'finding' CHECK (result_mode IN ('finding', 'completion')),
  description TEXT,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE health_services (
  id INTEGER PRIMARY KEY,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  category_id INTEGER NOT NULL REFERENCES health_service_categories(id),
  service_date TEXT NOT NULL,
  result TEXT NOT NULL,
  findings TEXT,
  -- A JSON record of what stood here before the day of this entry.
  former TEXT,
  UNIQUE (learner_id, school_year_id, category_id)
);
CREATE TABLE medicines (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  medicine_name TEXT NOT NULL,
  generic_name TEXT,
  medicine_type TEXT,
  unit TEXT NOT NULL,
  reorder_level REAL NOT NULL DEFAULT 0,
  expiry_date TEXT,
  common_uses TEXT,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE medicine_transactions (
  id INTEGER PRIMARY KEY,
  medicine_id INTEGER NOT NULL REFERENCES medicines(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  transaction_type TEXT NOT NULL
    CHECK (transaction_type IN ('dispensed', 'stock_in', 'adjustment', 'expired', 'disposed')),
  quantity REAL NOT NULL CHECK (quantity > 0),
  -- What the medicine was called and counted in, once its entry says otherwise.
  former_name TEXT,
  former_unit TEXT,
  learner_id INTEGER REFERENCES learners(id),
  transaction_at TEXT NOT NULL,
  complaint_reason TEXT,
  dosage_instructions TEXT,
  remarks TEXT,
  recorded_by INTEGER REFERENCES users(id),
  CHECK (transaction_type <> 'dispensed' OR learner_id IS NOT NULL)
);
CREATE INDEX medicine_transactions_by_medicine ON medicine_transactions (medicine_id);
CREATE INDEX medicine_transactions_by_learner ON medicine_transactions (learner_id, school_year_id);
CREATE TABLE health_settings (
  school_id INTEGER PRIMARY KEY REFERENCES schools(id),
  show_blood_pressure INTEGER NOT NULL,
  show_vision INTEGER NOT NULL,
  show_general_remarks INTEGER NOT NULL,
  height_input_unit TEXT NOT NULL,
  height_remark_options TEXT NOT NULL,
  weight_remark_options TEXT NOT NULL
);
`;
