import { shellBridge } from '@/plugins/bridge';
import { buildConfig, isNativeShell } from './config';

/** The address of a file served with the client. */
export function assetUrl(path: string): string {
  const base = isNativeShell ? buildConfig.assetBase : '/';
  return `${base}${path.replace(/^\/+/, '')}`;
}

/** The sign-in route, with the page to return to. */
export function loginPath(returnPath = ''): string {
  const route = isNativeShell ? '#/login' : '/login';
  return returnPath ? `${route}?from=${encodeURIComponent(returnPath)}` : route;
}

/** The page that is open, as the router knows it. */
export function currentPage(): string {
  const { hash, pathname, search } = window.location;
  return isNativeShell ? hash.slice(1) || '/' : `${pathname}${search}${hash}`;
}

/** Opens an address outside the application. */
export function openExternal(url: string): void {
  if (!url) return;
  const openInSystemBrowser = isNativeShell ? shellBridge()?.openExternal : undefined;
  if (openInSystemBrowser) {
    openInSystemBrowser(url);
    return;
  }
  window.open(url, isNativeShell ? '_system' : '_blank', 'noopener,noreferrer');
}

/** Null for what can't be read as an address. Older web views have no `URL.parse` that would say so. */
export function parseUrl(address: string, base?: string): URL | null {
  try {
    return new URL(address, base);
  } catch {
    return null;
  }
}
