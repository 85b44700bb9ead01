import { isUnauthorized } from '@/app/http/apiClient';
import { deviceIsOffline, isRetryableError, mayPass } from '@/app/http/retryable';
import type { Reply } from '@/app/http/send';
import type { OfflineOperation } from '@/app/saving/offlineOperation';
import { changeOutbox } from '@/app/saving/outbox';
import { outboxStore } from '@/app/saving/outboxStore';
import { sendWrite } from './attempt';
import { appendOfflineOperation, buildOfflineOperation, type OperationRequest } from './operations';
import { offlineStoreAvailable } from './workspaceStore';

export type Submitted<T = unknown> =
  | { queued: true; operation: OfflineOperation; response?: undefined }
  | { queued: false; operation: OfflineOperation; response: Reply<T> };

/**
 * Sends a write, or has it kept until the connection is back, where this device may keep it. What it throws was neither
 * sent nor kept.
 */
export async function sendOrKeep<T>(
  operation: OfflineOperation,
  append: ((operation: OfflineOperation) => Promise<OfflineOperation>) | null,
): Promise<Submitted<T>> {
  const { id, timeout } = operation;
  if (append && deviceIsOffline()) return { queued: true, operation: await append(operation) };
  // The page may end before the answer: the next one then finds the write on the device, and the server knows its key.
  const kept = append && outboxStore.change([operation], []).catch(() => undefined);
  const forget = () => kept?.then(() => changeOutbox({ removed: [id] }));
  try {
    // Where nothing is kept, the same write pressed again after a lost reply goes out under the key of the first.
    const headers = append ? { 'Idempotency-Key': id } : undefined;
    const response = await sendWrite<T>(operation, { timeout, headers });
    void forget();
    return { queued: false, operation, response };
  } catch (error) {
    // When the session has ended, the page makes way for the sign-in: the write waits until its user is back. A hidden
    // page may have ended before the server is well again.
    const waits =
      isRetryableError(error) || isUnauthorized(error) || (globalThis.document?.hidden && mayPass(error));
    if (append && waits) return { queued: true, operation: await append(operation) };
    await forget();
    throw error;
  }
}

/** A school record's write of the signed-in user (`actorId`). */
export async function submitOrQueue<T = unknown>(request: OperationRequest): Promise<Submitted<T>> {
  return sendOrKeep<T>(buildOfflineOperation(request), offlineStoreAvailable ? appendOfflineOperation : null);
}
