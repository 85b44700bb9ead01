import { pageStorage, readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';

const storageKey = 'nimbra.auth.farewell';

let text = readStorageSafely(pageStorage('session'), storageKey) ?? '';

/** What the sign-in page says of the session before it. */
export const farewell = () => text;

/** The tab notes it down as well: after an ended session the page loads anew. */
export function bidFarewell(next: string): void {
  text = next;
  if (next) writeStorageSafely(pageStorage('session'), storageKey, next);
  else removeStorageSafely(pageStorage('session'), storageKey);
}

const leftPageKey = 'nimbra.auth.left-page';
const pathOf = (page: string) => page.replace(/[?#].*/, '');

/** Notes down in the tab at which page whose session has ended. */
export function rememberLeftPage(page: string, userId: number): void {
  writeStorageSafely(pageStorage('session'), leftPageKey, `${userId} ${pathOf(page)}`);
}

/** Whoever signs in next is not to be led to the page of the one before, but to one that they opened themselves. */
export function isPageOfAnother(page: string, userId?: number): boolean {
  const [owner, path] = readStorageSafely(pageStorage('session'), leftPageKey)?.split(' ') ?? [];
  return path === pathOf(page) && owner !== String(userId);
}
