/** Contributions that the school collects, and what has been paid. */
export const paymentsSchema = `
CREATE TABLE payment_categories (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  title TEXT NOT NULL,
  category_type TEXT NOT NULL,
  amount REAL NOT NULL,
  due_date TEXT,
  -- Once for a family, however many children it has here.
  is_per_parent INTEGER NOT NULL DEFAULT 0,
  status TEXT NOT NULL DEFAULT 'pending'
);
CREATE TABLE payments (
  id INTEGER PRIMARY KEY,
  category_id INTEGER NOT NULL REFERENCES payment_categories(id),
  -- For whom it was paid; of a family's contribution any of the children.
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  amount REAL NOT NULL,
  paid_on TEXT NOT NULL
);
CREATE INDEX payments_by_learner ON payments (learner_id, category_id);
`;
