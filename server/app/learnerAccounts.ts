import type { Database } from '../core/database.ts';
import { invalid } from '../core/errors.ts';
import type { PublicCall } from '../core/request.ts';
import { parentUsernames } from './parentUsername.ts';
import { hashAtStart } from './passwords.ts';
import { hasSameFirstName, isSamePerson, type Name } from './samePerson.ts';
import { signOutEverywhere } from './viewer.ts';

/**
 * With which learners sign in the first time. Without the setting, an account opens once the school has given it a
 * password.
 */
export function firstPassword(): string | null {
  return process.env.LEARNER_FIRST_PASSWORD || null;
}

let firstHash: { of: string; hash: string } | null = null;

/** One for all who start with the same password: a hash for each new learner would keep the others waiting. */
export function firstPasswordHash(): string {
  const password = firstPassword();
  // Opens nothing.
  if (!password) return '';
  if (firstHash?.of !== password) firstHash = { of: password, hash: hashAtStart(password) };
  return firstHash.hash;
}

/**
 * A learner signs in with the LRN, and chooses a password of the own at the first time. The e-mail address on record may
 * be a sister's or a parent's: whoever signs in with it already keeps it for themselves.
 */
export function createLearnerAccount(db: Database, learnerId: number): void {
  const { lrn } = db.get<{ lrn: string }>('SELECT lrn FROM learners WHERE id = ?', [learnerId]) ?? {};
  if (lrn && findsAccount(db, learnerId)) return;
  if (lrn) requireFreeUsername(db, lrn, learnerId);
  db.run(
    `INSERT INTO users (username, email, password_hash, firstname, middlename, lastname, suffix, birthdate, role,
       school_id, student_id, password_change_required)
     SELECT lrn, iif(EXISTS (SELECT 1 FROM users u WHERE u.email = l.email OR u.username = l.email), NULL, email), ?, firstname, middlename, lastname, suffix, birthdate, 'student', school_id, id, 1
     FROM learners l WHERE id = ?`,
    [firstPasswordHash(), learnerId],
  );
}

/** What to say to whoever takes a learner in whose account has no password yet. */
export function remarkOnPassword(db: Database, learnerId: number): string | undefined {
  const isClosed = db.get("SELECT 1 FROM users WHERE student_id = ? AND password_hash = ''", [learnerId]);
  return isClosed && 'Set a first password in the list of learners, so that they can sign in.';
}

/** The office may have made the account before the learner was enrolled. */
function findsAccount(db: Database, learnerId: number): boolean {
  const learner = db.get<Name>('SELECT * FROM learners WHERE id = ?', [learnerId]);
  const account = db.get<Name & { id: number }>(
    `SELECT u.* FROM users u JOIN learners l ON l.lrn = u.username AND l.school_id = u.school_id
     WHERE l.id = ? AND u.role = 'student' AND u.student_id IS NULL`,
    [learnerId],
  );
  if (!learner || !account || !isSamePerson(learner, account)) return false;
  openLearnerRecord(db, account.id, learnerId);
  return true;
}

export function openLearnerRecord(db: Database, account: number, learner: number): void {
  db.run(
    `UPDATE users SET student_id = l.id, firstname = l.firstname, middlename = l.middlename, lastname = l.lastname,
       suffix = l.suffix, birthdate = l.birthdate
     FROM learners l WHERE l.id = :learner AND users.id = :account`,
    { learner, account },
  );
}

/**
 * A username made of the LRN names the learner, or with F, M or G a parent, so it follows the corrected number. Whoever
 * came in by the former one may be the learner to whom it belongs: everyone signs in anew.
 */
export function correctLrnOfAccounts({ db, now }: PublicCall, learnerId: number, former: string): void {
  const learner = db.get<{ lrn: string; firstname: string }>(
    'SELECT lrn, firstname FROM learners WHERE id = ?',
    [learnerId],
  );
  if (!learner || learner.lrn === former) return;
  const named = db.all<{ id: number; username: string }>(
    `SELECT id, username FROM users WHERE username IN (:lrn, ${parentUsernames(':lrn')})
       AND (student_id IS NULL OR student_id = :learner)`,
    { lrn: former, learner: learnerId },
  );
  const own = db.get<{ id: number }>('SELECT id FROM users WHERE student_id = ?', [learnerId]);
  // Also for a learner without an account: else the number would open someone else's.
  if (own || !findsAccount(db, learnerId)) requireFreeUsername(db, learner.lrn, learnerId);
  for (const { id, username } of named) {
    const next = username.slice(0, -former.length) + learner.lrn;
    requireFreeUsername(db, next, learnerId);
    db.run('UPDATE users SET username = ? WHERE id = ?', [next, id]);
    signOutEverywhere(db, id, now);
  }
  if (own) signOutEverywhere(db, own.id, now);
  // What the learner has asked for would else be taken for the request of someone new.
  const asked = db
    .all<{ id: number; firstname: string }>(
      `SELECT id, details ->> 'firstname' AS firstname FROM registration_requests
       WHERE request_type = 'student' AND status = 'pending' AND identifier = ?`,
      [former],
    )
    .filter((request) => hasSameFirstName(request, learner));
  for (const { id } of asked) {
    db.run('UPDATE OR IGNORE registration_requests SET identifier = ? WHERE id = ?', [learner.lrn, id]);
  }
}

/**
 * The learner's own account gets the number that is on record now. Those of the parents keep theirs: by it, they name the
 * same child's other record.
 */
export function renameOwnAccount({ db, now }: PublicCall, learnerId: number): void {
  const own = db.get<{ id: number; lrn: string }>(
    'SELECT u.id, l.lrn FROM users u JOIN learners l ON l.id = u.student_id WHERE l.id = ?',
    [learnerId],
  );
  if (!own) return;
  requireFreeUsername(db, own.lrn, learnerId);
  db.run('UPDATE users SET username = ? WHERE id = ?', [own.lrn, own.id]);
  signOutEverywhere(db, own.id, now);
}

/** The field is the one in which the number was entered. */
function requireFreeUsername(db: Database, username: string, learnerId: number): void {
  const behind = db.get<{ id: number; lrn: string }>(
    'SELECT u.id, l.lrn FROM users u JOIN learners l ON l.id = u.student_id WHERE u.username = ? AND l.id <> ?',
    [username, learnerId],
  );
  // From before usernames followed a correction.
  if (behind) {
    db.run('UPDATE OR IGNORE users SET username = ? WHERE id = ?', [behind.lrn, behind.id]);
    db.run('DELETE FROM tokens WHERE user_id = ?', [behind.id]);
  }
  const taken = db.get('SELECT 1 FROM users WHERE username = ? AND student_id IS NOT ?', [
    username,
    learnerId,
  ]);
  if (!taken) return;
  throw invalid({
    lrn: [
      `There is another account with the username ${username}. Have that corrected in Account Management first.`,
    ],
  });
}
