import { getAuthToken, isUnauthorized, setAuthToken } from '@/app/http/apiClient';
import { describeRequestError } from '@/app/http/reply';
import { mayPass } from '@/app/http/retryable';
import { cachedOfflineUser } from '@/app/offline/identity';
import { forgetTabTexts } from '@/app/saving/tabTexts';
import { getSession } from './api';
import { isEndedToken, recallEndedTokens } from './endedTokens';
import { welcomeUser } from './enterSession';
import { makeWay, makeWayAtStart } from './makeWay';
import { takeUpTextKey } from './ownTextKey';
import { clearStoredToken, readStoredToken, replaceStoredToken } from './tokenStore';
import { hasTurn, noteTab, tabUser } from './turn';
import type { AuthState } from './types';

export const signedOut: AuthState = { user: null, token: null, ready: true, initializationError: '' };
export const left: AuthState = { ...signedOut, left: true };

/** Takes up the saved session. Answers null when someone has signed in or out meanwhile: they have the say. */
export async function restoreSession(): Promise<AuthState | null> {
  const former = tabUser();
  if (former && !hasTurn(former)) {
    await makeWayAtStart(former);
    return left;
  }
  let token: string | null = null;
  try {
    token = await readStoredToken();
    if (!token) {
      // The session may have ended in another tab while this one was put aside.
      forgetTabTexts();
      return signedOut;
    }
    // A tab that the browser has put to sleep doesn't hear of a sign-out, and a dying battery takes the token's removal back.
    await recallEndedTokens();
    if (await isEndedToken(token)) {
      await clearStoredToken(token);
      return signedOut;
    }
    setAuthToken(token);
    takeUpTextKey();
    const { user, renewedToken, textKey } = await getSession();
    if (getAuthToken() !== token) return null;
    noteTab(user.id);
    if (!hasTurn(user.id)) {
      await makeWay(user.id);
      return left;
    }
    if (renewedToken) {
      await replaceStoredToken(renewedToken);
      setAuthToken(renewedToken);
      token = renewedToken;
    }
    await welcomeUser(user, token, textKey);
    return { user, token, ready: true, initializationError: '' };
  } catch (failure) {
    // At a 401 the client itself has the session cleared.
    if (isUnauthorized(failure) || getAuthToken() !== token) return null;
    const user = mayPass(failure) ? await cachedOfflineUser(token) : null;
    if (user) return { user, token, ready: true, initializationError: '', offline: true };
    setAuthToken(null);
    const initializationError = describeRequestError(
      failure,
      'Your saved session could not be verified. Try again.',
    );
    return { user: null, token: null, ready: false, initializationError };
  }
}
