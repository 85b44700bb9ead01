import { apiClient, isUnauthorized } from '@/app/http/apiClient';
import type { Reply } from '@/app/http/send';
import { changeOutbox } from '@/app/saving/outbox';
import { outboxStore } from '@/app/saving/outboxStore';
import { appendOfflineOperation, buildOfflineOperation, type OperationRequest } from './operations';
import { deviceIsOffline, isRetryableError, mayPass } from './retryable';
import type { OfflineOperation } from './types';
import { offlineStoreAvailable } from './workspaceStore';

export type Submitted<T = unknown> =
  | { queued: true; operation: OfflineOperation; response?: undefined }
  | { queued: false; operation: OfflineOperation; response: Reply<T> };

/** The page may end before the answer: the next one then finds the write on the device, and the server knows its key. */
const keepMeanwhile = (operation: OfflineOperation) =>
  outboxStore.change([operation], []).catch(() => undefined);
const forget = ({ id }: OfflineOperation) => changeOutbox({ removed: [id] });

/**
 * Sends a write of the signed-in user (`actorId`), or keeps it on the device until the connection is back. What it
 * throws was neither sent nor kept.
 */
export async function submitOrQueue<T = unknown>(request: OperationRequest): Promise<Submitted<T>> {
  const operation = buildOfflineOperation(request);
  const queue = async (): Promise<Submitted<T>> => ({
    queued: true,
    operation: await appendOfflineOperation(operation),
  });

  if (offlineStoreAvailable && deviceIsOffline()) return queue();
  const { method, endpoint, payload, scope, id } = operation;
  const keeping = offlineStoreAvailable && keepMeanwhile(operation);
  try {
    const response = await apiClient.request<T>({
      method,
      url: endpoint,
      data: payload,
      scope,
      headers: { 'Idempotency-Key': id },
    });
    if (keeping) void keeping.then(() => forget(operation));
    return { queued: false, operation, response };
  } catch (error) {
    // When the session has ended, the page makes way for the sign-in: the write waits until its user is back. A hidden
    // page may have ended before the server is well again.
    const waits =
      isRetryableError(error) || isUnauthorized(error) || (globalThis.document?.hidden && mayPass(error));
    if (keeping && waits) return queue();
    if (keeping) await keeping.then(() => forget(operation));
    throw error;
  }
}
