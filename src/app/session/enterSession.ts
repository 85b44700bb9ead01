import { setAuthToken } from '@/app/http/apiClient';
import { setWorkMode } from '@/app/http/workMode';
import { clearInventoryOfflineUser, rememberOfflineUser } from '@/app/offline/identity';
import { inTime } from '@/app/offline/inTime';
import { wipeOfflineWorkspace } from '@/app/offline/workspace';
import { authEnvironment } from './authEnvironment';
import { noteEndedTokens } from './endedTokens';
import { forgetGameBoards } from './gameBoards';
import { keepTextKey } from './ownTextKey';
import { forgetPersonalNotes } from './personalNotes';
import { saveStoredToken } from './tokenStore';
import { takeTurn } from './turn';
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

/**
 * Nobody may have signed out here before. Tabs of another account end by themselves, once they have sent what waits: the
 * token that was remembered for all of them is reported only then.
 */
async function replaceLastPerson(user: AuthUser, isAnother: boolean, remembered?: string): Promise<void> {
  if (isAnother && remembered) await noteEndedTokens([remembered]);
  if (isAnother) forgetPersonalNotes(user.id);
  else forgetGameBoards(user.id);
  await inTime(wipeOfflineWorkspace((identity) => identity.user.id === user.id));
}

type Entering = { user: AuthUser; token: string; textKey: string | null; remember: boolean };

/** What every sign-in ends with. */
export async function enterSession(
  { user, token, textKey, remember }: Entering,
  enter: Enter,
): Promise<void> {
  const remembered = readWebToken(authEnvironment())?.token;
  await saveStoredToken(token, remember);
  // At the same moment as the token: of two who sign in at once, the later one has both.
  const isAnother = takeTurn(user.id);
  setAuthToken(token);
  await replaceLastPerson(user, isAnother, remembered);
  await welcomeUser(user, token, textKey);
  enter(user, token);
}
