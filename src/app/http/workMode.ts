import { pageStorage, readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import { emptyRequestCache } from './requestCache';

const storageKey = 'nimbra:tavrel:work-mode:v1';

let workMode = readStorageSafely(pageStorage('local'), storageKey) ?? '';

/** The function that the user performs now; the empty text means none. */
export function getWorkMode(): string {
  return workMode;
}

export function setWorkMode(mode: string): void {
  emptyRequestCache();
  workMode = mode.trim();
  if (workMode) writeStorageSafely(pageStorage('local'), storageKey, workMode);
  else removeStorageSafely(pageStorage('local'), storageKey);
}

/** In this page alone, where the device keeps that of somebody else by now. */
export function clearWorkMode(inPageAlone = false): void {
  emptyRequestCache();
  workMode = '';
  if (!inPageAlone) removeStorageSafely(pageStorage('local'), storageKey);
}
