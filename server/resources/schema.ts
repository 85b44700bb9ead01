/** Library books and who holds them. Equipment: where it is kept, who has it, and a row for each request to borrow, from its approval to its return. */
export const resourcesSchema = `
CREATE TABLE borrowing_requests (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  borrower_user_id INTEGER NOT NULL REFERENCES users(id),
  items_summary TEXT NOT NULL,
  return_due_date TEXT,
  stage TEXT NOT NULL DEFAULT 'approved'
    CHECK (stage IN ('approved', 'discarded', 'released', 'return_requested', 'returned')),
  remarks TEXT,
  release_condition TEXT,
  return_condition TEXT,
  recorded_at TEXT NOT NULL
);
CREATE TABLE inventory_locations (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  name TEXT NOT NULL,
  room_id INTEGER REFERENCES rooms(id),
  custodian_id INTEGER REFERENCES teachers(id),
  item_count INTEGER NOT NULL DEFAULT 0
);
CREATE TABLE inventory_transactions (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  holder_user_id INTEGER NOT NULL REFERENCES users(id),
  item_name TEXT NOT NULL,
  location_id INTEGER REFERENCES inventory_locations(id),
  created_at TEXT NOT NULL,
  due_time TEXT,
  returned_at TEXT,
  status TEXT NOT NULL,
  remarks TEXT
);
CREATE INDEX inventory_transactions_by_holder ON inventory_transactions (holder_user_id);
CREATE TABLE library_books (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  title TEXT NOT NULL
);
-- Textbooks, for which a learner answers until the year ends.
CREATE TABLE library_assignments (
  id INTEGER PRIMARY KEY,
  book_id INTEGER NOT NULL REFERENCES library_books(id),
  book_number TEXT,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  issuing_teacher_id INTEGER REFERENCES teachers(id),
  subject_id INTEGER REFERENCES subjects(id),
  assigned_date TEXT NOT NULL,
  return_due_date TEXT,
  status TEXT NOT NULL
);
CREATE INDEX library_assignments_by_learner ON library_assignments (learner_id);
CREATE TABLE library_borrowings (
  id INTEGER PRIMARY KEY,
  book_id INTEGER NOT NULL REFERENCES library_books(id),
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  released_to_teacher_id INTEGER REFERENCES teachers(id),
  subject_id INTEGER REFERENCES subjects(id),
  borrow_date TEXT,
  due_date TEXT,
  return_date TEXT,
  status TEXT NOT NULL
);
CREATE INDEX library_borrowings_by_learner ON library_borrowings (learner_id);
`;
