/**
 * Holds the SQL that creates the tables and indexes for books, equipment and borrowing requests,
 * in three strings that are joined into one schema. The inventory goes first, because
 * library_books refers to its categories and the requests refer to its items and locations. Tables
 * such as schools, users and learners are referred to but not created by these strings. States
 * such as approval_status are texts under a CHECK, so a new state has to be added there as well as
 * in the queries. An index with a WHERE serves only queries whose own conditions imply it:
 * books_on_loan counts 'return_requested' as still out.
 */
const library = `
CREATE TABLE library_books (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  title TEXT NOT NULL,
  author TEXT,
  isbn TEXT,
  publisher TEXT,
  category_id INTEGER REFERENCES inventory_categories(id),
  accession_number TEXT,
  call_number TEXT,
  subject_area TEXT,
  grade_level_id INTEGER REFERENCES grade_levels(id),
  location TEXT,
  condition_status TEXT NOT NULL DEFAULT 'good',
  -- Those that the school still has; who has the others out is counted, never stored.
  total_copies INTEGER NOT NULL DEFAULT 1 CHECK (total_copies >= 0),
  is_active INTEGER NOT NULL DEFAULT 1
);
-- Textbooks, for which a learner answers until the year ends.
CREATE TABLE library_assignments (
  id INTEGER PRIMARY KEY,
  book_id INTEGER NOT NULL REFERENCES library_books(id),
  book_number TEXT,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  -- When it was given out; where the learner is now, the enrollment tells.
  section_id INTEGER REFERENCES sections(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  issuing_teacher_id INTEGER REFERENCES teachers(id),
  subject_id INTEGER REFERENCES subjects(id),
  assigned_date TEXT NOT NULL,
  return_due_date TEXT,
  approval_status TEXT NOT NULL DEFAULT 'approved' CHECK (approval_status IN ('pending', 'approved')),
  status TEXT NOT NULL CHECK (status IN ('assigned', 'returned', 'lost', 'damaged')),
  return_status TEXT,
  issued_by INTEGER REFERENCES users(id),
  approved_by INTEGER REFERENCES users(id),
  closed_by INTEGER REFERENCES users(id),
  received_at TEXT,
  returned_date TEXT,
  release_condition TEXT,
  release_condition_checklist TEXT,
  release_remarks TEXT,
  student_return_condition TEXT,
  student_return_remarks TEXT,
  return_condition TEXT,
  return_condition_checklist TEXT,
  remarks TEXT,
  slip_token TEXT UNIQUE
);
CREATE INDEX library_assignments_by_learner ON library_assignments (learner_id);
CREATE INDEX library_assignments_by_year ON library_assignments (school_year_id, assigned_date);
CREATE INDEX textbooks_out ON library_assignments (book_id, book_number) WHERE status = 'assigned';
CREATE TABLE library_borrowings (
  id INTEGER PRIMARY KEY,
  book_id INTEGER NOT NULL REFERENCES library_books(id),
  -- None before the library has chosen the copy.
  book_number TEXT,
  learner_id INTEGER NOT NULL REFERENCES learners(id),
  section_id INTEGER REFERENCES sections(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  released_to_teacher_id INTEGER REFERENCES teachers(id),
  subject_id INTEGER REFERENCES subjects(id),
  borrow_date TEXT,
  due_date TEXT,
  return_date TEXT,
  status TEXT NOT NULL
    CHECK (status IN ('requested', 'borrowed', 'return_requested', 'returned', 'lost', 'rejected', 'cancelled')),
  received_at TEXT,
  -- Who saw to its last step, and who had lent it once it is back or lost.
  processed_by INTEGER REFERENCES users(id),
  released_by INTEGER REFERENCES users(id),
  fine_amount REAL NOT NULL DEFAULT 0,
  fine_paid INTEGER NOT NULL DEFAULT 0,
  release_condition TEXT,
  release_condition_checklist TEXT,
  return_condition TEXT,
  return_condition_checklist TEXT,
  remarks TEXT,
  -- How often its reader was reminded: on the day it is due, and once more when it is late.
  reminded INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX library_borrowings_by_learner ON library_borrowings (learner_id);
CREATE INDEX library_borrowings_by_year ON library_borrowings (school_year_id, borrow_date);
CREATE INDEX books_on_loan ON library_borrowings (book_id, book_number)
  WHERE status IN ('borrowed', 'return_requested');
`;

