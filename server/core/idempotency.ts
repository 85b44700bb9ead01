import { deflateRawSync, inflateRawSync } from 'node:zlib';
import { isNewerInSql } from './clock.ts';
import type { Database, SqlValue } from './database.ts';
import { invalid } from './errors.ts';
import { forgetSome } from './forgetSome.ts';
import type { PublicCall } from './request.ts';

/** A device that was offline for a month has long asked again; whole class records needn't be kept for it. */
const daysKept = 30;
/** In characters. Each score that is typed answers with a whole class record. */
const longestUnpacked = 2_000;

type KeyedWrite = {
  userId: number;
  key: string;
  method: string;
  path: string;
  /** Whether what the reply told has been undone since, so that the same is meant anew. */
  isUndone?: ((told: unknown) => boolean) | undefined;
};
type Body = Record<string, unknown>;
type FirstReply = { status: number; body: Body };

/**
 * The text to store. A school may go back to the release before, which unpacks nothing: it still finds a reply, with all that
 * stands beside the data. What `isUndone` looks at stays whole.
 */
function packed(body: object, { isUndone }: KeyedWrite): string {
  const text = JSON.stringify(body);
  if (text.length <= longestUnpacked || isUndone) return text;
  return JSON.stringify({ ...body, data: {}, packed: deflateRawSync(text).toString('base64') });
}

function unpacked(reply: string): Body {
  const body = JSON.parse(reply);
  return body.packed ? JSON.parse(inflateRawSync(Buffer.from(body.packed, 'base64')).toString()) : body;
}

/** A correction may go to another record of the same kind. */
const kindOf = (path: string) => path.replace(/\/\d+(?=\/|$)/g, '/:id');

/** The reply that this write got when it first arrived, as long as that holds. */
export function firstReply(
  db: Database,
  write: KeyedWrite,
  isSame = (path: string) => path === write.path || path === kindOf(write.path),
): FirstReply | undefined {
  const known = db.get<{ method: string; path: string; status: number; reply: string }>(
    'SELECT method, path, status, reply FROM idempotency_keys WHERE user_id = ? AND key = ?',
    [write.userId, write.key],
  );
  if (!known) return undefined;
  if (known.method !== write.method || !isSame(known.path)) {
    throw invalid({ idempotency_key: ['This key belongs to another request.'] });
  }
  const body = unpacked(known.reply);
  return known.status < 400 && write.isUndone?.(body.data) ? undefined : { status: known.status, body };
}

export function keepReply(db: Database, write: KeyedWrite, status: number, body: object, now: Date): void {
  db.run(
    `INSERT OR REPLACE INTO idempotency_keys (user_id, key, method, path, status, reply, created_at)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
    [write.userId, write.key, write.method, write.path, status, packed(body, write), now.toISOString()],
  );
  const oldest = new Date(now.getTime() - daysKept * 86_400_000).toISOString();
  forgetSome(db, 'idempotency_keys', 'created_at < ?', [oldest]);
}

/**
 * The user has changed a write whose reply was lost, and sends it as a new one. Answers what became of the first if it
 * was done, so that the new one isn't done as well. Else the first is never done any more, however late it arrives.
 */
export function takeBack(db: Database, write: KeyedWrite, keys: string[], now: Date): Body | null {
  return db.transaction(() => {
    for (const key of keys) {
      // Which record the first one went to isn't known here.
      const former = { ...write, path: kindOf(write.path), key };
      const first = firstReply(db, former, (path) => kindOf(path) === former.path);
      if (!first) keepReply(db, former, 409, { message: replacedText }, now);
      else if (first.status < 400) return { message: doneText, data: first.body.data ?? null };
    }
    return null;
  });
}

/** Who reads it has gone on with the first one after all. */
const replacedText = 'This was not saved: a later try had taken its place. Send it again to save it as well.';
const doneText =
  'Your first try was saved after all; only its answer was lost. Look at it, and save again only to add this as well.';

/**
 * Stores a record under its key unless what is stored was recorded later; answers whether it was stored.
 * Table and column names come from the code, never from a request. The table has a `recorded_at`.
 */
export function storeNewest(
  { db, now }: Pick<PublicCall, 'db' | 'now'>,
  table: string,
  key: Record<string, SqlValue>,
  values: Record<string, SqlValue>,
  recordedAt: string,
): boolean {
  const row = { ...key, ...values, recorded_at: recordedAt };
  const names = Object.keys(row);
  const changes = [...Object.keys(values), 'recorded_at'].map((name) => `${name} = excluded.${name}`);
  const { changes: stored } = db.run(
    `INSERT INTO ${table} (${names.join(', ')}) VALUES (${names.map((name) => `:${name}`).join(', ')})
     ON CONFLICT (${Object.keys(key).join(', ')}) DO UPDATE SET ${changes.join(', ')}
     WHERE NOT ${isNewerInSql(`${table}.recorded_at`, 'excluded.recorded_at')}`,
    { ...row, now: now.toISOString() },
  );
  return stored > 0;
}
