/*
 * Holds the SQL for accounts and what hangs on them, from sessions and sign-in attempts to
 * notifications and photos. A row of users points to the learner, teacher or parent whose account
 * it is, and sessions, devices, challenges and notifications point to users. Names stand on both
 * the account and the person's record, so the triggers that nameFollows builds copy each
 * correction to the account. Someone who is both teacher and parent is named by the teacher's
 * record, which passes the name on to the parent's record as well.
 */
import { personColumns } from '../core/personColumns.ts';

/**
 * Works only inside a trigger, where NEW is the corrected row, and needs the same four columns in
 * the table it writes to. All four parts are copied even if one has changed, so the account can't
 * end up with a mixture. Say teacher 7 gets a new lastname: the trigger renames the users with
 * teacher_id 7, then the parents' records of those users. That second update sets off the trigger
 * on parents, whose condition teacher_id IS NULL passes over these accounts, and there the chain
 * ends. Without that condition, a correction on the parent's record would rename a teacher's
 * account.
 */
const newName =
  'firstname = NEW.firstname, middlename = NEW.middlename, lastname = NEW.lastname, suffix = NEW.suffix';

/** Whoever corrects the name on a person's record, the account is called the same. */
const nameFollows = (records: string, isTheirs: string, others = '') => `
CREATE TRIGGER account_names_of_${records} AFTER UPDATE OF firstname, middlename, lastname, suffix ON ${records}
BEGIN
  UPDATE users SET ${newName} WHERE ${isTheirs};${others}
END;`;

/** Their children's families know teachers by the same name. */
const teacherAsParent = `
  UPDATE parents SET ${newName} WHERE id IN (SELECT parent_id FROM users WHERE teacher_id = NEW.id);`;

/** Accounts, their sessions and what belongs to a person. */
export const appSchema = `
CREATE TABLE users (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  username TEXT NOT NULL UNIQUE COLLATE NOCASE,
  email TEXT COLLATE NOCASE,
  password_hash TEXT NOT NULL,${personColumns},
  birthdate TEXT,
  personal_email TEXT,
  -- Of office accounts; teachers, learners and parents have theirs on their own record.
  contact_number TEXT,
  -- Role slugs of roles.ts: the main one, the further ones; then capabilities beyond those of the roles.
  role TEXT NOT NULL,
  roles TEXT NOT NULL DEFAULT '[]',
  permissions TEXT NOT NULL DEFAULT '[]',
  -- The role slugs between which a parent who works here switches. Who has an office beside classes switches without them.
  work_modes TEXT NOT NULL DEFAULT '[]',
  active_work_mode TEXT,
  school_id INTEGER REFERENCES schools(id),
  -- The sections and grade levels that the office has assigned beside those of the timetable: JSON lists of ids.
  section_scope TEXT NOT NULL DEFAULT '[]',
  grade_scope TEXT NOT NULL DEFAULT '[]',
  -- Of an account without a teacher's record.
  position TEXT,
  student_id INTEGER REFERENCES learners(id),
  teacher_id INTEGER REFERENCES teachers(id),
  parent_id INTEGER REFERENCES parents(id),
  access_state TEXT NOT NULL DEFAULT 'active' CHECK (access_state IN ('active', 'pending_approval')),
  mfa_code_hash TEXT,
  password_change_required INTEGER NOT NULL DEFAULT 0,
  privacy_accepted_at TEXT,
  sso_provider TEXT,
  is_active INTEGER NOT NULL DEFAULT 1,
  -- Locks what its owner leaves half-written in a browser. It never changes, or nobody could read that any more.
  text_key TEXT NOT NULL DEFAULT (hex(randomblob(32)))
);
CREATE INDEX users_by_student ON users (student_id);
${nameFollows('learners', 'student_id = NEW.id')}
${nameFollows('teachers', 'teacher_id = NEW.id', teacherAsParent)}
${nameFollows('parents', 'parent_id = NEW.id AND teacher_id IS NULL')}
CREATE TABLE tokens (
  token_hash TEXT PRIMARY KEY,
  user_id INTEGER NOT NULL REFERENCES users(id),
  device_name TEXT,
  created_at TEXT NOT NULL,
  last_used_at TEXT NOT NULL,
  revoked_at TEXT
);
-- Where someone has signed in before; the device has the secrets, here are their digests.
CREATE TABLE known_devices (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES users(id),
  secret_hash TEXT NOT NULL,
  former_hash TEXT,
  last_used_at TEXT NOT NULL
);
CREATE INDEX known_devices_by_user ON known_devices (user_id);
-- Wrong passwords and codes; whose they are is kept as a digest.
CREATE TABLE failed_attempts (
  source TEXT PRIMARY KEY,
  failures REAL NOT NULL,
  last_at TEXT NOT NULL,
  wait_until TEXT
);
CREATE TABLE challenges (
  challenge_hash TEXT PRIMARY KEY,
  user_id INTEGER NOT NULL REFERENCES users(id),
  kind TEXT NOT NULL CHECK (kind IN ('mfa', 'first_login')),
  device_name TEXT,
  expires_at TEXT NOT NULL,
  attempts INTEGER NOT NULL DEFAULT 0
);
CREATE TABLE notifications (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES users(id),
  title TEXT NOT NULL,
  body TEXT,
  path TEXT,
  tone TEXT NOT NULL DEFAULT 'info',
  created_at TEXT NOT NULL,
  read_at TEXT,
  -- The learner as whose parent the account was told.
  child_id INTEGER REFERENCES learners(id)
);
-- Counted for everyone who has the client open, twice a minute.
CREATE INDEX notifications_by_user ON notifications (user_id, read_at, child_id);
CREATE INDEX unread_notifications_by_path ON notifications (path) WHERE read_at IS NULL;
CREATE INDEX tasks_by_path ON notifications (path) WHERE tone = 'warning';
CREATE TABLE push_devices (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES users(id),
  kind TEXT NOT NULL,
  address TEXT NOT NULL UNIQUE,
  details TEXT NOT NULL DEFAULT '{}',
  created_at TEXT NOT NULL
);
CREATE TABLE section_visibility (
  user_id INTEGER NOT NULL REFERENCES users(id),
  page TEXT NOT NULL,
  section TEXT NOT NULL,
  visible INTEGER NOT NULL,
  PRIMARY KEY (user_id, page, section)
);
CREATE TABLE photos (
  owner_type TEXT NOT NULL,
  owner_id INTEGER NOT NULL,
  file_id INTEGER NOT NULL REFERENCES files(id),
  updated_at TEXT NOT NULL,
  PRIMARY KEY (owner_type, owner_id)
);
`;
