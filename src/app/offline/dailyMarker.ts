import { manilaDate } from '@/app/dates/clock';
import { pageStorage, readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';

/** For which users, and for which of their work modes, this tab has prepared the device today. */

const prefix = 'nimbra.school-records.bootstrap.';

const markerOf = (userId: number) => `${prefix}${userId}.${manilaDate()}`;

/** The last mode counts: its copies may have pushed out those of another. */
export const isDownloadedToday = (userId: number, workMode: string) =>
  readStorageSafely(pageStorage('session'), markerOf(userId)) === (workMode || '1');

export const markDownloadedToday = (userId: number, workMode: string) =>
  writeStorageSafely(pageStorage('session'), markerOf(userId), workMode || '1');

export function forgetDownloads(): void {
  const storage = pageStorage('session');
  const markers = Object.keys(storage ?? {}).filter((key) => key.startsWith(prefix));
  for (const marker of markers) removeStorageSafely(storage, marker);
}
