/*
 * Checks attendance and class-record writes and stores them in the outbox, where they wait under
 * their user. Appending reads the outbox first, then counts that user's other writes and lets
 * keepOrRefuse store the new one or throw. The inventory queue uses the same keepOrRefuse with its
 * own limit and message.
 */
import { ShownError } from '@/app/http/reply';
import { withTarget } from '@/app/saving/formerQueue';
import { buildWrite, type OfflineOperation, type WriteRequest } from '@/app/saving/offlineOperation';
import { changeOutbox, readOutbox, readOutboxInTime } from '@/app/saving/outbox';
import { listWaiting } from '@/app/saving/waitingList';

const operationLimit = 1000;
const methods = ['post', 'put', 'delete'] as const;
const endpoints = ['/tavrel/attendance/', '/tavrel/class-records/'];

export type OperationRequest = Omit<WriteRequest, 'method'> & { method?: string };

export function buildOfflineOperation({ method = 'post', ...request }: OperationRequest): OfflineOperation {
  // Upper case is accepted and stored in lower case: PUT becomes put, while patch finds no match
  // and is refused.
  const approved = methods.find((known) => known === method.toLowerCase());
  if (!approved || !endpoints.some((start) => request.endpoint.startsWith(start))) {
    throw new ShownError('This action is not approved for offline synchronization.');
  }
  return buildWrite({ ...request, method: approved });
}

const full = 'Offline storage is full. Reconnect before recording more attendance or class-record changes.';
const failed = 'This device could not keep the change. Free some space on it, or reconnect, and save again.';

/** What is refused is not kept, and those that already wait are never given up for it. */
export async function keepOrRefuse(
  write: OfflineOperation,
  isFull: boolean,
  full: string,
  failed = full,
): Promise<OfflineOperation> {
  // A full queue skips the store altogether; otherwise a false answer from the outbox counts as
  // not kept.
  if (!isFull && (await changeOutbox({ put: [write] }))) return write;
  // The user is about to be told that the write was not kept, so nothing of it may stay behind and
  // be sent later.
  await changeOutbox({ removed: [write.id] });
  throw new ShownError(isFull ? full : failed);
}

/** One write stands once. */
export async function appendOfflineOperation(operation: OfflineOperation): Promise<OfflineOperation> {
  await readOutboxInTime();
  // Saving a waiting write again doesn't count it against itself, so it still fits beside 999
  // others.
  const others = listWaiting(operation.actor_id).filter(({ id }) => id !== operation.id);
  return keepOrRefuse(withTarget(operation), others.length >= operationLimit, full, failed);
}

/** One user's waiting writes, oldest first; the edits of one place are one write. */
export async function listOfflineOperations(actorId: number): Promise<OfflineOperation[]> {
  await readOutbox();
  return listWaiting(actorId);
}
