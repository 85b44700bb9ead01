import { manilaDate } from '@/app/dates/clock';
import { pageStorage, readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';

/** Which users' workspaces this tab has downloaded today. */

const prefix = 'nimbra.school-records.bootstrap.';

/** For browsers that refuse the session storage. */
const marked = new Set<string>();

const markerOf = (userId: number) => `${prefix}${userId}.${manilaDate()}`;

export function isDownloadedToday(userId: number): boolean {
  const marker = markerOf(userId);
  return marked.has(marker) || readStorageSafely(pageStorage('session'), marker) === '1';
}

export function markDownloadedToday(userId: number): void {
  marked.add(markerOf(userId));
  writeStorageSafely(pageStorage('session'), markerOf(userId), '1');
}

export function forgetDownloads(): void {
  marked.clear();
  const storage = pageStorage('session');
  for (const key of Object.keys(storage ?? {})) {
    if (key.startsWith(prefix)) removeStorageSafely(storage, key);
  }
}
