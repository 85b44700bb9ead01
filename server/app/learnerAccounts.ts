import { randomBytes } from 'node:crypto';
import type { Database } from '../core/database.ts';
import { hashPassword } from './passwords.ts';

/**
 * With which learners sign in the first time. Without the setting, an account opens once the school has given it a
 * password.
 */
export function firstPassword(): string | null {
  return process.env.LEARNER_FIRST_PASSWORD || null;
}

/**
 * A learner signs in with the LRN, and chooses a password of the own at the first time. The e-mail address on record may
 * be a sister's or a parent's: whoever signs in with it already keeps it for themselves.
 */
export function createLearnerAccount(db: Database, learnerId: number): void {
  db.run(
    `INSERT INTO users (username, email, password_hash, firstname, middlename, lastname, suffix, birthdate, role,
       school_id, student_id, password_change_required)
     SELECT lrn, iif(EXISTS (SELECT 1 FROM users u WHERE u.email = l.email OR u.username = l.email), NULL, email), ?, firstname, middlename, lastname, suffix, birthdate, 'student', school_id, id, 1
     FROM learners l WHERE id = ?`,
    [hashPassword(firstPassword() ?? randomBytes(24).toString('hex')), learnerId],
  );
}
