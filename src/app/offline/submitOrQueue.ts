import { apiClient, isUnauthorized } from '@/app/http/apiClient';
import type { Reply } from '@/app/http/send';
import type { WaitingRequest } from '@/app/saving/edits';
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

type Keeping = {
  /** Whether this device may keep it. */
  keeps: boolean;
  append: (operation: WaitingRequest) => Promise<OfflineOperation>;
};

/** Sends a write, or keeps it until the connection is back. What it throws was neither sent nor kept. */
export async function sendOrKeep<T>(
  operation: WaitingRequest,
  { keeps, append }: Keeping,
): Promise<Submitted<T>> {
  const queue = async (): Promise<Submitted<T>> => ({ queued: true, operation: await append(operation) });

  if (keeps && deviceIsOffline()) return queue();
  const { method, endpoint, payload, scope, id, timeout } = operation;
  const keeping = keeps && keepMeanwhile(operation);
  try {
    const response = await apiClient.request<T>({
      method,
      url: endpoint,
      data: payload,
      scope,
      timeout,
      // Where nothing is kept, the same write pressed again after a lost reply goes out under the key of the first.
      headers: keeps ? { 'Idempotency-Key': id } : {},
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

/** A school record's write of the signed-in user (`actorId`). */
export async function submitOrQueue<T = unknown>(request: OperationRequest): Promise<Submitted<T>> {
  const operation = buildOfflineOperation(request);
  return sendOrKeep<T>(operation, { keeps: offlineStoreAvailable, append: appendOfflineOperation });
}
