import { buildConfig } from '@/app/config/config';

/** What a request may be given beside its path and body. */
export type RequestOptions = {
  params?: Record<string, unknown>;
  headers?: Record<string, string>;
  /** How to read the reply: as JSON, unless it is a file. For `raw` the caller looks at the bytes itself. */
  responseType?: 'json' | 'blob' | 'arraybuffer' | 'raw';
  timeout?: number;
  signal?: AbortSignal;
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

/**
 * Also for the reply of something else on the way: a hotspot's sign-in page, a host's notice during a release, an empty
 * answer. It says nothing about the session or the write.
 */
const notReached = () => new RequestError('The server could not be reached.');

type Body = { data?: unknown; message?: unknown; errors?: unknown; id?: unknown };

/** The school server explains what it refuses, and answers a write with a record. What is read may also come bare. */
function isOwnReply(body: unknown, { refused, writes }: { refused: boolean; writes: boolean }): boolean {
  if (!body || typeof body !== 'object') return false;
  const { data, message, errors, id } = body as Body;
  if (refused) return typeof message === 'string' || Boolean(errors && typeof errors === 'object');
  return !writes || data !== undefined || typeof message === 'string' || Boolean(id);
}

async function readFile(reply: Response, type: 'blob' | 'arraybuffer' | 'raw'): Promise<Blob | ArrayBuffer> {
  if (type !== 'raw' && /html|json/.test(reply.headers.get('content-type') ?? '')) throw notReached();
  const file = await (type === 'blob' ? reply.blob() : reply.arrayBuffer());
  if ((file instanceof ArrayBuffer ? file.byteLength : file.size) === 0) throw notReached();
  return file;
}

async function readBody(reply: Response, { method, responseType = 'json' }: ReadyRequest): Promise<unknown> {
  if (reply.ok && responseType !== 'json') return readFile(reply, responseType);
  if (!reply.headers.get('content-type')?.startsWith('application/json')) throw notReached();
  const body: unknown = await reply.json();
  if (!isOwnReply(body, { refused: !reply.ok, writes: !isRead(method) })) throw notReached();
  return body;
}

export function isRead(method: string): boolean {
  return ['get', 'head', 'options'].includes(method.toLowerCase());
}

/** How much all requests together that outlive their page may carry, by the rules of the browsers. */
const lastingLimit = 64_000;
let lastingBytes = 0;

/** Whether small writes still arrive when their page is closed. Older web views refuse that towards another origin. */
export function writesOutlivePage(): boolean {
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
  const { method, url, params, data, timeout, signal } = request;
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
    const answer: Reply = { status: reply.status, data: await readBody(reply, request) };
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
