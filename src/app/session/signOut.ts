import { isNativeShell } from '@/app/config/config';
import { setAuthToken } from '@/app/http/apiClient';
import { clearScope } from '@/app/http/schoolScope';
import { clearWorkMode } from '@/app/http/workMode';
import { clearInventoryOfflineUser } from '@/app/offline/identity';
import { dropWorkspaceCopy, wipeOfflineWorkspace } from '@/app/offline/workspace';
import { withTimeout } from '@/app/push/withTimeout';
import { postLogout } from './api';
import { clearStoredToken } from './tokenStore';

export async function forgetToken(): Promise<void> {
  setAuthToken(null);
  await clearStoredToken();
  dropWorkspaceCopy();
}

/** Leaves nothing of the person in this page; also when the server has ended the session by refusing its token. */
export async function clearSession(refused?: string | null): Promise<void> {
  setAuthToken(null);
  clearScope();
  clearWorkMode();
  await clearStoredToken(refused);
  dropWorkspaceCopy();
  clearInventoryOfflineUser();
}

async function removePushToken(): Promise<void> {
  const { removeNativePushToken } = await import('@/app/push/nativePush');
  await withTimeout(removeNativePushToken(), 'The push service did not answer.');
}

let leaving: Promise<void> | null = null;

/**
 * Never fails: whatever the server or the shell answers, the person is signed out here. A second press joins the
 * first: sent again, the token would be refused, and the next person would be led to this one's page.
 */
export function signOut(): Promise<void> {
  leaving ??= leave().finally(() => {
    leaving = null;
  });
  return leaving;
}

async function leave(): Promise<void> {
  if (isNativeShell) await removePushToken().catch(() => undefined);
  await postLogout().catch(() => undefined);
  // Without a token no download that is still under way can keep anything after the wipe.
  setAuthToken(null);
  if (isNativeShell) await wipeOfflineWorkspace();
  await clearSession();
}