/**
 * The stock check compares both numbers in each write: with a quantity of 5 and 4 available,
 * lowering the quantity to 3 fails unless the same UPDATE brings available_qty to 3 or less.
 * NOCASE makes "Tools" and "tools" one category within a school, and "PC-1" and "pc-1" one piece
 * of an item, though it folds ASCII letters only. A piece is known by its item and number
 * together, so two items may both have a number 1. The equipment_number in a transaction is plain
 * text without a reference to inventory_pieces, so the database does not demand that such a piece
 * exists.
 */
const inventory = `
CREATE TABLE inventory_categories (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  name TEXT NOT NULL COLLATE NOCASE,
  type TEXT NOT NULL,
  description TEXT,
  icon TEXT,
  UNIQUE (school_id, name)
);
CREATE TABLE inventory_locations (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  name TEXT NOT NULL,
  code TEXT,
  building TEXT,
  floor TEXT,
  room_id INTEGER REFERENCES rooms(id),
  room_type TEXT,
  capacity INTEGER,
  description TEXT,
  icon TEXT,
  logo_url TEXT
);
CREATE TABLE inventory_items (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  name TEXT NOT NULL,
  code TEXT,
  category_id INTEGER REFERENCES inventory_categories(id),
  location_id INTEGER REFERENCES inventory_locations(id),
  brand TEXT,
  model TEXT,
  serial_number TEXT,
  property_number TEXT,
  description TEXT,
  icon TEXT,
  image_url TEXT,
  -- What the school has, and what of it is in its place. Only stock.ts changes them.
  quantity INTEGER NOT NULL DEFAULT 1 CHECK (quantity >= 0),
  available_qty INTEGER NOT NULL DEFAULT 1 CHECK (available_qty BETWEEN 0 AND quantity),
  unit TEXT NOT NULL DEFAULT 'pc',
  min_stock INTEGER NOT NULL DEFAULT 0,
  max_borrow_hours INTEGER NOT NULL DEFAULT 0,
  condition TEXT NOT NULL DEFAULT 'good',
  acquisition_date TEXT,
  acquisition_cost REAL,
  is_consumable INTEGER NOT NULL DEFAULT 0,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE INDEX inventory_items_by_name ON inventory_items (school_id, name);
CREATE INDEX inventory_items_by_location ON inventory_items (location_id);
-- What is known of a single piece by the number on it: its serial, once seen, and how it last came back.
CREATE TABLE inventory_pieces (
  item_id INTEGER NOT NULL REFERENCES inventory_items(id),
  equipment_number TEXT NOT NULL COLLATE NOCASE,
  serial_number TEXT,
  last_condition TEXT,
  PRIMARY KEY (item_id, equipment_number)
) WITHOUT ROWID;
CREATE TABLE custodian_assignments (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  user_id INTEGER NOT NULL REFERENCES users(id),
  -- A location, an item or, with neither, the general inventory.
  location_id INTEGER REFERENCES inventory_locations(id),
  item_id INTEGER REFERENCES inventory_items(id),
  assignment_type TEXT NOT NULL,
  assigned_date TEXT,
  remarks TEXT,
  is_active INTEGER NOT NULL DEFAULT 1
);
CREATE INDEX custodians_by_location ON custodian_assignments (location_id);
CREATE INDEX custodians_by_item ON custodian_assignments (item_id);
CREATE INDEX custodians_by_user ON custodian_assignments (user_id);
-- What was handed out, or left or entered the stock, without a request. All times are Manila's, as 2026-10-06T09:05:00+08:00.
CREATE TABLE inventory_transactions (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  item_id INTEGER NOT NULL REFERENCES inventory_items(id),
  transaction_type TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('active', 'returned', 'lost', 'cancelled')),
  quantity INTEGER NOT NULL DEFAULT 1,
  borrower_learner_id INTEGER REFERENCES learners(id),
  borrower_user_id INTEGER REFERENCES users(id),
  lender_user_id INTEGER REFERENCES users(id),
  -- The teacher of the learner's class, who may have no account.
  lender_teacher_id INTEGER REFERENCES teachers(id),
  purpose TEXT,
  remarks TEXT,
  equipment_number TEXT,
  serial_number TEXT,
  release_condition TEXT,
  borrow_time TEXT NOT NULL,
  due_time TEXT,
  returned_at TEXT,
  -- How often its borrower was reminded: shortly before it is due, and once more when it is late.
  reminded INTEGER NOT NULL DEFAULT 0,
  processed_by INTEGER REFERENCES users(id),
  closed_by INTEGER REFERENCES users(id)
);
CREATE INDEX inventory_transactions_by_time ON inventory_transactions (school_id, borrow_time);
CREATE INDEX inventory_transactions_by_item ON inventory_transactions (item_id);
CREATE INDEX inventory_transactions_by_learner ON inventory_transactions (borrower_learner_id);
CREATE INDEX inventory_transactions_by_user ON inventory_transactions (borrower_user_id);
`;

