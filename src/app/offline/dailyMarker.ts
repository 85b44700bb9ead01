import { manilaDate } from '@/app/dates/clock';
import { pageStorage, readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';

/** Which users' workspaces this tab has downloaded today. */

const prefix = 'nimbra.school-records.bootstrap.';

const markerOf = (userId: number) => `${prefix}${userId}.${manilaDate()}`;

export const isDownloadedToday = (userId: number) =>
  readStorageSafely(pageStorage('session'), markerOf(userId)) === '1';

export const markDownloadedToday = (userId: number) =>
  writeStorageSafely(pageStorage('session'), markerOf(userId), '1');

export function forgetDownloads(): void {
  const storage = pageStorage('session');
  const markers = Object.keys(storage ?? {}).filter((key) => key.startsWith(prefix));
  for (const marker of markers) removeStorageSafely(storage, marker);
}
