import axios, { type AxiosRequestConfig, type AxiosResponse, type InternalAxiosRequestConfig } from 'axios';
import { loginPath } from '@/app/config/addresses';
import { buildConfig, isNativeShell } from '@/app/config/config';
import { emptyRequestCache, sharedReply } from './requestCache';
import { currentScope } from './schoolScope';
import { getWorkMode } from './workMode';

/** The scope of one request, for a write that was made under another choice than the present one. */
export type RequestScope = { school_id?: number | null; school_year_id?: number | null; work_mode?: string };

declare module 'axios' {
  interface AxiosRequestConfig {
    scope?: RequestScope;
    /** The token that the request carried, noted when it is sent. */
    sentToken?: string;
  }
}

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
let onUnauthorized: (() => unknown) | null = null;
let signingOut = false;

export const apiClient = axios.create({
  baseURL: buildConfig.apiBaseUrl,
  timeout: 20_000,
  headers: { Accept: 'application/json', 'X-Client-Source': isNativeShell ? 'android' : 'web' },
});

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

function isRead(method = 'get'): boolean {
  return ['get', 'head', 'options'].includes(method.toLowerCase());
}

/** The token is for the API's own origin: an absolute address elsewhere must not see it. */
function goesToApi({ url, baseURL }: InternalAxiosRequestConfig): boolean {
  const page = globalThis.location?.href ?? 'http://localhost/';
  try {
    const target = new URL(apiClient.getUri({ url, baseURL }), page);
    return target.origin === new URL(buildConfig.apiBaseUrl, page).origin;
  } catch {
    return false;
  }
}

apiClient.interceptors.request.use((config) => {
  if (!isRead(config.method)) emptyRequestCache();
  if (token && goesToApi(config)) {
    config.headers.set('Authorization', `Bearer ${token}`);
    config.sentToken = token;
  }
  const workMode = config.scope?.work_mode ?? getWorkMode();
  if (workMode) config.headers.set('X-Nimbra-Work-Mode', workMode);
  if (scopedPaths.some((path) => config.url?.startsWith(path))) {
    const scope = config.scope ?? currentScope();
    config.params = { ...config.params };
    if (scope.school_id) config.params.school_id = scope.school_id;
    if (scope.school_year_id) config.params.school_year_id = scope.school_year_id;
  }
  return config;
});

apiClient.interceptors.response.use(
  (reply) => {
    if (!isRead(reply.config.method)) emptyRequestCache();
    return reply;
  },
  (error) => {
    if (!isRead(error?.config?.method)) emptyRequestCache();
    if (isUnauthorized(error) && token && error.config?.sentToken === token && !signingOut) void signOut();
    return Promise.reject(error);
  },
);

async function signOut(): Promise<void> {
  signingOut = true;
  try {
    await onUnauthorized?.();
  } catch {
    // The way to the sign-in page must stay open whatever the clean-up met.
  } finally {
    signingOut = false;
  }
  const { hash, pathname, search } = window.location;
  if (isNativeShell) {
    if (!hash.startsWith('#/login')) window.location.hash = loginPath(hash.slice(1) || '/');
  } else if (!pathname.startsWith('/login')) {
    window.location.assign(loginPath(`${pathname}${search}${hash}`));
  }
}

/**
 * A GET whose reply is shared by everyone who asks for the same within 15 seconds. For that reason none of them can
 * abort it.
 */
export function cachedGet<T = unknown>(
  path: string,
  { signal: _ownedByOne, ...options }: AxiosRequestConfig = {},
  ttl = 15_000,
): Promise<AxiosResponse<T>> {
  const key = JSON.stringify([
    token,
    getWorkMode(),
    options.scope ?? currentScope(),
    path,
    options.params ?? {},
  ]);
  return sharedReply(key, ttl, () => apiClient.get(path, options));
}

export function isUnauthorized(error: unknown): boolean {
  return axios.isAxiosError(error) && error.response?.status === 401;
}
