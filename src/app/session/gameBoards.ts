import { pageStorage, readJson, removeStorageSafely, writeStorageSafely } from '@/app/storage';

/** Where the games keep the board that is open: `{kind}:{user}:{game}` follows. */
export const gameBoardPrefix = 'nimbra-generals-cache-v1:';

type KeptBoard = { pending?: { before: unknown } | null };

/**
 * Boards show what only their player may know, such as hidden ranks. A move that hasn't reached the server stays for its
 * account, without the board on which it was made.
 */
export function forgetGameBoards(exceptOf?: number): void {
  const storage = pageStorage('local');
  for (const key of Object.keys(storage ?? {})) {
    if (!key.startsWith(gameBoardPrefix) || key.split(':')[2] === String(exceptOf)) continue;
    const kept = readJson<KeptBoard>(storage, key);
    if (kept?.pending) {
      const bare = { ...kept, game: null, pending: { ...kept.pending, before: null } };
      if (writeStorageSafely(storage, key, JSON.stringify(bare))) continue;
    }
    removeStorageSafely(storage, key);
  }
}
