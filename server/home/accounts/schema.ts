/** What people who ask for an account have entered, until the school has judged it. */
export const accountsSchema = `
CREATE TABLE registration_requests (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  request_type TEXT NOT NULL CHECK (request_type IN ('student', 'teacher')),
  -- The LRN of a learner, the employee ID of a teacher.
  identifier TEXT NOT NULL,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  section_id INTEGER REFERENCES sections(id),
  -- A JSON record of the fields.
  details TEXT NOT NULL,
  -- Until the account has it, or for a while after the request was declined.
  password_hash TEXT,
  -- The account that waits already, of someone who has signed in with Google.
  user_id INTEGER REFERENCES users(id),
  status TEXT NOT NULL DEFAULT 'pending' CHECK (status IN ('pending', 'approved', 'rejected')),
  review_note TEXT,
  -- Nobody, of one that its sender has replaced.
  reviewed_by INTEGER REFERENCES users(id),
  reviewed_at TEXT,
  created_at TEXT NOT NULL
);
CREATE UNIQUE INDEX one_pending_registration ON registration_requests (request_type, identifier)
  WHERE status = 'pending';
`;

/** In SQL: the request `r` is that of a learner for another section. A registration says how the learner comes. */
export const asksToMove = "(r.request_type = 'student' AND r.details ->> 'registration_type' IS NULL)";
