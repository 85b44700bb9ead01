import { setAuthToken } from '@/app/http/apiClient';
import { setWorkMode } from '@/app/http/workMode';
import { cachedOfflineUser, clearInventoryOfflineUser, rememberOfflineUser } from '@/app/offline/identity';
import { inTime } from '@/app/offline/inTime';
import { wipeOfflineWorkspace } from '@/app/offline/workspace';
import { authEnvironment } from './authEnvironment';
import { reportEndedTokens } from './endedTokens';
import { forgetGameBoards } from './gameBoards';
import { keepTextKey } from './ownTextKey';
import { endTokens } from './signOut';
import { saveStoredToken } from './tokenStore';
import type { AuthUser } from './types';
import { readWebToken } from './webTokens';

/** Opens the session on the screen. */
export type Enter = (user: AuthUser, token: string) => void;

/** The account's own key and work mode, and a note of who uses this device, for a start without connection. */
export async function welcomeUser(user: AuthUser, token: string, textKey: string | null): Promise<void> {
  keepTextKey(textKey);
  // One that the last person left behind would lock this one out.
  setWorkMode(user.active_work_mode ?? '');
  clearInventoryOfflineUser();
  await inTime(rememberOfflineUser(user, token));
}

/** Someone else was remembered here and never signed out: their session ends, and their copies leave the device. */
async function replaceLastPerson(user: AuthUser): Promise<void> {
  const remembered = readWebToken(authEnvironment())?.token;
  if (remembered && (await inTime(cachedOfflineUser(remembered)))?.id !== user.id) {
    await endTokens([remembered]);
    void reportEndedTokens();
  }
  forgetGameBoards(user.id);
  await inTime(wipeOfflineWorkspace((identity) => identity.user.id === user.id));
}

type Entering = { user: AuthUser; token: string; textKey: string | null; remember: boolean };

/** What every sign-in ends with. */
export async function enterSession(
  { user, token, textKey, remember }: Entering,
  enter: Enter,
): Promise<void> {
  await replaceLastPerson(user);
  await saveStoredToken(token, remember);
  setAuthToken(token);
  await welcomeUser(user, token, textKey);
  enter(user, token);
}
