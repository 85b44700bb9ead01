import { currentPage, loginPath } from '@/app/config/addresses';
import { isNativeShell } from '@/app/config/config';
import { announce } from '@/app/events';
import { formerValuesHeader } from './formerValues';
import { openTry } from './ownTries';
import { requireReadableFiles } from './readableFiles';
import { refusalCode } from './reply';
import { emptyRequestCache, sharedReply } from './requestCache';
import { mayPass } from './retryable';
import { currentScope, shownScope } from './schoolScope';
import { addressOf, isRead, type Reply, type RequestOptions, replyStatus, send } from './send';
import { noteRequest } from './underWay';
import { getWorkMode } from './workMode';
import { forgetBriefWrites, forgetOpenWrites, openWrite } from './writeKeys';

/** The scope of one request, for a write that was made under another choice than the present one. */
export type RequestScope = { school_id?: number | null; school_year_id?: number | null; work_mode?: string };

export type ApiOptions = RequestOptions & {
  scope?: RequestScope;
  /**
   * What a write is about, such as this learner's payment. Changed after its reply was lost and sent again, it is still
   * done only once; the server then tells what the first one did.
   */
  about?: string;
  /** What it says, if the body also has what differs each time that it is sent, such as the device's position. */
  content?: unknown;
  /** Its address may have been changed as well, such as that of another contribution. */
  anywhere?: boolean;
  /** The form that sends it, by a name that no other one has. */
  form?: string;
  /** The device keeps it until it has arrived. */
  kept?: boolean;
};
type ApiRequest = ApiOptions & { method?: string; url: string; data?: unknown };

const scopedPaths = [
  '/context',
  '/tavrel',
  '/library',
  '/inventory',
  '/borrowing',
  '/family-links',
  '/community',
  '/games/scrabble',
];

let token: string | null = null;
/** Answers true when the page shows the sign-in by itself, and must not be loaded anew. */
let onUnauthorized: (() => unknown) | null = null;
let signingOut = false;

export function setAuthToken(next: string | null): void {
  if ((next || null) !== token) emptyRequestCache();
  token = next || null;
}

export function getAuthToken(): string | null {
  return token;
}

export function setUnauthorizedHandler(handler: (() => unknown) | null): void {
  onUnauthorized = handler;
}

/** The token is for the API's own origin: an absolute address elsewhere must not see it. */
function tokenFor(url: string): string | null {
  return addressOf(url).origin === addressOf('').origin ? token : null;
}

/** Every POST, and what says what it is about. Nothing of a password is noted down, and a second reset does no harm. */
function countsOnce({ method, url, data, about, headers }: ApiRequest): boolean {
  if (/^\/(auth|registration)\/|\/reset-password$/.test(url) || headers?.['Idempotency-Key']) return false;
  // Two changes of one record are two changes.
  if (method === 'put') return false;
  return about !== undefined || (method === 'post' && !(data instanceof FormData));
}

/** What the page sends by itself: nobody waits for it. */
const byItself = /^\/auth\/|^\/notifications\/(device|push)-|\/(presence|draft)$/;

async function request<T = unknown>({
  scope,
  about,
  content,
  anywhere,
  form,
  kept,
  ...asked
}: ApiRequest): Promise<Reply<T>> {
  const { method = 'get', url, timeout = 20_000 } = asked;
  const writes = !isRead(method);
  const sentToken = tokenFor(url);
  const workMode = scope?.work_mode ?? getWorkMode();
  const headers: Record<string, string> = {
    Accept: 'application/json',
    'X-Client-Source': isNativeShell ? 'android' : 'web',
    ...asked.headers,
    ...(sentToken && { Authorization: `Bearer ${sentToken}` }),
    ...(workMode && { 'X-Nimbra-Work-Mode': workMode }),
  };
  const params = { ...asked.params };
  if (scopedPaths.some((path) => url.startsWith(path))) {
    const { school_id, school_year_id } = scope ?? currentScope();
    if (school_id) params.school_id = school_id;
    // The page may ask for another year than it shows. Without either, the server would go on to the next one by itself.
    const year = school_year_id || (!scope && (params.school_year_id || shownScope().school_year_id));
    if (year) params.school_year_id = year;
  }

  const write = countsOnce({ ...asked, about })
    ? openWrite({ ...asked, method, params, about, content, anywhere, form })
    : null;
  Object.assign(headers, write?.headers);
  const former = headers[formerValuesHeader];
  const ownTry = former ? openTry(JSON.stringify([method, url, params]), former, asked.data) : null;
  if (ownTry) headers[formerValuesHeader] = ownTry.formerValues;

  if (writes) emptyRequestCache();
  const ended = kept || byItself.test(url) ? null : noteRequest(writes);
  try {
    const reply = (await apiClient.send({ ...asked, method, timeout, headers, params })) as Reply<T>;
    write?.answered();
    ownTry?.ended();
    if (method === 'delete') forgetOpenWrites(url);
    else if (writes) forgetBriefWrites(url);
    return reply;
  } catch (failure) {
    if (!mayPass(failure)) write?.answered();
    ownTry?.ended(failure);
    if (isUnauthorized(failure) && sentToken && sentToken === token && !signingOut) void signOut(sentToken);
    if (refusalCode(failure) === 'function_lost' && workMode === getWorkMode())
      announce('nimbra:function-lost');
    if (mayPass(failure)) await requireReadableFiles(asked.data);
    throw failure;
  } finally {
    if (writes) emptyRequestCache();
    ended?.();
  }
}

export const apiClient = {
  /** The way to the server; tests put their own server here. */
  send,
  request,
  get: <T>(url: string, options?: ApiOptions) => request<T>({ ...options, url }),
  post: <T>(url: string, data?: unknown, options?: ApiOptions) =>
    request<T>({ ...options, method: 'post', url, data }),
  put: <T>(url: string, data?: unknown, options?: ApiOptions) =>
    request<T>({ ...options, method: 'put', url, data }),
  patch: <T>(url: string, data?: unknown, options?: ApiOptions) =>
    request<T>({ ...options, method: 'patch', url, data }),
  delete: <T>(url: string, options?: ApiOptions & { data?: unknown }) =>
    request<T>({ ...options, method: 'delete', url }),
};

async function signOut(refused: string): Promise<void> {
  signingOut = true;
  try {
    if ((await onUnauthorized?.()) === true) return;
  } catch {
    // The way to the sign-in page must stay open whatever the clean-up met.
  } finally {
    signingOut = false;
  }
  // Who has signed in since must not be led to the page of the one before.
  if (token && token !== refused) return;
  const page = currentPage();
  if (page.startsWith('/login')) return;
  if (isNativeShell) window.location.hash = loginPath(page);
  else window.location.assign(loginPath(page));
}

/**
 * A GET whose reply is shared by everyone who asks for the same within 15 seconds. For that reason none of them can
 * abort it.
 */
export function cachedGet<T = unknown>(
  path: string,
  { signal: _ownedByOne, ...options }: ApiOptions = {},
  ttl = 15_000,
): Promise<Reply<T>> {
  const key = JSON.stringify([
    token,
    getWorkMode(),
    options.scope ?? shownScope(),
    path,
    options.params ?? {},
  ]);
  return sharedReply(key, ttl, () => apiClient.get<T>(path, options));
}

export function isUnauthorized(error: unknown): boolean {
  return replyStatus(error) === 401;
}
