/*
 * Signs in with a Google credential, or registers a student whom the server doesn't know yet. Both
 * send a request and let openSession enter the session from the reply. Failures come back as
 * results with ok: false and a message, so callers needn't catch them.
 */
import { describeRequestError, fieldErrors, ShownError } from '@/app/http/reply';
import { setWorkMode } from '@/app/http/workMode';
import { postGoogleCredential, postGoogleStudent } from './api';
import {
  type Payload,
  parseAuthGate,
  textKeyFromPayload,
  tokenFromPayload,
  userFromPayload,
} from './authGate';
import { type Enter, enterSession } from './enterSession';
import { describeSignInFailure } from './signInFailure';
import type { AuthSession, AuthUser, GoogleResult } from './types';

/** There is no choice to make here: a Google session is always remembered. */
async function openSession(payload: Payload, enter: Enter, incomplete: string): Promise<AuthUser> {
  const token = tokenFromPayload(payload);
  const user = userFromPayload(payload);
  // Thrown before anything is stored, so an incomplete reply leaves the present session as it was.
  if (!token || !user) throw new ShownError(incomplete);
  // When enterSession loads the page anew for another person, its promise never settles and the
  // return below isn't reached.
  await enterSession({ user, token, textKey: textKeyFromPayload(payload), remember: true }, enter);
  return user;
}

export async function loginWithGoogle(credential: string, enter: Enter): Promise<GoogleResult> {
  // A work mode left from an earlier session would otherwise go along with this request.
  setWorkMode('');
  try {
    const { payload, message } = await postGoogleCredential(credential);
    // The whole payload goes back, for the registration that follows; no session is opened yet.
    if (payload.state === 'google_student_registration') {
      return { ok: false, registration: payload, message };
    }
    const gate = parseAuthGate(payload);
    // Returns before openSession, so a reply with an open gate enters no session even if it holds
    // a token. An empty message gives way to the gate's own.
    if (gate) return { ok: false, gate, message: message || gate.message };
    const user = await openSession(payload, enter, 'The server did not complete Google sign-in.');
    return { ok: true, user };
  } catch (failure) {
    return { ok: false, message: describeSignInFailure(failure, 'Google sign-in could not be completed.') };
  }
}

export async function registerGoogleStudent(
  record: Payload,
  enter: Enter,
): ReturnType<AuthSession['registerGoogleStudent']> {
  try {
    const { payload, message } = await postGoogleStudent(record);
    const user = await openSession(payload, enter, 'The pending Google session was not created.');
    return { ok: true, user, message };
  } catch (failure) {
    return {
      ok: false,
      message: describeRequestError(failure, 'Student registration could not be submitted.'),
      refused: fieldErrors(failure),
    };
  }
}
