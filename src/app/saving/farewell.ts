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

const lastUserKey = 'nimbra.auth.last-user';

/** Whose session has ended in this tab. The address that the sign-in page returns to was that person's. */
export const lastUser = () => Number(readStorageSafely(pageStorage('session'), lastUserKey)) || null;

export function rememberLastUser(userId: number): void {
  writeStorageSafely(pageStorage('session'), lastUserKey, String(userId));
}
