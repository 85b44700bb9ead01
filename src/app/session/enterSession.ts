import { setAuthToken } from '@/app/http/apiClient';
import { setWorkMode } from '@/app/http/workMode';
import { clearInventoryOfflineUser, rememberOfflineUser } from '@/app/offline/identity';
import { inTime } from '@/app/offline/inTime';
import { wipeOfflineWorkspace } from '@/app/offline/workspace';
import { bidFarewell } from '@/app/saving/farewell';
import { unkeptCount } from '@/app/saving/unkept';
import { authEnvironment } from './authEnvironment';
import { noteEndedTokens } from './endedTokens';
import { forgetGameBoards } from './gameBoards';
import { loadAnew } from './loadAnew';
import { keepTextKey } from './ownTextKey';
import { forgetPersonalNotes } from './personalNotes';
import { keepForNewStart, saveStoredToken } from './tokenStore';
import { hasServedAnother, takeTurn } from './turn';
import type { AuthUser } from './types';
import { readWebToken } from './webTokens';

/** Opens the session on the screen. */
export type Enter = (user: AuthUser, token: string) => void;

/** The account's own key and work mode, and a note of who uses this device, for a start without connection. */
export async function welcomeUser(
  user: AuthUser,
  token: string,
  textKey: string | null,
  { enters = false } = {},
): Promise<void> {
  keepTextKey(textKey, token);
  // One that the last person left behind would lock this one out.
  setWorkMode(user.active_work_mode ?? '');
  clearInventoryOfflineUser();
  await inTime(rememberOfflineUser(user, token, { enters }));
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
  const isShared = hasServedAnother(user.id) && unkeptCount() === 0;
  // At the same moment as the token: of two who sign in at once, the later one has both.
  const isAnother = takeTurn(user.id);
  // What the last person has begun must not go on in the name of this one: the page ends before it has the token.
  const startsAnew = isShared && (await keepForNewStart(token));
  if (!startsAnew) setAuthToken(token);
  await replaceLastPerson(user, isAnother, remembered);
  await welcomeUser(user, token, textKey, { enters: startsAnew });
  if (startsAnew) {
    bidFarewell('');
    return loadAnew();
  }
  enter(user, token);
}
