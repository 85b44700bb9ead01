import { buildConfig } from '@/app/config/config';
import { timeRoundTrip } from '@/app/dates/schoolTime';
import { type ResponseType, readBody } from './replyBody';
import { countsUnmarked, markOf } from './schoolMark';

/** What a request may be given beside its path and body. */
export type RequestOptions = {
  params?: Record<string, unknown>;
  headers?: Record<string, string>;
  /** How to read the reply: as JSON, unless it is a file. For `raw` the caller looks at the bytes itself. */
  responseType?: ResponseType;
  timeout?: number;
  signal?: AbortSignal;
  /** Whether a reply that lacks the school's mark must be the school's all the same. */
  isSchools?: (body: unknown) => boolean;
};

export type ReadyRequest = RequestOptions & {
  method: string;
  url: string;
  params: Record<string, unknown>;
  data?: unknown;
  timeout: number;
};

export type Reply<T = unknown> = {
  status: number;
  data: T;
  /** The seconds for which the server wants no further try. */
  retryAfter?: number;
};

/** A request that failed. It holds the reply when the server answered, and none when the connection failed. */
export class RequestError extends Error {
  readonly response?: Reply;

  constructor(message: string, response?: Reply) {
    super(message);
    this.response = response;
  }
}

/** What the server answered instead, if it answered. */
export const replyStatus = (failure: unknown) =>
  failure instanceof RequestError ? failure.response?.status : undefined;

/** Paths are relative to the API; an absolute address stays as it is. */
export function addressOf(url: string, params: Record<string, unknown> = {}): URL {
  const absolute = /^([a-z][a-z\d+.-]*:)?\/\//i.test(url);
  const page = globalThis.location?.href ?? 'http://localhost/';
  const address = new URL(absolute ? url : buildConfig.apiBaseUrl + url, page);
  for (const [name, value] of Object.entries(params)) {
    if (value !== undefined && value !== null) address.searchParams.set(name, String(value));
  }
  return address;
}

/** Also for the reply of something else on the way. */
export const notReached = () => new RequestError('The server could not be reached.');

export function isRead(method: string): boolean {
  return ['get', 'head', 'options'].includes(method.toLowerCase());
}

/** How much all requests together that outlive their page may carry, by the rules of the browsers. */
const lastingLimit = 64_000;
let lastingBytes = 0;

/** Whether small writes still arrive when their page is closed. Older web views refuse that towards another origin. */
function writesOutlivePage(): boolean {
  return 'keepalive' in globalThis.Request.prototype && addressOf('').origin === globalThis.location?.origin;
}

/** The bytes of a write that may still arrive when its page is closed; 0 for one that can't outlive it. */
function bytesOutlivingPage(method: string, body: unknown): number {
  if (isRead(method) || !writesOutlivePage()) return 0;
  if (body !== undefined && typeof body !== 'string') return 0;
  const size = new TextEncoder().encode(body).length + 1;
  return lastingBytes + size <= lastingLimit ? size : 0;
}

/** Carries a request to the server and reads all of the reply, within the time given. */
export async function send(request: ReadyRequest): Promise<Reply> {
  const { method, url, params, data, responseType = 'json', timeout, signal, isSchools } = request;
  const headers = new Headers(request.headers);
  const isForm = data instanceof FormData;
  if (data && !isForm) headers.set('Content-Type', 'application/json');
  const body = isForm ? data : data ? JSON.stringify(data) : undefined;

  const end = new AbortController();
  const abort = () => end.abort();
  const timer = setTimeout(abort, timeout);
  signal?.addEventListener('abort', abort);
  if (signal?.aborted) abort();
  const lasting = bytesOutlivingPage(method, body);
  lastingBytes += lasting;
  const learnTime = timeRoundTrip();
  try {
    const reply = await fetch(addressOf(url, params), {
      method: method.toUpperCase(),
      headers,
      body,
      signal: end.signal,
      keepalive: lasting > 0,
      // The school server sends nobody elsewhere; a network that wants a sign-in does.
      redirect: 'error',
    });
    const mark = markOf(reply);
    if (mark !== null) learnTime(mark);
    const answer: Reply = {
      status: reply.status,
      data: await readBody(reply, responseType, !isRead(method)),
    };
    const isPublic = isRead(method) && !headers.has('Authorization');
    if (mark === null && !countsUnmarked(answer.data, { isPublic, isSchools })) throw notReached();
    const retryAfter = Number(reply.headers.get('Retry-After'));
    if (retryAfter > 0) answer.retryAfter = retryAfter;
    if (!reply.ok) throw new RequestError(`The server answered with ${reply.status}.`, answer);
    return answer;
  } catch (failure) {
    throw failure instanceof RequestError ? failure : notReached();
  } finally {
    lastingBytes -= lasting;
    clearTimeout(timer);
    signal?.removeEventListener('abort', abort);
  }
}
