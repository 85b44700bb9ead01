import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';

/** Whether this tab has asked the learner before; a new session asks again. */
export const wasPrompted = (key: string) => readStorageSafely(pageStorage('session'), key) !== null;
export const markPrompted = (key: string) => writeStorageSafely(pageStorage('session'), key, 'shown');
