import { apiClient, isUnauthorized } from '@/app/http/apiClient';
import type { Reply } from '@/app/http/send';
import { keptWhileHidden } from './keptWhileHidden';
import { appendOfflineOperation, buildOfflineOperation, type OperationRequest } from './operations';
import { deviceIsOffline, isRetryableError } from './retryable';
import type { OfflineOperation } from './types';
import { offlineStoreAvailable } from './workspace';

export type Submitted<T = unknown> =
  | { queued: true; operation: OfflineOperation; response?: undefined }
  | { queued: false; operation: OfflineOperation; response: Reply<T> };

/**
 * Sends a write of the signed-in user (`actorId`), or keeps it on the device until the connection is back. What it
 * throws was neither sent nor kept.
 */
export async function submitOrQueue<T = unknown>(
  request: OperationRequest,
  { timeout }: { timeout?: number } = {},
): Promise<Submitted<T>> {
  const operation = buildOfflineOperation(request);
  const queue = async (): Promise<Submitted<T>> => ({
    queued: true,
    operation: await appendOfflineOperation(operation),
  });

  if (offlineStoreAvailable && deviceIsOffline()) return queue();
  const submit = async (): Promise<Submitted<T>> => {
    try {
      const response = await apiClient.request<T>({
        method: operation.method,
        url: operation.endpoint,
        data: operation.payload,
        scope: operation.scope,
        timeout,
        headers: { 'Idempotency-Key': operation.id },
      });
      return { queued: false, operation, response };
    } catch (error) {
      // When the session has ended, the page makes way for the sign-in: the write waits until its user is back.
      if (offlineStoreAvailable && (isRetryableError(error) || isUnauthorized(error))) return queue();
      throw error;
    }
  };
  return offlineStoreAvailable ? keptWhileHidden(operation, submit) : submit();
}
