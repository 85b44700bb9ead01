import { useEffect, useState } from 'react';
import { tokenDigest } from '@/app/offline/identity';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { wantsLauncher } from './api';

/** Once for each sign-in in this tab: whether to offer a game, and whether the player wants that again. */
export function useLauncherOffer(userId: number, token: string | null) {
  const [isOffered, setIsOffered] = useState(false);
  useEffect(() => {
    if (!userId || !token) return;
    let isGone = false;
    const key = `nimbra:game-launcher:${userId}`;
    const storage = pageStorage('session');
    async function ask(signIn: string) {
      // By it the tab knows the sign-in again; the token itself is kept nowhere.
      const digest = await tokenDigest(signIn);
      if (readStorageSafely(storage, key) === digest) return;
      const isWanted = await wantsLauncher();
      if (isGone) return;
      writeStorageSafely(storage, key, digest);
      setIsOffered(isWanted);
    }
    // What fails now is asked again with the next page.
    ask(token).catch(() => undefined);
    return () => {
      isGone = true;
    };
  }, [userId, token]);
  return [isOffered, setIsOffered] as const;
}
