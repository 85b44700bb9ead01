import { isNativeShell } from '@/app/config/config';
import { closeOwnWindows } from '@/app/export/ownWindows';
import { getAuthToken, isUnauthorized, setAuthToken } from '@/app/http/apiClient';
import { clearScope } from '@/app/http/schoolScope';
import { clearWorkMode } from '@/app/http/workMode';
import { clearInventoryOfflineUser, tokenDigest } from '@/app/offline/identity';
import { inTime } from '@/app/offline/inTime';
import { wipeOfflineWorkspace } from '@/app/offline/workspace';
import { withTimeout } from '@/app/push/withTimeout';
import { holdTextKey } from '@/app/saving/textKey';
import { postLogout } from './api';
import { authEnvironment } from './authEnvironment';
import { forgetEndedToken, noteEndedTokens, reportEndedTokens } from './endedTokens';
import { forgetPersonalNotes, forgetTabNotes } from './personalNotes';
import { tellTabsOfSignOut } from './tabTokens';
import { clearStoredToken } from './tokenStore';
import { endTurn, isAnothersTurn, tabUser } from './turn';
import { closeTab, readWebToken } from './webTokens';

/** Leaves nothing of the person in this page. */
async function clearPage(ended?: string | null): Promise<void> {
  setAuthToken(null);
  holdTextKey(null);
  closeOwnWindows();
  const inPageAlone = isAnothersTurn();
  clearScope(inPageAlone);
  clearWorkMode(inPageAlone);
  await clearStoredToken(ended);
  clearInventoryOfflineUser();
  if (!inPageAlone) forgetPersonalNotes();
  forgetTabNotes();
}

/** For a session that was ended elsewhere: whoever has signed in on this device since stays. */
export async function clearSession(ended: string): Promise<void> {
  await clearPage(ended);
  const digest = await tokenDigest(ended).catch(() => '');
  await inTime(wipeOfflineWorkspace((identity) => identity.token_digest !== digest));
  if (isNativeShell) await endNotifications().catch(() => undefined);
}

/** Ends tokens that nobody on this device uses any more, here and, as soon as it can be reached, on the server. */
async function endTokens(tokens: string[], userId?: number): Promise<void> {
  await noteEndedTokens(tokens);
  tellTabsOfSignOut({ tokens, userId });
}

async function endNotifications(): Promise<void> {
  const { forgetAttendanceReminders, removeNativePushToken } = await import('@/app/push/nativePush');
  const both = Promise.allSettled([removeNativePushToken(), forgetAttendanceReminders()]);
  await withTimeout(both, 'The push service did not answer.');
}

/** In the background: the next person doesn't wait for a weak connection. What gets lost is reported later. */
async function tellServer(token: string): Promise<void> {
  try {
    await postLogout(token);
    await forgetEndedToken(token);
  } catch (failure) {
    if (isUnauthorized(failure)) await forgetEndedToken(token);
  }
  await reportEndedTokens();
}

let leaving: Promise<void> | null = null;

/** Never fails: whatever the server or the shell answers, the person is signed out here. A second press joins the first. */
export function signOut(userId?: number): Promise<void> {
  leaving ??= leave(userId).finally(() => {
    leaving = null;
  });
  return leaving;
}

async function leave(userId?: number): Promise<void> {
  const token = getAuthToken();
  if (isNativeShell) await endNotifications().catch(() => undefined);
  // From here on a refusal of the token concerns nobody, and no late reply is kept after the wipe.
  setAuthToken(null);
  const stored = readWebToken(authEnvironment())?.token;
  await endTokens(
    [...new Set([token, stored])].filter((known) => typeof known === 'string'),
    userId,
  );
  endTurn(userId ?? tabUser());
  // A store that another page keeps busy is emptied when its turn comes.
  const wiped = withTimeout(wipeOfflineWorkspace(), 'The device is busy.').catch(() => false);
  await clearPage();
  closeTab(authEnvironment());
  await wiped;
  if (token) void tellServer(token);
}

/** The person has signed out in another tab. */
export async function leaveWithOtherTab(token: string, known: boolean): Promise<void> {
  setAuthToken(null);
  if (!known) await noteEndedTokens([token]);
  await clearSession(token);
  closeTab(authEnvironment());
  if (!known) void reportEndedTokens();
}
