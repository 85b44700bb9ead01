import { digestOf } from '../../src/app/http/formerValues.ts';
import { overtaken, RequestError } from './errors.ts';
import type { PublicCall } from './request.ts';

export { changedNames } from '../../src/app/http/formerValues.ts';

type Sent = Pick<PublicCall, 'body' | 'formerValues'>;

/**
 * The fields of a request that its user has changed: those that differ from what the form showed. The record is given as
 * this user would read it now, in the words of the request. When a colleague has changed the same field meanwhile, the
 * user is told both values and decides.
 */
export function changesOf({ body, formerValues }: Sent, record: object): Record<string, unknown> {
  const stored = record as Record<string, unknown>;
  const changes: Record<string, unknown> = {};
  const conflicts: Record<string, { stored: unknown; sent: unknown }> = {};
  for (const [name, sent] of Object.entries(body)) {
    const [shown, ...own] = formerValues.getAll(name);
    const now = digestOf(stored[name]);
    // The form has written it itself, and the reply was lost.
    const isOwn = own.includes(now);
    if (shown === digestOf(sent) && !isOwn) continue;
    if (shown === undefined || shown === now || isOwn || digestOf(sent) === now) changes[name] = sent;
    else conflicts[name] = { stored: stored[name] ?? null, sent };
  }
  if (Object.keys(conflicts).length === 0) return changes;
  throw new RequestError(
    409,
    'Someone else has changed the same details meanwhile. Check them, then save again.',
    { conflicts },
  );
}

/** Fields as the audit log names them: what stands in them may be private. */
export const fieldWords = (names: readonly string[]): string =>
  names.map((name) => name.replace(/_ids?$/, '').replaceAll('_', ' ')).join(', ');

/**
 * For a decision about a record: it counts for what its maker has seen. Refused when one of these fields is no longer as the
 * client showed it; a client that doesn't say what it showed decides about what is stored.
 */
export function requireSeen({ formerValues }: Pick<Sent, 'formerValues'>, record: object): void {
  const isSeen = Object.entries(record).every(
    ([name, stored]) => !formerValues.has(name) || formerValues.get(name) === digestOf(stored),
  );
  if (!isSeen) throw overtaken('This was changed meanwhile. Look at it again before you decide.');
}

/** The whole body, for a write that takes all of its fields: what its user has left alone is as it is stored now. */
export function upToDateBody(call: Sent, record: object): Record<string, unknown> {
  const upToDate: Record<string, unknown> = { ...record, ...changesOf(call, record) };
  return Object.fromEntries(Object.keys(call.body).map((name) => [name, upToDate[name] ?? null]));
}
