import { readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';

const reloadedKey = 'nimbra-tavrel-stale-asset-reload';

/** How browsers, and the build's own loader, report a file that the server no longer has. */
const staleMarks = [
  'chunkloaderror',
  'dynamically imported module',
  'failed to fetch',
  'unable to preload css',
];

function isStaleBuild(message: string): boolean {
  const text = message.toLowerCase();
  return staleMarks.some((mark) => text.includes(mark));
}

/**
 * Whether a reload is worth a try: once for a page of an older build, and never when the try can't be remembered,
 * since the page would then reload for ever.
 */
export function claimReload(message: string, storage: Storage | null): boolean {
  const firstTry = isStaleBuild(message) && readStorageSafely(storage, reloadedKey) !== '1';
  if (firstTry && writeStorageSafely(storage, reloadedKey, '1')) return true;
  removeStorageSafely(storage, reloadedKey);
  return false;
}
