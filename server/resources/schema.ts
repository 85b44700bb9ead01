/** Equipment: where it is kept, and a row for each request to borrow, from its approval to its return. */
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
`;
