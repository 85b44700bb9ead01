import { randomBytes } from 'node:crypto';
import { type Check, optional, readFields } from '../core/fields.ts';
import { digest, type PublicCall } from '../core/request.ts';

/**
 * A device from which someone has signed in keeps a secret for that account. It opens nothing, but the wrong guesses of
 * strangers don't make its owner wait.
 */

const mostOfAccount = 20;
const mostSent = 100;

/** Whatever else is sent here must not keep anyone out. */
const secrets: Check<string[]> = (value) => ({
  value: Array.isArray(value) ? value.slice(0, mostSent).filter((secret) => typeof secret === 'string') : [],
});

type Device = { id: number; shown_hash: string };

/** The device holds the secrets of all its accounts, and can't tell which is that of the name that was typed. */
function findDevice({ db, body }: PublicCall, accountId: number): Device | undefined {
  const sent = readFields(body, { device_secrets: optional(secrets, []) }).device_secrets;
  return db.get<Device>(
    `SELECT d.id, h.value AS shown_hash FROM json_each(:hashes) h
     JOIN known_devices d ON h.value IN (d.secret_hash, d.former_hash) WHERE d.user_id = :account`,
    { hashes: JSON.stringify(sent.map(digest)), account: accountId },
  );
}

export const knownDevice = (call: PublicCall, accountId: number) => findDevice(call, accountId)?.id ?? null;

/** A new secret with each sign-in. The one that the device has shown stays good until then: this reply may get lost. */
export function renewDeviceSecret(call: PublicCall, accountId: number): string {
  const { db, now } = call;
  const secret = randomBytes(32).toString('base64url');
  const known = findDevice(call, accountId);
  const values = { account: accountId, hash: digest(secret), now: now.toISOString() };
  if (known) {
    db.run(
      `UPDATE known_devices SET secret_hash = :hash, former_hash = :shown, last_used_at = :now
       WHERE id = :id AND user_id = :account`,
      { ...values, id: known.id, shown: known.shown_hash },
    );
    return secret;
  }
  db.run(
    'INSERT INTO known_devices (user_id, secret_hash, last_used_at) VALUES (:account, :hash, :now)',
    values,
  );
  db.run(
    `DELETE FROM known_devices WHERE user_id = :account AND id NOT IN (
       SELECT id FROM known_devices WHERE user_id = :account ORDER BY last_used_at DESC, id DESC LIMIT ${mostOfAccount})`,
    { account: accountId },
  );
  return secret;
}
