import { type ApiOptions, apiClient } from '@/app/http/apiClient';
import { afterReading } from '@/app/http/formerValues';
import { changedText, conflictsOf, refusalCode } from '@/app/http/reply';
import { mayPass } from '@/app/http/retryable';
import { type Reply, RequestError } from '@/app/http/send';
import type { OfflineOperation } from '@/app/saving/offlineOperation';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { newUuid } from '@/app/uuid';

const deviceIdKey = 'nimbra:offline-device-id';

function deviceId(): string {
  const storage = pageStorage('local');
  const id = readStorageSafely(storage, deviceIdKey) ?? newUuid();
  writeStorageSafely(storage, deviceIdKey, id);
  return id;
}

/** By these the server tells a write that has waited from one that was made just now. */
const replayHeaders = (createdAt: string) => ({
  'X-Offline-Recorded-At': createdAt,
  'X-Offline-Reconcile': '1',
  'X-Device-Id': deviceId(),
  'X-Device-Name': navigator.userAgent,
});

type Failure = Pick<OfflineOperation, 'status' | 'last_error' | 'last_code' | 'headers'> & { error: unknown };

function describeFailure(error: unknown): Failure {
  const reply = error instanceof RequestError ? error.response?.data : undefined;
  const texts = [reply, error].map((said) => (said as { message?: string } | undefined)?.message);
  return {
    status: mayPass(error) ? 'pending' : 'failed',
    last_error: texts.find(Boolean) ?? 'Synchronization failed.',
    last_code: refusalCode(error),
    error,
  };
}

/** The user reads what a colleague has saved in the same fields, and decides. */
function describeConflict(error: unknown, headers: OfflineOperation['headers']): Partial<Failure> {
  const theirs = conflictsOf(error);
  const texts = Object.entries(theirs).map(([field, saved]) => changedText(field, saved));
  if (texts.length === 0) return {};
  const last_error = [...texts, '“Retry” replaces that, “Remove” keeps it.'].join(' ');
  return { last_error, headers: afterReading(headers, theirs) };
}

/** In the school, year and work mode in which the write was made. */
export const sendWrite = <T>(
  { method, endpoint, payload, scope, headers }: OfflineOperation,
  options: Pick<ApiOptions, 'headers' | 'timeout' | 'kept'>,
) =>
  apiClient.request<T>({
    ...options,
    headers: { ...headers, ...options.headers },
    method,
    url: endpoint,
    data: payload,
    scope,
  });

/** Sends a waiting write once, and tells what came of it. */
export function attempt(
  write: OfflineOperation,
  { timeout, hasWaited }: { timeout: number; hasWaited: boolean },
): Promise<{ reply: Reply } | Failure> {
  const headers = { 'Idempotency-Key': write.id, ...(hasWaited && replayHeaders(write.created_at)) };
  return sendWrite(write, { timeout, headers, kept: true }).then(
    (reply) => ({ reply }),
    (error) => ({ ...describeFailure(error), ...describeConflict(error, write.headers) }),
  );
}
