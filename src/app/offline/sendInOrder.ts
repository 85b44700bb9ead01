import { nowIso } from '@/app/dates/clock';
import { apiClient, getAuthToken, isUnauthorized } from '@/app/http/apiClient';
import { RequestError } from '@/app/http/send';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { deviceIsOffline, mayPass } from './retryable';
import type { QueuedWrite } from './types';
import { newUuid } from './uuid';

const deviceIdKey = 'nimbra:offline-device-id';

function deviceId(): string {
  const storage = pageStorage('local');
  const id = readStorageSafely(storage, deviceIdKey) ?? newUuid();
  writeStorageSafely(storage, deviceIdKey, id);
  return id;
}

type Failure = Pick<QueuedWrite, 'status' | 'last_error'>;

function describeFailure(error: unknown): Failure {
  const reply = error instanceof RequestError ? error.response : undefined;
  const replyText = (reply?.data as { message?: string } | undefined)?.message;
  const ownText = error instanceof Error ? error.message : '';
  return {
    status: mayPass(error) ? 'pending' : 'failed',
    last_error: replyText || ownText || 'Synchronization failed.',
  };
}

/** A clock that was fast may be set right when the signal returns. Nothing was made later than now. */
function madeAt({ created_at }: QueuedWrite): string {
  const present = nowIso();
  return created_at > present ? present : created_at;
}

/** How one queue keeps its writes; each outcome is recorded before the next write is sent. */
type Queue<W extends QueuedWrite> = {
  request(write: W): { method: string; timeout?: number };
  /** The write as it is now; it may have changed or gone since the run began. */
  find(id: string): Promise<W | undefined> | W | undefined;
  sent(write: W): Promise<void> | void;
  failed(write: W, failure: Failure): Promise<void> | void;
};

/** Writes that the server has, though the device was too full to take them off its queue. */
const arrived = new Set<string>();

/** What a full device can't note must not keep the next writes from the server. */
async function note(outcome: () => Promise<void> | void): Promise<void> {
  try {
    await outcome();
  } catch {
    // The write comes up again in the next run.
  }
}

/**
 * Sends waiting writes one at a time and answers how many arrived. A refused write stays behind as failed and the
 * next one is tried; the run ends, with all that is left still waiting, when the connection or the server fails, and
 * when `token`, the sign-in of the user whose writes they are, is no longer the present one.
 */
export async function sendInOrder<W extends QueuedWrite>(
  writes: W[],
  token: string,
  queue: Queue<W>,
): Promise<number> {
  const device = deviceId();
  let processed = 0;
  for (const { id } of writes) {
    const write = await queue.find(id);
    if (!write) continue;
    if (getAuthToken() !== token || deviceIsOffline()) break;
    if (arrived.has(id)) {
      await note(() => queue.sent(write));
      continue;
    }
    try {
      await apiClient.request({
        ...queue.request(write),
        url: write.endpoint,
        data: write.payload,
        scope: write.scope,
        headers: {
          'Idempotency-Key': write.id,
          'X-Offline-Recorded-At': madeAt(write),
          'X-Offline-Reconcile': '1',
          'X-Device-Id': device,
          'X-Device-Name': navigator.userAgent,
        },
      });
    } catch (error) {
      if (isUnauthorized(error)) break;
      const failure = describeFailure(error);
      await note(() => queue.failed(write, failure));
      if (failure.status === 'pending') break;
      continue;
    }
    arrived.add(id);
    await note(() => queue.sent(write));
    processed += 1;
  }
  return processed;
}
