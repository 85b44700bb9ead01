import { nowIso } from '@/app/dates/clock';
import { getAuthToken } from '@/app/http/apiClient';
import type { AuthUser } from '@/app/session/types';
import { pageStorage, removeStorageSafely } from '@/app/storage';
import { lockWorkspace, readStoredWorkspace, writeStoredWorkspace } from './workspace';

/** Tells a token again without keeping it. */
export async function tokenDigest(token: string): Promise<string> {
  const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(token));
  return Array.from(new Uint8Array(bytes), (byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** Keeps who signed in, for a start without connection. Answers false when the device couldn't keep it. */
export async function rememberOfflineUser(user: AuthUser, token: string | null): Promise<boolean> {
  if (!user.id || !token) return false;
  try {
    const identity = { user, cached_at: nowIso(), token_digest: await tokenDigest(token) };
    return await lockWorkspace(async () => {
      const workspace = await readStoredWorkspace();
      // Whoever has signed out meanwhile must not be noted down again.
      if (getAuthToken() !== token) return false;
      await writeStoredWorkspace({ ...workspace, identity });
      return true;
    });
  } catch {
    return false;
  }
}

/** The remembered user, if this very token is the one that signed them in. */
export async function cachedOfflineUser(token: string | null): Promise<AuthUser | null> {
  if (!token) return null;
  try {
    const { identity } = await readStoredWorkspace();
    return identity && identity.token_digest === (await tokenDigest(token)) ? identity.user : null;
  } catch {
    return null;
  }
}

/** Earlier builds named the last custodian on the device. */
export function clearInventoryOfflineUser(): void {
  removeStorageSafely(pageStorage('local'), 'nimbra.inventory.offline-user.v1');
}
