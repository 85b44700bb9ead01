import { buildConfig } from '@/app/config/config';

/** What a request may be given beside its path and body. */
export type RequestOptions = {
  params?: Record<string, unknown>;
  headers?: Record<string, string>;
  /** How to read the reply: as JSON, unless it is a file. */
  responseType?: 'json' | 'blob' | 'arraybuffer';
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

export type Reply<T = unknown> = { status: number; data: T };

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

async function readBody(reply: Response, responseType: RequestOptions['responseType']): Promise<unknown> {
  if (reply.ok && responseType === 'blob') return reply.blob();
  if (reply.ok && responseType === 'arraybuffer') return reply.arrayBuffer();
  const text = await reply.text();
  try {
    return text ? JSON.parse(text) : null;
  } catch (failure) {
    // A web page where a record should be comes from something on the way: the school server has saved nothing.
    if (reply.ok) throw failure;
    return null;
  }
}

/** Carries a request to the server and reads all of the reply, within the time given. */
export async function send(request: ReadyRequest): Promise<Reply> {
  const { method, url, params, data, responseType, timeout, signal } = request;
  const headers = new Headers(request.headers);
  const isForm = data instanceof FormData;
  if (data && !isForm) headers.set('Content-Type', 'application/json');

  const end = new AbortController();
  const abort = () => end.abort();
  const timer = setTimeout(abort, timeout);
  signal?.addEventListener('abort', abort);
  if (signal?.aborted) abort();
  try {
    const reply = await fetch(addressOf(url, params), {
      method: method.toUpperCase(),
      headers,
      body: isForm ? data : data ? JSON.stringify(data) : undefined,
      signal: end.signal,
    });
    const answer = { status: reply.status, data: await readBody(reply, responseType) };
    if (!reply.ok) throw new RequestError(`The server answered with ${reply.status}.`, answer);
    return answer;
  } catch (failure) {
    if (failure instanceof RequestError) throw failure;
    throw new RequestError('The server could not be reached.');
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', abort);
  }
}
