import { getAuthToken, setAuthToken } from '@/app/http/apiClient';
import { describeRequestError, ShownError } from '@/app/http/reply';
import { mayPass } from '@/app/http/retryable';
import { getWorkMode, setWorkMode } from '@/app/http/workMode';
import { cachedFunction, rememberOfflineUser } from '@/app/offline/identity';
import { inTime } from '@/app/offline/inTime';
import { getAccount, getSession } from './api';
import { userFromPayload } from './authGate';
import { welcomeUser } from './enterSession';
import { replaceStoredToken } from './tokenStore';
import type { AuthSession, AuthState, Failed, WorkModeResult } from './types';

type Update = (change: Partial<AuthState>) => void;

/** The answer came after a sign-out or a newer choice, and changes nothing. */
const overtaken: Failed = { ok: false, message: '' };

export async function refreshPendingApproval(
  update: Update,
): ReturnType<AuthSession['refreshPendingApproval']> {
  const asked = getAuthToken();
  try {
    const { user, renewedToken, textKey } = await getSession();
    if (!asked || getAuthToken() !== asked) return overtaken;
    if (renewedToken) {
      await replaceStoredToken(renewedToken);
      setAuthToken(renewedToken);
    }
    const token = renewedToken ?? asked;
    await welcomeUser(user, token, textKey);
    if (getAuthToken() !== token) return overtaken;
    update({ user, token, ready: true, initializationError: '' });
    return { ok: true, approved: user.access_state !== 'pending_approval', user };
  } catch (failure) {
    return { ok: false, message: describeRequestError(failure, 'Approval status could not be checked.') };
  }
}

/** A network that doesn't answer soon counts as none where the device can do without. */
const patience = 8_000;

/** Without an answer, it is the user as this device has last seen them in that function. */
async function getUserIn(workMode: string, token: string | null) {
  const kept = await inTime(cachedFunction(token, workMode));
  try {
    return { user: userFromPayload(await getAccount(kept ? patience : undefined)), answered: true };
  } catch (failure) {
    if (!kept || !mayPass(failure)) throw failure;
    return { user: kept, answered: false };
  }
}

/** The server learns the new mode from the header of the very request that asks for the user. */
export async function switchWorkMode(mode: string, update: Update): Promise<WorkModeResult> {
  const token = getAuthToken();
  const before = getWorkMode();
  setWorkMode(mode);
  const chosen = getWorkMode();
  const stillWanted = () => getAuthToken() === token && getWorkMode() === chosen;
  try {
    const { user, answered } = await getUserIn(chosen, token);
    if (!token || !stillWanted()) return overtaken;
    if (!user) throw new ShownError('The server did not return the selected work mode.');
    await rememberOfflineUser(user, token);
    if (!stillWanted()) return overtaken;
    update(answered ? { user, offline: false } : { user });
    return { ok: true, user };
  } catch (failure) {
    if (!stillWanted()) return overtaken;
    setWorkMode(before);
    return {
      ok: false,
      message: describeRequestError(failure, 'The selected work mode could not be activated.'),
    };
  }
}
