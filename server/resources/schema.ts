/** Equipment that is lent: one row for each request, from its approval to its return. */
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
`;
