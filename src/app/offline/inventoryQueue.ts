import { isNativeShell } from '@/app/config/config';
import { announce } from '@/app/events';
import { apiClient } from '@/app/http/apiClient';
import { ShownError } from '@/app/http/reply';
import type { Reply } from '@/app/http/send';
import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';
import { buildQueuedWrite, type WriteRequest } from './queuedWrite';
import { deviceIsOffline, isRetryableError } from './retryable';
import type { QueuedWrite } from './types';

/** A release or return of borrowed equipment that waits on the device; always a POST. */
type InventoryOfflineOperation = QueuedWrite;

const queueKey = 'nimbra.inventory.offline-queue.v1';
const operationLimit = 200;
const allowedEndpoint = /^\/borrowing\/(releases|returns)\/(bulk|\d+)$/;
const allowedRefusal = /^\/borrowing\/(releases\/\d+\/discard|returns\/\d+\/reject)$/;

export function buildInventoryOperation(request: WriteRequest): InventoryOfflineOperation {
  if (!allowedEndpoint.test(request.endpoint) && !allowedRefusal.test(request.endpoint)) {
    throw new ShownError('This action cannot be stored for offline synchronization.');
  }
  return buildQueuedWrite(request);
}

/** The server works through a list of requests in one go. */
export function inventoryTimeout(endpoint: string): number {
  return endpoint.endsWith('/bulk') ? 120_000 : 45_000;
}

export function listInventoryQueue(): InventoryOfflineOperation[] {
  const stored = readJson<unknown>(pageStorage('local'), queueKey);
  return Array.isArray(stored) ? stored : [];
}

/** Reads, changes and writes the queue in one step, so that nothing comes between. */
export function changeInventoryQueue(
  change: (queue: InventoryOfflineOperation[]) => InventoryOfflineOperation[],
): void {
  const queue = change(listInventoryQueue());
  if (
    queue.length > operationLimit ||
    !writeStorageSafely(pageStorage('local'), queueKey, JSON.stringify(queue))
  ) {
    throw new ShownError('Offline storage is full. Reconnect before recording more inventory actions.');
  }
  announce('nimbra:inventory-queue-changed', { pending: queue.length });
  announce('nimbra:inventory-sync-needed', { pending: queue.length });
}

export function enqueueInventoryOperation(operation: InventoryOfflineOperation): InventoryOfflineOperation {
  changeInventoryQueue((queue) =>
    queue.some(({ id }) => id === operation.id) ? queue : [...queue, operation],
  );
  return operation;
}

type SubmittedInventory<T = unknown> =
  | { queued: true; operation: InventoryOfflineOperation; response?: undefined }
  | { queued: false; operation: InventoryOfflineOperation; response: Reply<T> };

/** Sends a release or return; only the Android shell keeps one that can't be sent. */
export async function postOrQueueInventory<T = unknown>(
  request: WriteRequest,
): Promise<SubmittedInventory<T>> {
  const operation = buildInventoryOperation(request);
  if (isNativeShell && deviceIsOffline()) {
    return { queued: true, operation: enqueueInventoryOperation(operation) };
  }
  try {
    const response = await apiClient.post<T>(operation.endpoint, operation.payload, {
      scope: operation.scope,
      headers: { 'Idempotency-Key': operation.id },
      timeout: inventoryTimeout(operation.endpoint),
    });
    return { queued: false, operation, response };
  } catch (error) {
    if (!isNativeShell || !isRetryableError(error)) throw error;
    return { queued: true, operation: enqueueInventoryOperation(operation) };
  }
}
