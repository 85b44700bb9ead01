import { ShownError } from '@/app/http/reply';
import { withTarget } from '@/app/saving/formerQueue';
import { changeOutbox, readOutbox } from '@/app/saving/outbox';
import { listWaiting, removeWaiting, retryWaiting } from '@/app/saving/waitingList';
import { buildQueuedWrite, type WriteRequest } from './queuedWrite';
import type { OfflineOperation } from './types';

const operationLimit = 1000;
const methods = ['post', 'put', 'delete'] as const;
const endpoints = ['/tavrel/attendance/', '/tavrel/class-records/'];

export type OperationRequest = WriteRequest & { method?: string };

export function buildOfflineOperation({ method = 'post', ...request }: OperationRequest): OfflineOperation {
  const approved = methods.find((known) => known === method.toLowerCase());
  if (!approved || !endpoints.some((start) => request.endpoint.startsWith(start))) {
    throw new ShownError('This action is not approved for offline synchronization.');
  }
  return { ...buildQueuedWrite(request), method: approved };
}

const queueFull =
  'Offline storage is full. Reconnect before recording more attendance or class-record changes.';
const deviceFailed =
  'This device could not keep the change. Free some space on it, or reconnect, and save again.';

/** Refuses a write that no longer fits: those that already wait are never given up for it. One write stands once. */
export async function appendOfflineOperation(operation: OfflineOperation): Promise<OfflineOperation> {
  const { id, actor_id } = operation;
  await readOutbox().catch(() => undefined);
  const others = listWaiting(actor_id).filter((known) => known.id !== id);
  if (others.length >= operationLimit) throw new ShownError(queueFull);
  if (await changeOutbox({ put: [withTarget(operation)] })) return operation;
  await changeOutbox({ removed: [id] });
  throw new ShownError(deviceFailed);
}

/** One user's waiting writes, oldest first; the edits of one place are one write. */
export async function listOfflineOperations(actorId: number): Promise<OfflineOperation[]> {
  await readOutbox();
  return listWaiting(actorId);
}

export const removeOfflineOperation = removeWaiting;
export const retryOfflineOperation = retryWaiting;
