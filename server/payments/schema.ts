/** Contributions that the school collects, what has been paid, and who holds the money. Amounts are centavos. */
export const paymentsSchema = `
CREATE TABLE payment_categories (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  title TEXT NOT NULL,
  description TEXT,
  category_type TEXT NOT NULL CHECK (category_type IN ('classroom_project', 'hrpta', 'glpta', 'gpta')),
  subject_id INTEGER REFERENCES subjects(id),
  amount INTEGER NOT NULL CHECK (amount > 0),
  due_date TEXT,
  -- Once for a family, however many children it has here.
  is_per_parent INTEGER NOT NULL DEFAULT 0,
  mandatory INTEGER NOT NULL DEFAULT 0,
  status TEXT NOT NULL DEFAULT 'pending' CHECK (status IN ('pending', 'approved', 'archived')),
  package_title TEXT,
  subgroup_title TEXT,
  created_by INTEGER REFERENCES users(id),
  created_at TEXT,
  approved_by INTEGER REFERENCES users(id),
  approved_at TEXT
);
-- Whom a contribution concerns; one of the whole school names no section.
CREATE TABLE payment_category_sections (
  category_id INTEGER NOT NULL REFERENCES payment_categories(id),
  section_id INTEGER NOT NULL REFERENCES sections(id),
  PRIMARY KEY (category_id, section_id)
) WITHOUT ROWID;
CREATE TABLE payment_remittances (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  remittance_number TEXT NOT NULL UNIQUE,
  date TEXT NOT NULL,
  method TEXT NOT NULL,
  remarks TEXT,
  status TEXT NOT NULL DEFAULT 'pending' CHECK (status IN ('pending', 'approved', 'returned')),
  remitted_by INTEGER NOT NULL REFERENCES users(id),
  reviewed_by INTEGER REFERENCES users(id),
  reviewed_at TEXT
);
CREATE TABLE payment_claims (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  system_receipt_number TEXT NOT NULL UNIQUE,
  external_receipt_number TEXT NOT NULL,
  payment_date TEXT NOT NULL,
  payment_method TEXT NOT NULL,
  remarks TEXT,
  total INTEGER NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('pending', 'verified', 'pending_remittance', 'rejected')),
  file_id INTEGER REFERENCES files(id),
  submitted_by INTEGER NOT NULL REFERENCES users(id),
  submitted_at TEXT NOT NULL,
  reviewed_by INTEGER REFERENCES users(id),
  reviewed_at TEXT
);
CREATE TABLE payment_claim_lines (
  claim_id INTEGER NOT NULL REFERENCES payment_claims(id),
  place INTEGER NOT NULL,
  category_id INTEGER NOT NULL REFERENCES payment_categories(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  amount INTEGER NOT NULL CHECK (amount > 0),
  PRIMARY KEY (claim_id, place)
) WITHOUT ROWID;
CREATE TABLE payments (
  id INTEGER PRIMARY KEY,
  category_id INTEGER NOT NULL REFERENCES payment_categories(id),
  -- For whom it was paid; of a family's contribution any of the children.
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  parent_id INTEGER REFERENCES parents(id),
  -- The class in whose books it stays when the learner moves.
  section_id INTEGER REFERENCES sections(id),
  amount INTEGER NOT NULL CHECK (amount > 0),
  paid_on TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'official_paid' CHECK (status IN ('official_paid', 'pending_remittance')),
  -- Who has cash that isn't official yet: the teacher, until it is on its way to the treasurer.
  custody TEXT CHECK (custody IN ('teacher_held', 'remittance_pending')),
  receipt TEXT UNIQUE,
  reference TEXT,
  method TEXT NOT NULL DEFAULT 'cash',
  remarks TEXT,
  collected_by INTEGER REFERENCES users(id),
  claim_id INTEGER REFERENCES payment_claims(id),
  recorded_at TEXT,
  archived_at TEXT
);
CREATE INDEX payments_by_learner ON payments (learner_id, category_id);
CREATE INDEX payments_by_section ON payments (section_id);
-- Of the learner's classes one that the contribution concerns, and of these the one of that day.
CREATE TRIGGER class_of_payment AFTER INSERT ON payments WHEN NEW.section_id IS NULL BEGIN
  UPDATE payments SET section_id = (
    SELECT e.section_id FROM payment_categories c
    JOIN enrollments e ON e.learner_id = NEW.learner_id AND e.school_year_id = c.school_year_id
    LEFT JOIN payment_category_sections p ON p.category_id = c.id AND p.section_id = e.section_id
    WHERE c.id = NEW.category_id
    ORDER BY p.section_id IS NOT NULL DESC, e.enrolled_on <= NEW.paid_on DESC, e.enrolled_on DESC LIMIT 1
  ) WHERE id = NEW.id;
END;
CREATE TABLE payment_remittance_lines (
  remittance_id INTEGER NOT NULL REFERENCES payment_remittances(id),
  payment_id INTEGER NOT NULL REFERENCES payments(id),
  amount INTEGER NOT NULL,
  PRIMARY KEY (remittance_id, payment_id)
) WITHOUT ROWID;
-- Official paper receipts for what is paid already.
CREATE TABLE payment_evidence (
  id INTEGER PRIMARY KEY,
  system_receipt_number TEXT NOT NULL UNIQUE,
  external_receipt_number TEXT NOT NULL,
  receipt_date TEXT NOT NULL,
  remarks TEXT,
  total INTEGER NOT NULL,
  file_id INTEGER NOT NULL REFERENCES files(id),
  attached_by INTEGER NOT NULL REFERENCES users(id),
  attached_at TEXT NOT NULL
);
CREATE TABLE payment_evidence_lines (
  evidence_id INTEGER NOT NULL REFERENCES payment_evidence(id),
  payment_id INTEGER NOT NULL REFERENCES payments(id),
  amount INTEGER NOT NULL,
  PRIMARY KEY (evidence_id, payment_id)
) WITHOUT ROWID;
CREATE INDEX payment_evidence_by_payment ON payment_evidence_lines (payment_id);
CREATE TABLE payment_collectors (
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  user_id INTEGER NOT NULL REFERENCES users(id),
  PRIMARY KEY (school_id, school_year_id, user_id)
) WITHOUT ROWID;
`;
