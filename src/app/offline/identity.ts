import { nowIso } from '@/app/dates/clock';
import { getAuthToken } from '@/app/http/apiClient';
import { isAnothersTurn, tabUser } from '@/app/session/turn';
import type { AuthUser } from '@/app/session/types';
import { pageStorage, removeStorageSafely } from '@/app/storage';
import { lockWorkspace, type OfflineIdentity, readStoredWorkspace, writeStoredWorkspace } from './workspace';

/** Tells a token again without keeping it. */
export async function tokenDigest(token: string): Promise<string> {
  const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(token));
  return Array.from(new Uint8Array(bytes), (byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** What was seen of the user's functions, without those that the account no longer has. */
export function functionsSeen(user: AuthUser, former?: OfflineIdentity): Record<string, AuthUser> {
  const seen = { ...(former?.user.id === user.id && former.functions), [user.active_work_mode ?? '']: user };
  const held = user.work_modes?.map(({ key }) => key) ?? [];
  return Object.fromEntries(Object.entries(seen).filter(([key]) => held.includes(key)));
}

/**
 * Keeps who signed in, for a start without connection. Answers false when the device couldn't keep it. Whoever is about to
 * enter has yet to use the token.
 */
export async function rememberOfflineUser(
  user: AuthUser,
  token: string | null,
  { enters = false } = {},
): Promise<boolean> {
  if (!user.id || !token) return false;
  try {
    const token_digest = await tokenDigest(token);
    return await lockWorkspace(async () => {
      const workspace = await readStoredWorkspace();
      // Whoever has signed out meanwhile, or has made way for the next person, must not be noted down again.
      if (!(enters || getAuthToken() === token) || isAnothersTurn()) return false;
      const functions = functionsSeen(user, workspace.identity);
      const identity = { user, cached_at: nowIso(), token_digest, functions };
      await writeStoredWorkspace({ ...workspace, identity });
      return true;
    });
  } catch {
    return false;
  }
}

/** Who has signed in once more in another tab has another token there. */
async function identityOf(token: string | null): Promise<OfflineIdentity | null> {
  if (!token) return null;
  try {
    const { identity } = await readStoredWorkspace();
    const isOwn = identity?.user.id === tabUser() || identity?.token_digest === (await tokenDigest(token));
    return identity && isOwn ? identity : null;
  } catch {
    return null;
  }
}

/** The remembered user, if the token is theirs. */
export const cachedOfflineUser = async (token: string | null): Promise<AuthUser | null> =>
  (await identityOf(token))?.user ?? null;

/** The same in another function. Which ones there are, the newest record tells, whatever the older one says. */
export async function cachedFunction(token: string | null, workMode: string): Promise<AuthUser | null> {
  const identity = await identityOf(token);
  const kept = identity?.functions?.[workMode];
  return kept ? { ...kept, work_modes: identity.user.work_modes } : null;
}

/** Earlier builds named the last custodian on the device. */
export function clearInventoryOfflineUser(): void {
  removeStorageSafely(pageStorage('local'), 'nimbra.inventory.offline-user.v1');
}
