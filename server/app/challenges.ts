import { randomBytes } from 'node:crypto';
import type { Database } from '../core/database.ts';
import { digest } from '../core/request.ts';
import type { Account } from '../core/viewer.ts';
import { accountById } from './accounts.ts';

const minutes = { mfa: 5, first_login: 30 };
const mostAttempts = 5;

type ChallengeKind = keyof typeof minutes;

/** A short-lived handle for a sign-in that still needs a step; the password has been checked before. */
export function openChallenge(
  db: Database,
  account: Account,
  kind: ChallengeKind,
  deviceName: string | null,
  now: Date,
  valid = minutes[kind],
): { challenge: string; expiresAt: string } {
  const challenge = randomBytes(32).toString('base64url');
  const expiresAt = new Date(now.getTime() + valid * 60_000).toISOString();
  db.run('DELETE FROM challenges WHERE user_id = ? OR expires_at < ?', [account.id, now.toISOString()]);
  db.run(
    'INSERT INTO challenges (challenge_hash, user_id, kind, device_name, expires_at) VALUES (?, ?, ?, ?, ?)',
    [digest(challenge), account.id, kind, deviceName, expiresAt],
  );
  return { challenge, expiresAt };
}

type Holder = { account: Account; deviceName: string | null };

/** Whose the challenge is, unless it has expired or was closed meanwhile. */
export function challengeHolder(
  db: Database,
  challenge: string,
  kind: ChallengeKind,
  now: Date,
): Holder | null {
  const found = db.get<{ user_id: number; device_name: string | null }>(
    'SELECT user_id, device_name FROM challenges WHERE challenge_hash = ? AND kind = ? AND expires_at > ?',
    [digest(challenge), kind, now.toISOString()],
  );
  const account = found && accountById(db, found.user_id, now);
  return account?.is_active ? { account, deviceName: found?.device_name ?? null } : null;
}

/** Comes before what was sent is compared with a code or password. Answers whether another guess is allowed. */
export const countGuess = (db: Database, challenge: string): boolean =>
  db.run('UPDATE challenges SET attempts = attempts + 1 WHERE challenge_hash = ? AND attempts < ?', [
    digest(challenge),
    mostAttempts,
  ]).changes > 0;

/** `answered` is the one that has just been answered: the reply may get lost. */
export function closeChallenges(db: Database, account: number, answered = ''): void {
  db.run('DELETE FROM challenges WHERE user_id = ? AND challenge_hash <> ?', [account, digest(answered)]);
}
