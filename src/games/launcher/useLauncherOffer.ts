import { useEffect, useState } from 'react';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { wantsLauncher } from './api';

/** By it the tab knows the sign-in again; the token itself is kept nowhere. */
async function digestOf(token: string): Promise<string> {
  const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(token));
  return [...new Uint8Array(bytes)].map((byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** Once for each sign-in in this tab: whether to offer a game, and whether the player wants that again. */
export function useLauncherOffer(userId: number, token: string | null) {
  const [isOffered, setIsOffered] = useState(false);
  useEffect(() => {
    if (!userId || !token) return;
    let isGone = false;
    const key = `nimbra:game-launcher:${userId}`;
    const storage = pageStorage('session');
    async function ask(signIn: string) {
      const digest = await digestOf(signIn);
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
