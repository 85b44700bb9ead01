import { readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';

const reloadedKey = 'nimbra-tavrel-stale-asset-reload';

/** How browsers, and the build's own loader, report a file that the server no longer has. */
const missingFileMarks = [
  'chunkloaderror',
  'dynamically imported module',
  'importing a module script failed',
  'unable to preload css',
];

const hasMark = (message: string, marks: string[]) =>
  marks.some((mark) => message.toLowerCase().includes(mark));

export const isMissingFile = (failure: unknown) =>
  failure instanceof Error && hasMark(failure.message, missingFileMarks);

const isStaleBuild = (message: string) => hasMark(message, [...missingFileMarks, 'failed to fetch']);

/**
 * Whether a reload is worth a try: once for a page of each `build`, and never when the try can't be remembered, since
 * the page would then reload for ever.
 */
export function claimReload(message: string, storage: Storage | null, build: string): boolean {
  const firstTry = isStaleBuild(message) && readStorageSafely(storage, reloadedKey) !== build;
  if (firstTry && writeStorageSafely(storage, reloadedKey, build)) return true;
  removeStorageSafely(storage, reloadedKey);
  return false;
}
