import { now } from '@/app/dates/clock';
import { groupedBy } from '@/app/groupedBy';
import {
  isEdit,
  isRequest,
  type OutboxRecord,
  placeOfRecord,
  untried,
  type WaitingRequest,
  writeOfRecord,
} from './edits';
import { combined, isHalf } from './nextWrite';
import { changeOutbox, outboxOf } from './outbox';
import { serverIsReached } from './reached';

/** The edits of one place count as one write, as they will leave in one. */
function asOneWrite(records: readonly OutboxRecord[]): WaitingRequest {
  const tried = records.findLast(isRequest);
  const last = records.findLast(isEdit);
  if (!last) return tried as WaitingRequest;
  const { id, status, attempts, last_error } = tried ?? { ...untried, id: last.id };
  return { ...combined(records, last), id, status, attempts, last_error };
}

/** One user's waiting writes, oldest first. What is half done waits for the user, not for the server. */
export function listWaiting(actorId: number): WaitingRequest[] {
  const due = outboxOf(actorId).filter((record) => !isHalf(record));
  return [...groupedBy(due, writeOfRecord).values()].map(asOneWrite);
}

/** About to leave, as every edit is for a few seconds: no reason to speak of waiting. */
export function isOnItsWay({ status, attempts, created_at }: WaitingRequest): boolean {
  const age = now().getTime() - Date.parse(created_at);
  return status === 'pending' && attempts === 0 && serverIsReached() && age < 20_000;
}

function recordsBeside(actorId: number, id: string): OutboxRecord[] {
  const records = outboxOf(actorId);
  const known = records.find((record) => record.id === id);
  return known ? records.filter((record) => writeOfRecord(record) === writeOfRecord(known)) : [];
}

/** Gives up a write; of edits, all that wait at their place. */
export async function removeOfflineOperation(actorId: number, id: string): Promise<void> {
  const records = recordsBeside(actorId, id);
  const settled = records[0] && placeOfRecord(records[0]);
  if (settled) await changeOutbox({ removed: records.map((record) => record.id), settled });
}

export async function retryOfflineOperation(actorId: number, id: string): Promise<void> {
  const requests = recordsBeside(actorId, id).filter(isRequest);
  await changeOutbox({ put: requests.map((request) => ({ ...request, ...untried })) });
}
