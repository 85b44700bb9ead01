/*
 * Builds, sends and, where that is allowed, keeps borrowing releases and returns as writes in the
 * shared outbox. postOrQueueInventory leads a write through: it is built and checked, compared
 * with what already waits, then sent or kept, and at last it replaces what was refused for the
 * same requests. The outbox has to be read before that comparison, since the list shows only what
 * this page has read.
 */
import { isNativeShell } from '@/app/config/config';
import { announce } from '@/app/events';
import { ShownError } from '@/app/http/reply';
import { buildWrite, type OfflineOperation, type WriteRequest } from '@/app/saving/offlineOperation';
import { changeOutbox, outboxOf, readOutboxInTime } from '@/app/saving/outbox';
import { asBorrowingWrite, borrowingIdsOf, borrowingLine, refusedPart } from './borrowingLine';
import { keepOrRefuse } from './operations';
import { type Submitted, sendOrKeep } from './submitOrQueue';

const operationLimit = 200;
const queueFull = 'Offline storage is full. Reconnect before recording more inventory actions.';
/**
 * Only releases can be discarded and only returns rejected. The anchors also turn away a query
 * string, so /borrowing/returns/12?force=1 doesn't pass.
 */
const allowed = /^\/borrowing\/(releases\/(bulk|\d+(\/discard)?)|returns\/(bulk|\d+(\/reject)?))$/;

export function buildInventoryOperation(request: WriteRequest): OfflineOperation {
  if (!allowed.test(request.endpoint))
    throw new ShownError('This action cannot be stored for offline synchronization.');
  return asBorrowingWrite(buildWrite(request));
}

/** One user's releases and returns that wait on this device, as far as this page has read it. */
export const listInventoryQueue = (actorId: number): OfflineOperation[] =>
  outboxOf(actorId).filter(({ place }) => place === borrowingLine);

/** What was pressed first would be sent as well. */
function refuseSecond(operation: OfflineOperation): void {
  const ids = borrowingIdsOf(operation);
  // Only pending writes block. With 12 and 13 waiting, a bulk write for 14 and 13 is refused and
  // names 13.
  const waiting = listInventoryQueue(operation.actor_id)
    .filter(({ id, status }) => id !== operation.id && status === 'pending')
    .flatMap(borrowingIdsOf)
    .find((id) => ids.includes(id));
  if (waiting) throw new ShownError(`Request #${waiting} already has an action that waits on this device.`);
}

/** What is done with a request takes the place of what was refused for it. */
function forgetRefused(operation: OfflineOperation): void {
  const done = borrowingIdsOf(operation);
  const refused = listInventoryQueue(operation.actor_id).filter(
    (write) => write.status === 'failed' && borrowingIdsOf(write).some((id) => done.includes(id)),
  );
  if (refused.length === 0) return;
  // A refused list keeps the requests that are still open: if 12 and 14 were refused and 12 is now
  // done, 14 stands on with its old error.
  const put = refused.flatMap((write) => {
    const left = borrowingIdsOf(write).filter((id) => !done.includes(id));
    return refusedPart(write, left, write.last_error);
  });
  void changeOutbox({ put, removed: refused.map(({ id }) => id) });
}

export async function enqueueInventoryOperation(operation: OfflineOperation): Promise<OfflineOperation> {
  // The write's own id is left out, so storing it again doesn't count it twice. With 199 others it
  // still fits; with 200 it is refused, and the throw comes before either event is announced.
  const others = listInventoryQueue(operation.actor_id).filter(({ id }) => id !== operation.id);
  await keepOrRefuse(operation, others.length >= operationLimit, queueFull);
  const pending = others.length + 1;
  announce('nimbra:inventory-queue-changed', { pending });
  announce('nimbra:inventory-sync-needed', { pending });
  return operation;
}

/** Sends a release or return; only the Android app keeps one that can't be sent. */
export async function postOrQueueInventory<T = unknown>(request: WriteRequest): Promise<Submitted<T>> {
  const operation = buildInventoryOperation(request);
  if (isNativeShell) {
    await readOutboxInTime();
    refuseSecond(operation);
  }
  // Without a function to keep the write, a failed connection reaches the caller as an error. A
  // throw here also skips the next step, so earlier refusals stay listed.
  const submitted = await sendOrKeep<T>(operation, isNativeShell ? enqueueInventoryOperation : null);
  forgetRefused(operation);
  return submitted;
}
