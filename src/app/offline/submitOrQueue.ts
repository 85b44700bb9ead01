import { apiClient, isUnauthorized } from '@/app/http/apiClient';
import type { Reply } from '@/app/http/send';
import { keptWhileHidden } from './keptWhileHidden';
import { appendOfflineOperation, buildOfflineOperation, type OperationRequest } from './operations';
import { deviceIsOffline, isRetryableError, mayPass } from './retryable';
import type { OfflineOperation } from './types';
import { offlineStoreAvailable } from './workspace';

export type Submitted<T = unknown> =
  | { queued: true; operation: OfflineOperation; response?: undefined }
  | { queued: false; operation: OfflineOperation; response: Reply<T> };

/** By endpoint, the last write that may have arrived though no answer came, and that the device couldn't keep. */
const unanswered = new Map<string, OfflineOperation>();

/** The same write made again keeps its key, so that it counts once. */
function knownAs(operation: OfflineOperation): OfflineOperation {
  const contentOf = ({ actor_id, method, payload, scope }: OfflineOperation) =>
    JSON.stringify([actor_id, method, payload, scope]);
  const last = unanswered.get(operation.endpoint);
  unanswered.delete(operation.endpoint);
  return last && contentOf(last) === contentOf(operation) ? last : operation;
}

/**
 * Sends a write of the signed-in user (`actorId`), or keeps it on the device until the connection is back. What it
 * throws was neither sent nor kept.
 */
export async function submitOrQueue<T = unknown>(
  request: OperationRequest,
  { timeout }: { timeout?: number } = {},
): Promise<Submitted<T>> {
  const operation = knownAs(buildOfflineOperation(request));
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
      const lost = isRetryableError(error);
      if (lost) unanswered.set(operation.endpoint, operation);
      // When the session has ended, the page makes way for the sign-in: the write waits until its user is back. A
      // hidden page may have ended before the server is well again.
      const pageEnds = isUnauthorized(error) || (globalThis.document?.hidden && mayPass(error));
      if (!offlineStoreAvailable || !(lost || pageEnds)) throw error;
      const kept = await queue();
      unanswered.delete(operation.endpoint);
      return kept;
    }
  };
  return offlineStoreAvailable ? keptWhileHidden(operation, submit) : submit();
}
