import { RequestError, replyStatus } from './send';

const passingStatuses = [408, 425, 429, 502, 503, 504];

export function deviceIsOffline(): boolean {
  return globalThis.navigator?.onLine === false;
}

/** True when the same request may succeed later: the connection failed it, not the server's judgement. */
export function isRetryableError(error: unknown): boolean {
  if (deviceIsOffline()) return true;
  if (!(error instanceof RequestError)) return false;
  return !error.response || passingStatuses.includes(error.response.status);
}

/** The server has judged the request: perhaps somebody else has changed what it was about. */
export const isRefusal = (error: unknown) => replyStatus(error) !== undefined && !mayPass(error);

/** Also true when the server itself has failed: it has judged nothing, and may be well again soon. */
export function mayPass(error: unknown): boolean {
  return isRetryableError(error) || (error instanceof RequestError && (error.response?.status ?? 0) >= 500);
}
