/*
 * Reads and writes what is remembered of releases in the page's local storage, under a fixed set
 * of keys.
 */
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';

/** What the device remembers of releases; it outlives sign-outs and restarts. */
export const releaseKeys = {
  dismissed: 'nimbra.release.dismissed',
  backendAcknowledged: 'nimbra.release.backend-acknowledged',
  notified: 'nimbra.tavrel.release.notified',
  announced: 'nimbra.tavrel.release.announced',
} as const;

type ReleaseKey = (typeof releaseKeys)[keyof typeof releaseKeys];

/**
 * A missing value reads as '', so callers can compare it with a signature without a check for
 * null.
 */
export const readLocalSetting = (key: ReleaseKey) => readStorageSafely(pageStorage('local'), key) ?? '';

export const writeLocalSetting = (key: ReleaseKey, value: string) => {
  writeStorageSafely(pageStorage('local'), key, value);
};
