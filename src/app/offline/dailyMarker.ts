import { manilaDate } from '@/app/dates/clock';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { newUuid } from '@/app/uuid';

/** For which users, and for which of their work modes, this tab has prepared the device today. */

const prefix = 'nimbra.school-records.bootstrap.';
/** All tabs share the copies, and know by this when one of them has taken them off the device. */
const removalKey = 'nimbra.school-records.last-removal';

const markerOf = (userId: number) => `${prefix}${userId}.${manilaDate()}`;

/** The last mode counts: its copies may have pushed out those of another. */
const valueFor = (workMode: string) =>
  `${workMode || '1'}@${readStorageSafely(pageStorage('local'), removalKey) ?? ''}`;

export const isDownloadedToday = (userId: number, workMode: string) =>
  readStorageSafely(pageStorage('session'), markerOf(userId)) === valueFor(workMode);

export const markDownloadedToday = (userId: number, workMode: string) =>
  writeStorageSafely(pageStorage('session'), markerOf(userId), valueFor(workMode));

export const noteRemoval = () => writeStorageSafely(pageStorage('local'), removalKey, newUuid());