/**
 * Three columns carry the progress: approval_status, then release_status, then return_status. The
 * latter two have no default and stay NULL until their step is reached; a CHECK lets NULL pass,
 * and comparisons with = or <> do not match it, which is why queries on return_request_status use
 * IS NOT. The borrower's report of a return is kept once on the request, while each item row has
 * its own condition at release and at return. slip_token is unique, yet many requests may have
 * none, since SQLite counts NULLs as distinct. The two partial indexes help only queries that
 * repeat their conditions.
 */
const borrowing = `
-- From the request to the return. All times are Manila's, as 2026-10-06T09:05:00+08:00.
CREATE TABLE borrowing_requests (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  term INTEGER NOT NULL,
  -- A learner, or else an account.
  borrower_learner_id INTEGER REFERENCES learners(id),
  borrower_user_id INTEGER REFERENCES users(id),
  section_id INTEGER REFERENCES sections(id),
  schedule_entry_id INTEGER REFERENCES schedule_entries(id),
  subject_id INTEGER REFERENCES subjects(id),
  supervising_teacher_id INTEGER REFERENCES teachers(id),
  custodian_user_id INTEGER REFERENCES users(id),
  signatory_choice TEXT,
  location_id INTEGER REFERENCES inventory_locations(id),
  purpose TEXT,
  slip_token TEXT UNIQUE,
  created_at TEXT NOT NULL,
  borrow_date TEXT NOT NULL,
  usage_start_at TEXT,
  usage_end_at TEXT,
  return_due_date TEXT NOT NULL,
  reminded INTEGER NOT NULL DEFAULT 0,
  approval_status TEXT NOT NULL DEFAULT 'pending' CHECK (approval_status IN ('pending', 'approved', 'rejected')),
  reviewed_by INTEGER REFERENCES users(id),
  release_status TEXT CHECK (release_status IN ('pending', 'released', 'discarded')),
  released_at TEXT,
  released_by INTEGER REFERENCES users(id),
  release_remarks TEXT,
  return_status TEXT CHECK (return_status IN ('active', 'returned', 'lost')),
  return_request_status TEXT CHECK (return_request_status IN ('pending', 'rejected')),
  return_requested_at TEXT,
  return_request_condition TEXT,
  return_request_remarks TEXT,
  returned_at TEXT,
  returned_by INTEGER REFERENCES users(id),
  return_remarks TEXT
);
CREATE INDEX borrowing_requests_by_date ON borrowing_requests (school_id, borrow_date);
CREATE INDEX borrowing_requests_by_learner ON borrowing_requests (borrower_learner_id);
CREATE INDEX borrowing_requests_by_user ON borrowing_requests (borrower_user_id);
CREATE INDEX borrowing_requests_by_teacher ON borrowing_requests (supervising_teacher_id);
-- What waits at the desks, for which each look at a custodian's notifications asks.
CREATE INDEX borrowing_requests_to_approve ON borrowing_requests (school_id) WHERE approval_status = 'pending';
CREATE INDEX borrowing_requests_to_take_back ON borrowing_requests (school_id)
  WHERE return_status = 'active' AND return_request_status = 'pending';
CREATE TABLE borrowing_request_items (
  id INTEGER PRIMARY KEY,
  request_id INTEGER NOT NULL REFERENCES borrowing_requests(id),
  item_id INTEGER NOT NULL REFERENCES inventory_items(id),
  quantity INTEGER NOT NULL DEFAULT 1 CHECK (quantity > 0),
  equipment_number TEXT,
  serial_number TEXT,
  description TEXT,
  release_condition TEXT,
  release_condition_checklist TEXT,
  return_condition TEXT,
  return_condition_checklist TEXT
);
CREATE INDEX borrowing_request_items_by_request ON borrowing_request_items (request_id);
CREATE INDEX borrowing_request_items_by_item ON borrowing_request_items (item_id);
`;

/** Books and who holds them; equipment, where it is kept and who keeps it, and every way in which it goes out and comes back. */
export const resourcesSchema = [inventory, library, borrowing].join('');
