import { now } from '@/app/dates/clock';
import { groupedBy } from '@/app/groupedBy';
import type { OfflineOperation, QueuedWrite } from '@/app/offline/types';
import { isEdit, type OutboxRecord, placeOfRecord, type WaitingRequest, writeOfRecord } from './edits';
import { combined, isHalf } from './nextWrite';
import { changeOutbox, outboxOf } from './outbox';
import { serverIsReached } from './reached';

/** The edits of one place count as one write, as they will leave in one. */
function asOperation(records: readonly [OutboxRecord, ...OutboxRecord[]]): OfflineOperation {
  const requests = records.filter((record): record is WaitingRequest => !isEdit(record));
  const last = records.findLast(isEdit);
  const known = requests.at(-1);
  if (!last) return known as WaitingRequest;
  const { id, status, attempts, last_error } = known ?? { ...combined(records, last), id: last.id };
  return { ...combined(records, last), id, status, attempts, last_error };
}

/** One user's waiting writes, oldest first. What is half done waits for the user, not for the server. */
export function listWaiting(actorId: number): OfflineOperation[] {
  const due = outboxOf(actorId).filter((record) => !isHalf(record));
  return [...groupedBy(due, writeOfRecord).values()].map(asOperation);
}

/** About to leave, as every edit is for a few seconds: no reason to speak of waiting. */
export function isOnItsWay({ status, attempts, created_at }: QueuedWrite): boolean {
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
  const [first, ...others] = recordsBeside(actorId, id);
  if (!first) return;
  await changeOutbox({
    removed: [first, ...others].map((record) => record.id),
    settled: placeOfRecord(first),
  });
}

export async function retryOfflineOperation(actorId: number, id: string): Promise<void> {
  const refused = recordsBeside(actorId, id).filter((record): record is WaitingRequest => !isEdit(record));
  const put = refused.map((request) => ({
    ...request,
    status: 'pending' as const,
    attempts: 0,
    last_error: '',
  }));
  await changeOutbox({ put });
}
